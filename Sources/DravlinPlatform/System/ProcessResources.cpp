#include "System/ProcessResources.h"

#include "Base/Error.h"
#include "Base/Files.h"

#include <QDir>
#include <QRegularExpression>

using namespace Qt::StringLiterals;

ProcessResources ProcessResources::current()
{
    const QString path = u"/proc/self/status"_s;
    const QString status = QString::fromLatin1(Files::read(path, 1 << 20));
    const auto number = [&](const QString& name) {
        const auto line = QRegularExpression(u"\n%1:\\s*(\\d+)"_s.arg(name)).match(status);
        if (!line.hasMatch())
            throw Error(FileError::unreadable, {path});
        return line.captured(1).toLongLong();
    };
    const QDir descriptors(
        u"/proc/self/fd"_s, {}, QDir::NoSort, QDir::AllEntries | QDir::System | QDir::NoDotAndDotDot);
    return {number(u"RssAnon"_s) * 1024, number(u"Threads"_s), descriptors.count()};
}
