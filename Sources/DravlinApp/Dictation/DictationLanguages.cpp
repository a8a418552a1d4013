#include "Dictation/DictationLanguages.h"

#include "Text/NaturalOrder.h"

#include <QLocale>

#include <unicode/locid.h>

using namespace Qt::StringLiterals;

namespace {

QString displayName(const QString& localeID)
{
    const icu::Locale locale(localeID.toUtf8().constData());
    icu::UnicodeString name;
    locale.getDisplayName(locale, name);
    return QStringView(name.getBuffer(), name.length()).toString();
}

}

QString DictationLanguages::title(const QString& localeID)
{
    return u"%1 — %2 • On-device"_s.arg(displayName(localeID), localeID);
}

QStringList DictationLanguages::sorted(const QStringList& localeIDs)
{
    QStringList sorted = localeIDs;
    std::ranges::stable_sort(sorted, [](const QString& left, const QString& right) {
        return NaturalOrder::compare(displayName(left), displayName(right)) < 0;
    });
    return sorted;
}

QString DictationLanguages::preferredOnDeviceLocaleID(
    const QStringList& availableLocaleIDs, const QString& previousSelection, const QStringList& userLanguages)
{
    if (availableLocaleIDs.contains(previousSelection))
        return previousSelection;
    QStringList inOrder = availableLocaleIDs;
    inOrder.sort();
    for (const QString& language : userLanguages) {
        const QLocale locale(language);
        if (inOrder.contains(locale.name()))
            return locale.name();
        for (const QString& localeID : std::as_const(inOrder)) {
            if (locale.language() != QLocale::C && QLocale(localeID).language() == locale.language())
                return localeID;
        }
    }
    return inOrder.value(0);
}
