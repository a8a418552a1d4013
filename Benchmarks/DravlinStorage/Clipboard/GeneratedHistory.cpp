#include "DravlinStorage/Clipboard/GeneratedHistory.h"

#include <QUuid>

#include <random>

using namespace Qt::StringLiterals;

namespace {

class TextGenerator {
public:
    TextGenerator()
    {
        // The words that every text is full of, most frequent first, and 20,000 made-up ones behind them.
        m_words =
            u"the of and to a in is it you that he was for on are with as his they be at one have this from or had "
            "by but some what there we can out other were all your when up use word how said an each she which do "
            "their time if will way about many then them would write like so these her long make thing see him two "
            "has look more day could go come did my sound no most number who over"_s.split(u' ');
        const QStringList beginnings =
            u"s c p d m a b re t f l in con h g w e un pro n o st tr ch sh v br cr pl gr"_s.split(u' ');
        const QStringList middles = u"a e i o u ar en il or ea st ic an er in al on at et us"_s.split(u' ');
        const QStringList endings = u"t n ted ring ly tion ment s ness der ble ry nd l m ck sh"_s.split(u' ');
        while (m_words.size() < 20'000) {
            QString word = anyOf(beginnings);
            for (int syllables = number(1, 3); syllables > 1; --syllables)
                word += anyOf(middles) + anyOf(beginnings);
            m_words.append(word + anyOf(middles) + anyOf(endings));
        }
        std::vector<double> frequencies;
        for (qsizetype rank = 0; rank < m_words.size(); ++rank)
            frequencies.push_back(1 / (double(rank) + 2.7));
        m_anyWord = std::discrete_distribution<int>(frequencies.begin(), frequencies.end());
    }

    int number(int least, int most) { return std::uniform_int_distribution(least, most)(m_random); }
    const QString& anyOf(const QStringList& texts) { return texts[number(0, int(texts.size()) - 1)]; }

    QString text()
    {
        const bool isLong = number(1, 500) == 1;
        const int length = isLong ? number(1'000, 5'000) : 5 + int(std::exponential_distribution(1.0 / 12)(m_random));
        QString text = m_words[m_anyWord(m_random)];
        for (int count = 1; count < length; ++count)
            text += (number(1, 12) == 1 ? ", "_L1 : " "_L1) + m_words[m_anyWord(m_random)];
        return text;
    }

private:
    std::mt19937 m_random{1};
    QStringList m_words;
    std::discrete_distribution<int> m_anyWord;
};

}

QList<PendingStoredItem> generatedHistory(int itemCount)
{
    const QStringList applications = u"Files Firefox Mail Terminal Text Writer"_s.split(u' ');
    TextGenerator generator;
    QList<PendingStoredItem> items;
    for (int index = 0; index < itemCount; ++index) {
        const QString id = QUuid::createUuidV5(QUuid(), QString::number(index)).toString(QUuid::WithoutBraces);
        const QString application = generator.anyOf(applications);
        const bool isImage = generator.number(1, 20) == 1;
        const Date capturedAt(std::chrono::seconds(1'700'000'000 + 400 * index));
        items.append({.id = id,
            .contentKind = isImage ? StoredClipboardContentKind::image : StoredClipboardContentKind::text,
            .normalizedText = isImage ? std::nullopt : std::optional(generator.text()),
            .sourceBundleID = u"org.example."_s + application,
            .sourceDisplayName = application,
            .contentHash = id,
            .fingerprintVersion = u"normalized-sha256-v2"_s,
            .createdAt = capturedAt,
            .lastCapturedAt = capturedAt,
            .metadataJSON = u"{}"_s});
    }
    return items;
}

QStringList generatedSearches(int wordCount)
{
    constexpr int searchCount = 12;
    TextGenerator generator;
    QStringList searches;
    while (searches.size() < searchCount) {
        QStringList words = generator.text().remove(u',').split(u' ');
        words.removeDuplicates();
        if (words.size() < wordCount)
            continue;
        QStringList typed;
        for (int word = 0; word < wordCount; ++word)
            typed.append(words.takeAt(generator.number(0, int(words.size()) - 1)));
        typed.last().truncate(generator.number(1, int(typed.last().size())));
        searches.append(typed.join(u' '));
    }
    return searches;
}
