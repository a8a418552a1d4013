#pragma once

#include "Json/DocumentFile.h"

#include <memory>
#include <mutex>

// What the stores of searchable documents have in common. Changes take turns and wait for the disk; where one throws,
// nothing has changed. Readers wait for none of them: until a change is on the disk they get the document before it.
template <typename Document, typename Index, typename Failure>
class DocumentStore {
public:
    // The records are shared and not copied, here and with the index.
    Document snapshot() const { return current()->document; }

    // Takes what others have written into the file since, and answers whether they have. Waits for the disk and throws,
    // as a change does.
    bool takeNews()
    {
        const auto before = current();
        change([](const Document&) { return false; });
        return current() != before;
    }
    // For whoever carries the document elsewhere. Where its file can't be read any more, this is the last chance.
    Document latest()
    {
        try {
            takeNews();
        } catch (const AnyError& error) {
            qWarning("A document is taken as it was last read: %s", error.what());
        }
        return snapshot();
    }

    // Whoever asks first after a change builds it.
    Index searchIndex() const
    {
        const auto edition = current();
        std::call_once(edition->indexed, [&edition] { edition->index.emplace(edition->document); });
        return *edition->index;
    }

    void replaceDocument(const Document& replacement)
    {
        change([&](Document& document) {
            document = replacement;
            return true;
        });
    }

protected:
    DocumentStore(const QString& path, qint64 maximumBytes, void (*validate)(const Document&))
        : m_file(path, maximumBytes, validate), m_current(std::make_shared<Edition>(m_file.document()))
    {
    }
    ~DocumentStore() = default;

    // The edit works on a copy, and answers whether there is anything to write. So does this.
    bool change(std::predicate<Document&> auto edit)
    {
        const std::scoped_lock turn(m_fileMutex);
        const bool isWritten = m_file.change(edit);
        if (m_file.document() == current()->document)
            return isWritten; // its index still serves

        auto edition = std::make_shared<Edition>(m_file.document());
        const std::scoped_lock lock(m_currentMutex);
        m_current.swap(edition); // the old one is taken apart behind the lock
        return isWritten;
    }

private:
    struct Edition {
        explicit Edition(const Document& written) : document(written) { }

        const Document document;
        std::once_flag indexed;
        std::optional<Index> index;
    };

    std::shared_ptr<Edition> current() const
    {
        const std::scoped_lock lock(m_currentMutex);
        return m_current;
    }

    std::mutex m_fileMutex;
    DocumentFile<Document, Failure> m_file;
    mutable std::mutex m_currentMutex;
    std::shared_ptr<Edition> m_current;
};
