#include "Workspace/DictationTranscriptAccumulator.h"

#include "Text/CanonicalText.h"
#include "Text/Words.h"

#include <algorithm>

namespace {

// Whether the next text is another utterance, rather than the recogniser's better guess at the current one.
bool beginsAnotherUtterance(const QString& next, const QString& current)
{
    const QStringList spoken = words(CanonicalText::lowerCased(current));
    const QStringList heard = words(CanonicalText::lowerCased(next));
    if (spoken.size() < 2 || CanonicalText::startsWith(next, current) || CanonicalText::startsWith(current, next))
        return false;

    const qsizetype shorter = std::min(spoken.size(), heard.size());
    const auto firstDifference = std::mismatch(spoken.begin(), spoken.end(), heard.begin(), heard.end()).first;
    if (firstDifference - spoken.begin() >= std::max<qsizetype>(1, shorter / 2))
        return false;
    const auto shared =
        std::count_if(heard.begin(), heard.end(), [&](const QString& word) { return spoken.contains(word); });
    return 5 * shared < 3 * shorter; // fewer than three words in five
}

}

QString DictationTranscriptAccumulator::ingest(const DictationResult& result)
{
    const QString next = result.text.simplified();
    if (next.isEmpty())
        return rendered();
    if (beginsAnotherUtterance(next, current))
        commitCurrent();
    current = next;
    if (result.isFinal)
        commitCurrent();
    return rendered();
}

QString DictationTranscriptAccumulator::rendered() const
{
    QString transcript;
    for (const QString& segment : current.isEmpty() ? committed : committed + QStringList(current)) {
        if (!transcript.isEmpty() && !transcript.back().isSpace()) // as after a line break of the user's
            transcript += u' ';
        transcript += segment;
    }
    return transcript;
}

void DictationTranscriptAccumulator::commitCurrent()
{
    const QString segment = current.simplified();
    // Recognisers may report a final result twice.
    if (!segment.isEmpty() && (committed.isEmpty() || !CanonicalText::equal(committed.last(), segment)))
        committed.append(segment);
    current.clear();
}
