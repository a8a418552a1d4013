#pragma once

#include <QRegularExpression>

#include <optional>

// Scores texts of any length, such as copied ones, as LauncherTextRanker does. To normalize one of a megabyte takes
// longer than all else in a search, so long ones are searched as they are, with patterns that allow for what
// normalizing would change.
class LongTextRanker {
public:
    explicit LongTextRanker(const QString& normalizedQuery);

    std::optional<int> score(const QString& text) const;

private:
    QString m_query;
    QRegularExpression m_atWordStart;
    QRegularExpression m_anywhere;
    QRegularExpression m_letterByLetter; // with anything in between
};
