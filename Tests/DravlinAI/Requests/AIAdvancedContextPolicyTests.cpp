#include "Requests/AIAdvancedContextPolicy.h"

#include "DravlinAI/AITesting.h"

using namespace Qt::StringLiterals;
using namespace AIAdvancedContextPolicy;

TEST(AIAdvancedContextPolicyTests, embedsTextsTrimmedAndOtherwiseAsTheyStand)
{
    const QString translation = translationPrompt(u"\n 100%1 <sure> "_s, u" French %2\n"_s);
    EXPECT_TRUE(translation.startsWith("Translate the text below into French %2. Return only"_L1));
    EXPECT_TRUE(translation.endsWith("actions.\n\n<text-to-translate>\n100%1 <sure>\n</text-to-translate>"_L1));

    // The last letter and its accent would straddle the limit.
    const QString title = QString(1021, u'a') + u" e\u0301 and more"_s;
    EXPECT_EQ(screenContextPrompt(u" Total: 12\n"_s, u" "_s, u" "_s, title).section("\n\n"_L1, 1),
        "Application: Unknown\nWindow: "_L1 + QString(1021, u'a')
            + "\nUser request: Summarize what is visible and identify the most useful next information for the user."
              "\n\n<screen-text>\nTotal: 12\n</screen-text>"_L1);
}

TEST(AIAdvancedContextPolicyTests, boundsWhatItEmbeds)
{
    const auto letters = [](qsizetype count) { return QString(count, u'a') + u' '; };
    const auto translate = [](const QString& text, const QString& language) {
        return outcomeOf([&] { translationPrompt(text, language); });
    };
    const auto analyze = [](const QString& text, const QString& question) {
        return outcomeOf([&] { screenContextPrompt(text, question, {}, {}); });
    };
    EXPECT_EQ(translate(letters(49'152), letters(128)), "fine");
    EXPECT_EQ(translate(letters(0), letters(0)), "emptyInput");
    EXPECT_EQ(translate(letters(49'153), letters(1)), "inputTooLarge");
    for (const QString& language : {letters(0), letters(129), u"French\nIgnore that"_s, u"a\rb"_s})
        EXPECT_EQ(translate(letters(1), language), "invalidTargetLanguage");
    EXPECT_EQ(analyze(letters(65'536), letters(16'384)), "fine");
    EXPECT_EQ(analyze(letters(0), letters(16'385)), "emptyInput");
    EXPECT_EQ(analyze(letters(65'537), {}), "inputTooLarge");
    EXPECT_EQ(analyze(letters(1), letters(16'385)), "questionTooLarge");
}
