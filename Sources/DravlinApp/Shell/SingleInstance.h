#pragma once

#include <QLockFile>
#include <QObject>

// Two Dravlins would record every copy twice and fight for the hot key. So each user has one, and starting another only
// shows the launcher of the first.
class SingleInstance : public QObject {
    Q_OBJECT

public:
    SingleInstance();

    // Before there is a QApplication, so that another start ends without one.
    bool isFirst();
    // The first one, for others that start.
    void listen();
    // Where this one isn't the first, that one emits startedAgain.
    void wakeFirst();
    // Where that one runs, for a window that says so. Empty if it is on our display, if a terminal has said it, and
    // where no window can open.
    QString sentenceOnOtherDisplay() const;

Q_SIGNALS:
    void startedAgain();

private:
    const QString m_path;
    QLockFile m_lock;
};
