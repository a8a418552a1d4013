#include "Base/Error.h"

#include "Base/Numbers.h"

#include <QStringList>

using namespace Qt::StringLiterals;

namespace {

QString quoted(const QString& text)
{
    QString quoted;
    for (const QChar character : text) {
        if (character == u'"' || character == u'\\')
            quoted += u'\\' + character;
        else if (character == u'\n')
            quoted += "\\n"_L1;
        else if (character == u'\r')
            quoted += "\\r"_L1;
        else if (character == u'\t')
            quoted += "\\t"_L1;
        else if (character.category() == QChar::Other_Control)
            quoted += "\\u{"_L1 + QString::number(character.unicode(), 16) + u'}';
        else
            quoted += character;
    }
    return u'"' + quoted + u'"';
}

QString printed(qint64 number) { return QString::number(number); }

// A real number shows that it is one: 25.0
QString printed(double number)
{
    const QByteArray text = Numbers::text(number);
    const bool isWhole =
        std::all_of(text.begin(), text.end(), [](char c) { return c == '-' || (c >= '0' && c <= '9'); });
    return QString::fromLatin1(isWhole ? text + ".0" : text);
}

QString printed(const QString& text) { return quoted(text); }

QString printed(const ErrorDetail& detail)
{
    const QString value = std::visit([](const auto& plain) { return printed(plain); }, detail.value);
    return detail.label.isEmpty() ? value : detail.label + ": "_L1 + value;
}

}

AnyError::AnyError(QLatin1StringView caseName, const std::vector<ErrorDetail>& details) : m_name(caseName)
{
    if (!details.empty()) {
        QStringList values;
        for (const ErrorDetail& detail : details)
            values.append(printed(detail));
        m_name += u'(' + values.join(", "_L1) + u')';
    }
    m_what = m_name.toUtf8();
}

void AnyError::setSentence(const QString& sentence)
{
    m_sentence = sentence;
    m_what = sentence.toUtf8();
}

QString errorName(const std::exception& error)
{
    const auto* ours = dynamic_cast<const AnyError*>(&error);
    return ours ? ours->name() : QString::fromUtf8(error.what());
}

QString errorSentence(const std::exception& error, const QString& otherwise)
{
    const auto* ours = dynamic_cast<const AnyError*>(&error);
    return ours ? ours->sentence().value_or(otherwise) : otherwise;
}
