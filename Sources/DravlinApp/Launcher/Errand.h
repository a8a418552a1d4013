#pragma once

#include "Launcher/Occasion.h"

#include <memory>

class UnifiedLauncherModel;
struct UnifiedLauncherResult;

// Something that the user asked of the launcher. Made when they ask, and kept by whoever works on it, it finds them
// with the answer wherever they are by then. Copies stand for the same errand. Main thread alone, but for isOver() and
// end().
class Errand {
public:
    explicit Errand(UnifiedLauncherModel& model);

    UnifiedLauncherModel& model() const { return *m_model; }
    // The user has gone on to something else. Then the errand hides no launcher and changes no query.
    bool isOver() const { return m_asked.isOver(); }
    std::stop_token end() const { return m_asked.end; }

    // What they would else not know: why it failed, or the answer itself. With the launcher closed, one that comes at
    // once opens it, and a later one comes as a notification.
    void tell(const QString& sentence) const;
    // What they see anyway, such as a window that opened. For those alone who look at the launcher.
    void mention(const QString& sentence) const;
    // That it goes on, where they want to hear of its end. That is then mentioned also to those who look later.
    void announce(const QString& sentence) const;

    void hide() const; // the launcher, since another window has the keyboard now
    void makeWay() const; // hides it for what is about to open; should that fail at once, tell() opens it again
    void goBack() const; // to where the user was before
    void comeBack() const; // to the launcher, with the query and the rows as they are
    bool leadTo(const QString& prefix) const; // as the model does
    bool present(const QList<UnifiedLauncherResult>& results, const QString& message) const; // as the model does

private:
    struct Progress {
        bool isLate = false; // the key that asked has been dealt with
        bool isAnnounced = false;
    };

    UnifiedLauncherModel* m_model;
    Occasion m_asked;
    std::shared_ptr<Progress> m_progress = std::make_shared<Progress>();
};
