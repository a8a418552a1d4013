#pragma once

#include "Base/Descriptor.h"
#include "Wayland/DataControlProtocol.h"
#include "X11/DesktopError.h"

#include <QDeadlineTimer>
#include <QHash>

#include <condition_variable>
#include <memory>
#include <mutex>
#include <stop_token>
#include <thread>
#include <vector>

namespace Wayland {

// The clipboard as the compositor shows it to clipboard managers: whoever copies, and whichever window has the
// keyboard. A thread of its own listens, and gives what Dravlin has copied to every program that asks.
class DataControl {
public:
    using Formats = QHash<QByteArray, QByteArray>; // contents by what other programs call their format

    DataControl(); // throws notReachable, also where the compositor has no data control
    ~DataControl();

    struct Selection {
        qint64 changeCount = 0; // since we listen
        QList<QByteArray> formats;
        bool isForMouseToo = false; // offered at once with the primary selection
        // Of all that is offered in place of nothing within a moment, if this is one of them.
        QList<QByteArray> fillingFormats;
        QDeadlineTimer filling; // the end of that moment
    };
    // Never waits. Throws notReachable once the compositor has hung up.
    Selection selection();
    // Sleeps until the count is another one, until the stop, or until the compositor has hung up.
    void awaitChange(qint64 from, std::stop_token stop);
    // Has the program that copied this write into a pipe, which is left alone when others have copied since.
    void receive(const Selection&, const QByteArray& format, const Descriptor& pipe);
    // Asks the compositor, for as long as there is time.
    bool isPresent(const Selection&, const QDeadlineTimer&);

    // Replaces everything in one step.
    void offer(const Formats&);
    void waitUntilLost();

private:
    using Lock = std::unique_lock<std::mutex>;
    struct Transfer { // of contents of ours, as fast as the receiver takes them
        Descriptor pipe;
        QByteArray contents;
        qsizetype sent = 0;
    };

    explicit DataControl(wl_display*);
    void serve();
    bool awaitEvents();
    void continueTransfers();
    void catchUp(Lock&, const QDeadlineTimer&);

    template <auto handle>
    wl_proxy* listenTo(wl_proxy*);
    void onRegistry(wl_proxy* registry, quint32 event, const wl_argument*);
    void onAnswer(wl_proxy* question, quint32 event, const wl_argument*);
    void onDevice(wl_proxy* device, quint32 event, const wl_argument*);
    void onOffer(wl_proxy* offer, quint32 event, const wl_argument*);
    void onSource(wl_proxy* source, quint32 event, const wl_argument*);
    void forget(wl_proxy* offer);

    wl_display* const m_display;
    std::mutex m_mutex; // for all that follows, and for each call to the library but waiting for events
    std::condition_variable_any m_news;
    bool m_hasEnded = false;
    qint64 m_questions = 0;
    qint64 m_answers = 0;

    const DataControlProtocol* m_protocol = nullptr;
    wl_proxy* m_registry = nullptr;
    wl_proxy* m_manager = nullptr;
    wl_proxy* m_seat = nullptr;
    wl_proxy* m_device = nullptr;
    QHash<wl_proxy*, QList<QByteArray>> m_offers; // what others or we have copied, by its formats
    wl_proxy* m_selected = nullptr; // one of them, or none
    qint64 m_changeCount = 0;
    QDeadlineTimer m_atOnce; // with the last change of the primary selection
    bool m_isForMouseToo = false;
    QDeadlineTimer m_filling;
    QList<QByteArray> m_fillingFormats;
    QHash<wl_proxy*, Formats> m_sources; // what we have copied, until others replace it

    std::vector<Transfer> m_transfers; // of the thread alone
    std::thread m_thread;
};

}
