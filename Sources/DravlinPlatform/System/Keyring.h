#pragma once

#include "Base/Error.h"

#include <QByteArray>

#include <optional>
#include <stop_token>

// None of them carries a secret.
enum class KeyringError {
    unavailable, // this desktop has no keyring
    stillLocked, // the user dismissed its prompt
    noAnswer,
    failure, // carries the keyring's own domain and code
    cancelled
};
QString describe(const Error<KeyringError>& error);

// Secrets in the desktop's keyring, one for each service and account. Where there is no keyring, nothing is found and
// nothing needs removing; only storing fails.
//
// A locked keyring asks for its password, and a call waits for as long as the user likes, so all of them are for
// Background's long waits. A stop ends the wait and not the prompt: a change may still be made when that is answered.
// They throw KeyringError.
namespace Keyring {

struct Item {
    QString service;
    QString account;
};

bool contains(const Item&, std::stop_token = {}); // never prompts, so it gives up a keyring that doesn't answer
std::optional<QByteArray> secret(const Item&, std::stop_token = {});
// The label is what people see when they look through their keyring.
void store(const Item&, const QString& label, const QByteArray& secret, std::stop_token = {});
void remove(const Item&, std::stop_token = {});

// Whether this desktop has one. What is stored can't be found without.
bool isRunning(std::stop_token = {});
// Whether a secret could be stored now without a prompt.
bool isUnlocked(std::stop_token = {});

}
