#pragma once

#include <QProcessEnvironment>

// All that the helper programs get, and what they add to for an extension. Dravlin's own variables may hold secrets.
inline QProcessEnvironment extensionEnvironment()
{
    using namespace Qt::StringLiterals;
    QProcessEnvironment environment;
    environment.insert(u"PATH"_s, u"/usr/bin:/bin"_s);
    environment.insert(u"LANG"_s, u"en_US.UTF-8"_s);
    environment.insert(u"LC_ALL"_s, u"en_US.UTF-8"_s);
    return environment;
}
