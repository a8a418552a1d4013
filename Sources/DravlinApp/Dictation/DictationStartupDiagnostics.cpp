#include "Dictation/DictationStartupDiagnostics.h"

#include "Base/Date.h"
#include "Base/Error.h"
#include "Base/Files.h"
#include "Base/UserFolders.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

QString DictationStartupDiagnostics::logFile() { return UserFolders::state() + "/dictation-latest.log"_L1; }

void DictationStartupDiagnostics::reset()
{
    try {
        Files::createFolder(UserFolders::state());
        Files::write(logFile(), QByteArray());
        mark(u"start-pressed"_s);
    } catch (const Error<FileError>&) {
    }
}

void DictationStartupDiagnostics::mark(const QString& step)
{
    static const QRegularExpression stepName(QRegularExpression::anchoredPattern(u"[a-z0-9.-]+"_s));
    if (!stepName.match(step).hasMatch())
        return;
    const QByteArray line = (ISO8601::text(currentDate()) + u' ' + step + u'\n').toUtf8();
    QFile log(logFile());
    if (log.open(QIODevice::Append | QIODevice::ExistingOnly)) {
        log.write(line);
        return;
    }
    try {
        Files::createFolder(UserFolders::state());
        Files::write(logFile(), line);
    } catch (const Error<FileError>&) {
    }
}
