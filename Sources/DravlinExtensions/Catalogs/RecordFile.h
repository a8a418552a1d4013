#pragma once

#include "Base/Files.h"
#include "Json/JsonCoding.h"

// The file of one small document that Dravlin keeps about extensions. Extensions must work without it, so one that
// can't be used counts as empty. It is put aside before the first write, though: it may be that of a newer Dravlin.
// Whoever owns this guards it.
class RecordFile {
public:
    RecordFile(const QString& path, qint64 maximumBytes) : m_path(path), m_maximumBytes(maximumBytes) { }

    // A new Document is the empty one. It has a member `bool isUsable() const`, for its version and its limits.
    template <typename Document>
    Document read()
    {
        try {
            const auto document = Json::decode<Document>(Files::read(m_path, m_maximumBytes));
            m_isRejected = !document.isUsable();
            return m_isRejected ? Document() : document;
        } catch (const Error<FileError>& error) {
            m_isRejected = error.kind != FileError::notFound;
        } catch (const Error<JsonError>&) {
            m_isRejected = true;
        }
        return {};
    }

    void write(const QByteArray& document); // throws FileError

private:
    const QString m_path;
    const qint64 m_maximumBytes;
    bool m_isRejected = false;
};
