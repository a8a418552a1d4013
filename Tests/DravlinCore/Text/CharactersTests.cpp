#include "Text/Characters.h"

#include "Support/Testing.h"

#include <random>

using namespace Qt::StringLiterals;

TEST(CharactersTests, countsAndCutsWhatAReaderSees)
{
    struct Case {
        QString text;
        QStringList characters;
    };
    const Case cases[] = {
        {u""_s, {}}, {u"abc"_s, {u"a"_s, u"b"_s, u"c"_s}}, {u"añb"_s, {u"a"_s, u"ñ"_s, u"b"_s}},
        {u"an\u0303b"_s, {u"a"_s, u"n\u0303"_s, u"b"_s}}, // accent of its own
        {u"“á”\u0303–"_s, {u"“"_s, u"á"_s, u"”\u0303"_s, u"–"_s}}, // on a quotation mark
        {u"x\r\ny"_s, {u"x"_s, u"\r\n"_s, u"y"_s}}, {u"👩‍👩‍👧a"_s, {u"👩‍👩‍👧"_s, u"a"_s}},
        {u"🇩🇪🇫🇷"_s, {u"🇩🇪"_s, u"🇫🇷"_s}}, {u"각"_s, {u"각"_s}}, // Korean in parts
        {QString(QChar(0xD800)) + u'a', {QString(QChar(0xD800)), u"a"_s}}, // half a surrogate pair
    };
    for (const auto& [text, characters] : cases) {
        EXPECT_EQ(Characters::split(text), characters);
        EXPECT_EQ(Characters::count(text), characters.size()) << text.toStdString();
        for (qsizetype cut = 0; cut <= characters.size() + 1; ++cut) {
            const QString head = characters.first(std::min(cut, characters.size())).join(QString());
            EXPECT_EQ(Characters::first(text, cut), head);
            EXPECT_EQ(Characters::withoutFirst(text, cut), text.sliced(head.size()));
            EXPECT_EQ(Characters::position(text, head.size()), std::min(cut, characters.size()));
        }
    }
    EXPECT_EQ(Characters::first(u"abc"_s, -1), u""_s);
    EXPECT_EQ(Characters::position(u"👩‍👩‍👧a", 3), 0) << "an offset inside a character";
}

TEST(CharactersTests, findsWholeCharactersAlone)
{
    EXPECT_EQ(Characters::indexOf(u"🇩🇪🇫🇷", u"🇪🇫"), -1);
    EXPECT_EQ(Characters::indexOf(u"n\u0303 n", u"n"), 3);

    // Every length and place counts, since long texts are looked through in stretches.
    std::mt19937 random(1);
    const auto randomText = [&random](std::size_t longest) {
        QString text(qsizetype(random() % longest + 1), u'a');
        for (QChar& letter : text)
            letter = random() % 8 == 0 ? u'b' : u'a';
        return text;
    };
    for (int round = 0; round < 20'000; ++round) {
        const QString text = randomText(300), part = randomText(round % 2 == 0 ? 10 : 100);
        const qsizetype from = qsizetype(random() % 3) * text.size() / 2;
        ASSERT_EQ(Characters::indexOf(text, part, from), text.indexOf(part, from))
            << text.toStdString() << " / " << part.toStdString();
    }
}
