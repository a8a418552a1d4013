#pragma once

#include "Base/SharedFile.h"
#include "Base/UserFolders.h"
#include "Workflows/WorkflowDefinitionValidator.h"

#include <mutex>

enum class WorkflowStoreError {
    unsupportedStoreVersion, // carries the version found
    duplicateWorkflowID, // carries the identifier
    tooManyWorkflows,
    archiveTooLarge
};

// The user's workflows and their file, which is there once something was saved. Opening and changing throw
// WorkflowStoreError, WorkflowValidationError, JsonError and FileError, and then both are as they were.
class WorkflowStore {
public:
    explicit WorkflowStore(const QString& fileURL);
    static std::shared_ptr<WorkflowStore> applicationSupport(const QString& bundleIdentifier = UserFolders::dravlin);

    QList<WorkflowDefinitionV1> list() const; // by name
    std::optional<WorkflowDefinitionV1> workflow(const QString& id) const;

    // Takes what others have written into the file since, and answers whether they have.
    bool takeNews();

    // In place of the one with its identifier. Where it is told what that was before the user's changes, it keeps what
    // others have changed since.
    void save(const WorkflowDefinitionV1& workflow, const std::optional<WorkflowDefinitionV1>& before = std::nullopt);
    void remove(const QString& id); // if it is there

private:
    using Workflows = QMap<QString, WorkflowDefinitionV1>;

    void readNews();
    void replace(const Workflows& changed);
    void adopt(const Workflows& workflows);

    std::mutex m_fileMutex; // also for whoever changes the workflows. Those who only read them wait for no disk.
    SharedFile m_file;
    mutable std::mutex m_mutex;
    Workflows m_workflows; // by identifier
};
