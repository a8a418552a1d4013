#pragma once

#include "Windows/WindowLayoutSpec.h"

// A window's place that the user saved under a name.
struct SavedWindowLayout {
    QString id;
    QString name;
    NormalizedWindowRect normalizedRect;
    WindowDisplayPreference displayPreference;
    QStringList aliases;
    QStringList tags;
    bool favorite = false;
    Date createdAt;
    Date updatedAt;

    // What applies it.
    WindowLayoutSpec spec() const
    {
        return {QStringLiteral("window.saved.") + id, name, normalizedRect, displayPreference, aliases, tags};
    }

    static constexpr auto jsonFields()
    {
        using Self = SavedWindowLayout;
        return std::tuple(Json::Field("id", &Self::id), Json::Field("name", &Self::name),
            Json::Field("normalizedRect", &Self::normalizedRect),
            Json::Field("displayPreference", &Self::displayPreference), Json::Field("aliases", &Self::aliases),
            Json::Field("tags", &Self::tags), Json::Field("favorite", &Self::favorite),
            Json::Field("createdAt", &Self::createdAt), Json::Field("updatedAt", &Self::updatedAt));
    }
    bool operator==(const SavedWindowLayout&) const = default;
};

struct WindowLayoutDocument {
    static constexpr qint64 currentFormatVersion = 1;

    qint64 formatVersion = currentFormatVersion;
    QList<SavedWindowLayout> layouts;
    Date updatedAt;

    static constexpr auto jsonFields()
    {
        using Self = WindowLayoutDocument;
        return std::tuple(Json::Field("formatVersion", &Self::formatVersion), Json::Field("layouts", &Self::layouts),
            Json::Field("updatedAt", &Self::updatedAt));
    }
    bool operator==(const WindowLayoutDocument&) const = default;
};
