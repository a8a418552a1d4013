#include "Pasteboard.h"

#include "Clipboard/ClipboardCapturePolicy.h"
#include "Support/ClipboardOwner.h"
#include "Support/Programs.h"
#include "Support/Testing.h"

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

TEST(PasteboardDesktopTests, givesEachCopiedFileAnItem)
{
    const QByteArray addresses = "# two files\r\nfile:///tmp/a%20b\r\nfile:///tmp/c\r\n";
    struct {
        QByteArray text;
        bool isKept;
    } const cases[] = {{"/tmp/a b\n/tmp/c", false}, {"file:///tmp/a%20b\nfile:///tmp/c\n", false}, {"notes", true}};
    for (const auto& [text, isKept] : cases) {
        const ClipboardOwner fileManager({{"text/uri-list", addresses}, {"UTF8_STRING", text}});
        const auto contents = pasteboard().contents();
        ASSERT_EQ(contents->itemTypes().size(), 2);
        EXPECT_EQ(contents->data(0, u"public.file-url"_s, anySize), "file:///tmp/a%20b");
        EXPECT_EQ(contents->data(1, u"public.file-url"_s, anySize), "file:///tmp/c");
        EXPECT_EQ(contents->data(0, plainText, anySize).has_value(), isKept) << text.toStdString();
    }
}

TEST(PasteboardDesktopTests, marksWhatPasswordManagersCopy)
{
    struct {
        QByteArray hint;
        bool isConcealed;
    } const cases[] = {{"secret", true}, {"public", false}};
    for (const auto& [hint, isConcealed] : cases) {
        const ClipboardOwner passwordManager({{"x-kde-passwordManagerHint", hint}, {"UTF8_STRING", "hunter2"}});
        const QSet<QString> types = pasteboard().typeNames();
        EXPECT_EQ(types.contains(ClipboardSensitiveSourcePolicy::concealedType), isConcealed) << hint.toStdString();
    }
}

TEST(PasteboardDesktopTests, losesLittleTimeOnBadOwners)
{
    struct {
        Manner manner;
        DesktopError error;
    } const cases[] = {{Manner::silent, DesktopError::noAnswer}, {Manner::dying, DesktopError::noAnswer},
        {Manner::endless, DesktopError::tooLarge}};
    for (const auto& [manner, error] : cases) {
        const ClipboardOwner owner({{"UTF8_STRING", ""}, {"text/html", ""}}, manner);
        const auto contents = pasteboard().contents();
        QElapsedTimer timer;
        timer.start();
        EXPECT_EQ(errorOf<DesktopError>([&] { contents->data(0, plainText, 1'000'000); }), error);
        if (error == DesktopError::noAnswer) { // and it isn't asked again for each format
            EXPECT_EQ(contents->data(0, u"public.html"_s, anySize), std::nullopt);
        }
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
