#pragma once

#include <QString>

namespace SupportLogRedactor {

// The beginning of a log, fit to be shown to others: without access tokens, passwords, e-mail addresses and the names
// that home folders carry. The limit counts what is taken of the log in UTF-8; the marks put in can make it longer.
// Only a self-check calls it: Dravlin shows its log to nobody.
QString redact(const QString& text, qsizetype maximumBytes);

}
