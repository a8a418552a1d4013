#include "Records.h"

#include "Base/Date.h"
#include "Base/UUID.h"
#include "Belongings.h"
#include "Documents/ProductivityStore.h"
#include "Documents/WorkflowStore.h"
#include "Documents/WorkspaceStore.h"
#include "Workflows/WorkflowRecipeCodec.h"

using namespace Qt::StringLiterals;

namespace {

using enum RecordField::Kind;
using enum RecordField::Need;

constexpr RecordField noteFields[] = {
    {"Title"_L1, "title"_L1, line, required},
    {"Tags"_L1, "tags"_L1, list},
    {"Body"_L1, "body"_L1, text},
    {"Favorite"_L1, "favorite"_L1, tick},
};
constexpr RecordField snippetFields[] = {
    {"Name"_L1, "name"_L1, line, required},
    {"Keyword"_L1, "keyword"_L1, line},
    {"Aliases"_L1, "aliases"_L1, list},
    {"Tags"_L1, "tags"_L1, list},
    {"Allowed apps"_L1, "allowedBundleIdentifiers"_L1, list, untouched}, // else the launcher hides it beside the letter
    {"Hotkey"_L1, "hotkey"_L1, line},
    {"Content"_L1, "content"_L1, text, required},
    {"Favorite"_L1, "favorite"_L1, tick},
};
constexpr RecordField quicklinkFields[] = {
    {"Name"_L1, "title"_L1, line, required},
    {"Target"_L1, "target"_L1, address, required},
    {"Kind"_L1, "targetKind"_L1, choice, untouched},
    {"Aliases"_L1, "aliases"_L1, list},
    {"Tags"_L1, "tags"_L1, list},
    {"Hotkey"_L1, "hotkey"_L1, line},
    {"Favorite"_L1, "favorite"_L1, tick},
};
constexpr RecordField workflowFields[] = {
    {"Name"_L1, "name"_L1, line, required},
    {"Steps"_L1, "steps"_L1, recipe, required},
};

QStringList listed(const QString& text)
{
    QStringList values;
    for (const QString& value : text.split(u',')) {
        if (!value.trimmed().isEmpty())
            values.append(value.trimmed());
    }
    return values;
}

template <typename Store, auto records, auto upsert>
void sync(const QString& lineBefore, const QString& lineAfter)
{
    Store store(DocumentStorePaths<Store>::applicationSupport());
    auto known = store.snapshot().*records;
    known.removeIf([&](const auto& record) { return lineOf(record) != lineBefore; });
    auto record = known.value(0);
    if (known.isEmpty()) {
        record.id = newUpperCaseUUID();
        record.createdAt = record.updatedAt = currentDate();
    }
    Json::Object fields = Json::write(record).template as<Json::Object>();
    fields.insert(Json::parse(lineAfter.toUtf8()).as<Json::Object>());
    (store.*upsert)(Json::read<decltype(record)>({fields}), {});
}

void syncWorkflow(const QString& lineBefore, const QString& lineAfter)
{
    const auto store = WorkflowStore::applicationSupport();
    QList<WorkflowDefinitionV1> known = store->list();
    known.removeIf([&](const WorkflowDefinitionV1& workflow) { return lineOf(workflow) != lineBefore; });
    const QString id = known.isEmpty() ? newLowerCaseUUID() : known.first().id;
    const Json::Object workflow = Json::parse(lineAfter.toUtf8()).as<Json::Object>();
    store->save({.id = id,
        .name = workflow["name"_L1].as<QString>(),
        .steps = Json::read<QList<WorkflowStepV1>>(workflow["steps"_L1])});
}

constexpr RecordKind kinds[] = {
    {"Note"_L1, "new note"_L1, "note: "_L1, 0, noteFields, &Belongings::notes,
        sync<WorkspaceStore, &WorkspaceDocument::notes, &WorkspaceStore::upsertNote>},
    {"Snippet"_L1, "add snippet"_L1, "snip: "_L1, 2, snippetFields, &Belongings::snippets,
        sync<ProductivityStore, &ProductivityDocument::snippets, &ProductivityStore::upsertSnippet>},
    {"Quicklink"_L1, "add quicklink"_L1, "link: "_L1, 2, quicklinkFields, &Belongings::quicklinks,
        sync<ProductivityStore, &ProductivityDocument::quicklinks, &ProductivityStore::upsertQuicklink>},
    {"Workflow"_L1, {}, "workflow: "_L1, 0, workflowFields, &Belongings::workflows, syncWorkflow},
};

}

std::span<const RecordKind> recordKinds() { return kinds; }

QString RecordKind::lineOf(const Texts& texts) const
{
    Json::Object record;
    for (const RecordField& field : fields) {
        const QString written = texts[field.name];
        const QString key = field.key;
        if (field.kind == tick)
            record[key] = {!written.isEmpty()};
        else if (field.kind == recipe)
            record[key] = Json::write(WorkflowRecipeCodec::parse(u"id"_s, u"name"_s, written).steps);
        else if (field.kind == list)
            record[key] = Json::write(listed(written));
        else if (field.kind == text)
            record[key] = {written};
        else if (field.need != optional || !written.trimmed().isEmpty())
            record[key] = {written.trimmed()};
    }
    return QString::fromUtf8(Json::text({record}));
}

Texts RecordKind::textsOf(const QString& line) const
{
    const Json::Object record = line.isEmpty() ? Json::Object() : Json::parse(line.toUtf8()).as<Json::Object>();
    Texts texts;
    for (const RecordField& field : fields) {
        const Json::Value value = record[field.key];
        QString& written = texts[field.name];
        if (field.kind == choice)
            written = u"url"_s;
        else if (field.kind == recipe && value.isNull())
            written = u"copy: Hello from Dravlin"_s; // the sample
        else if (field.kind == recipe)
            written =
                WorkflowRecipeCodec::render({.id = {}, .name = {}, .steps = Json::read<QList<WorkflowStepV1>>(value)});
        else if (value.isNull())
            written = QString();
        else if (field.kind == tick)
            written = value.as<bool>() ? u"yes"_s : QString();
        else if (field.kind == list)
            written = Json::read<QStringList>(value).join(", "_L1);
        else
            written = value.as<QString>();
    }
    return texts;
}
