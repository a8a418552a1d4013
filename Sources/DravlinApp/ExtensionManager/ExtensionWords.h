#pragma once

#include <QString>

#include <exception>

// How the windows for extensions word what others made.

// Of a publisher or an extension, on one line. A longer name could bring a fingerprint of its own, and push the real
// one out of sight.
QString shownName(const QString& name);

// Packages and the gallery have whole sentences for their errors. The disk, the network and other programs only know
// why it failed, and the window says what did. The reason stands on a line of its own.
QString sentenceFor(const std::exception& error, const QString& failure);
