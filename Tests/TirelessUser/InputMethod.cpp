#include "InputMethod.h"

#include "Support/Programs.h"

#include <QDeadlineTimer>

#include <array>

using namespace Qt::StringLiterals;

namespace {

const QString korean = u"hangul"_s;
const QString latin = u"xkb:us::eng"_s;

constexpr ushort firstSyllable = 0xAC00, lastSyllable = 0xD7A3;
constexpr int endings = 28; // of which the first is none

// In the order in which they make up the syllables.
constexpr std::array consonants{
    "r", "R", "s", "e", "E", "f", "a", "q", "Q", "t", "T", "d", "w", "W", "c", "z", "x", "v", "g"};
constexpr std::array vowels{
    "k", "o", "i", "O", "j", "p", "u", "P", "h", "hk", "ho", "hl", "y", "n", "nj", "np", "nl", "b", "m", "ml", "l"};

}

InputMethod::InputMethod()
{
    // Each day has another home folder, where ibus and its programs would look for each other.
    qputenv("IBUS_ADDRESS_FILE", QFile::encodeName(m_folder.filePath(u"address"_s)));
    qputenv("QT_IM_MODULE", "ibus");

    QDir(m_folder.path()).mkpath(u"glib-2.0/settings"_s);
    QFile settings(m_folder.filePath(u"glib-2.0/settings/keyfile"_s));
    std::ignore = settings.open(QFile::WriteOnly);
    settings.write("[org/freedesktop/ibus/engine/hangul]\ndisable-latin-mode=true\n");
    settings.close();
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert(u"XDG_CONFIG_HOME"_s, m_folder.path());
    environment.insert(u"GSETTINGS_BACKEND"_s, u"keyfile"_s);
    m_process.setProcessEnvironment(environment);
    m_process.start(u"ibus-daemon"_s, {u"--panel"_s, u"disable"_s, u"--emoji-extension"_s, u"disable"_s});
    const QDeadlineTimer patience(std::chrono::minutes(1));
    for (QProcess choice; choice.exitCode() != 0 || choice.program().isEmpty(); choice.waitForFinished()) {
        if (patience.hasExpired())
            qFatal("The input method didn't start");
        choice.start(u"ibus"_s, {u"engine"_s, korean});
    }
}

InputMethod::~InputMethod()
{
    m_process.terminate();
    m_process.waitForFinished();
}

void InputMethod::choose(Script script)
{
    outputOf(u"ibus"_s, {u"engine"_s, script == Script::korean ? korean : latin});
}

QString InputMethod::keysFor(QChar syllable)
{
    if (syllable < QChar(firstSyllable) || syllable > QChar(lastSyllable))
        return {};
    const std::size_t number = (syllable.unicode() - firstSyllable) / endings;
    return QString::fromLatin1(consonants[number / vowels.size()]) + QLatin1StringView(vowels[number % vowels.size()]);
}
