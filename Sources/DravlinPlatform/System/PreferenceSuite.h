#pragma once

#include "Base/Files.h"
#include "Json/JsonCoding.h"

#include <memory>
#include <mutex>

// What the user has allowed Dravlin. Whoever removes it takes that back.
inline const QString consentSuite = QStringLiteral("com.quenzel.dravlin.consent");

// One set of the user's preferences, such as "com.quenzel.dravlin.files": a small file of its own below
// $XDG_CONFIG_HOME. Calls see at once what other processes changed, block shortly, and may come from every thread.
class PreferenceSuite {
public:
    explicit PreferenceSuite(const QString& name);

    // The same pointer as long as nothing changed, so that what was made of the values can be kept beside it. While the
    // file can't be read, they are those that were last read, or none.
    std::shared_ptr<const Json::Object> values() const;
    // For whom it isn't the same whether there are none or none could ever be read: that throws FileError here.
    std::shared_ptr<const Json::Object> knownValues() const;

    // Null where nothing is stored.
    Json::Value value(const QString& key) const;
    // Anything but an array of texts reads as none.
    std::set<QString> texts(const QString& key) const;

    // Gets what is stored right now, so that no change of another process is lost. Throws FileError when the file can't
    // be read or written, and then nothing has changed.
    void change(const std::function<void(Json::Object& values)>& change);
    // For texts without an order of their own: stored without duplicates, sorted by code point.
    void changeTexts(const QString& key, const std::function<void(std::set<QString>& texts)>& change);

    // Forgets the whole suite. Throws FileError.
    void remove();

private:
    void takeNews() const;

    const QString m_path;
    mutable std::mutex m_mutex;
    mutable std::shared_ptr<const Json::Object> m_values; // null until they could be read
    mutable bool m_isDamaged = false;
    mutable std::optional<Files::Stamp> m_stamp;
    mutable std::optional<Descriptor> m_file; // held open, so that no other file can take its inode number
};
