#pragma once

#include <QRegularExpression>

#include <optional>

// Scores texts of any length, such as copied ones, as LauncherTextRanker does. But letters that merely follow each
// other somewhere count nothing in a long one, where any do. To normalize one of a megabyte takes longer than all else
// in a search, so long ones are searched as they are, with patterns that allow for what normalizing would change.
class LongTextRanker {
public:
    explicit LongTextRanker(const QString& normalizedQuery);

    std::optional<int> score(const QString& text) const;
    std::optional<int> scoreUtf8(QByteArrayView text) const;

private:
    bool has(QByteArrayView text, const QRegularExpression& pattern) const;

    QString m_query;
    QByteArray m_plainPart; // of the query
    QRegularExpression m_atWordStart;
    QRegularExpression m_anywhere;
};
