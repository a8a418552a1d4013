#include "System/Keyring.h"

#include "Background/DetachedCall.h"
#include "GLib/Objects.h"

#include <libsecret/secret.h>

using namespace Qt::StringLiterals;

QString describe(const Error<KeyringError>& error)
{
    switch (error.kind) {
    case KeyringError::unavailable:
        return u"No keyring is running on this desktop."_s;
    case KeyringError::stillLocked:
        return u"The keyring is locked."_s;
    case KeyringError::cancelled:
        return u"It was cancelled."_s;
    case KeyringError::noAnswer:
        return u"The keyring doesn’t answer."_s;
    case KeyringError::failure:
        return u"The keyring refused."_s;
    }
    Q_UNREACHABLE();
}

namespace {

const SecretSchema* schema()
{
    static const SecretSchema* const schema =
        secret_schema_new("org.freedesktop.Secret.Generic", SECRET_SCHEMA_DONT_MATCH_NAME, "service",
            SECRET_SCHEMA_ATTRIBUTE_STRING, "account", SECRET_SCHEMA_ATTRIBUTE_STRING, nullptr);
    return schema;
}

using Attributes = std::unique_ptr<GHashTable, decltype(&g_hash_table_unref)>;
using Value = std::unique_ptr<SecretValue, decltype(&secret_value_unref)>;

Attributes attributesOf(const Keyring::Item& item)
{
    return {secret_attributes_build(
                schema(), "service", qUtf8Printable(item.service), "account", qUtf8Printable(item.account), nullptr),
        g_hash_table_unref};
}

void throwIfSet(GError* reported)
{
    if (!reported)
        return;
    const std::unique_ptr<GError, decltype(&g_error_free)> error(reported, g_error_free);
    for (const int code : {G_DBUS_ERROR_SERVICE_UNKNOWN, G_DBUS_ERROR_NAME_HAS_NO_OWNER}) {
        if (g_error_matches(reported, G_DBUS_ERROR, code))
            throw Error(KeyringError::unavailable);
    }
    if (g_error_matches(reported, G_IO_ERROR, G_IO_ERROR_CANCELLED))
        throw Error(KeyringError::cancelled);
    if (g_error_matches(reported, G_IO_ERROR, G_IO_ERROR_TIMED_OUT))
        throw Error(KeyringError::noAnswer);
    if (g_error_matches(reported, SECRET_ERROR, SECRET_ERROR_IS_LOCKED))
        throw Error(KeyringError::stillLocked);
    throw Error(KeyringError::failure, {QString::fromUtf8(g_quark_to_string(error->domain)), error->code});
}

GLib::Owned<SecretService> keyring()
{
    GError* error = nullptr;
    GLib::Owned<SecretService> service(secret_service_get_sync(SECRET_SERVICE_NONE, nullptr, &error));
    throwIfSet(error);
    return service;
}

// Never prompts, so it can give up a keyring that doesn't answer. libsecret would get to know the keyring first and
// then all about the item, which takes several times as long.
bool isStored(const Keyring::Item& item, const std::stop_token& stop = {})
{
    constexpr int patienceInMilliseconds = 10'000;
    const GLib::Owned<GCancellable> cancellable(g_cancellable_new());
    const std::stop_callback cancel(stop, [&] { g_cancellable_cancel(cancellable.get()); });
    const auto bus = GLib::sessionBus(cancellable.get());
    if (!bus)
        throw Error(stop.stop_requested() ? KeyringError::cancelled : KeyringError::unavailable);
    GError* error = nullptr;
    const GLib::Owned<GVariant> found(g_dbus_connection_call_sync(bus.get(), "org.freedesktop.secrets",
        "/org/freedesktop/secrets", "org.freedesktop.Secret.Service", "SearchItems",
        g_variant_new_parsed(
            "({'service': %s, 'account': %s},)", qUtf8Printable(item.service), qUtf8Printable(item.account)),
        nullptr, G_DBUS_CALL_FLAGS_NONE, patienceInMilliseconds, cancellable.get(), &error));
    throwIfSet(error);
    const GLib::Owned<GVariant> unlocked(g_variant_get_child_value(found.get(), 0));
    const GLib::Owned<GVariant> locked(g_variant_get_child_value(found.get(), 1));
    return g_variant_n_children(unlocked.get()) + g_variant_n_children(locked.get()) > 0;
}

// To libsecret, a dismissed prompt is the same as an item that isn't there.
void throwIfStored(const Keyring::Item& item)
{
    if (isStored(item))
        throw Error(KeyringError::stillLocked);
}

// libsecret may hang for good when it is cancelled at a prompt.
template <typename Call, typename Result = std::invoke_result_t<Call>>
Result awaited(Call call, const std::stop_token& stop)
{
    const auto callWithBus = [call] {
        const auto bus = GLib::sessionBus(); // the one that libsecret takes too
        if (!bus)
            throw Error(KeyringError::unavailable);
        secret_service_disconnect(); // a keyring that has started anew since doesn't know libsecret's last session
        return call();
    };
    auto outcome = outcomeUnlessStopped(callWithBus, stop);
    if (!outcome)
        throw Error(KeyringError::cancelled);
    return outcome->get();
}

// False, or nothing, where there is no keyring.
template <typename Call, typename Result = std::invoke_result_t<Call>>
Result ifAvailable(Call call)
{
    try {
        return call();
    } catch (const Error<KeyringError>& error) {
        if (error.kind != KeyringError::unavailable)
            throw;
        return Result();
    }
}

}

