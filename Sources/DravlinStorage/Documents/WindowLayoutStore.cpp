#include "Documents/WindowLayoutStore.h"

#include "Documents/Records.h"

using namespace Qt::StringLiterals;
using enum WindowLayoutStoreError;

namespace {

bool isValidList(const QStringList& values)
{
    return Records::areFilled(
        values, WindowLayoutStore::maximumMetadataValues, WindowLayoutStore::maximumMetadataValueBytes);
}

QStringList textsOf(const WindowDisplayPreference& preference)
{
    if (const auto* display = std::get_if<NamedDisplay>(&preference))
        return {display->name};
    if (const auto* display = std::get_if<IdentifiedDisplay>(&preference))
        return {display->id, display->fallbackName};
    return {};
}

constexpr Records::Rule<SavedWindowLayout> rules[] = {
    {[](const SavedWindowLayout& layout) { return !layout.id.isEmpty(); }, u"It has no identifier."},
    {[](const SavedWindowLayout& layout) {
         return Records::isFilled(layout.name.trimmed(), WindowLayoutStore::maximumNameBytes);
     },
        u"Its name is empty or too long."},
    {[](const SavedWindowLayout& layout) { return layout.normalizedRect.isValid(); },
        u"Its window lies outside of the display."},
    {[](const SavedWindowLayout& layout) { return isValidList(layout.aliases) && isValidList(layout.tags); },
        u"It has more than 32 aliases or tags, or a very long one."},
    {[](const SavedWindowLayout& layout) { return isValidList(textsOf(layout.displayPreference)); },
        u"The name of its display is empty or too long."},
};

}

QString describe(const Error<WindowLayoutStoreError>& error) { return Records::describe(error, u"window layouts"_s); }

WindowLayoutStore::WindowLayoutStore(const WindowLayoutStorePaths& paths)
    : DocumentStore(paths.document, maximumDocumentBytes, validateDocument)
{
}

void WindowLayoutStore::validateDocument(const WindowLayoutDocument& document)
{
    if (document.formatVersion != WindowLayoutDocument::currentFormatVersion)
        throw Error(unsupportedFormatVersion, {document.formatVersion});
    Records::checkRoom(document.layouts.size(), maximumLayouts, u"window layouts"_s, capacityExceeded);
    Records::validate(document.layouts, rules, invalidLayout);
}

SavedWindowLayout WindowLayoutStore::upsert(SavedWindowLayout layout)
{
    change([&](WindowLayoutDocument& document) {
        layout.updatedAt = currentDate();
        Records::upsert(document.layouts, layout);
        return true;
    });
    return layout;
}

bool WindowLayoutStore::deleteLayout(const QString& id)
{
    return change([&](WindowLayoutDocument& document) { return Records::remove(document.layouts, id); });
}

bool WindowLayoutStore::setFavorite(const QString& id, bool favorite)
{
    return change([&](WindowLayoutDocument& document) { return Records::setFavorite(document.layouts, id, favorite); });
}
