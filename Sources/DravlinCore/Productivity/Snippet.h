#pragma once

#include "Json/JsonCoding.h"

#include <QStringList>

#include <algorithm>

// A text that the user pastes often. Its content may hold placeholders, filled in when it is used.
struct Snippet {
    // Counts the revisions, from 1 up. A document that holds less is read as it is, so that the store can refuse it.
    class Version {
    public:
        Version(qint64 number) : m_number(std::max<qint64>(number, 1)) { }
        operator qint64() const { return m_number; }

        Json::Value toJson() const { return Json::write(m_number); }
        static Version fromJson(const Json::Value& value)
        {
            Version version = 1;
            version.m_number = Json::read<qint64>(value);
            return version;
        }

    private:
        qint64 m_number;
    };

    QString id;
    QString name;
    std::optional<QString> keyword;
    QString content;
    QStringList aliases;
    QStringList tags;
    QStringList allowedBundleIdentifiers; // none: every application may get the text
    std::optional<QString> hotkey;
    bool favorite = false;
    Version version = 1;
    Date createdAt;
    Date updatedAt;

    // For {{arg}} or {{argument}}.
    bool requiresArgument() const { return content.contains(QLatin1StringView("{{arg")); }
    // For the application that would get the text, if it is known.
    bool isAllowedIn(const std::optional<QString>& bundleIdentifier) const;

    static constexpr auto jsonFields()
    {
        using Self = Snippet;
        return std::tuple(Json::Field("id", &Self::id), Json::Field("name", &Self::name),
            Json::Field("keyword", &Self::keyword), Json::Field("content", &Self::content),
            Json::Field("aliases", &Self::aliases), Json::Field("tags", &Self::tags),
            Json::Field("allowedBundleIdentifiers", &Self::allowedBundleIdentifiers),
            Json::Field("hotkey", &Self::hotkey), Json::Field("favorite", &Self::favorite),
            Json::Field("version", &Self::version), Json::Field("createdAt", &Self::createdAt),
            Json::Field("updatedAt", &Self::updatedAt));
    }
    bool operator==(const Snippet&) const = default;
};
