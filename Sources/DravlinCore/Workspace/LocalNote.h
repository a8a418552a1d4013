#pragma once

#include "Json/JsonCoding.h"

#include <QStringList>

// A note of the user's own.
struct LocalNote {
    QString id;
    QString title;
    QString body;
    QStringList tags;
    bool favorite = false;
    Date createdAt;
    Date updatedAt;

    static constexpr auto jsonFields()
    {
        using Self = LocalNote;
        return std::tuple(Json::Field("id", &Self::id), Json::Field("title", &Self::title),
            Json::Field("body", &Self::body), Json::Field("tags", &Self::tags),
            Json::Field("favorite", &Self::favorite), Json::Field("createdAt", &Self::createdAt),
            Json::Field("updatedAt", &Self::updatedAt));
    }
    bool operator==(const LocalNote&) const = default;
};
