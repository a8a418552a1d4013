#include "System/Keyring.h"

#include "Support/LockedKeyring.h"
#include "Support/Testing.h"

#include <csignal>
#include <future>

using namespace Qt::StringLiterals;

namespace {

const Keyring::Item item{u"garden"_s, u"shed"_s};

// As another program finds it.
QByteArray lookedUp()
{
    return outputOf(u"secret-tool"_s, {u"lookup"_s, u"service"_s, item.service, u"account"_s, item.account});
}

// Zero while none has the name on the bus.
pid_t keyringProcess()
{
    const QString question = u"--print-reply=literal --dest=org.freedesktop.DBus / "
                             "org.freedesktop.DBus.GetConnectionUnixProcessID string:org.freedesktop.secrets"_s;
    return outputOf(u"dbus-send"_s, question.split(u' ')).trimmed().split(' ').last().toInt();
}

void restartKeyring()
{
    const pid_t keyring = keyringProcess();
    ASSERT_GT(keyring, 1);
    ::kill(keyring, SIGTERM);
    ASSERT_TRUE(comesTrue([keyring] { return ::kill(keyring, 0) != 0; }));
    const QString home = QDir::cleanPath(qEnvironmentVariable("XDG_RUNTIME_DIR") + "/.."_L1); // where its secrets are
    outputOf(
        u"env"_s, {u"HOME="_s + home, u"gnome-keyring-daemon"_s, u"--unlock"_s, u"--components=secrets"_s}, "dravlin");
    ASSERT_TRUE(comesTrue([] { return keyringProcess() > 1; }));
}

}

// The first one, while nothing is connected yet.
TEST(KeyringDesktopTests, servesSeveralThreadsAtOnce)
{
    std::vector<std::future<std::optional<QByteArray>>> found;
    for (int number = 0; number < 8; ++number) {
        found.push_back(std::async(std::launch::async, [number] {
            const Keyring::Item own{u"threads"_s, QString::number(number)};
            Keyring::store(own, u"Thread"_s, QByteArray::number(number));
            return Keyring::secret(own);
        }));
    }
    for (int number = 0; number < 8; ++number)
        EXPECT_EQ(found[std::size_t(number)].get(), QByteArray::number(number));
}

TEST(KeyringDesktopTests, noticesThatTheKeyringHasStartedAnew)
{
    Keyring::store(item, u"Shed"_s, "first");
    restartKeyring();
    EXPECT_EQ(Keyring::secret(item), "first");
    restartKeyring();
    Keyring::store(item, u"Shed"_s, "second");
    EXPECT_EQ(lookedUp(), "second");
    restartKeyring();
    Keyring::remove(item);
    EXPECT_EQ(lookedUp(), "");
}

TEST(KeyringDesktopTests, keepsOneSecretForEachServiceAndAccount)
{
    EXPECT_TRUE(Keyring::isUnlocked());
    EXPECT_EQ(Keyring::secret(item), std::nullopt);
    Keyring::remove(item);

    Keyring::store(item, u"Shed"_s, "first");
    Keyring::store(item, u"Shed"_s, "second");
    EXPECT_EQ(Keyring::secret(item), "second");
    EXPECT_EQ(lookedUp(), "second");
    EXPECT_FALSE(Keyring::contains({item.service, u"gate"_s}));
    EXPECT_FALSE(Keyring::contains({u"house"_s, item.account}));

    Keyring::remove(item);
    EXPECT_FALSE(Keyring::contains(item));
    EXPECT_EQ(lookedUp(), "");
}

TEST(KeyringDesktopTests, waitsSomeSecondsForOneThatHangs)
{
    const pid_t keyring = keyringProcess();
    ASSERT_GT(keyring, 1);
    ::kill(keyring, SIGSTOP);
    EXPECT_EQ(errorOf<KeyringError>([] { Keyring::contains(item); }), KeyringError::noAnswer);
    std::stop_source stop;
    auto stopped = std::async(
        std::launch::async, [&] { return errorOf<KeyringError>([&] { Keyring::contains(item, stop.get_token()); }); });
    stop.request_stop();
    EXPECT_EQ(stopped.get(), KeyringError::cancelled);
    ::kill(keyring, SIGCONT);
    EXPECT_FALSE(Keyring::contains(item));
}

// The last one, since the keyring stays locked.
TEST(KeyringDesktopTests, takesADismissedPromptForNoSuccess)
{
    Keyring::store(item, u"Shed"_s, "first");
    lockKeyring();
    EXPECT_TRUE(Keyring::contains(item));
    EXPECT_EQ(Keyring::secret({item.service, u"gate"_s}), std::nullopt);
    EXPECT_EQ(errorOf<KeyringError>([] { Keyring::secret(item); }), KeyringError::stillLocked);
    EXPECT_EQ(errorOf<KeyringError>([] { Keyring::remove(item); }), KeyringError::stillLocked);
    EXPECT_EQ(errorOf<KeyringError>([] { Keyring::store(item, u"Shed"_s, "second"); }), KeyringError::stillLocked);
}
