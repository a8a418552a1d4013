#include "Recording/ClipboardRecorder.h"

#include "Pasteboard/CopiedFormats.h"
#include "Pasteboard/GnomePasteboard.h"
#include "Recording/ClipboardCopyBackCoordinator.h"
#include "Recording/LastCopy.h"
#include "Recording/UserCopy.h"
#include "Support/ClipboardOwner.h"
#include "Support/Copying.h"
#include "Support/Testing.h"
#include "Support/WindowProperties.h"

#include <QElapsedTimer>
#include <QLineEdit>
#include <QTemporaryDir>
#include <QTest>

using namespace Qt::StringLiterals;

namespace {

constexpr std::chrono::milliseconds firstWait =
    PatientPasteboard::firstForContents * CopyingProgram::patienceForContents;

class ClipboardRecorderDesktopTests : public testing::Test {
protected:
    ClipboardRecorderDesktopTests()
    {
        copyElsewhere("before the start");
        m_recorder.emplace(m_storage, Pasteboard::general());
    }

    // Texts of the history, the newest first.
    QStringList history() const
    {
        QStringList texts;
        for (const StoredClipboardItem& item : m_storage->search({}))
            texts.append(item.normalizedText.value_or(QString()));
        return texts;
    }
    bool becomes(const QStringList& expected) const
    {
        return comesTrue([&] { return history() == expected; });
    }
    // So many copies, and all of them for this reason.
    bool keepsOut(quint64 ClipboardCapturePipelineStatus::*reason, quint64 copyCount) const
    {
        return comesTrue([&] { return m_recorder->status().*reason == copyCount; }) && history().isEmpty();
    }

    const QTemporaryDir m_folder;
    const std::shared_ptr<ClipboardStorage> m_storage =
        std::make_shared<ClipboardStorage>(ClipboardStoragePaths(m_folder.path()));
    std::optional<ClipboardRecorder> m_recorder;
};

}

TEST_F(ClipboardRecorderDesktopTests, keepsWhatIsCopiedAndGivesItBack)
{
    copyElsewhere("Grüße");
    ASSERT_TRUE(becomes({u"Grüße"_s})) << history().join(u'|').toStdString();
    copyElsewhere("second");
    ASSERT_TRUE(becomes({u"second"_s, u"Grüße"_s}));

    const StoredClipboardItem greeting = m_storage->search({})[1];
    const ClipboardCopyBackCoordinator coordinator(m_storage, SystemClipboardCopyBackService(Pasteboard::general()));
    EXPECT_EQ(coordinator.copyBack(greeting.id, {}), std::nullopt);
    EXPECT_EQ(outputOf(u"xclip"_s, {u"-selection"_s, u"clipboard"_s, u"-out"_s}), "Grüße");
    EXPECT_TRUE(becomes({u"Grüße"_s, u"second"_s})); // one copy more of the same
    EXPECT_EQ(m_storage->item(greeting.id)->useCount, 1);

    EXPECT_EQ(errorOf<CoordinatorError>([&] { coordinator.copyBack(u"gone"_s, {}); }), CoordinatorError::itemNotFound);
    EXPECT_EQ(outputOf(u"xclip"_s, {u"-selection"_s, u"clipboard"_s, u"-out"_s}), "Grüße");
}

// Which offers more than the history keeps.
TEST_F(ClipboardRecorderDesktopTests, leavesTheLastCopyToItsProgram)
{
    const ClipboardOwner sheet({{"UTF8_STRING", "60118"}, {"text/html", "<b>60118</b>"}, {"formula", "=SUM(B2:B13)"}});
    ASSERT_TRUE(becomes({u"60118"_s}));
    const QString cell = m_storage->search({}).first().id;
    const ClipboardCopyBackCoordinator coordinator(m_storage, SystemClipboardCopyBackService(Pasteboard::general()));
    const auto offers = [](const QString& format) {
        return !outputOf(u"xclip"_s, {u"-selection"_s, u"clipboard"_s, u"-out"_s, u"-target"_s, format}).isEmpty();
    };
    ASSERT_TRUE(comesTrue([&] { return LastCopy::changeCountOf(cell).has_value(); }));
    coordinator.copyBack(cell, {});
    EXPECT_TRUE(offers(u"formula"_s));

    coordinator.copyBackPlainText(cell, {});
    EXPECT_FALSE(offers(u"text/html"_s));
    EXPECT_TRUE(comesTrue([&] { return m_storage->item(cell)->captureCount == 2; }));
    coordinator.copyBack(cell, {});
    EXPECT_TRUE(offers(u"text/html"_s));
}

