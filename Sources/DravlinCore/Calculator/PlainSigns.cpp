#include "Calculator/PlainSigns.h"

#include "Text/ASCIISigns.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

QString withPlainSigns(QString question, DecimalSign decimalSign)
{
    // Japanese input methods write these for the keys of "-", "/" and ".".
    question = withASCIISigns(question);
    question.replace(u'−', u'-').replace(u'ー', u'-').replace(u'・', u'/').replace(u'。', u'.');
    if (decimalSign == DecimalSign::point)
        return question;
    // Numbers are copied with such blanks between their thousands. Points can only stand for these where the question
    // has a comma, too, as in "1.000 - 1,5": 1.250 alone may be meant either way, and "1,234.567" is an English number.
    static const QRegularExpression hardBlank(uR"((?<=\d)[\x{A0}\x{202F}](?=\d{3}))"_s);
    static const QRegularExpression blank(uR"((?<=\d) (?=\d{3}( \d{3}){0,6},\d))"_s);
    static const QRegularExpression point(uR"((?<=\d)(?<!\b0|,\d{3})\.(?=\d{3}(?!\d)))"_s);
    if (question.contains(u','))
        question.remove(blank).remove(point);
    return question.remove(hardBlank).replace(u',', u'.');
}
