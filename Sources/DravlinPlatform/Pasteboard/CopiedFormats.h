#pragma once

#include "Pasteboard/Pasteboard.h"

#include <QDeadlineTimer>
#include <QHash>

#include <chrono>

// What the formats of a clipboard are called among the programs of this desktop, on X11 and on Wayland alike, and how
// they are understood.

// One conversation with the program that copied. It may hang, lie about sizes, send without end or die; that costs a
// limited time, for all that is asked in one conversation together.
class CopyingProgram {
public:
    // Long enough for most; some take 5 seconds to encode a large picture.
    static constexpr std::chrono::milliseconds patienceForContents{3000};
    static constexpr std::chrono::milliseconds patienceForNames{500};

    explicit CopyingProgram(std::chrono::milliseconds patience) : m_deadline(patience) { }
    virtual ~CopyingProgram() = default;

    // Names of the formats that it offers.
    virtual QList<QByteArray> targets() = 0;
    // Nothing when it doesn't give this format. Throws tooLarge, or noAnswer; after that no more is asked.
    virtual std::optional<QByteArray> read(const QByteArray& target, qint64 maximumBytes) = 0;

    void setPatience(std::chrono::milliseconds patience) { m_deadline.setRemainingTime(patience); } // from now on
    // From now on it is heard no longer than usual, however patient we were.
    void endSpecialPatience()
    {
        if (m_deadline.remainingTimeAsDuration() > patienceForContents)
            setPatience(patienceForContents);
    }

protected:
    const QDeadlineTimer& deadline() const { return m_deadline; }

private:
    QDeadlineTimer m_deadline;
};

namespace CopiedFormats {

// KDE's clipboard manager says so where the program that copied has ended, and it offers by itself what it has: without
// its format, or an earlier copy in place of a picture. What the user picks there comes without it.
extern const QByteArray mereReplacement;

// As Pasteboard gives them.
QSet<QString> typeNames(CopyingProgram&, const QList<QByteArray>& targets);
std::unique_ptr<PasteboardContents> contents(std::unique_ptr<CopyingProgram>, const QList<QByteArray>& targets);

// Contents for each name that another program may ask for.
QHash<QByteArray, QByteArray> offered(const QList<PasteboardRepresentation>&);

}
