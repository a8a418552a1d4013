#pragma once

#include <QList>
#include <QString>

#include <memory>

struct evp_md_ctx_st;

// The digest by which contents are found again.
namespace SHA256 {

// For contents that come piece by piece, such as a large file.
class Hash {
public:
    Hash();

    void add(QByteArrayView bytes);
    // Either of these ends it.
    QByteArray digest(); // 32 bytes
    QString hex() { return QString::fromLatin1(digest().toHex()); } // 64 lower-case digits

private:
    std::unique_ptr<evp_md_ctx_st, void (*)(evp_md_ctx_st*)> m_context;
};

QByteArray digest(QByteArrayView bytes);
QString hex(QByteArrayView bytes);
// In pieces, so that a large one needn't be copied to stand beside the others.
QString hex(const QList<QByteArray>& pieces);

// Whether it can be a digest as hex() writes one.
bool isHex(const QString& text);

}