// As GNOME offers what was copied in a native program. When a paste reads it, only the owner hears of that.
TEST_F(ClipboardRecorderDesktopTests, offersMereTextAndPicturesItselfOnAWaylandDesktop)
{
    for (const QByteArray format : {"UTF8_STRING", "image/png"}) {
        const ClipboardOwner manager({{"TARGETS", {}}, {"TIMESTAMP", {}}, {format, "river"}});
        const qsizetype known = m_storage->search({}).size();
        ASSERT_TRUE(comesTrue([&] { return m_storage->search({}).size() > known; }));
        const QString river = m_storage->search({}).first().id;
        ASSERT_TRUE(comesTrue([&] { return LastCopy::changeCountOf(river).has_value(); }));
        const auto staysWhenPasted = [&] {
            ClipboardCopyBackCoordinator(m_storage, SystemClipboardCopyBackService(Pasteboard::general()))
                .copyBack(river, {});
            return X11::Connection().selectionOwner("CLIPBOARD") == manager.window();
        };
        EXPECT_TRUE(staysWhenPasted()) << format.toStdString();
        qputenv("WAYLAND_DISPLAY", "wayland-0");
        EXPECT_FALSE(staysWhenPasted()) << format.toStdString();
        qunsetenv("WAYLAND_DISPLAY");
    }
}

TEST_F(ClipboardRecorderDesktopTests, keepsOutWhatIsSecretOrExcluded)
{
    // It stays to the end, as the empty clipboard that it leaves may be counted, too.
    const ClipboardOwner passwordManager({{"x-kde-passwordManagerHint", "secret"}, {"UTF8_STRING", "hunter2"}});
    EXPECT_TRUE(keepsOut(&ClipboardCapturePipelineStatus::policyIgnoredCount, 1));
    QLineEdit bank;
    bank.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&bank));
    ASSERT_TRUE(
        comesTrue([&] { return ApplicationWindows::active().value_or(ApplicationWindow{}).id == bank.winId(); }));
    UserDefaultsClipboardExclusionStore().setExcluded(ApplicationWindows::active()->applicationIdentifier, true);
    copyElsewhere("12345");
    EXPECT_TRUE(keepsOut(&ClipboardCapturePipelineStatus::policyIgnoredCount, 2));

    UserDefaultsClipboardExclusionStore().removeAll();
    EXPECT_TRUE(UserCopy::text().value().isSecret) << "also later";
    copyElsewhere("harmless");
    EXPECT_TRUE(becomes({u"harmless"_s}));
}

// What a program leaves behind, another goes on offering, without some of its formats and without the mark of a secret.
TEST_F(ClipboardRecorderDesktopTests, letsWhatIsHandedOnShareTheFateOfTheFormerCopy)
{
    using Formats = QMap<QByteArray, QByteArray>;
    const Formats text{{"UTF8_STRING", "1234"}, {"text/plain;charset=utf-8", "1234"}};
    Formats rich = text, formattedAnew = text, secret = text;
    rich.insert({{"STRING", "1234"}, {"text/plain", "1234"}, {"text/html", "<b>1234</b>"}});
    formattedAnew.insert("text/html", "<strong>1234</strong>");
    secret.insert("x-kde-passwordManagerHint", "secret");

    std::unique_ptr<ClipboardOwner> program, next;
    const auto copy = [&](const Formats& formats) {
        program = std::make_unique<ClipboardOwner>(formats, ClipboardOwner::Manner::windowed);
    };
    const auto takeOver = [&](const Formats& formats) { next = std::make_unique<ClipboardOwner>(formats); };
    std::optional<X11::Connection> service;
    const std::pair<const char*, std::function<void()>> ways[] = {
        {"put back after its end", [&] { program.reset(), takeOver(text); }},
        {"left to the clipboard manager",
            [&] { takeOver(formattedAnew), service.emplace(serveAsClipboardManager(*next)); }},
        {"taken by a service that leaves it to the clipboard manager",
            [&] {
                program.reset(), takeOver(text);
                program = std::make_unique<ClipboardOwner>(text);
                service.emplace(serveAsClipboardManager(*program));
            }},
        {"copied once more when the last window has closed", [&] { program->closeWindow(), program->offer(text); }},
    };
    for (const auto& [name, handOn] : ways) {
        SCOPED_TRACE(name);
        const auto countsMore = [&](quint64 ClipboardCapturePipelineStatus::*reason, const auto& cause) {
            const quint64 before = m_recorder->status().*reason;
            cause();
            return comesTrue([&] { return m_recorder->status().*reason > before; });
        };
        copy(rich);
        ASSERT_TRUE(becomes({u"1234"_s}));
        m_storage->deleteItem(m_storage->search({}).first().id);
        EXPECT_TRUE(countsMore(&ClipboardCapturePipelineStatus::emptyCaptureCount, handOn));
        EXPECT_TRUE(history().isEmpty()) << "deleted";

        EXPECT_TRUE(countsMore(&ClipboardCapturePipelineStatus::policyIgnoredCount, [&] { copy(secret); }));
        EXPECT_TRUE(countsMore(&ClipboardCapturePipelineStatus::policyIgnoredCount, handOn));
        EXPECT_TRUE(history().isEmpty()) << "refused";
        EXPECT_TRUE(UserCopy::text().value().isSecret);
        service.reset();
    }

    copy(secret);
    m_recorder.emplace(m_storage, Pasteboard::general());
    program.reset(), takeOver(text);
    EXPECT_TRUE(keepsOut(&ClipboardCapturePipelineStatus::policyIgnoredCount, 1)) << "copied before the start";
}

