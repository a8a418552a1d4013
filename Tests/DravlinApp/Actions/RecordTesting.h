#pragma once

#include "Documents/ProductivityStore.h"
#include "Documents/WorkspaceStore.h"
#include "DravlinApp/Actions/TestLauncher.h"
#include "Launcher/UnifiedLauncherResult.h"
#include "Shell/OpenServices.h"

#include <QDir>

using namespace Qt::StringLiterals;

inline LocalNote noteOf(const QString& title, const QString& body = {})
{
    LocalNote note;
    note.id = note.title = title;
    note.body = body;
    return note;
}

inline Quicklink quicklinkOf(const QString& title, const QString& target)
{
    Quicklink quicklink;
    quicklink.id = quicklink.title = title;
    quicklink.target = target;
    quicklink.targetKind = target.contains(u':') ? QuicklinkTargetKind::url : QuicklinkTargetKind::file;
    return quicklink;
}

inline Snippet snippetOf(const QString& name, const QString& content)
{
    Snippet snippet;
    snippet.id = snippet.name = name;
    snippet.content = content;
    return snippet;
}

// The launcher as it starts in a home folder without any records.
class RecordTesting : public testing::Test {
protected:
    static LauncherServices freshServices()
    {
        QDir(UserFolders::applicationSupport()).removeRecursively();
        return openServices();
    }

    // The first row for that text.
    UnifiedLauncherResult rowFor(const QString& typed)
    {
        model.setScopePrefix(typed);
        if (!QTest::qWaitFor([&] { return !model.isLoading(); }, 30'000) || model.results().isEmpty())
            throw std::runtime_error("There is no row for " + typed.toStdString());
        return model.results().first();
    }

    // Also for root, who may not write to /proc either. Gives the reason that people then read.
    template <typename Store>
    static QString preventWriting()
    {
        const auto paths = DocumentStorePaths<Store>::applicationSupport();
        EXPECT_TRUE(QDir(paths.root).removeRecursively() && QFile::link(u"/proc"_s, paths.root));
        return u" “%1” could not be written."_s.arg(paths.document);
    }

    TestLauncher launcher{freshServices()};
    UnifiedLauncherModel& model = launcher.model();
    ProductivityStore& productivity = *launcher.services().productivityStore;
    WorkspaceStore& workspace = *launcher.services().workspaceStore;
};
