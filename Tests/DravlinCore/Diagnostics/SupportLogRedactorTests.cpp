#include "Diagnostics/SupportLogRedactor.h"

#include "Support/Testing.h"

#include <limits>

using namespace Qt::StringLiterals;

TEST(SupportLogRedactorTests, hidesWhatIsNobodyElsesBusiness)
{
    const QString half = QChar(0xD800);
    const QString asUtf8 = QString::fromUtf8(half.toUtf8()); // a question mark or nothing, as Qt has it
    const std::pair<QString, QString> cases[] = {
        {u"\n\n Started in 0.2 s, no errors. \n"_s, u"Started in 0.2 s, no errors."_s},
        {u"bearer\u00A0abcd1234 Bearer abc1234"_s, u"Bearer <redacted> Bearer abc1234"_s},
        {u"Api-Key : s3cret; next, password=x"_s, u"Api-Key=<redacted>; next, password=<redacted>"_s},
        {u"token=Bearer abcdefgh"_s, u"token=<redacted> <redacted>"_s},
        {u"mail jo.doe+x@example.org!"_s, u"mail <redacted-email>!"_s},
        {u"/Users/somebody/Library /users/a"_s, u"/Users/<redacted-user>/Library /Users/<redacted-user>"_s},
        {u"/home/somebody/.cache"_s, u"/home/<redacted-user>/.cache"_s},
        {u"half a pair "_s + half + u" token=x"_s, u"half a pair "_s + asUtf8 + u" token=<redacted>"_s},
    };
    for (const auto& [text, redacted] : cases)
        EXPECT_EQ(SupportLogRedactor::redact(text, 8192), redacted);
}

TEST(SupportLogRedactorTests, hidesTheNameOfAHomeFolderElsewhere)
{
    const QByteArray home = qgetenv("HOME");
    qputenv("HOME", "/srv/people/anna maria");
    EXPECT_EQ(
        SupportLogRedactor::redact(u"/srv/people/anna maria/notes"_s, 8192), u"/srv/people/<redacted-user>/notes"_s);
    qputenv("HOME", "/");
    EXPECT_EQ(SupportLogRedactor::redact(u"/ and /srv"_s, 8192), u"/ and /srv"_s);
    qputenv("HOME", home);
}

TEST(SupportLogRedactorTests, leavesNoHalfSecretWhereItCuts)
{
    struct Case {
        QString text;
        qsizetype maximumBytes;
        QString redacted;
    };
    const Case cases[] = {
        {u"abc"_s, -1, u""_s},
        {u"abc"_s, std::numeric_limits<qsizetype>::max(), u"abc"_s},
        {u"abc €"_s, 6, u"abc \uFFFD"_s},
        {u"abc €"_s, 7, u"abc €"_s},
        {u"ok Bearer abcdefgh ijk"_s, 15, u"ok Bearer <redacted>"_s},
        {u"ok jo@example.org ok"_s, 9, u"ok <redacted-email>"_s},
        {u"password: Bearer abcdefgh"_s, 20, u"password=<redacted> <redacted>"_s},
        {u"/home/jürgen/a"_s, 8, u"/home/<redacted-user>"_s}, // inside the ü
        {u"ok jo@example.org ok"_s, 17, u"ok <redacted-email>"_s},
        {u"ok; jo@example.org"_s, 3, u"ok;"_s},
    };
    for (const auto& [text, maximumBytes, redacted] : cases)
        EXPECT_EQ(SupportLogRedactor::redact(text, maximumBytes), redacted);
}