TEST_F(ClipboardRecorderDesktopTests, takesWhatARemoteDesktopSendsForNewEvenAfterASecret)
{
    const ClipboardOwner passwordManager({{"x-kde-passwordManagerHint", "secret"}, {"UTF8_STRING", "hunter2"}});
    ASSERT_TRUE(keepsOut(&ClipboardCapturePipelineStatus::policyIgnoredCount, 1));
    const ClipboardOwner server({{"UTF8_STRING", "copied at home"}}, ClipboardOwner::Manner::remote);
    EXPECT_TRUE(becomes({u"copied at home"_s}));
}

// Some clipboard managers keep texts alone.
TEST_F(ClipboardRecorderDesktopTests, keepsOutTheSecretThatComesBackWhenAPictureGoes)
{
    std::unique_ptr<ClipboardOwner> manager;
    const auto bringBackAfterPicture = [&](const QByteArray& text) {
        const qsizetype known = m_storage->search({}).size();
        auto camera = std::make_unique<ClipboardOwner>(QMap<QByteArray, QByteArray>{{"image/png", "after " + text}});
        EXPECT_TRUE(comesTrue([&] { return m_storage->search({}).size() == known + 1; }));
        camera.reset();
        manager = std::make_unique<ClipboardOwner>(QMap<QByteArray, QByteArray>{{"UTF8_STRING", text}});
    };
    const auto staysOutAfterPicture = [&](const QByteArray& text) {
        bringBackAfterPicture(text);
        return comesTrue([] { return UserCopy::text().value().isSecret; });
    };
    EXPECT_TRUE(staysOutAfterPicture("before the start"));
    const ClipboardOwner passwordManager({{"x-kde-passwordManagerHint", "secret"}, {"UTF8_STRING", "hunter2"}});
    ASSERT_TRUE(comesTrue([&] { return m_recorder->status().policyIgnoredCount == 1; }));
    EXPECT_TRUE(staysOutAfterPicture("hunter2"));
    bringBackAfterPicture("chosen in its menu");
    EXPECT_TRUE(becomes({u"chosen in its menu"_s, QString(), QString(), QString()}));
}

TEST_F(ClipboardRecorderDesktopTests, leavesTheOrderWhenTheTextBeforeAPictureComesBack)
{
    copyElsewhere("harmless");
    ASSERT_TRUE(becomes({u"harmless"_s}));
    auto camera = std::make_unique<ClipboardOwner>(QMap<QByteArray, QByteArray>{{"image/png", "a picture"}});
    ASSERT_TRUE(becomes({QString(), u"harmless"_s}));
    const quint64 before = m_recorder->status().emptyCaptureCount;
    camera.reset();
    const ClipboardOwner manager({{"UTF8_STRING", "harmless"}});
    EXPECT_TRUE(comesTrue([&] { return m_recorder->status().emptyCaptureCount > before; }));
    copyElsewhere("next");
    EXPECT_TRUE(becomes({u"next"_s, QString(), u"harmless"_s}));
}

