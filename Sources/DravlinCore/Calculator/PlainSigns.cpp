#include "Calculator/PlainSigns.h"

#include "Text/WideSigns.h"

QString withPlainSigns(QString question)
{
    // Japanese input methods write these for the keys of "-", "/" and ".".
    question = withoutWideSigns(question);
    return question.replace(u'−', u'-').replace(u'ー', u'-').replace(u'・', u'/').replace(u'。', u'.');
}
