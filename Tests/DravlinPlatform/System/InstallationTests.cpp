#include "System/Installation.h"

#include "Support/Testing.h"

#include <QDir>
#include <QProcess>

using namespace Qt::StringLiterals;

// Runs a second time in a copy of this program, which is started through a link.
TEST(InstallationTests, knowsItsRealFileAlsoAfterAnUpgrade)
{
    if (const QString copy = qEnvironmentVariable("DRAVLIN_TESTED_COPY"); !copy.isEmpty()) {
        EXPECT_EQ(Installation::running().programFile, copy);
        ASSERT_TRUE(QFile::remove(copy));
        EXPECT_EQ(Installation::running().programFile, copy);
        return;
    }
    const QString copy = QDir::home().canonicalPath() + "/the copy"_L1, link = QDir::home().filePath(u"link"_s);
    ASSERT_TRUE(QFile::copy(Installation::running().programFile, copy) && QFile::link(copy, link));
    EXPECT_EQ(
        QProcess::execute(u"env"_s, {"DRAVLIN_TESTED_COPY="_L1 + copy, link, u"--gtest_filter=InstallationTests.*"_s}),
        0);
    EXPECT_FALSE(QFile::exists(copy));
}
