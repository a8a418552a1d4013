#pragma once

#include <QtGlobal>

#include <mutex>

// As it starts, Plasma's clipboard manager takes the clipboard for the last copy that it knows, which may be one of a
// former login, refused or deleted since. All else that it offers was picked by the user, or says what it is.
class PlasmaStarts {
public:
    // Whether the change of the clipboard is the first one that is asked about since Plasma has started, and comes
    // soon.
    bool areFollowedBy(qint64 change);

private:
    std::mutex m_mutex;
    quint32 m_process = 0; // of the last start that was followed by one
    qint64 m_firstChange = -1;
};
