#pragma once

#include <QStringList>

#include <random>

// Words of a list in random order, the same in every run.
class RandomWords {
public:
    explicit RandomWords(const QString& list) : m_list(list.split(u' ')) { }

    QStringList some(int count)
    {
        QStringList chosen;
        while (chosen.size() < count)
            chosen.append(m_list[qsizetype(m_random() % std::size_t(m_list.size()))]);
        return chosen;
    }
    QString text(int wordCount) { return some(wordCount).join(u' '); }

private:
    const QStringList m_list;
    std::mt19937 m_random{1};
};
