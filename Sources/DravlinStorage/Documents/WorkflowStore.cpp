#include "Documents/WorkflowStore.h"

#include "Base/Files.h"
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

// Nothing where there is no file yet. One that merely can't be seen, in a folder that is closed to us, may be back when
// something is saved, and must not be replaced then. A link that leads nowhere may lead to a disk that comes back.
std::optional<QByteArray> contentsOf(const QString& path)
{
    try {
        return Files::read(path, maximumStoreBytes);
    } catch (const Error<FileError>& error) {
        if (error.kind == FileError::notFound && !QFileInfo(path).isSymLink())
            return std::nullopt;
        if (error.kind == FileError::tooLarge)
            throw Error(archiveTooLarge);
        throw;
    }
}

}

WorkflowStore::WorkflowStore(const QString& fileURL) : m_fileURL(fileURL)
{
    const auto contents = contentsOf(fileURL);
    if (!contents)
        return;
    const auto envelope = Json::decode<WorkflowStoreEnvelope>(*contents);
    if (envelope.version != 1)
        throw Error(unsupportedStoreVersion, {envelope.version});
    if (envelope.workflows.size() > maximumStoredWorkflows)
        throw Error(tooManyWorkflows);
    for (const WorkflowDefinitionV1& workflow : envelope.workflows) {
        WorkflowDefinitionValidator::validateStructure(workflow);
        if (m_workflows.contains(workflow.id))
            throw Error(duplicateWorkflowID, {workflow.id});
        m_workflows.insert(workflow.id, workflow);
    }
}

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

void WorkflowStore::save(const WorkflowDefinitionV1& workflow)
{
    WorkflowDefinitionValidator::validateStructure(workflow);
    const std::lock_guard lock(m_mutex);
    Workflows changed = m_workflows;
    changed.insert(workflow.id, workflow);
    if (changed.size() > maximumStoredWorkflows)
        throw Error(tooManyWorkflows);
    replace(changed);
}

void WorkflowStore::remove(const QString& id)
{
    const std::lock_guard lock(m_mutex);
    Workflows changed = m_workflows;
    changed.remove(id);
    replace(changed);
}

void WorkflowStore::replace(const Workflows& changed)
{
    const WorkflowStoreEnvelope envelope{.workflows = changed.values()};
    const QByteArray bytes = Json::encode(envelope, Json::Layout::indented, Json::Slashes::escaped);
    if (bytes.size() > maximumStoreBytes)
        throw Error(archiveTooLarge);
    Files::createFolder(QFileInfo(m_fileURL).path());
    Files::write(m_fileURL, bytes);
    m_workflows = changed;
}
