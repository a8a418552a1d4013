#include "System/OwnOfDesktop.h"

#include "System/PreferenceSuite.h"

QString ownOfDesktop(const QString& suite, const QString& key)
{
    const QString own = key + u'.' + qEnvironmentVariable("XDG_CURRENT_DESKTOP");
    PreferenceSuite preferences(suite);
    if (preferences.value(key).isNull())
        return own;
    try {
        preferences.change([&](Json::Object& values) {
            if (values.contains(key)) // else another thread was quicker
                values[own] = values.take(key);
        });
        return own;
    } catch (const Error<FileError>&) {
        return key; // where it still stands
    }
}
