#pragma once

#include <QByteArray>

// Signatures as RFC 8032 has them. Keys and signatures are their raw bytes.
namespace Ed25519 {

inline constexpr qsizetype publicKeyBytes = 32;
inline constexpr qsizetype signatureBytes = 64;

// False also for what can't be a key or a signature.
bool isSignedBy(const QByteArray& publicKey, const QByteArray& message, const QByteArray& signature);

struct KeyPair {
    QByteArray privateKey;
    QByteArray publicKey;
};

KeyPair newKeyPair();
QByteArray signature(const QByteArray& message, const QByteArray& privateKey);

}
