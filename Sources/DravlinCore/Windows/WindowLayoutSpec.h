#pragma once

#include "Windows/WindowGeometry.h"

#include <QStringList>

#include <variant>

enum class DisplayRole {
    current, // the one that the window is on
    main,
    next, // wraps around, as does previous
    previous
};

struct NamedDisplay {
    QString name; // in any letter case

    static constexpr auto jsonFields() { return std::tuple(Json::Field("_0", &NamedDisplay::name)); }
    bool operator==(const NamedDisplay&) const = default;
};

struct IdentifiedDisplay {
    QString id;
    QString fallbackName; // for when the display comes back under another identifier

    static constexpr auto jsonFields()
    {
        using Self = IdentifiedDisplay;
        return std::tuple(Json::Field("id", &Self::id), Json::Field("fallbackName", &Self::fallbackName));
    }
    bool operator==(const IdentifiedDisplay&) const = default;
};

// Which display a layout goes to.
using WindowDisplayPreference = std::variant<DisplayRole, NamedDisplay, IdentifiedDisplay>;

// {"main":{}}, {"named":{"_0":"Projector"}}, {"identified":{"fallbackName":"Projector","id":"7"}}
template <>
struct Json::Coding<WindowDisplayPreference> {
    static WindowDisplayPreference read(const Value& value);
    static Value write(const WindowDisplayPreference& preference);
};

// A place for a window that can be applied, whether built in or saved.
struct WindowLayoutSpec {
    QString id;
    QString title;
    NormalizedWindowRect normalizedRect;
    WindowDisplayPreference displayPreference;
    QStringList aliases;
    QStringList tags;

    static constexpr auto jsonFields()
    {
        using Self = WindowLayoutSpec;
        return std::tuple(Json::Field("id", &Self::id), Json::Field("title", &Self::title),
            Json::Field("normalizedRect", &Self::normalizedRect),
            Json::Field("displayPreference", &Self::displayPreference), Json::Field("aliases", &Self::aliases),
            Json::Field("tags", &Self::tags));
    }
    bool operator==(const WindowLayoutSpec&) const = default;
};

namespace BuiltinWindowLayouts {

const QList<WindowLayoutSpec>& all();
// By the identifier of the command that applies it, such as "window.left-half".
std::optional<WindowLayoutSpec> layout(const QString& commandID);

}
