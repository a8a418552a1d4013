#pragma once

#include "Base/Descriptor.h"
#include "Json/JsonCoding.h"

#include <array>
#include <functional>
#include <memory>
#include <mutex>

// What the user has allowed Dravlin. Whoever removes it takes that back.
inline const QString consentSuite = QStringLiteral("com.quenzel.dravlin.consent");

// One set of the user's preferences, such as "com.quenzel.dravlin.files": a small file of its own below
// $XDG_CONFIG_HOME. Calls see at once what other processes changed, block shortly, and may come from every thread.
class PreferenceSuite {
public:
    explicit PreferenceSuite(const QString& name);

    // The same pointer as long as nothing changed, so that what was made of the values can be kept beside it. A file
    // that can't be read counts as empty.
    std::shared_ptr<const Json::Object> values() const;

    // Null where nothing is stored.
    Json::Value value(const QString& key) const;
    // Anything but an array of texts reads as none.
    std::set<QString> texts(const QString& key) const;

    // Gets what is stored right now, so that no change of another process is lost. Throws FileError when the file can't
    // be written.
    void change(const std::function<void(Json::Object& values)>& change);
    // For texts without an order of their own: stored without duplicates, sorted by code point.
    void changeTexts(const QString& key, const std::function<void(std::set<QString>& texts)>& change);

    // Forgets the whole suite. Throws FileError.
    void remove();

private:
    // What tells one state of the file from another.
    using Stamp = std::array<qint64, 5>;
    static Stamp stampOf(const Descriptor& file);
    void refresh() const;

    const QString m_path;
    mutable std::mutex m_mutex;
    mutable std::shared_ptr<const Json::Object> m_values;
    mutable bool m_isDamaged = false;
    mutable Stamp m_stamp{};
    mutable Descriptor m_file; // held open, so that no other file can take its inode number
};