bool Keyring::contains(const Item& item, std::stop_token stop)
{
    return ifAvailable([&] { return isStored(item, stop); });
}

bool Keyring::isRunning(std::stop_token stop)
{
    return ifAvailable([&] {
        isStored({}, stop);
        return true;
    });
}

std::optional<QByteArray> Keyring::secret(const Item& item, std::stop_token stop)
{
    const auto lookUp = [item]() -> std::optional<QByteArray> {
        GError* error = nullptr;
        const Value value(secret_service_lookup_sync(nullptr, schema(), attributesOf(item).get(), nullptr, &error),
            secret_value_unref);
        throwIfSet(error);
        if (!value) {
            throwIfStored(item);
            return std::nullopt;
        }
        gsize size = 0;
        const char* const bytes = secret_value_get(value.get(), &size);
        return QByteArray(bytes, qsizetype(size));
    };
    return ifAvailable([&] { return awaited(lookUp, stop); });
}

void Keyring::store(const Item& item, const QString& label, const QByteArray& secret, std::stop_token stop)
{
    const auto write = [item, label, secret] {
        GError* error = nullptr;
        const Value value(secret_value_new(secret.constData(), secret.size(), "text/plain"), secret_value_unref);
        const bool isWritten = secret_service_store_sync(nullptr, schema(), attributesOf(item).get(),
            SECRET_COLLECTION_DEFAULT, qUtf8Printable(label), value.get(), nullptr, &error);
        throwIfSet(error);
        if (!isWritten)
            throw Error(KeyringError::stillLocked);
    };
    awaited(write, stop);
}

void Keyring::remove(const Item& item, std::stop_token stop)
{
    const auto clear = [item] {
        GError* error = nullptr;
        // Clearing passes over what is locked, and this unlocks it.
        g_list_free_full(secret_service_search_sync(
                             nullptr, schema(), attributesOf(item).get(), SECRET_SEARCH_UNLOCK, nullptr, &error),
            g_object_unref);
        throwIfSet(error);
        secret_service_clear_sync(nullptr, schema(), attributesOf(item).get(), nullptr, &error);
        throwIfSet(error);
        throwIfStored(item);
    };
    ifAvailable([&] { awaited(clear, stop); });
}

bool Keyring::isUnlocked(std::stop_token stop)
{
    const auto look = [] {
        GError* error = nullptr;
        const GLib::Owned<SecretCollection> collection(secret_collection_for_alias_sync(
            keyring().get(), SECRET_COLLECTION_DEFAULT, SECRET_COLLECTION_NONE, nullptr, &error));
        throwIfSet(error);
        return collection && !secret_collection_get_locked(collection.get());
    };
    return ifAvailable([&] { return awaited(look, stop); });
}
