#include "Extensions/ExtensionEnvironment.h"

#include <locale.h>

using namespace Qt::StringLiterals;

namespace {

// Programs that get a locale which isn't there take each byte for a letter. The second has no words of its own, and is
// there everywhere. It outweighs LANG.
QString localeInUTF8()
{
    const locale_t english = newlocale(LC_ALL_MASK, "en_US.UTF-8", nullptr);
    if (!english)
        return u"C.UTF-8"_s;
    freelocale(english);
    return u"en_US.UTF-8"_s;
}

}

QProcessEnvironment extensionEnvironment()
{
    static const QString everything = localeInUTF8();
    QProcessEnvironment environment;
    environment.insert(u"PATH"_s, u"/usr/bin:/bin"_s);
    environment.insert(u"LANG"_s, u"en_US.UTF-8"_s);
    environment.insert(u"LC_ALL"_s, everything);
    return environment;
}
