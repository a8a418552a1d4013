#include "Recording/UserCopy.h"

#include "Clipboard/PasteboardPayload.h"
#include "Recording/NewCopies.h"
#include "Recording/SystemClipboardCapturePolicySource.h"
#include "Recording/SystemClipboardCopyBackService.h"
#include "Text/Utf8.h"

#include <mutex>

namespace {

// The part of what stands on the clipboard that was there before as a secret.
struct Remains {
    qsizetype start, size;
};

std::mutex mutex; // guards all below
qint64 replacedBy = -1; // the change of the clipboard that wasn't the user's
std::variant<std::monostate, QString, Remains> replaced;

// What can't be decided is a secret.
bool isSecret(const std::shared_ptr<Pasteboard>& pasteboard, qint64 changeCount)
{
    try {
        SystemClipboardCapturePolicySource policy(pasteboard, UserDefaultsClipboardExclusionStore::shared());
        return !std::holds_alternative<ClipboardCaptureAllowed>(policy.decision(changeCount))
            || NewCopies::isRefused(changeCount);
    } catch (const AnyError& error) {
        qWarning("What was copied counts as secret: %s", error.what());
        return true;
    }
}

std::optional<QString> textOn(Pasteboard& pasteboard)
{
    constexpr qint64 maximumBytes = 4 * 1024 * 1024;
    const QString type = rawValue(ClipboardKnownPasteboardType::utf8PlainText);
    const auto contents = pasteboard.contents();
    if (!contents->itemTypes().value(0).contains(type))
        return std::nullopt;
    const auto bytes = contents->data(0, type, maximumBytes);
    return bytes ? decodeUtf8(*bytes) : std::nullopt;
}

std::optional<UserCopy::Text> lastCopy(const std::shared_ptr<Pasteboard>& pasteboard)
{
    const qint64 changeCount = pasteboard->changeCount();
    const bool isReplaced = changeCount == replacedBy;
    if (isReplaced && !std::holds_alternative<Remains>(replaced)) {
        const QString* const text = std::get_if<QString>(&replaced);
        return text ? std::optional(UserCopy::Text{*text, false}) : std::nullopt;
    }
    const auto text = textOn(*pasteboard);
    if (!text)
        return std::nullopt;
    if (!isReplaced)
        return UserCopy::Text{*text, isSecret(pasteboard, changeCount)};
    const auto [start, size] = std::get<Remains>(replaced);
    return UserCopy::Text{text->mid(start, size), true}; // another program may just have copied less
}

QString textOf(const ClipboardCopyBackContent& content)
{
    if (const auto* const secret = std::get_if<ClipboardCopyBackSecret>(&content))
        return secret->text;
    const auto* const text = std::get_if<ClipboardCopyBackText>(&content);
    return text ? text->text : QString();
}

}

std::optional<UserCopy::Text> UserCopy::text()
{
    const std::lock_guard lock(mutex);
    try {
        return lastCopy(Pasteboard::general());
    } catch (const Error<DesktopError>& error) {
        qWarning("The clipboard's text wasn't read: %s", error.what());
        return std::nullopt;
    }
}

void UserCopy::replaceForPaste(const ClipboardCopyBackContent& content, const ApplicationWindow& receiver)
{
    const std::lock_guard lock(mutex);
    const auto pasteboard = Pasteboard::general();
    std::optional<Text> former;
    try {
        pasteboard->typeNames(); // gives up soon on a program that hangs, for which no paste should wait long
        former = lastCopy(pasteboard);
    } catch (const Error<DesktopError>& error) {
        qWarning("The copy before a paste wasn't read: %s", error.what());
    }
    const qint64 change = SystemClipboardCopyBackService(pasteboard, receiver).write({{}, content});
    replacedBy = change;
    replaced = {};
    if (former && !former->isSecret)
        replaced = former->text;
    else if (const qsizetype start = former ? textOf(content).indexOf(former->text) : -1; start >= 0)
        replaced = Remains{start, former->text.size()};
}

void UserCopy::replaceForGood()
{
    const std::lock_guard lock(mutex);
    replacedBy = -1;
    replaced = {};
}
