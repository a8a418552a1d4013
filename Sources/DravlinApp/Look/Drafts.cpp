#include "Look/Drafts.h"

#include "Background/Background.h"
#include "Base/Files.h"
#include "Base/SHA256.h"
#include "Base/UserFolders.h"

#include <QCoreApplication>
#include <QDir>
#include <QTimer>

#include <map>
#include <mutex>

using namespace Qt::StringLiterals;
using Drafts::Draft;
using Drafts::Record;

namespace {

constexpr qint64 maximumBytes = 64 << 20; // a form takes more than can be saved

QDir folder() { return {UserFolders::applicationSupport() + "/Drafts"_L1}; }

// A record may be called anything.
QString prefixOf(const Record& record) { return SHA256::hex((record.kind + u':' + record.id).toUtf8()) + u'-'; }
QString pathOf(const Draft& draft) { return folder().filePath(prefixOf(draft.record) + draft.id + ".json"_L1); }

QList<Draft> read(const Record& record)
{
    QList<Draft> drafts;
    for (const QString& name :
        folder().entryList({prefixOf(record) + u'*'}, QDir::Files, QDir::Time | QDir::Reversed)) {
        try {
            drafts.append(Json::decode<Draft>(Files::read(folder().filePath(name), maximumBytes)));
        } catch (const AnyError& error) {
            qWarning("A draft can't be read: %s", error.what());
        }
    }
    return drafts;
}

// One that was sent later may come first. It counts.
void write(const QString& path, const std::optional<Draft>& draft, qint64 number)
{
    static std::mutex turn;
    static QMap<QString, qint64> latest;
    const std::lock_guard lock(turn);
    if (latest[path] > number)
        return;
    latest[path] = number;
    try {
        if (!draft)
            return Files::remove(path);
        Files::createFolder(folder().path());
        Files::write(path, Json::encode(*draft));
    } catch (const Error<FileError>& error) {
        qWarning("A draft isn't on the disk as it was typed: %s", error.what());
    }
}

class Desk : public QObject {
public:
    Desk() : QObject(qApp)
    {
        m_pause.setSingleShot(true);
        m_pause.setInterval(std::chrono::seconds(1));
        connect(&m_pause, &QTimer::timeout, this, &Desk::save);
        connect(qApp, &QCoreApplication::aboutToQuit, this, &Desk::save);
    }

    QList<Draft>& draftsOf(const Record& record)
    {
        const QString name = prefixOf(record);
        const auto known = m_drafts.find(name);
        if (known != m_drafts.end())
            return *known;
        // While the home folder's server is away, the form opens without them.
        constexpr std::chrono::seconds patience(3);
        const auto reading = std::make_shared<std::packaged_task<QList<Draft>()>>(std::bind(read, record));
        std::future<QList<Draft>> drafts = reading->get_future();
        const auto task =
            Background::run(this, Background::Kind::longWait, [reading](std::stop_token) { (*reading)(); });
        const bool isRead = drafts.wait_for(patience) == std::future_status::ready;
        return *m_drafts.insert(name, isRead ? drafts.get() : QList<Draft>());
    }

    void put(const Draft& draft)
    {
        m_unsaved[pathOf(draft)] = draft;
        if (!m_pause.isActive())
            m_pause.start();
    }

    void remove(const Draft& draft)
    {
        m_unsaved[pathOf(draft)] = std::nullopt;
        save();
    }

    void save()
    {
        m_pause.stop();
        for (const auto& [path, draft] : std::exchange(m_unsaved, {})) {
            const auto save = std::bind(write, path, draft, ++m_savings);
            Background::run(
                this, Background::Kind::longWait, [save](std::stop_token) { save(); }, [](auto) {})
                .letFinish();
        }
    }

private:
    QMap<QString, QList<Draft>> m_drafts; // as they are now, of the records that were asked for
    std::map<QString, std::optional<Draft>> m_unsaved; // by the paths of their files
    qint64 m_savings = 0;
    QTimer m_pause;
};

Desk& desk()
{
    static Desk* const desk = new Desk;
    return *desk;
}

}

QList<Draft> Drafts::kept(const Record& record) { return desk().draftsOf(record); }

void Drafts::keep(const Draft& draft)
{
    constexpr qsizetype most = 20; // of those that nobody comes back for
    QList<Draft>& drafts = desk().draftsOf(draft.record);
    const auto former = std::ranges::find(drafts, draft.id, &Draft::id);
    if (former != drafts.end()) {
        if (*former == draft)
            return;
        drafts.erase(former);
    }
    drafts.append(draft);
    desk().put(draft);
    if (drafts.size() > most)
        desk().remove(drafts.takeFirst());
}

void Drafts::forget(const Draft& draft)
{
    const auto isMeant = [&](const Draft& other) { return other.id == draft.id; };
    if (desk().draftsOf(draft.record).removeIf(isMeant) > 0)
        desk().remove(draft);
}

void Drafts::forgetAll(const Record& record)
{
    for (const Draft& draft : std::exchange(desk().draftsOf(record), {}))
        desk().remove(draft);
}
