#pragma once

#include "Base/Reason.h"
#include "Base/SharedFile.h"
#include "Json/JsonItemByItem.h"

#include <QFileInfo>

// One JSON document, and its file, which others may write too. Whoever owns it guards it.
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
        : m_file(path, maximumBytes), m_maximumBytes(maximumBytes), m_validate(validate)
    {
        if (!takeNews())
            write({});
    }

    // As it was last read or written.
    const Document& document() const { return m_document; }

    // The edit gets the document as it stands in the file now, and answers whether there is anything to write. So does
    // this. What it writes is dated and checked before. Where that throws, nothing has changed, and so it is where the
    // file can't be read any more.
    bool change(std::predicate<Document&> auto edit)
    {
        takeNews();
        Document changed = m_document;
        if (!edit(changed))
            return false;
        write(std::move(changed));
        return true;
    }

private:
    // False where there is no file. Then the document in memory is the only one left.
    bool takeNews()
    {
        try {
            return m_file.takeNews([this](QByteArray contents) {
                auto document = Json::decodeItemByItem<Document>(std::move(contents));
                m_validate(document);
                m_document = std::move(document);
            });
        } catch (const Error<FileError>& error) {
            throw ErrorWithReason(
                error.kind == FileError::tooLarge ? Failure::documentTooLarge : Failure::corruptDocument, {},
                describe(error));
        } catch (const Error<JsonError>&) {
            throw ErrorWithReason(
                Failure::corruptDocument, {}, describe(Error(FileError::unreadable, {m_file.path()})));
        }
    }

    void write(Document changed)
    {
        changed.updatedAt = currentDate();
        m_validate(changed);
        const QByteArray bytes = Json::encode(changed);
        if (bytes.size() > m_maximumBytes)
            throw Error(Failure::documentTooLarge);
        Files::createFolder(QFileInfo(m_file.path()).path()); // the user may have deleted it meanwhile
        m_file.write(bytes);
        m_document = std::move(changed);
    }

    SharedFile m_file;
    qint64 m_maximumBytes;
    Rules m_validate;
    Document m_document;
};
