#pragma once

#include "Productivity/ProductivityDocument.h"
#include "Productivity/ProductivityNames.h"

struct QuicklinkMatch {
    Quicklink quicklink;
    int score = 0;
    std::optional<QString> argument = std::nullopt; // typed behind one of its names

    bool operator==(const QuicklinkMatch&) const = default;
};

struct SnippetMatch {
    Snippet snippet;
    int score = 0;
    std::optional<QString> argument = std::nullopt;

    bool operator==(const SnippetMatch&) const = default;
};

// Quicklinks and snippets, ready to be searched at every keystroke.
class ProductivitySearchIndex {
public:
    explicit ProductivitySearchIndex(const ProductivityDocument& document);

    // The best matches, from 1 to 200 of them. An empty query matches everything.
    QList<QuicklinkMatch> quicklinks(const QString& query, int limit) const;

    // Without those that the application which would get the text isn't allowed.
    QList<SnippetMatch> snippets(
        const QString& query, const std::optional<QString>& targetBundleIdentifier, int limit) const;
    // Those that it leaves out.
    QList<SnippetMatch> snippetsForOthers(
        const QString& query, const std::optional<QString>& targetBundleIdentifier, int limit) const;

private:
    template <typename Record>
    struct Entry {
        Record record;
        QString title;
        ProductivityNames names;
    };

    template <typename Match, typename Record, typename IsIncluded>
    static QList<Match> search(
        const QList<Entry<Record>>& entries, const QString& typed, int limit, IsIncluded isIncluded);

    QList<Entry<Quicklink>> m_quicklinks;
    QList<Entry<Snippet>> m_snippets;
};

// The same searches where records are searched only once.
namespace ProductivitySearchEngine {

QList<QuicklinkMatch> quicklinks(const QList<Quicklink>& records, const QString& query, int limit);
QList<SnippetMatch> snippets(const QList<Snippet>& records, const QString& query,
    const std::optional<QString>& targetBundleIdentifier, int limit);

}
