#pragma once

#include <QProcess>
#include <QTemporaryDir>

// Brings each key to the programs on this desktop, as on most people's, and makes Korean out of Latin letters. Comes
// before the application, which else doesn't know of it.
class InputMethod {
public:
    enum class Script { latin, korean };

    InputMethod();
    ~InputMethod();

    // For all windows. What the last one still holds is finished.
    static void choose(Script script);
    // The letters on the keys for this one, or nothing where it isn't Korean.
    static QString keysFor(QChar syllable);

private:
    const QTemporaryDir m_folder;
    QProcess m_process;
};
