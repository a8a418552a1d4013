#include "Media/SpeechListener.h"

#include "Processes/ChildProgram.h"
#include "System/Installation.h"

#include <QDir>
#include <QLocale>

#include <sysexits.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

QString SpeechListener::installedProgram() { return Installation::running().helperPath(u"DravlinListener"_s); }

QStringList SpeechListener::localeIDs() const
{
    QStringList known;
    if (!QFileInfo(program).isExecutable())
        return known;
    for (const QString& folder : QDir(models).entryList(QDir::Dirs | QDir::NoDotAndDotDot)) {
        if (const QString localeID = QLocale(folder).name(); !modelFiles(localeID).isEmpty())
            known.append(localeID);
    }
    return known;
}

bool SpeechListener::hasMicrophone(std::stop_token stop) const
{
    return ChildProgram{.program = program, .timeLimit = 5s}.run(stop).exitCode == EX_OK;
}

std::optional<int> SpeechListener::listen(const QString& localeID,
    const std::function<void(const QString& text)>& heard, std::stop_token finish, std::stop_token abandon) const
{
    const ChildProgram listener{
        .program = program,
        .arguments = modelFiles(localeID),
        .timeLimit = std::nullopt,
        .maximumOutputBytes = 16 * 1024 * 1024, // a line holds the whole recording
        .keptErrorBytes = 0, // a library's warning may quote what was said
        .timeToEnd = timeForLastWords,
        .abandoned = abandon,
        .onLine = [&](const QByteArray& text) { heard(QString::fromUtf8(text)); },
    };
    constexpr int crashed = -1;
    try {
        const int exitCode = listener.run(finish).exitCode.value_or(crashed);
        return exitCode == EX_OK ? std::nullopt : std::optional(exitCode);
    } catch (const Error<ChildProgramError>& error) {
        return error.kind == ChildProgramError::cancelled ? std::nullopt : std::optional(crashed);
    }
}

// As Debian's packages put them there: "en-us/en-us", "en-us/en-us.lm.bin" and "en-us/cmudict-en-us.dict".
QStringList SpeechListener::modelFiles(const QString& localeID) const
{
    const QString name = localeID.toLower().replace(u'_', u'-');
    const QString base = models + u'/' + name + u'/';
    const QStringList files = {base + name, base + name + ".lm.bin"_L1, base + "cmudict-"_L1 + name + ".dict"_L1};
    const bool isInstalled = std::ranges::all_of(files, [](const QString& path) { return QFile::exists(path); });
    return isInstalled ? files : QStringList();
}
