#include "Launcher/UnifiedLauncherModel.h"

#include "DravlinApp/Launcher/LauncherTesting.h"

#include <QLineEdit>
#include <QTest>

using namespace Qt::StringLiterals;
using ActionOutcome = UnifiedLauncherModel::ActionOutcome;

class UnifiedLauncherModelDesktopTests : public LauncherTesting {
protected:
    UnifiedLauncherModel model{storage, {}};
};

TEST_F(UnifiedLauncherModelDesktopTests, givesAClipboardItemBack)
{
    const StoredClipboardItem item = storage->item(copyText(u"copied before"_s)).value();
    std::optional<ActionOutcome> outcome;
    const auto note = [&](ActionOutcome ended) { outcome = ended; };
    const auto isAnswered = [&] { return QTest::qWaitFor([&] { return outcome.has_value(); }, 10'000); };

    QLineEdit field;
    field.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&field));

    model.copyClipboard(item, note);
    ASSERT_TRUE(isAnswered());
    EXPECT_EQ(std::exchange(outcome, std::nullopt), ActionOutcome::copied);
    EXPECT_EQ(model.statusMessage(), u"Copied"_s);
    EXPECT_EQ(field.text(), QString());
    EXPECT_EQ(storage->item(item.id)->useCount, 1);

    model.pasteClipboard(item, ApplicationWindows::active(), note);
    ASSERT_TRUE(isAnswered());
    EXPECT_EQ(std::exchange(outcome, std::nullopt), ActionOutcome::pasted);
    EXPECT_EQ(model.statusMessage(), u"Pasted"_s);
    EXPECT_TRUE(QTest::qWaitFor([&] { return field.text() == u"copied before"_s; }));

    ApplicationWindow closed;
    closed.id = 1;
    model.pasteClipboardAsPlainText(item, closed, note);
    ASSERT_TRUE(isAnswered());
    EXPECT_EQ(outcome, ActionOutcome::pasteIncomplete);
    EXPECT_EQ(model.statusMessage(), u"Plain text is copied, but instant paste could not complete."_s);
}

TEST_F(UnifiedLauncherModelDesktopTests, saysWhyNothingWasCopied)
{
    std::optional<ActionOutcome> outcome;
    const auto note = [&](ActionOutcome ended) { outcome = ended; };
    const auto expectFailure = [&](const UnifiedLauncherModel& asked, const QString& message) {
        EXPECT_TRUE(QTest::qWaitFor([&] { return outcome.has_value(); }));
        EXPECT_EQ(std::exchange(outcome, std::nullopt), ActionOutcome::failed);
        EXPECT_EQ(asked.statusMessage(), message);
        EXPECT_EQ(asked.processingResultID(), std::nullopt);
    };
    StoredClipboardItem vanished{};
    vanished.id = u"vanished"_s;
    const StoredClipboardItem image = storage->item(copyImage("no text")).value();

    model.pasteClipboard(vanished, {}, note);
    EXPECT_EQ(model.processingResultID(), u"clipboard:vanished"_s);
    std::optional<ActionOutcome> second;
    model.copyClipboard(image, [&](ActionOutcome ended) { second = ended; });
    EXPECT_EQ(second, ActionOutcome::failed) << "one at a time";
    EXPECT_EQ(model.processingResultID(), u"clipboard:vanished"_s);
    expectFailure(model, u"Paste failed."_s);

    model.copyClipboard(vanished, note);
    expectFailure(model, u"Copy failed."_s);
    model.pasteClipboardAsPlainText(vanished, {}, note);
    expectFailure(model, u"Plain-text paste is unavailable for this item."_s);
    model.pasteClipboardAsPlainText(image, {}, note);
    expectFailure(model, u"No recognized text is available for this image yet."_s);

    UnifiedLauncherModel withoutHistory(nullptr, {});
    withoutHistory.copyClipboard(image, note);
    expectFailure(withoutHistory, u"Clipboard history is unavailable."_s);
}
