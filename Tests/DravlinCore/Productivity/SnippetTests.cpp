#include "Productivity/Snippet.h"

#include "Support/Testing.h"

using namespace Qt::StringLiterals;

TEST(SnippetTests, isKeptFromOtherApplications)
{
    struct Case {
        QStringList allowed;
        std::optional<QString> target;
        bool isAllowed;
    };
    const Case cases[] = {
        {{}, std::nullopt, true},
        {{}, u"org.example.Editor"_s, true},
        {{u"org.Example.Editor"_s}, std::nullopt, false},
        {{u"firefox"_s, u"org.Example.Editor"_s}, u"ORG.EXAMPLE.EDITOR"_s, true},
        {{u"org.example.Editor.desktop"_s}, u"org.example.Editor"_s, true},
        {{u"org.example.Editor"_s}, u"org.example.Editor.beta"_s, false},
        {{u" org.example.Editor"_s}, u"org.example.Editor"_s, false},
    };
    for (const auto& [allowed, target, isAllowed] : cases) {
        Snippet snippet;
        snippet.allowedBundleIdentifiers = allowed;
        EXPECT_EQ(snippet.isAllowedIn(target), isAllowed) << target.value_or(u"unknown"_s).toStdString();
    }
}

TEST(SnippetTests, countsVersionsFromOne)
{
    const std::pair<qint64, qint64> cases[] = {{-5, 1}, {0, 1}, {1, 1}, {7, 7}};
    for (const auto& [given, kept] : cases)
        EXPECT_EQ(Snippet::Version(given), kept);
}
