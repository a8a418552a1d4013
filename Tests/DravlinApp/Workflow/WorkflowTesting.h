#pragma once

#include "Actions/CommandDispatch.h"
#include "Documents/WorkflowStore.h"
#include "DravlinApp/Actions/TestLauncher.h"
#include "DravlinApp/Dialogs.h"
#include "Workflows/WorkflowRecipeCodec.h"

#include <QTemporaryDir>

using namespace Qt::StringLiterals;

// A launcher with workflows in a file of their own.
class WorkflowTesting : public testing::Test {
protected:
    LauncherServices services() const
    {
        LauncherServices services;
        services.workflowStore = store;
        return services;
    }

    void run(const QString& command) { performCommand(launcher, CommandID{command}); }
    void save(const QString& id, const QString& recipe) const
    {
        store->save(WorkflowRecipeCodec::parse(id, id, recipe));
    }

    const QTemporaryDir folder;
    const std::shared_ptr<WorkflowStore> store = std::make_shared<WorkflowStore>(folder.filePath(u"workflows.json"_s));
    TestLauncher launcher{services()};
};
