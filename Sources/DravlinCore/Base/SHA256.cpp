#include "Base/SHA256.h"

#include <openssl/evp.h>

#include <stdexcept>

using namespace Qt::StringLiterals;

namespace {

void require(bool isDone)
{
    if (!isDone)
        throw std::runtime_error("OpenSSL offers no SHA-256");
}

}

SHA256::Hash::Hash() : m_context(EVP_MD_CTX_new(), EVP_MD_CTX_free)
{
    require(m_context && EVP_DigestInit_ex(m_context.get(), EVP_sha256(), nullptr));
}

void SHA256::Hash::add(QByteArrayView bytes)
{
    require(EVP_DigestUpdate(m_context.get(), bytes.data(), std::size_t(bytes.size())));
}

QByteArray SHA256::Hash::digest()
{
    QByteArray result(32, Qt::Uninitialized);
    require(EVP_DigestFinal_ex(m_context.get(), reinterpret_cast<unsigned char*>(result.data()), nullptr));
    return result;
}

QByteArray SHA256::digest(QByteArrayView bytes)
{
    Hash hash;
    hash.add(bytes);
    return hash.digest();
}

QString SHA256::hex(QByteArrayView bytes) { return QString::fromLatin1(digest(bytes).toHex()); }

QString SHA256::hex(const QList<QByteArray>& pieces)
{
    Hash hash;
    for (const QByteArray& piece : pieces)
        hash.add(piece);
    return hash.hex();
}

bool SHA256::isHex(const QString& text)
{
    return text.size() == 64
        && std::ranges::all_of(text, [](QChar digit) { return "0123456789abcdef"_L1.contains(digit); });
}
