#include "Editors/RecordForm.h"

#include "Text/CanonicalText.h"
#include "Text/Words.h"

#include <QRegularExpression>
#include <QSet>

using namespace Qt::StringLiterals;

SaveAnswer RecordForm::answerTo(const Form::Reply& reply, const QString& title)
{
    return [reply, title](const std::optional<QString>& failure) {
        if (failure)
            reply.refuse(title, *failure);
        else
            reply.accept();
    };
}

TextField* RecordForm::addListField(
    Form& form, const QString& label, const QStringList& values, const QString& placeholder)
{
    return form.addField(label, values.join(", "_L1), placeholder);
}

QStringList RecordForm::commaList(const QString& text)
{
    QStringList values;
    QSet<QString> taken;
    static const QRegularExpression comma(u"[,،、，]"_s); // Persian and Japanese keyboards have others
    for (const QString& piece : text.split(comma)) {
        const QString value = inOneLine(piece);
        const QString key = CanonicalText::lowerCased(value);
        if (value.isEmpty() || taken.contains(key))
            continue;
        taken.insert(key);
        values.append(value);
    }
    return values;
}

std::optional<QString> RecordForm::optionalText(const QString& text) { return trimmedUnlessBlank(inOneLine(text)); }
