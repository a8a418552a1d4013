#include "Look/Drafts.h"

#include "Background/Background.h"
#include "Base/Files.h"
#include "Base/SHA256.h"
#include "Base/UserFolders.h"
#include "Json/JsonCoding.h"

#include <QCoreApplication>
#include <QFileInfo>
#include <QTimer>

#include <mutex>

using namespace Qt::StringLiterals;
using Drafts::Texts;

namespace {

constexpr qint64 maximumBytes = 64 << 20; // a form takes more than can be saved

QString pathOf(const QString& name)
{
    return UserFolders::applicationSupport() + "/Drafts/"_L1 + SHA256::hex(name.toUtf8()) + ".json"_L1;
}

Texts read(const QString& name)
{
    try {
        return Json::decode<Texts>(Files::read(pathOf(name), maximumBytes));
    } catch (const AnyError&) {
        return {}; // most often there is none
    }
}

// One that was sent later may come first. It counts.
void write(const QString& name, const Texts& texts, qint64 number)
{
    static std::mutex turn;
    static QMap<QString, qint64> latest;
    const std::lock_guard lock(turn);
    if (latest[name] > number)
        return;
    latest[name] = number;
    const QString path = pathOf(name);
    try {
        if (texts.isEmpty())
            return Files::remove(path);
        Files::createFolder(QFileInfo(path).path());
        Files::write(path, Json::encode(texts));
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

    Texts texts(const QString& name)
    {
        if (!m_texts.contains(name))
            m_texts[name] = read(name);
        return m_texts[name];
    }

    void put(const QString& name, const Texts& texts)
    {
        m_texts[name] = texts;
        m_unsaved.insert(name);
        if (!m_pause.isActive())
            m_pause.start();
    }

    void save()
    {
        m_pause.stop();
        for (const QString& name : std::exchange(m_unsaved, {})) {
            const auto save = std::bind(write, name, m_texts[name], ++m_savings);
            Background::run(
                this, Background::Kind::longWait, [save](std::stop_token) { save(); }, [](auto) {})
                .letFinish();
        }
    }

private:
    QMap<QString, Texts> m_texts; // as they are now, also those of none
    std::set<QString> m_unsaved;
    qint64 m_savings = 0;
    QTimer m_pause;
};

Desk& desk()
{
    static Desk* const desk = new Desk;
    return *desk;
}

}

Texts Drafts::kept(const QString& name) { return desk().texts(name); }

void Drafts::keep(const QString& name, const Texts& texts) { desk().put(name, texts); }

void Drafts::forget(const QString& name)
{
    if (kept(name).isEmpty())
        return;
    desk().put(name, {});
    desk().save();
}
