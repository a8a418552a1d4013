#include "Documents/WindowLayoutStore.h"

#include "Documents/Records.h"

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

bool isValidLayout(const SavedWindowLayout& layout)
{
    return !layout.id.isEmpty() && Records::isFilled(layout.name.trimmed(), WindowLayoutStore::maximumNameBytes)
        && layout.normalizedRect.isValid() && isValidList(layout.aliases) && isValidList(layout.tags)
        && isValidList(textsOf(layout.displayPreference));
}

}

WindowLayoutStore::WindowLayoutStore(const WindowLayoutStorePaths& paths)
    : DocumentStore(paths.document, maximumDocumentBytes, validateDocument)
{
}

void WindowLayoutStore::validateDocument(const WindowLayoutDocument& document)
{
    if (document.formatVersion != WindowLayoutDocument::currentFormatVersion)
        throw Error(unsupportedFormatVersion, {document.formatVersion});
    if (document.layouts.size() > maximumLayouts)
        throw Error(capacityExceeded);
    Records::validate(document.layouts, isValidLayout, invalidLayout);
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
