#pragma once

#include <QStringList>

#include <optional>

// The words between runs of white space. What counts as white space is QChar::isSpace, so QString::trimmed() and
// QString::simplified() go with it.
QStringList words(const QString& text);

// Without its outer blanks; nothing for what is absent or blank.
std::optional<QString> trimmedUnlessBlank(const std::optional<QString>& text);

// As a field of one line shows it, without its outer blanks: pasted line breaks stand there as blanks.
QString inOneLine(const QString& text);

// "1 contact", "2 contacts"
QString counted(qsizetype count, const QString& thing);
