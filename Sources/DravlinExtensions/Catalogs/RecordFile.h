#pragma once

#include "Base/SharedFile.h"
#include "Json/JsonCoding.h"

// The file of one small document that Dravlin keeps about extensions. Extensions must work without it, so one that
// can't be used counts as it was last read, and as empty before. It is put aside before the first write, though: it may
// be that of a newer Dravlin. Whoever owns this guards it.
class RecordFile {
public:
    RecordFile(const QString& path, qint64 maximumBytes) : m_file(path, maximumBytes), m_maximumBytes(maximumBytes) { }

    // Brings the document up to date with the file. A new Document is the empty one. It has a member
    // `bool isUsable() const`, for its version and its limits.
    template <typename Document>
    void update(Document& document)
    {
        const auto take = [&](const QByteArray& contents) {
            m_isUnusable = true;
            auto read = Json::decode<Document>(contents);
            if (read.isUsable()) {
                document = std::move(read);
                m_isUnusable = false;
            }
        };
        takeNews(take);
    }

    // Throws FileError, also as long as nobody can tell what would be replaced.
    void write(const QByteArray& document);

private:
    void takeNews(const std::function<void(const QByteArray&)>& take);

    SharedFile m_file;
    const qint64 m_maximumBytes;
    bool m_isKnown = false;
    bool m_isUnusable = false;
};
