#include "Desktop/Pasteboard.h"

#include "Clipboard/ClipboardCapturePolicy.h"
#include "Support/ClipboardOwner.h"
#include "Support/Programs.h"
#include "Support/Testing.h"
#include "X11/SelectionOwner.h"
#include "X11/SelectionTransfer.h"

#include <QElapsedTimer>

using namespace Qt::StringLiterals;
using Manner = ClipboardOwner::Manner;

namespace {

constexpr qint64 anySize = 64 * 1024 * 1024;
const QString plainText = u"public.utf8-plain-text"_s;

Pasteboard& pasteboard() { return *Pasteboard::general(); }

void copy(const QByteArray& data, const QString& target)
{
    const qint64 before = pasteboard().changeCount();
    outputOf(u"xclip"_s, {u"-selection"_s, u"clipboard"_s, u"-target"_s, target}, data);
    ASSERT_TRUE(comesTrue([&] { return pasteboard().changeCount() == before + 1; }));
}

QByteArray paste(const QString& target)
{
    return outputOf(u"xclip"_s, {u"-selection"_s, u"clipboard"_s, u"-out"_s, u"-target"_s, target});
}

}

TEST(PasteboardDesktopTests, showsWhatOtherProgramsCopy)
{
    copy("Grüße", u"UTF8_STRING"_s);
    EXPECT_TRUE(pasteboard().typeNames().contains(plainText));
    EXPECT_EQ(pasteboard().contents()->data(0, plainText, anySize), "Grüße");

    const QByteArray picture(5'000'000, 'p'); // comes in pieces
    copy(picture, u"image/png"_s);
    const auto contents = pasteboard().contents();
    EXPECT_TRUE(contents->data(0, u"public.png"_s, picture.size()) == picture);
    EXPECT_EQ(
        errorOf<DesktopError>([&] { contents->data(0, u"public.png"_s, picture.size() - 1); }), DesktopError::tooLarge);
}

TEST(PasteboardDesktopTests, leavesTheOwnerOfATooLargeCopyAbleToPaste)
{
    const QByteArray log(12'000'000, 'l');
    copy(log, u"UTF8_STRING"_s);
    EXPECT_EQ(
        errorOf<DesktopError>([&] { pasteboard().contents()->data(0, plainText, 1000); }), DesktopError::tooLarge);
    EXPECT_TRUE(paste(u"UTF8_STRING"_s) == log);
}

