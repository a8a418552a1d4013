#include "ExtensionManager/ExtensionWords.h"

#include "Applications/Launch.h"
#include "Base/Files.h"
#include "Base/Reason.h"
#include "Look/Style/Palette.h"
#include "Network/BoundedHTTP.h"

#include <QFontMetrics>

QString shownName(const QString& name)
{
    constexpr int lineWidth = 340; // of an alert
    return QFontMetrics(fontOfSize(13)).elidedText(name.simplified(), Qt::ElideRight, lineWidth);
}

QString sentenceFor(const std::exception& error, const QString& failure)
{
    const bool isOfTheSystem = dynamic_cast<const Error<FileError>*>(&error)
        || dynamic_cast<const Error<HTTPError>*>(&error) || dynamic_cast<const Error<LaunchError>*>(&error);
    return isOfTheSystem ? withReasonBelow(failure, error) : errorSentence(error, failure);
}
