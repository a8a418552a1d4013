#pragma once

#include <QLatin1StringView>
#include <QString>

#include <algorithm>
#include <array>
#include <optional>
#include <string_view>
#include <type_traits>

// Enumerations know the names of their cases, which errors print and files hold. The cases must count up from 0.

namespace EnumerationDetail {

template <auto Case>
constexpr std::string_view spelling()
{
    // "... Case = Fruit::apple]", or "... Case = (Fruit)7]" for a value without a name
    std::string_view signature = __PRETTY_FUNCTION__;
    signature.remove_prefix(signature.find("Case = ") + 7);
    signature = signature.substr(0, signature.find_first_of(";]"));
    return signature.starts_with('(') ? std::string_view() : signature.substr(signature.rfind(':') + 1);
}

template <typename Enumeration, int Count = 0>
constexpr int caseCount()
{
    if constexpr (spelling<Enumeration(Count)>().empty())
        return Count;
    else
        return caseCount<Enumeration, Count + 1>();
}

// How many values behind the last case are looked at to notice a gap.
inline constexpr int gapSearched = 8;

template <typename Enumeration, int Count, int... Ahead>
constexpr bool isGapless(std::integer_sequence<int, Ahead...>)
{
    return (spelling<Enumeration(Count + 1 + Ahead)>().empty() && ...);
}

template <typename Enumeration, int... Values>
constexpr std::array<QLatin1StringView, sizeof...(Values)> spellings(std::integer_sequence<int, Values...>)
{
    constexpr int count = sizeof...(Values);
    static_assert(count > 0 && isGapless<Enumeration, count>(std::make_integer_sequence<int, gapSearched>()),
        "The cases must count up from 0");
    return {QLatin1StringView(
        spelling<Enumeration(Values)>().data(), qsizetype(spelling<Enumeration(Values)>().size()))...};
}

}

template <typename Enumeration>
inline constexpr auto caseNames = EnumerationDetail::spellings<Enumeration>(
    std::make_integer_sequence<int, EnumerationDetail::caseCount<Enumeration>()>());

// The text that stands for each case in files and on the wire. Specialise it beside an enumeration whose texts aren't
// the names of its cases; then a case can be renamed and old files still be read.
template <typename Enumeration>
inline constexpr auto rawValues = caseNames<Enumeration>;

template <typename Enumeration>
QString rawValue(Enumeration value)
{
    static_assert(rawValues<Enumeration>.size() == caseNames<Enumeration>.size());
    return rawValues<Enumeration>.at(std::size_t(value));
}

template <typename Enumeration>
std::optional<Enumeration> fromRawValue(QStringView text)
{
    const auto& texts = rawValues<Enumeration>;
    const auto found = std::find(texts.begin(), texts.end(), text);
    return found == texts.end() ? std::nullopt : std::optional(Enumeration(found - texts.begin()));
}

template <typename Enumeration>
constexpr auto allCases()
{
    std::array<Enumeration, caseNames<Enumeration>.size()> cases{};
    for (std::size_t index = 0; index < cases.size(); ++index)
        cases[index] = Enumeration(index);
    return cases;
}
