#include "Steps.h"

#include <QBuffer>
#include <QImage>

using namespace Qt::StringLiterals;

namespace {

using enum ClipboardOwner::Manner;

// Of a program that is well-behaved, or at least gives what was copied in the end.
ClipboardOwner::Manner drawManner(Dice& dice) { return dice.pick(std::array{honest, honest, honest, busy, slow}); }

void copy(Person& person, const QMap<QByteArray, QByteArray>& formats, const QString& line)
{
    person.note(u"copies “%1”"_s.arg(line));
    person.copy(formats, drawManner(person.dice));
    person.expected.rememberCopy(line);
}

void copyText(Person& person)
{
    const QString text = person.dice.anyWord() + u' ' + person.dice.anyWord();
    person.copyText(text, drawManner(person.dice));
}

void copyTheSameAgain(Person& person)
{
    const QStringList texts = person.expected.copiedTexts();
    if (!texts.isEmpty())
        person.copyText(person.dice.pick(texts), drawManner(person.dice));
}

void copyFormattedText(Person& person)
{
    const QString text = person.dice.anyWord() + u' ' + person.dice.anyWord();
    copy(person, {{"UTF8_STRING", text.toUtf8()}, {"text/html", "<b>" + text.toUtf8() + "</b>"}},
        "formatted "_L1 + text);
}

void copyPicture(Person& person)
{
    QByteArray file;
    QString name;
    do {
        QImage picture(20 + person.dice.below(200), 20 + person.dice.below(200), QImage::Format_RGB32);
        picture.fill(person.dice.below(0xFFFFFF));
        QBuffer buffer(&file);
        picture.save(&buffer, "PNG");
        name = u"image %1"_s.arg(file.size());
    } while (person.expected.copies.contains(name)); // they would take it for the same one
    copy(person, {{"image/png", file}}, name);
}

void copyFile(Person& person)
{
    const QString address = u"file://%1/Projects/%2.txt"_s.arg(QDir::homePath(), person.dice.pick(person.files));
    copy(person,
        {{"text/uri-list", address.toUtf8() + "\r\n"}, {"x-special/gnome-copied-files", "copy\n" + address.toUtf8()}},
        "file_url "_L1 + address);
}

void copyAddress(Person& person)
{
    const QString address = u"https://%1.example/"_s.arg(person.dice.word());
    copy(
        person, {{"text/uri-list", address.toUtf8() + "\r\n"}, {"UTF8_STRING", address.toUtf8()}}, "url "_L1 + address);
}

void copyColor(Person& person)
{
    const QString color = u"#%1"_s.arg(person.dice.below(0x1000000), 6, 16, QChar(u'0'));
    copy(person, {{"UTF8_STRING", color.toUtf8()}}, "color "_L1 + color);
}

void copySecret(Person& person)
{
    const QString secret = person.dice.word() + person.dice.word();
    person.note(u"copies the secret “%1”"_s.arg(secret));
    person.copy({{"UTF8_STRING", secret.toUtf8()}, {"x-kde-passwordManagerHint", "secret"}});
    person.secrets.append(secret);
    person.hesitate();
}

void copyFromAHangingProgram(Person& person)
{
    person.note(u"copies in a program that then hangs or ends"_s);
    person.copy({{"UTF8_STRING", "never"}}, person.dice.pick(std::array{frozen, silent, endless, dying}));
    person.hesitate();
}

void closeCopyingProgram(Person& person) { person.closeCopyingProgram(); }

constexpr Step steps[] = {
    {"copies a text", 8, copyText},
    {"copies the same again", 2, copyTheSameAgain},
    {"copies a formatted text", 2, copyFormattedText},
    {"copies a picture", 1, copyPicture},
    {"copies a file", 1, copyFile},
    {"copies an address", 1, copyAddress},
    {"copies a color", 1, copyColor},
    {"copies a secret", 2, copySecret},
    {"copies in a program that hangs", 1, copyFromAHangingProgram},
    {"closes the program from which they copied", 1, closeCopyingProgram},
};

}

std::span<const Step> copySteps() { return steps; }