TEST(PasteboardDesktopTests, mixesNothingOfATooLargeFormatIntoTheNext)
{
    pasteboard().write({{u"public.png"_s, QByteArray(2'000'000, 'p')}, {plainText, QByteArray(600'000, 't')}});
    const auto contents = pasteboard().contents();
    EXPECT_EQ(errorOf<DesktopError>([&] { contents->data(0, u"public.png"_s, 1000); }), DesktopError::tooLarge);
    EXPECT_TRUE(contents->data(0, plainText, anySize) == QByteArray(600'000, 't'));
}

TEST(PasteboardDesktopTests, readsTextHoweverItIsOffered)
{
    const QMap<QByteArray, QByteArray> cases[] = {
        {{"text/plain;charset=utf-8", "Grüße\r\n"}, {"UTF8_STRING", "Grüße\n"}},
        {{"STRING", u"Grüße\n"_s.toLatin1()}},
        {{"STRING", "Grüße\n"}},
    };
    for (const auto& formats : cases) {
        const ClipboardOwner editor(formats);
        EXPECT_EQ(pasteboard().contents()->data(0, plainText, anySize), "Grüße\n");
    }
}

TEST(PasteboardDesktopTests, marksWhatPasswordManagersCopy)
{
    struct {
        QByteArray hint;
        bool isConcealed;
    } const cases[] = {{"secret", true}, {"secret\n", true}, {"public", false}};
    for (const auto& [hint, isConcealed] : cases) {
        const ClipboardOwner passwordManager({{"x-kde-passwordManagerHint", hint}, {"UTF8_STRING", "hunter2"}});
        const QSet<QString> types = pasteboard().typeNames();
        EXPECT_EQ(types.contains(ClipboardSensitiveSourcePolicy::concealedType), isConcealed) << hint.toStdString();
    }
}

TEST(PasteboardDesktopTests, losesLittleTimeOnBadOwners)
{
    for (const Manner manner : {Manner::silent, Manner::dying, Manner::endless}) {
        const ClipboardOwner owner({{"UTF8_STRING", ""}, {"text/html", ""}}, manner);
        EXPECT_TRUE(pasteboard().typeNames().contains(plainText)); // asks for no contents
        const auto contents = pasteboard().contents();
        QElapsedTimer timer;
        timer.start();
        EXPECT_EQ(errorOf<DesktopError>([&] { contents->data(0, plainText, 1'000'000); }), DesktopError::noAnswer);
        EXPECT_EQ(contents->data(0, u"public.html"_s, anySize), std::nullopt); // it isn't asked again
        EXPECT_LT(timer.elapsed(), 10'000);
    }
}

TEST(PasteboardDesktopTests, offersAllFormatsOfWhatItWrites)
{
    const qint64 before = pasteboard().changeCount();
    pasteboard().write(
        {{plainText, "Grüße"}, {u"public.html"_s, "<b>Gr&uuml;&szlig;e</b>"}, {u"public.rtf"_s, "{\\rtf1}"}});
    EXPECT_EQ(pasteboard().changeCount(), before + 1);
    EXPECT_EQ(paste(u"UTF8_STRING"_s), "Grüße");
    EXPECT_EQ(paste(u"STRING"_s), u"Grüße"_s.toLatin1());
    EXPECT_EQ(paste(u"text/html"_s), "<b>Gr&uuml;&szlig;e</b>");
    EXPECT_EQ(paste(u"text/rtf"_s), "{\\rtf1}");

    pasteboard().write({{u"public.file-url"_s, "file:///tmp/a%20b"}, {plainText, "file:///tmp/a%20b"}});
    EXPECT_EQ(paste(u"text/uri-list"_s), "file:///tmp/a%20b\r\n");
    EXPECT_EQ(paste(u"x-special/gnome-copied-files"_s), "copy\nfile:///tmp/a%20b");
    EXPECT_EQ(paste(u"UTF8_STRING"_s), "file:///tmp/a%20b");

    const QByteArray picture(5'000'000, 'p');
    pasteboard().write({{u"public.png"_s, picture}});
    EXPECT_TRUE(paste(u"image/png"_s) == picture);
}

TEST(PasteboardDesktopTests, outlivesAListOfFormatsThatNamesItself)
{
    pasteboard().write({{plainText, "still here"}});
    X11::Connection asker;
    const xcb_window_t window = asker.createHiddenWindow(0);
    const xcb_atom_t multiple = asker.atom("MULTIPLE");
    const xcb_atom_t list = asker.atom("LIST");
    const xcb_atom_t pairs[] = {multiple, list, asker.atom("UTF8_STRING"), asker.atom("TEXT")};
    xcb_change_property(asker, XCB_PROP_MODE_REPLACE, window, list, asker.atom("ATOM_PAIR"), 32, 4, pairs);
    xcb_convert_selection(asker, window, asker.atom("CLIPBOARD"), multiple, list, XCB_CURRENT_TIME);
    EXPECT_TRUE(comesTrue([&] { return asker.property(window, "TEXT") == "still here"; }));
}

TEST(PasteboardDesktopTests, leavesItsContentsToAClipboardManager)
{
    using namespace std::chrono_literals;
    X11::Connection manager;
    xcb_set_selection_owner(
        manager, manager.createHiddenWindow(0), manager.atom("CLIPBOARD_MANAGER"), XCB_CURRENT_TIME);
    ASSERT_NE(manager.selectionOwner("CLIPBOARD_MANAGER"), xcb_window_t(XCB_WINDOW_NONE));
    const std::jthread ending([] { X11::SelectionOwner().offer({{"UTF8_STRING", "last words"}}); });

    const auto event = manager.nextEvent(QDeadlineTimer(10s));
    ASSERT_TRUE(event && event->response_type == XCB_SELECTION_REQUEST);
    EXPECT_EQ(reinterpret_cast<const xcb_selection_request_event_t&>(*event).target, manager.atom("SAVE_TARGETS"));
    EXPECT_EQ(X11::SelectionTransfer("CLIPBOARD", 10s).read("UTF8_STRING", anySize), "last words");
}
