#include "Workspace/DictationTranscriptAccumulator.h"

#include "Support/Testing.h"

using namespace Qt::StringLiterals;

TEST(DictationTranscriptAccumulatorTests, tellsRevisionsFromNewUtterances)
{
    struct Case {
        QString current, next;
        bool isAnother;
    };
    const Case cases[] = {
        {u""_s, u"turn on the lights"_s, false},
        {u"turn on the ligh"_s, u"turn on the lights"_s, false},
        {u"turn on the lights"_s, u"turn on"_s, false},
        {u"turn on the lights"_s, u"what is the weather"_s, true},
        {u"lights"_s, u"what is the weather"_s, false}, // one word is always a guess
        {u"i want to by milk"_s, u"i want to buy milk"_s, false},
        {u"know the answer"_s, u"no the answer"_s, false},
        {u"hello there"_s, u"Hello there friend"_s, false},
        {u"a b c d e"_s, u"x c b a y"_s, false}, // three words in five are the same
        {u"a b c d e"_s, u"x b a y z"_s, true},
        {u"a b c d e f"_s, u"a b x y z w"_s, true}, // two of six at the start are too few
        {u"a b c d e f"_s, u"a b c x y z"_s, false},
    };
    for (const auto& [current, next, isAnother] : cases) {
        DictationTranscriptAccumulator transcript;
        transcript.ingest({current});
        transcript.ingest({next});
        EXPECT_EQ(transcript.committed, isAnother ? QStringList(current) : QStringList())
            << current.toStdString() << " / " << next.toStdString();
        EXPECT_EQ(transcript.current, next);
    }
}

TEST(DictationTranscriptAccumulatorTests, joinsWhatWasSaid)
{
    DictationTranscriptAccumulator transcript;
    EXPECT_EQ(transcript.ingest({u"turn on\tthe \n lights "_s}), u"turn on the lights"_s);
    EXPECT_EQ(transcript.ingest({u" \n"_s, true}), u"turn on the lights"_s);
    EXPECT_EQ(transcript.committed, QStringList()) << "silence finishes nothing";
    EXPECT_EQ(transcript.ingest({u"what is the weather"_s}), u"turn on the lights what is the weather"_s);
    EXPECT_EQ(
        transcript.ingest({u"what is the weather today"_s, true}), u"turn on the lights what is the weather today"_s);
    transcript.ingest({u"what is the weather today"_s, true});
    transcript.commitCurrent();
    EXPECT_EQ(transcript.committed, QStringList({u"turn on the lights"_s, u"what is the weather today"_s}));
    transcript.committed = {u"Lights:\n"_s};
    EXPECT_EQ(transcript.ingest({u"on"_s}), u"Lights:\non"_s);
    transcript.reset();
    EXPECT_EQ(transcript.rendered(), u""_s);
}
