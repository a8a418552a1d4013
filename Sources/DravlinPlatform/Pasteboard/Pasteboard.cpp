#include "Pasteboard/Pasteboard.h"

#include "Pasteboard/WaylandPasteboard.h"
#include "Pasteboard/X11Pasteboard.h"
#include "Wayland/WaylandDesktop.h"

#include <QHash>

namespace {

class PrivatePasteboardContents final : public PasteboardContents {
public:
    explicit PrivatePasteboardContents(const QList<PasteboardRepresentation>& item) : m_item(item)
    {
        if (item.isEmpty())
            return;
        QSet<QString> types;
        for (const PasteboardRepresentation& representation : item)
            types.insert(representation.type);
        m_itemTypes.append(types);
    }

    const QList<QSet<QString>>& itemTypes() const override { return m_itemTypes; }

    std::optional<QByteArray> data(qsizetype, const QString& type, qint64 maximumBytes) override
    {
        for (const PasteboardRepresentation& representation : m_item) {
            if (representation.type != type)
                continue;
            if (representation.data.size() > maximumBytes)
                throw Error(DesktopError::tooLarge);
            return representation.data;
        }
        return std::nullopt;
    }

private:
    const QList<PasteboardRepresentation> m_item;
    QList<QSet<QString>> m_itemTypes;
};

class PrivatePasteboard final : public Pasteboard {
public:
    qint64 changeCount() override
    {
        const std::lock_guard lock(m_mutex);
        return m_changeCount;
    }
    QSet<QString> typeNames(const PasteboardPatience&) override { return contents({})->itemTypes().value(0); }
    std::unique_ptr<PasteboardContents> contents(const PasteboardPatience&) override
    {
        const std::lock_guard lock(m_mutex);
        return std::make_unique<PrivatePasteboardContents>(m_item);
    }
    void write(const QList<PasteboardRepresentation>& representations) override
    {
        const std::lock_guard lock(m_mutex);
        m_item = representations;
        ++m_changeCount;
    }
    void waitUntilReplaced() override { } // it ends with this process anyway

private:
    std::mutex m_mutex;
    QList<PasteboardRepresentation> m_item;
    qint64 m_changeCount = 0;
};

}

std::shared_ptr<Pasteboard> Pasteboard::general()
{
    static const auto pasteboard = isWaylandDesktop()
        ? std::shared_ptr<Pasteboard>(std::make_shared<WaylandPasteboard>())
        : std::make_shared<X11Pasteboard>();
    return pasteboard;
}

std::shared_ptr<Pasteboard> Pasteboard::named(const QString& name)
{
    static std::mutex mutex;
    static QHash<QString, std::shared_ptr<Pasteboard>> pasteboards;
    const std::lock_guard lock(mutex);
    auto& found = pasteboards[name];
    if (!found)
        found = std::make_shared<PrivatePasteboard>();
    return found;
}
