#include "Windows/WindowLayoutSpec.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

const QString named = u"named"_s;
const QString identified = u"identified"_s;

}

WindowDisplayPreference Json::Coding<WindowDisplayPreference>::read(const Value& value)
{
    const Object& object = value.as<Object>();
    QStringList found = {named, identified};
    for (const DisplayRole role : allCases<DisplayRole>())
        found.append(rawValue(role));
    found.removeIf([&](const QString& name) { return !object.contains(name); });
    if (found.size() != 1)
        throw Error(JsonError::wrongType, {u"Invalid number of keys found, expected one."_s});

    const Value& details = *object.find(found.first());
    if (found.first() == named)
        return Json::read<NamedDisplay>(details);
    if (found.first() == identified)
        return Json::read<IdentifiedDisplay>(details);
    details.as<Object>();
    return *fromRawValue<DisplayRole>(found.first());
}

Json::Value Json::Coding<WindowDisplayPreference>::write(const WindowDisplayPreference& preference)
{
    if (const auto* display = std::get_if<NamedDisplay>(&preference))
        return {Object{{named, Json::write(*display)}}};
    if (const auto* display = std::get_if<IdentifiedDisplay>(&preference))
        return {Object{{identified, Json::write(*display)}}};
    return {Object{{rawValue(std::get<DisplayRole>(preference)), {Object()}}}};
}

const QList<WindowLayoutSpec>& BuiltinWindowLayouts::all()
{
    constexpr double third = 1.0 / 3;
    constexpr double twoThirds = 2.0 / 3;
    const auto layout = [](const QString& id, const QString& title, const NormalizedWindowRect& place,
                            const QStringList& aliases) {
        return WindowLayoutSpec{id, title, place, DisplayRole::current, aliases, {u"window"_s, u"layout"_s}};
    };
    static const QList<WindowLayoutSpec> layouts = {
        layout(u"window.left-half"_s, u"Left Half"_s, {0, 0, 0.5, 1}, {u"left"_s, u"half left"_s}),
        layout(u"window.right-half"_s, u"Right Half"_s, {0.5, 0, 0.5, 1}, {u"right"_s, u"half right"_s}),
        layout(u"window.top-half"_s, u"Top Half"_s, {0, 0, 1, 0.5}, {u"top"_s}),
        layout(u"window.bottom-half"_s, u"Bottom Half"_s, {0, 0.5, 1, 0.5}, {u"bottom"_s}),
        layout(u"window.maximize"_s, u"Maximize Window"_s, {0, 0, 1, 1}, {u"maximize"_s, u"full"_s}),
        layout(u"window.center"_s, u"Center Window"_s, {0.125, 0.1, 0.75, 0.8}, {u"center"_s}),
        layout(u"window.left-third"_s, u"Left Third"_s, {0, 0, third, 1}, {u"third left"_s}),
        layout(u"window.center-third"_s, u"Center Third"_s, {third, 0, third, 1}, {u"third center"_s}),
        layout(u"window.right-third"_s, u"Right Third"_s, {twoThirds, 0, third, 1}, {u"third right"_s}),
        layout(u"window.left-two-thirds"_s, u"Left Two Thirds"_s, {0, 0, twoThirds, 1}, {u"two thirds left"_s}),
        layout(u"window.right-two-thirds"_s, u"Right Two Thirds"_s, {third, 0, twoThirds, 1}, {u"two thirds right"_s}),
    };
    return layouts;
}

std::optional<WindowLayoutSpec> BuiltinWindowLayouts::layout(const QString& commandID)
{
    const QList<WindowLayoutSpec>& layouts = all();
    const auto found =
        std::find_if(layouts.begin(), layouts.end(), [&](const auto& layout) { return layout.id == commandID; });
    return found == layouts.end() ? std::nullopt : std::optional(*found);
}
