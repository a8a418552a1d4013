#pragma once

#include "Catalogs/RecordFile.h"

// A RecordFile's document that only ever holds what was saved. Whoever owns it guards it.
template <typename Document>
class SavedDocument {
public:
    SavedDocument(const QString& path, qint64 maximumBytes) : m_file(path, maximumBytes) { }

    const Document& value()
    {
        if (!m_document)
            m_document = m_file.read<Document>();
        return *m_document;
    }

    // Throws FileError, and then nothing has changed.
    void replace(const Document& changed)
    {
        value(); // the file knows only then whether it holds something to put aside
        m_file.write(Json::encode(changed));
        m_document = changed;
    }

private:
    RecordFile m_file;
    std::optional<Document> m_document;
};
