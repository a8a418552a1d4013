#pragma once

#include "Desktop/ApplicationWindows.h"
#include "Launcher/Errand.h"
#include "Launcher/UnifiedLauncherModel.h"

#include <any>

class QWidget;

// All that commands and rows see of the panel. It lives as long as its model, so whatever answers to the model may
// hold on to it. Main thread alone.
class LauncherContext {
public:
    virtual UnifiedLauncherModel& model() = 0;
    const LauncherServices& services() { return model().services(); }
    Errand errand() { return Errand(model()); } // for what the user asks at this moment

    virtual QWidget& window() = 0; // that questions and forms belong to

    // Where the user was; never one of ours.
    virtual std::optional<ApplicationWindow> previousWindow() const = 0;
    // The same for what is pasted or moved, which may also mean a tool window of ours, such as a chat.
    virtual std::optional<ApplicationWindow> pasteTarget() const { return previousWindow(); }

    // Before a tool window opens: notes where the user was, and makes way if they want it so.
    virtual void prepareForDedicatedToolWindow() = 0;
    // The tool window of this name. The first call makes it from the arguments; then it is kept as the user left it.
    template <typename Controller, typename... Arguments>
    Controller& kept(QLatin1StringView name, Arguments&&... arguments)
    {
        std::any& place = placeOfKept(name);
        if (!place.has_value())
            place = std::make_shared<Controller>(std::forward<Arguments>(arguments)...);
        return *std::any_cast<std::shared_ptr<Controller>&>(place);
    }

protected:
    ~LauncherContext() = default;

private:
    virtual std::any& placeOfKept(QLatin1StringView name) = 0;
};
