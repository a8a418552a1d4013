#pragma once

#include <QStringList>

// How people choose among the locales that speech recognition understands.
namespace DictationLanguages {

// "English (United States) — en_US • On-device": each language has its own name for itself.
QString title(const QString& localeID);
// By their names in natural order.
QStringList sorted(const QStringList& localeIDs);

// The one that was chosen before, else the first of the user's languages that is there, if only as spoken elsewhere.
// Nothing where nothing is available.
QString preferredOnDeviceLocaleID(
    const QStringList& availableLocaleIDs, const QString& previousSelection, const QStringList& userLanguages);

}
