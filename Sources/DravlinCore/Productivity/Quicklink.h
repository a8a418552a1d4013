#pragma once

#include "Json/JsonCoding.h"

#include <QStringList>

#include <algorithm>

enum class QuicklinkTargetKind { url, file };

// A web address or path that the user opens often. With a placeholder in its target it is a search shortcut: the text
// typed behind its name goes there.
struct Quicklink {
    static constexpr QLatin1StringView placeholders[] = {
        QLatin1StringView("{{query}}"), QLatin1StringView("{{argument}}")};

    QString id;
    QString title;
    QuicklinkTargetKind targetKind = QuicklinkTargetKind::url;
    QString target;
    QStringList aliases;
    QStringList tags;
    std::optional<QString> hotkey;
    bool favorite = false;
    Date createdAt;
    Date updatedAt;

    bool requiresArgument() const
    {
        return std::any_of(std::begin(placeholders), std::end(placeholders),
            [this](QLatin1StringView placeholder) { return target.contains(placeholder); });
    }

    static constexpr auto jsonFields()
    {
        using Self = Quicklink;
        return std::tuple(Json::Field("id", &Self::id), Json::Field("title", &Self::title),
            Json::Field("targetKind", &Self::targetKind), Json::Field("target", &Self::target),
            Json::Field("aliases", &Self::aliases), Json::Field("tags", &Self::tags),
            Json::Field("hotkey", &Self::hotkey), Json::Field("favorite", &Self::favorite),
            Json::Field("createdAt", &Self::createdAt), Json::Field("updatedAt", &Self::updatedAt));
    }
    bool operator==(const Quicklink&) const = default;
};
