#include "Assistants/ScreenContextCaptureService.h"

#include "Desktop/WindowFrames.h"
#include "Media/WindowPicture.h"
#include "Recording/UserDefaultsClipboardExclusionStore.h"
#include "Requests/AIAdvancedContextPolicy.h"

#include <QCoreApplication>

namespace {

QList<ScreenContextCaptureService::Candidate> windowsOnScreen()
{
    QList<ScreenContextCaptureService::Candidate> found;
    for (const ApplicationWindow& window : ApplicationWindows::all()) {
        const auto frame = ApplicationWindows::isOnScreen(window) ? WindowFrames::frame(window) : std::nullopt;
        if (frame)
            found.append({window, QSize(int(frame->width), int(frame->height))});
    }
    return found;
}

std::optional<ApplicationWindow> windowFor(const std::optional<ApplicationWindow>& target)
{
    using ScreenContextCaptureService::chooseWindow;
    const auto onScreen = windowsOnScreen();
    if (!target)
        return chooseWindow(onScreen, std::nullopt);
    if (target->isNative) // the largest of X11's would be taken for it
        return std::nullopt;
    auto own = onScreen;
    own.removeIf([&](const auto& candidate) { return candidate.window.id != target->id; });
    const bool isEligible = ApplicationWindows::isOpen(*target) && chooseWindow(own, std::nullopt);
    return isEligible ? target : chooseWindow(onScreen, target->applicationIdentifier);
}

// Small print beside large print still counts as one row. Two rows can be closer than the limit in a tall window.
bool isInRowOf(const QRectF& first, const QRectF& box)
{
    constexpr double mostDifference = 0.02;
    return box.top() - first.top() <= mostDifference && box.center().y() <= first.bottom();
}

}

ScreenContextSnapshot ScreenContextCaptureService::capture(
    const std::optional<ApplicationWindow>& target, const std::stop_token& stop)
{
    const auto window = windowFor(target);
    if (!window)
        throw Error(ScreenContextCaptureError::targetUnavailable);
    const QString title = ApplicationWindows::title(*window).trimmed();
    QImage picture = pictureOfWindow(window->id);
    picture = picture.scaled(boundedDimensions(picture.size()), Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    const QString text = textOf(TextRecognition::linesIn(std::move(picture), stop));
    if (text.isEmpty())
        throw Error(ScreenContextCaptureError::noRecognizedText);
    return {window->applicationName, title, text, UserDefaultsClipboardExclusionStore::shared()->mayExclude(*window)};
}

std::optional<ApplicationWindow> ScreenContextCaptureService::chooseWindow(
    QList<Candidate> onScreen, const std::optional<QString>& targetIdentifier)
{
    constexpr int leastSide = 64;
    const bool isAnyGood = !targetIdentifier || targetIdentifier->isEmpty();
    onScreen.removeIf([&](const Candidate& candidate) {
        return candidate.window.processID == QCoreApplication::applicationPid()
            || std::min(candidate.size.width(), candidate.size.height()) < leastSide
            || (!isAnyGood && candidate.window.applicationIdentifier != *targetIdentifier);
    });
    const auto area = [](const Candidate& candidate) { return candidate.size.width() * candidate.size.height(); };
    const auto largest = std::ranges::max_element(onScreen, {}, area);
    return largest == onScreen.end() ? std::nullopt : std::optional(largest->window);
}

QSize ScreenContextCaptureService::boundedDimensions(const QSize& size)
{
    constexpr double maximumCaptureDimension = 2200;
    const double scale = std::min(maximumCaptureDimension / std::max({size.width(), size.height(), 1}), 1.0);
    return (QSizeF(size) * scale).toSize().expandedTo({1, 1});
}

QString ScreenContextCaptureService::textOf(QList<RecognizedLine> lines)
{
    std::ranges::stable_sort(lines, {}, [](const RecognizedLine& line) { return line.box.top(); });
    for (auto row = lines.begin(); row != lines.end();) {
        const auto next = std::find_if(
            row, lines.end(), [first = row->box](const RecognizedLine& line) { return !isInRowOf(first, line.box); });
        std::stable_sort(row, next, [](const auto& a, const auto& b) { return a.box.left() < b.box.left(); });
        row = next;
    }

    QString text;
    qsizetype byteCount = 0;
    for (const RecognizedLine& line : std::as_const(lines)) {
        const QString whole = text.isEmpty() ? line.text : u'\n' + line.text;
        byteCount += whole.toUtf8().size();
        if (byteCount > AIAdvancedContextPolicy::maximumScreenOCRBytes)
            break;
        text += whole;
    }
    return text;
}
