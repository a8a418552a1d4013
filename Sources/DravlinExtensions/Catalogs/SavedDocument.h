#pragma once

#include "Catalogs/RecordFile.h"

// A RecordFile's document that only ever holds what was saved. Whoever owns it guards it.
template <typename Document>
class SavedDocument {
public:
    SavedDocument(const QString& path, qint64 maximumBytes) : m_file(path, maximumBytes) { }

    const Document& value()
    {
        m_file.update(m_document);
        return m_document;
    }

    // For a change of what value() has just given. Throws FileError, and then nothing has changed.
    void replace(const Document& changed)
    {
        m_file.write(Json::encode(changed));
        m_document = changed;
    }

private:
    RecordFile m_file;
    Document m_document;
};
