#include "Launcher/UnifiedLauncherModel.h"

#include "DravlinApp/Launcher/LauncherTesting.h"

#include <QLineEdit>
#include <QTest>

using namespace Qt::StringLiterals;

class UnifiedLauncherModelDesktopTests : public LauncherTesting { };

TEST_F(UnifiedLauncherModelDesktopTests, givesAClipboardItemBack)
{
    using ActionOutcome = UnifiedLauncherModel::ActionOutcome;
    const StoredClipboardItem item = storage->item(copyText(u"copied before"_s)).value();
    UnifiedLauncherModel model(storage, {});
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
