#include "Recording/PatientPasteboard.h"

qint64 PatientPasteboard::changeCount()
{
    const qint64 count = m_pasteboard->changeCount();
    const std::lock_guard lock(m_mutex);
    if (count > m_changeCount && !m_hasEnded) { // another thread may know of a later one
        m_changeCount = count;
        m_end.request_stop();
        m_end = {};
        m_forNames = 1;
        m_forContents = firstForContents;
    }
    return count;
}

void PatientPasteboard::endWaiting()
{
    const std::lock_guard lock(m_mutex);
    m_hasEnded = true;
    m_end.request_stop();
}

PasteboardPatience PatientPasteboard::next(int& timesUsual)
{
    constexpr int most = 1024; // some minutes for names, and most of an hour for contents
    const std::lock_guard lock(m_mutex);
    return {std::exchange(timesUsual, std::min(2 * timesUsual, most)), m_end.get_token()};
}
