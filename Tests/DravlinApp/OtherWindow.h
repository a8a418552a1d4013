#pragma once

#include "Desktop/ApplicationWindows.h"
#include "Support/Programs.h"
#include "Support/WindowProperties.h"

#include <QWidget>

// A window that another program seems to have opened: it names a process that isn't ours, and an application.
class OtherWindow : public QWidget {
public:
    explicit OtherWindow(const QByteArray& application = "Other")
    {
        setNumbers(winId(), "_NET_WM_PID", {1});
        ::setProperty(winId(), "WM_CLASS", XCB_ATOM_STRING, 8, application + '\0' + application + '\0');
    }

    // Opens it, and gives it as the launcher finds it.
    ApplicationWindow opened()
    {
        show();
        std::optional<ApplicationWindow> active;
        EXPECT_TRUE(comesTrue([&] {
            active = ApplicationWindows::active();
            return active && active->id == winId();
        }));
        return active.value_or(ApplicationWindow());
    }
};
