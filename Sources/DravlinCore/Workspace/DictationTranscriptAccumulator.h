#pragma once

#include <QStringList>

// What a speech recogniser makes of the utterance so far. It may change its mind until the result is final.
struct DictationResult {
    QString text;
    bool isFinal = false;
};

// Joins the results of a recogniser to one transcript. A recogniser may begin another utterance without having given a
// final result for the last one; its words are kept then.
struct DictationTranscriptAccumulator {
    QStringList committed; // finished segments
    QString current; // the segment that may still change

    // Returns the whole transcript.
    QString ingest(const DictationResult& result);
    QString rendered() const;
    void commitCurrent();
    void reset() { *this = {}; }

    bool operator==(const DictationTranscriptAccumulator&) const = default;
};
