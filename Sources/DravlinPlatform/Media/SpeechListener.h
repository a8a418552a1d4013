#pragma once

#include <QStringList>

#include <chrono>
#include <functional>
#include <optional>
#include <stop_token>

// The helper program that opens the microphone and writes down what is said. Neither sound nor text leaves the machine.
struct SpeechListener {
    static QString installedProgram();

    QString program = installedProgram();
    QString models = QStringLiteral("/usr/share/pocketsphinx/model"); // a folder for each locale
    std::chrono::milliseconds timeForLastWords = std::chrono::minutes(1); // a slow machine is behind

    // The identifiers of the locales that it understands, such as "en_US". None means that there is no engine. Quick
    // enough for the main thread.
    QStringList localeIDs() const;
    // Asks the sound server, and never opens the microphone. Blocks; throws ChildProgramError.
    bool hasMicrophone(std::stop_token stop = {}) const;

    // Has the microphone open until `finish` is stopped. `heard` gets everything that was said so far, again and again:
    // nothing at first, as soon as there is sound, and the last words after the stop. Stopping `abandon` ends it all at
    // once. Blocks, and gives the number of the error if it was one that ended it; a crash has -1.
    std::optional<int> listen(const QString& localeID, const std::function<void(const QString& text)>& heard,
        std::stop_token finish, std::stop_token abandon) const;

private:
    QStringList modelFiles(const QString& localeID) const;
};
