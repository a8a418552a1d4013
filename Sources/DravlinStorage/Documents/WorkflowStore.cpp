#include "Documents/WorkflowStore.h"

#include "Documents/Records.h"
#include "Text/NaturalOrder.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;
using namespace WorkflowLimits;
using enum WorkflowStoreError;

namespace {

struct WorkflowStoreEnvelope {
    int version = 1;
    QList<WorkflowDefinitionV1> workflows;

    static constexpr auto jsonFields()
    {
        using Self = WorkflowStoreEnvelope;
        return std::tuple(Json::Field("version", &Self::version), Json::Field("workflows", &Self::workflows));
    }
};

QMap<QString, WorkflowDefinitionV1> workflowsIn(const QByteArray& contents)
{
    const auto envelope = Json::decode<WorkflowStoreEnvelope>(contents);
    if (envelope.version != 1)
        throw Error(unsupportedStoreVersion, {envelope.version});
    if (envelope.workflows.size() > maximumStoredWorkflows)
        throw Error(tooManyWorkflows);
    QMap<QString, WorkflowDefinitionV1> workflows;
    for (const WorkflowDefinitionV1& workflow : envelope.workflows) {
        WorkflowDefinitionValidator::validateStructure(workflow);
        if (workflows.contains(workflow.id))
            throw Error(duplicateWorkflowID, {workflow.id});
        workflows.insert(workflow.id, workflow);
    }
    return workflows;
}

}

WorkflowStore::WorkflowStore(const QString& fileURL) : m_file(fileURL, maximumStoreBytes) { readNews(); }

std::shared_ptr<WorkflowStore> WorkflowStore::applicationSupport(const QString& bundleIdentifier)
{
    return std::make_shared<WorkflowStore>(UserFolders::applicationSupport(bundleIdentifier) + "/workflows-v1.json"_L1);
}

QList<WorkflowDefinitionV1> WorkflowStore::list() const
{
    QList<WorkflowDefinitionV1> workflows;
    {
        const std::lock_guard lock(m_mutex);
        workflows = m_workflows.values();
    }
    std::ranges::stable_sort(
        workflows, [](const QString& left, const QString& right) { return NaturalOrder::compare(left, right) < 0; },
        &WorkflowDefinitionV1::name);
    return workflows;
}

std::optional<WorkflowDefinitionV1> WorkflowStore::workflow(const QString& id) const
{
    const std::lock_guard lock(m_mutex);
    const auto found = m_workflows.constFind(id);
    return found == m_workflows.constEnd() ? std::nullopt : std::optional(*found);
}

bool WorkflowStore::takeNews()
{
    const std::lock_guard turn(m_fileMutex);
    const Workflows before = m_workflows;
    readNews();
    return m_workflows != before;
}

void WorkflowStore::save(const WorkflowDefinitionV1& workflow, const std::optional<WorkflowDefinitionV1>& before)
{
    const std::lock_guard turn(m_fileMutex);
    readNews();
    Workflows changed = m_workflows;
    const auto replaced = changed.constFind(workflow.id);
    const auto edited = Records::edited(replaced == changed.constEnd() ? nullptr : &*replaced, workflow, before);
    WorkflowDefinitionValidator::validateStructure(edited);
    changed.insert(edited.id, edited);
    Records::checkRoom(changed.size(), maximumStoredWorkflows, u"workflows"_s, tooManyWorkflows);
    replace(changed);
}

void WorkflowStore::remove(const QString& id)
{
    const std::lock_guard turn(m_fileMutex);
    readNews();
    Workflows changed = m_workflows;
    changed.remove(id);
    replace(changed);
}

void WorkflowStore::readNews()
{
    try {
        m_file.takeNews([this](const QByteArray& contents) { adopt(workflowsIn(contents)); });
    } catch (const Error<FileError>& error) {
        if (error.kind == FileError::tooLarge)
            throw Error(archiveTooLarge);
        throw;
    }
}

void WorkflowStore::replace(const Workflows& changed)
{
    const WorkflowStoreEnvelope envelope{.workflows = changed.values()};
    const QByteArray bytes = Json::encode(envelope, Json::Layout::indented, Json::Slashes::escaped);
    if (bytes.size() > maximumStoreBytes)
        throw ErrorWithReason(archiveTooLarge, {}, u"All workflows together are too long."_s);
    Files::createFolder(QFileInfo(m_file.path()).path());
    m_file.write(bytes);
    adopt(changed);
}

void WorkflowStore::adopt(const Workflows& workflows)
{
    const std::lock_guard lock(m_mutex);
    m_workflows = workflows;
}
