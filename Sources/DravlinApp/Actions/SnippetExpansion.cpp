#include "Actions/SnippetExpansion.h"

#include "Clipboard/PasteboardPayload.h"
#include "Integrations/AccessibilityAutoPasteService.h"
#include "Productivity/SnippetTemplateEngine.h"
#include "Recording/SystemClipboardCapturePolicySource.h"
#include "Search/ApplicationRules.h"
#include "Text/Utf8.h"

using namespace Qt::StringLiterals;
using Selection = AccessibilityAutoPasteService::SelectionOutcome;

namespace {

struct ClipboardText {
    QString text;
    bool isSecret; // the history leaves it out
};

// What can't be decided is a secret.
bool isSecret(const std::shared_ptr<Pasteboard>& pasteboard, qint64 changeCount)
{
    try {
        SystemClipboardCapturePolicySource policy(pasteboard, UserDefaultsClipboardExclusionStore::shared());
        return !std::holds_alternative<ClipboardCaptureAllowed>(policy.decision(changeCount));
    } catch (const AnyError& error) {
        qWarning("A snippet counts as secret: %s", error.what());
        return true;
    }
}

std::optional<ClipboardText> clipboardText()
{
    constexpr qint64 maximumBytes = 4 * 1024 * 1024;
    const QString type = rawValue(ClipboardKnownPasteboardType::utf8PlainText);
    try {
        const auto pasteboard = Pasteboard::general();
        const qint64 changeCount = pasteboard->changeCount();
        const auto contents = pasteboard->contents();
        if (!contents->itemTypes().value(0).contains(type))
            return std::nullopt;
        const auto bytes = contents->data(0, type, maximumBytes);
        const auto text = bytes ? decodeUtf8(*bytes) : std::nullopt;
        if (!text)
            return std::nullopt;
        return ClipboardText{*text, isSecret(pasteboard, changeCount)};
    } catch (const Error<DesktopError>& error) {
        qWarning("The clipboard's text wasn't read: %s", error.what());
        return std::nullopt;
    }
}

std::size_t hashOf(const QString& text) { return qHash(text, QHashSeed::globalSeed()); }

std::optional<SnippetAttempt> attemptOf(const Snippet& snippet, const QString& text, const ClipboardText& clipboard)
{
    const qsizetype start = text.indexOf(clipboard.text);
    if (start < 0) // it held placeholders itself
        return std::nullopt;
    return SnippetAttempt{snippet.id, hashOf(text), start, clipboard.text.size(), clipboard.isSecret};
}

// What was on the clipboard before the snippet itself, if that got no further.
std::optional<ClipboardText> textToFillIn(const Snippet& snippet, const std::optional<SnippetAttempt>& unpasted)
{
    const auto copied = clipboardText();
    if (!copied || !unpasted || unpasted->snippet != snippet.id || unpasted->textHash != hashOf(copied->text))
        return copied;
    return ClipboardText{copied->text.sliced(unpasted->clipboardStart, unpasted->clipboardSize), unpasted->holdsSecret};
}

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
    const std::optional<QString>& ownSelection, const std::optional<SnippetAttempt>& unpasted)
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
    std::optional<ClipboardText> copied;
    if (snippet.content.contains("{{clipboard}}"_L1))
        copied = textToFillIn(snippet, unpasted);
    if (copied) {
        context.clipboardText = copied->text;
        holdsSecret |= copied->isSecret;
    }
    context.argument = match.argument;
    context.now = currentDate();
    try {
        const QString text = SnippetTemplateEngine::expand(snippet.content, context);
        if (copied)
            expansion.attempt = attemptOf(snippet, text, *copied);
        if (holdsSecret)
            expansion.content = ClipboardCopyBackSecret{text};
        else
            expansion.content = ClipboardCopyBackText{text, {}};
    } catch (const Error<SnippetExpansionError>& error) {
        expansion.failure = whatIsMissing(error.kind, snippet);
    }
    return expansion;
}
