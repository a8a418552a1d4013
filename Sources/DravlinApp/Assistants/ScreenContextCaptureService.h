#pragma once

#include "Desktop/ApplicationWindows.h"
#include "Media/TextRecognition.h"

#include <QSize>

// What one window showed. It lives in memory alone.
struct ScreenContextSnapshot {
    QString applicationName;
    QString windowTitle;
    QString ocrText;
    bool isSecret = false; // the clipboard history leaves out what comes from there
};

enum class ScreenContextCaptureError { targetUnavailable, noRecognizedText };

// Reads one window of another program. Its picture never reaches the disk, and is gone when the text is there.
namespace ScreenContextCaptureService {

// The target itself or, where that has left the screen or isn't eligible, another window of its application. Without
// one, any. Takes seconds, and throws WindowPictureError and what recognition throws, too.
ScreenContextSnapshot capture(const std::optional<ApplicationWindow>& target, const std::stop_token& stop);

struct Candidate {
    ApplicationWindow window;
    QSize size;
};
// The largest one, and of equal ones the first. None of ours is eligible, and none that is too narrow to read.
std::optional<ApplicationWindow> chooseWindow(
    QList<Candidate> onScreen, const std::optional<QString>& targetIdentifier);
QSize boundedDimensions(const QSize& size);
// Line by line as people read, as far as one AI request has room.
QString textOf(QList<RecognizedLine> lines);

}
