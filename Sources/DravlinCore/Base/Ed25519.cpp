#include "Base/Ed25519.h"

#include <openssl/evp.h>

#include <memory>
#include <stdexcept>

namespace {

using Key = std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)>;
using Context = std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)>;

const unsigned char* bytes(const QByteArray& array) { return reinterpret_cast<const unsigned char*>(array.data()); }
unsigned char* bytes(QByteArray& array) { return reinterpret_cast<unsigned char*>(array.data()); }

void require(bool isDone)
{
    if (!isDone)
        throw std::runtime_error("OpenSSL can't sign with Ed25519");
}

}

bool Ed25519::isSignedBy(const QByteArray& publicKey, const QByteArray& message, const QByteArray& signature)
{
    const Key key(
        EVP_PKEY_new_raw_public_key(EVP_PKEY_ED25519, nullptr, bytes(publicKey), std::size_t(publicKey.size())),
        EVP_PKEY_free);
    const Context context(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    return key && context && EVP_DigestVerifyInit(context.get(), nullptr, nullptr, nullptr, key.get()) == 1
        && EVP_DigestVerify(context.get(), bytes(signature), std::size_t(signature.size()), bytes(message),
               std::size_t(message.size()))
        == 1;
}

Ed25519::KeyPair Ed25519::newKeyPair()
{
    const Key key(EVP_PKEY_Q_keygen(nullptr, nullptr, "ED25519"), EVP_PKEY_free);
    KeyPair pair{QByteArray(32, Qt::Uninitialized), QByteArray(publicKeyBytes, Qt::Uninitialized)};
    auto privateSize = std::size_t(pair.privateKey.size());
    auto publicSize = std::size_t(pair.publicKey.size());
    require(key && EVP_PKEY_get_raw_private_key(key.get(), bytes(pair.privateKey), &privateSize) == 1
        && EVP_PKEY_get_raw_public_key(key.get(), bytes(pair.publicKey), &publicSize) == 1);
    return pair;
}

QByteArray Ed25519::signature(const QByteArray& message, const QByteArray& privateKey)
{
    const Key key(
        EVP_PKEY_new_raw_private_key(EVP_PKEY_ED25519, nullptr, bytes(privateKey), std::size_t(privateKey.size())),
        EVP_PKEY_free);
    const Context context(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    QByteArray result(signatureBytes, Qt::Uninitialized);
    auto size = std::size_t(result.size());
    require(key && context && EVP_DigestSignInit(context.get(), nullptr, nullptr, nullptr, key.get()) == 1
        && EVP_DigestSign(context.get(), bytes(result), &size, bytes(message), std::size_t(message.size())) == 1);
    return result;
}
