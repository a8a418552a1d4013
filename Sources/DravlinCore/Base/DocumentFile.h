#pragma once

#include "Base/Files.h"
#include "Json/JsonItemByItem.h"

#include <QFileInfo>

// One JSON document, and the file that always holds the same. Whoever owns it guards it.
//
// A new Document is the empty one, and has a member `updatedAt`. Failure is the owner's enumeration of errors, with the
// cases corruptDocument and documentTooLarge.
template <typename Document, typename Failure>
class DocumentFile {
public:
    using Rules = void (*)(const Document&); // throws for the first one that is broken

    // Writes an empty document where there is no file. A file that can't be used stays as it is, for whoever can
    // still read it: a newer Dravlin, or the user.
    DocumentFile(const QString& path, qint64 maximumBytes, Rules validate)
        : m_path(path), m_maximumBytes(maximumBytes), m_validate(validate)
    {
        // A link that leads nowhere may lead to a disk that comes back.
        if (const QFileInfo file(path); file.exists() || file.isSymLink()) {
            m_document = read();
            m_validate(m_document);
        } else {
            Files::createFolder(file.path());
            replace({});
        }
    }

    const Document& document() const { return m_document; }

    // Dates the document, checks it and writes it. Where that throws, nothing has changed.
    void replace(Document changed)
    {
        changed.updatedAt = currentDate();
        m_validate(changed);
        const QByteArray bytes = Json::encode(changed);
        if (bytes.size() > m_maximumBytes)
            throw Error(Failure::documentTooLarge);
        Files::write(m_path, bytes);
        m_document = std::move(changed);
    }

private:
    Document read() const
    {
        try {
            return Json::decodeItemByItem<Document>(Files::read(m_path, m_maximumBytes));
        } catch (const Error<FileError>& error) {
            throw Error(error.kind == FileError::tooLarge ? Failure::documentTooLarge : Failure::corruptDocument);
        } catch (const Error<JsonError>&) {
            throw Error(Failure::corruptDocument);
        }
    }

    QString m_path;
    qint64 m_maximumBytes;
    Rules m_validate;
    Document m_document;
};
