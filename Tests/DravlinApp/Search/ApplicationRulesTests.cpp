#include "Search/ApplicationRules.h"

#include "Base/Error.h"
#include "DravlinApp/Viewer.h"
#include "Support/Testing.h"

using namespace Qt::StringLiterals;

TEST(ApplicationRulesTests, knowApplicationsByTheWordsOfTheirNames)
{
    qputenv("XDG_DATA_DIRS", QDir::homePath().toUtf8()); // the machine may have a writer of its own
    const std::pair<QString, QByteArray> installed[] = {
        {u"office-writer"_s, "Name=Blue Office Writer"},
        {u"office-calc"_s, "Name=Blue Office Calc"},
        {u"org.example.Mail"_s, "Name=Post\nName[de]=Briefe"},
        {u"office-helper"_s, "Name=Office Helper\nNoDisplay=true"},
    };
    for (const auto& [identifier, keys] : installed) {
        writeFile(QDir::home().filePath(u".local/share/applications/%1.desktop"_s.arg(identifier)),
            "[Desktop Entry]\nType=Application\nExec=true\n" + keys + '\n');
    }
    struct Case {
        QStringList typed, stored;
    };
    const Case cases[] = {
        {{}, {}},
        {{u"Blue Office Writer"_s, u"writer"_s, u"POST"_s}, {u"office-writer"_s, u"org.example.Mail"_s}},
        {{u"Office"_s}, {u"office-writer"_s, u"office-calc"_s}},
        {{u"office-helper.desktop"_s, u"ORG.example.mail"_s}, {u"office-helper.desktop"_s, u"ORG.example.mail"_s}},
        {{u"com.example.Elsewhere"_s, u"Calc"_s}, {u"com.example.Elsewhere"_s, u"office-calc"_s}},
    };
    for (const auto& [typed, stored] : cases) {
        QStringList found = applicationIdentifiers(typed, {u"com.example.Elsewhere"_s});
        EXPECT_EQ(QSet(found.begin(), found.end()), QSet(stored.begin(), stored.end()));
        EXPECT_EQ(found.size(), stored.size());
    }
    for (const QString& unknown : {u"Offic"_s, u"com.example.Other"_s}) {
        EXPECT_EQ(errorOf<ApplicationRuleError>([&] { applicationIdentifiers({unknown}, {}); }),
            ApplicationRuleError::unknownApplication);
    }
}
