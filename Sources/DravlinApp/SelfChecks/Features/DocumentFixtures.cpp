#include "SelfChecks/Features/DocumentFixtures.h"

using namespace Qt::StringLiterals;

namespace {

Json::Value* memberOf(Json::Value* value, const QString& key)
{
    auto* object = value ? std::get_if<Json::Object>(&value->content) : nullptr;
    return object && object->contains(key) ? &(*object)[key] : nullptr;
}

Json::Value* firstOf(Json::Value* value)
{
    auto* array = value ? std::get_if<Json::Array>(&value->content) : nullptr;
    return array && !array->isEmpty() ? &array->first() : nullptr;
}

}

FixtureStores::FixtureStores(const QString& folder)
    : workspacePaths(folder + "/workspace"_L1), workspace(std::make_shared<WorkspaceStore>(workspacePaths)),
      productivity(std::make_shared<ProductivityStore>(ProductivityStorePaths(folder + "/productivity"_L1))),
      windowLayouts(std::make_shared<WindowLayoutStore>(WindowLayoutStorePaths(folder + "/windows"_L1))),
      archives(workspace, productivity, windowLayouts)
{
}

LocalNote fixtureNote(const QString& id, const QString& title, const QString& body, const QStringList& tags)
{
    return {id, title, body, tags, false, currentDate(), currentDate()};
}

Quicklink fixtureQuicklink(const QString& id, const QString& title, const QString& pathAndQuery,
    const QStringList& aliases, const QStringList& tags)
{
    return {id, title, QuicklinkTargetKind::url, "https://example.org"_L1 + pathAndQuery, aliases, tags, std::nullopt,
        false, currentDate(), currentDate()};
}

Snippet fixtureSnippet(const QString& id, const QString& name, const QString& keyword, const QString& content,
    const QStringList& aliases, const QStringList& tags)
{
    return {id, name, keyword, content, aliases, tags, {}, std::nullopt, false, 1, currentDate(), currentDate()};
}

SavedWindowLayout fixtureLayout(const QString& id, const QString& name, const NormalizedWindowRect& rect)
{
    return {id, name, rect, DisplayRole::current, {}, {}, false, currentDate(), currentDate()};
}

bool writeTamperedCopy(const QString& archive, const QStringList& keys, const QString& copy)
{
    Json::Value contents = Json::parse(Files::read(archive, ProductivityStore::maximumArchiveBytes));
    Json::Value* records = &contents;
    for (const QString& key : keys)
        records = memberOf(records, key);
    Json::Value* title = memberOf(firstOf(records), u"title"_s);
    if (!title)
        return false;
    *title = {u"Tampered"_s};
    Files::write(copy, Json::text(contents));
    return true;
}
