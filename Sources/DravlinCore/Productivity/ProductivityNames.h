#pragma once

#include "Ranking/LauncherTextRanker.h"

// What was typed to find a quicklink or snippet, in the forms that names are compared in.
struct ProductivityQuery {
    explicit ProductivityQuery(const QString& typed);

    QString trimmed;
    QString lowerCased;
    QString withSingleBlanks; // lower-cased as people write it
    QString normalized; // the same for comparing
    QString forRanking; // with blanks in place of separators too
};

// All that one quicklink or snippet is found by. Its names also call it up: an argument may be typed behind each of
// them, as in "wiki tabby cats".
class ProductivityNames {
public:
    ProductivityNames(const QString& title, const QStringList& aliases, const QStringList& tags);

    std::optional<int> relevance(const ProductivityQuery& query) const;

    // What is typed behind the longest name that fits, as far as possible in the user's own spelling.
    std::optional<QString> argument(const ProductivityQuery& query) const;

private:
    struct Invocation {
        QString lowerCased;
        QString normalized;
        qsizetype characters;
    };

    LauncherTextRanker::Candidate m_candidate;
    QStringList m_namesForRanking;
    QList<Invocation> m_longestFirst;
};
