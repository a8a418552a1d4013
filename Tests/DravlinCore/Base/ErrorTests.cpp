#include "Support/Testing.h"

using namespace Qt::StringLiterals;

enum class StoreError { corruptDocument, invalidNote, latency, missingArgument };

enum class DownloadError { httpStatus };
QString describe(const Error<DownloadError>&) { return u"The server refused the download."_s; }

TEST(ErrorTests, printsItsCaseAndWhatItCarries)
{
    const std::pair<Error<StoreError>, QString> cases[] = {
        {Error(StoreError::corruptDocument), u"corruptDocument"_s},
        {Error(StoreError::invalidNote, {u"say \"ü\"\n"_s}), uR"(invalidNote("say \"ü\"\n"))"_s},
        {Error(StoreError::latency, {25.0}), u"latency(25.0)"_s},
        {Error(StoreError::latency, {1234.5}), u"latency(1234.5)"_s},
        {Error(StoreError::missingArgument, {{"actionID"_L1, u"open"_s}, {"index"_L1, 2}}),
            uR"(missingArgument(actionID: "open", index: 2))"_s},
    };
    for (const auto& [error, name] : cases) {
        EXPECT_EQ(error.name(), name);
        EXPECT_EQ(QString::fromUtf8(error.what()), name);
        EXPECT_FALSE(error.sentence());
    }
    EXPECT_EQ(Error(StoreError::latency, {25.0}), Error(StoreError::latency, {25.0}));
    EXPECT_FALSE(Error(StoreError::latency, {25.0}) == Error(StoreError::latency, {26.0}));
}

TEST(ErrorTests, speaksToPeopleWhereItHasASentence)
{
    try {
        throw Error(DownloadError::httpStatus, {404});
    } catch (const AnyError& error) {
        EXPECT_EQ(error.name(), u"httpStatus(404)"_s);
        EXPECT_EQ(error.sentence(), u"The server refused the download."_s);
        EXPECT_STREQ(error.what(), "The server refused the download.");
    }
}
