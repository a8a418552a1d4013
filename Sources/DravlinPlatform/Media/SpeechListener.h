#pragma once

#include "Base/Error.h"

#include <functional>
#include <stop_token>

enum class SpeechListenerError { failed }; // carries its exit code, or -1 after a crash

// The helper program that opens the microphone and writes down what is said. Neither sound nor text leaves the machine.
struct SpeechListener {
    static QString installedProgram();

    QString program = installedProgram();
    QString models = QStringLiteral("/usr/share/pocketsphinx/model"); // a folder for each locale

    // The identifiers of the locales that it understands, such as "en_US". None means that there is no engine. Quick
    // enough for the main thread.
    QStringList localeIDs() const;
    // Asks the sound server, and never opens the microphone. Blocks; throws ChildProgramError.
    bool hasMicrophone(std::stop_token stop = {}) const;

    // Has the microphone open until `finish` is stopped. `heard` gets everything that was said so far, again and again:
    // nothing at first, as soon as there is sound, and the last words after the stop. Stopping `abandon` ends it all at
    // once. Blocks; throws SpeechListenerError or ChildProgramError.
    void listen(const QString& localeID, const std::function<void(const QString& text)>& heard, std::stop_token finish,
        std::stop_token abandon) const;

private:
    QStringList modelFiles(const QString& localeID) const;
};