// There the window manager speaks for all native programs, and offers the bare text when one has ended.
TEST_F(ClipboardRecorderDesktopTests, keepsOutWhatGnomeGoesOnOfferingOfASecret)
{
    using Formats = QMap<QByteArray, QByteArray>;
    const Formats secret{{"x-kde-passwordManagerHint", "secret"}, {"UTF8_STRING", "hunter2"}};
    const Formats emptySecret{{"x-kde-passwordManagerHint", "secret"}, {"UTF8_STRING", ""}};
    const Formats left{{"UTF8_STRING", "hunter2"}};
    ClipboardOwner manager({{"UTF8_STRING", "before the start"}});
    const PassingForWindowManager speaker(manager.window());
    const auto start = [&] { m_recorder.emplace(m_storage, std::make_shared<GnomePasteboard>()); };
    const auto ignores = [&](const Formats& formats) {
        const quint64 before = m_recorder->status().policyIgnoredCount;
        manager.offer(formats);
        return comesTrue([&] { return m_recorder->status().policyIgnoredCount == before + 1; });
    };
    start();
    manager.offer({{"UTF8_STRING", "the first copy"}});
    EXPECT_TRUE(becomes({u"the first copy"_s}));
    EXPECT_TRUE(ignores(secret));
    EXPECT_TRUE(ignores(left));
    EXPECT_TRUE(ignores(secret));
    EXPECT_TRUE(ignores(emptySecret)) << "as it is just being replaced";
    manager.offer(secret);
    manager.offer(secret);
    EXPECT_TRUE(ignores(left)) << "while a key is held";
    EXPECT_TRUE(ignores(secret));
    start();
    EXPECT_TRUE(ignores(left)) << "copied before the start";
    manager.offer({{"image/png", "a picture"}});
    EXPECT_TRUE(becomes({QString(), u"the first copy"_s}));
    EXPECT_TRUE(ignores(emptySecret)) << "by which the password manager clears its last one";
    manager.offer({{"UTF8_STRING", "harmless"}});
    EXPECT_TRUE(becomes({u"harmless"_s, QString(), u"the first copy"_s}));
}

// Xfce's names the formats of a large picture before it has got them.
TEST_F(ClipboardRecorderDesktopTests, readsFromTheClipboardManagerWhatItsProgramHasNotGiven)
{
    const QMap<QByteArray, QByteArray> text{{"UTF8_STRING", "a large picture"}};
    const ClipboardOwner camera(text, ClipboardOwner::Manner::silent);
    ASSERT_TRUE(comesTrue([&] { return camera.isAskedForContents(); }));
    const ClipboardOwner manager(text, ClipboardOwner::Manner::receiving);
    const auto service = serveAsClipboardManager(manager);
    EXPECT_TRUE(becomes({u"a large picture"_s}));
}

// Xfce's takes over each picture within some milliseconds, often before we have seen who copied it.
TEST_F(ClipboardRecorderDesktopTests, recordsThePictureThatTheClipboardManagerTakesOverAfterASecret)
{
    const ClipboardOwner browser({{"x-kde-passwordManagerHint", "secret"}, {"UTF8_STRING", "hunter2"}});
    ASSERT_TRUE(keepsOut(&ClipboardCapturePipelineStatus::policyIgnoredCount, 1));
    const ClipboardOwner manager({{"image/png", "a picture"}});
    const auto service = serveAsClipboardManager(manager);
    EXPECT_TRUE(becomes({QString()}));
}

TEST_F(ClipboardRecorderDesktopTests, asksABusyProgramAgain)
{
    const ClipboardOwner office({{"UTF8_STRING", "a large sheet"}}, ClipboardOwner::Manner::busy);
    EXPECT_TRUE(becomes({u"a large sheet"_s}));
}

TEST_F(ClipboardRecorderDesktopTests, waitsWhileAProgramEncodesALargePicture)
{
    const ClipboardOwner camera({{"UTF8_STRING", "a large picture"}}, ClipboardOwner::Manner::encoding);
    EXPECT_TRUE(becomes({u"a large picture"_s}));
}

TEST_F(ClipboardRecorderDesktopTests, recordsATextBeforeItsProgramHasGivenAllThatGoesWithIt)
{
    QElapsedTimer timer;
    timer.start();
    const ClipboardOwner office({{"UTF8_STRING", "a sheet"}, {"text/html", "never"}}, ClipboardOwner::Manner::halting);
    EXPECT_TRUE(becomes({u"a sheet"_s}));
    EXPECT_LT(timer.elapsed(), firstWait.count());
}

TEST_F(ClipboardRecorderDesktopTests, waitsForAProgramThatHangsOnlyUntilTheNextCopyOrTheEnd)
{
    const QMap<QByteArray, QByteArray> text{{"UTF8_STRING", "never sent"}};
    const ClipboardOwner hanging(text, ClipboardOwner::Manner::silent);
    ASSERT_TRUE(comesTrue([&] { return hanging.isAskedForContents(); }));
    QElapsedTimer timer;
    timer.start();
    copyElsewhere("next");
    EXPECT_TRUE(becomes({u"next"_s}));
    EXPECT_LT(timer.elapsed(), firstWait.count());

    const ClipboardOwner hangingToo(text, ClipboardOwner::Manner::silent);
    ASSERT_TRUE(comesTrue([&] { return hangingToo.isAskedForContents(); }));
    timer.start();
    m_recorder.reset();
    EXPECT_LT(timer.elapsed(), firstWait.count());
}
