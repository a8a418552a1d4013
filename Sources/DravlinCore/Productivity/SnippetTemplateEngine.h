#pragma once

#include "Base/Date.h"

#include <QTimeZone>

// What a snippet may ask for when it is used. What isn't there is absent; a clipboard with an empty text has a text.
struct SnippetExpansionContext {
    std::optional<QString> clipboardText;
    std::optional<QString> selectionText;
    std::optional<QString> argument;
    Date now;
    QTimeZone timeZone; // an invalid one means the system's, which Qt can't always name
};

enum class SnippetExpansionError { clipboardUnavailable, selectionUnavailable, argumentRequired };

namespace SnippetTemplateEngine {

// Fills in {{clipboard}}, {{selection}}, {{arg}} or {{argument}}, {{date}}, {{time}}, {{datetime}} and {{uuid}}.
QString expand(const QString& content, const SnippetExpansionContext& context);

}
