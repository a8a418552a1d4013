#pragma once

#include <QString>

#include <exception>

// How the windows for extensions word what others made.

// Of a publisher or an extension, on one line. A longer name could bring a fingerprint of its own, and push the real
// one out of sight.
QString shownName(const QString& name);

// Packages and the gallery have sentences for their errors. For the disk and the network, the window has one.
QString sentenceFor(const std::exception& error, const QString& otherwise);
