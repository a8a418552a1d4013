#include "Editors/DesktopErrands.h"

#include "Applications/DesktopFiles.h"
#include "Background/Background.h"
#include "Base/Reason.h"
#include "Look/Page.h"
#include "Recording/SystemClipboardCopyBackService.h"

using namespace Qt::StringLiterals;

namespace {

// The errand gives what there is to say, if anything.
void runErrand(StatusLine& status, const std::function<std::optional<QString>()>& errand)
{
    const auto report = [&status](std::future<std::optional<QString>> outcome) {
        if (const auto sentence = outcome.get())
            status.say(*sentence);
    };
    const auto run = [errand](std::stop_token) { return errand(); };
    Background::run(&status, Background::Kind::longWait, run, report).letFinish();
}

void open(StatusLine& status, const QString& name, const std::function<void()>& launch)
{
    runErrand(status, [name, launch]() -> std::optional<QString> {
        try {
            launch();
            return std::nullopt;
        } catch (const Error<LaunchError>& error) {
            return error.kind == LaunchError::noApplication ? u"The %1 app could not be located."_s.arg(name)
                                                            : withReason(u"%1 could not be opened."_s.arg(name), error);
        }
    });
}

}

void DesktopErrands::copy(
    StatusLine& status, const QString& text, const QString& copied, const QString& notCopied, Text kind)
{
    ClipboardCopyBackContent content = ClipboardCopyBackText{text, {}};
    if (kind == Text::secret)
        content = ClipboardCopyBackSecret{text};
    runErrand(status, [content, copied, notCopied] {
        try {
            SystemClipboardCopyBackService(Pasteboard::general()).write({{}, content});
            return copied;
        } catch (const AnyError&) {
            return notCopied;
        }
    });
}

void DesktopErrands::openApplication(StatusLine& status, const QString& contentType, const QString& name)
{
    open(status, name, [contentType] { Launch::defaultApplication(contentType); });
}

void DesktopErrands::openSettings(StatusLine& status, const std::function<void()>& open)
{
    ::open(status, u"Settings"_s, open);
}

void DesktopErrands::reveal(StatusLine& status, const QString& path)
{
    open(status, u"File Manager"_s, [path] { DesktopFiles::reveal(path); });
}
