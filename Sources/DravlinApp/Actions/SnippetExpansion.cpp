#include "Actions/SnippetExpansion.h"

#include "Integrations/AccessibilityAutoPasteService.h"
#include "Productivity/SnippetTemplateEngine.h"
#include "Recording/UserCopy.h"
#include "Recording/UserDefaultsClipboardExclusionStore.h"
#include "Search/ApplicationRules.h"

using namespace Qt::StringLiterals;
using Selection = AccessibilityAutoPasteService::SelectionOutcome;

namespace {

Selection selectionIn(const std::optional<ApplicationWindow>& target, const std::optional<QString>& ownSelection)
{
    if (ownSelection && !ownSelection->isEmpty())
        return {Selection::Kind::selected, *ownSelection};
    // Without a target, the active window would be asked: the launcher itself.
    if (ownSelection || !target)
        return {Selection::Kind::noSelection, {}};
    return AccessibilityAutoPasteService::selectedText(target);
}

QString whyNoSelection(Selection::Kind kind)
{
    switch (kind) {
    case Selection::Kind::noSelection:
        return u"No selected text is available in the target app."_s;
    case Selection::Kind::notTrusted:
        return u"The {{selection}} placeholder needs an X server with the XTEST extension and a window manager."_s;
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

SnippetExpansion expandedSnippetText(const SnippetMatch& match, const std::optional<ApplicationWindow>& target,
    const std::optional<QString>& ownSelection)
{
    Snippet snippet = match.snippet;
    QStringList& rule = snippet.allowedBundleIdentifiers;
    rule = applicationIdentifiers(rule, rule); // an older or imported one may hold names
    if (!snippet.isAllowedIn(target ? std::optional(target->applicationIdentifier) : std::nullopt))
        return {.failure = u"This Snippet is not enabled for the target app."_s};

    SnippetExpansion expansion;
    SnippetExpansionContext context;
    bool holdsSecret = false;
    if (snippet.content.contains("{{selection}}"_L1)) {
        const Selection selection = selectionIn(target, ownSelection);
        expansion.hasVisitedTarget = target && !target->isNative && !ownSelection;
        if (selection.kind != Selection::Kind::selected) {
            expansion.failure = whyNoSelection(selection.kind);
            return expansion;
        }
        context.selectionText = selection.text;
        holdsSecret = UserDefaultsClipboardExclusionStore::shared()->mayExclude(*target);
    }
    if (snippet.content.contains("{{clipboard}}"_L1)) {
        expansion.copyAfterPaste = CopyAfterwards::asBeforeInAnyCase;
        if (const auto copied = UserCopy::text()) {
            context.clipboardText = copied->text;
            holdsSecret |= copied->isSecret;
        }
    }
    context.argument = match.argument;
    context.now = currentDate();
    try {
        const QString text = SnippetTemplateEngine::expand(snippet.content, context);
        if (holdsSecret)
            expansion.content = ClipboardCopyBackSecret{text};
        else
            expansion.content = ClipboardCopyBackText{text, {}};
    } catch (const Error<SnippetExpansionError>& error) {
        expansion.failure = whatIsMissing(error.kind, snippet);
    }
    return expansion;
}
