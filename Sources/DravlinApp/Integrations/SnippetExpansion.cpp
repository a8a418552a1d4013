#include "Integrations/SnippetExpansion.h"

#include "Clipboard/PasteboardPayload.h"
#include "Desktop/DesktopWords.h"
#include "Desktop/Pasteboard.h"
#include "Integrations/AccessibilityAutoPasteService.h"
#include "Productivity/SnippetTemplateEngine.h"
#include "Text/Utf8.h"

using namespace Qt::StringLiterals;
using Selection = AccessibilityAutoPasteService::SelectionOutcome;

namespace {

std::optional<QString> clipboardText()
{
    constexpr qint64 maximumBytes = 4 * 1024 * 1024;
    const QString type = rawValue(ClipboardKnownPasteboardType::utf8PlainText);
    try {
        const auto contents = Pasteboard::general()->contents();
        if (!contents->itemTypes().value(0).contains(type))
            return std::nullopt;
        const auto bytes = contents->data(0, type, maximumBytes);
        return bytes ? decodeUtf8(*bytes) : std::nullopt;
    } catch (const Error<DesktopError>& error) {
        qWarning("The clipboard's text wasn't read: %s", error.what());
        return std::nullopt;
    }
}

QString whyNoSelection(Selection::Kind kind)
{
    switch (kind) {
    case Selection::Kind::noSelection:
        return u"No selected text is available in the target app."_s;
    case Selection::Kind::notTrusted:
        return desktopWords(u"Allow Accessibility to use the {{selection}} placeholder, then try again."_s);
    default:
        return u"Selected text could not be read from the target app."_s;
    }
}

QString whatIsMissing(SnippetExpansionError error, const Snippet& snippet)
{
    switch (error) {
    case SnippetExpansionError::clipboardUnavailable:
        return u"This Snippet needs text on the clipboard."_s;
    case SnippetExpansionError::selectionUnavailable:
        return u"This Snippet needs selected text in the target app."_s;
    case SnippetExpansionError::argumentRequired:
        return u"This Snippet needs an argument. Try: snip: %1 <text>"_s.arg(snippet.keyword.value_or(snippet.name));
    }
    Q_UNREACHABLE();
}

}

SnippetExpansion expandedSnippetText(const SnippetMatch& match, const std::optional<ApplicationWindow>& target)
{
    const Snippet& snippet = match.snippet;
    if (!snippet.isAllowedIn(target ? std::optional(target->applicationIdentifier) : std::nullopt))
        return {.failure = u"This Snippet is not enabled for the target app."_s};

    SnippetExpansion expansion;
    SnippetExpansionContext context;
    if (snippet.content.contains("{{selection}}"_L1)) {
        // Without a target, the active window would be asked: the launcher itself.
        const Selection selection =
            target ? AccessibilityAutoPasteService::selectedText(target) : Selection{Selection::Kind::noSelection, {}};
        expansion.hasVisitedTarget = target.has_value();
        if (selection.kind != Selection::Kind::selected) {
            expansion.failure = whyNoSelection(selection.kind);
            return expansion;
        }
        context.selectionText = selection.text;
    }
    if (snippet.content.contains("{{clipboard}}"_L1))
        context.clipboardText = clipboardText();
    context.argument = match.argument;
    context.now = currentDate();
    try {
        expansion.text = SnippetTemplateEngine::expand(snippet.content, context);
    } catch (const Error<SnippetExpansionError>& error) {
        expansion.failure = whatIsMissing(error.kind, snippet);
    }
    return expansion;
}
