#include "Workflows/WorkflowArgumentPolicy.h"

#include "Base/Numbers.h"

#include <QStringList>

#include <algorithm>

using namespace Qt::StringLiterals;

bool WorkflowArgumentPolicy::isValidBundleIdentifier(const QString& value)
{
    constexpr qsizetype maximumBytes = 255;
    const auto isAllowed = [](QChar unit) {
        return unit.unicode() < 0x80 && (unit.isLetterOrNumber() || "-_+ "_L1.contains(unit));
    };
    const auto isPart = [&](const QString& part) {
        return !part.isEmpty() && !part.startsWith(u'-') && !part.endsWith(u'-')
            && std::ranges::all_of(part, isAllowed);
    };
    const QStringList parts = value.split(u'.');
    return value.size() <= maximumBytes && value == value.trimmed() && parts.size() >= 2
        && std::ranges::all_of(parts, isPart);
}

bool WorkflowArgumentPolicy::isValidHomeRelativePath(const QString& value)
{
    constexpr qsizetype maximumBytes = 4096;
    const auto isName = [](const QString& piece) { return !piece.isEmpty() && piece != "."_L1 && piece != ".."_L1; };
    const auto isForbidden = [](QChar unit) { return unit == QChar::Null || unit == u'\n' || unit == u'\r'; };
    return value.startsWith("~/"_L1) && value == value.trimmed() && value.toUtf8().size() <= maximumBytes
        && std::ranges::none_of(value, isForbidden) && std::ranges::all_of(value.sliced(2).split(u'/'), isName);
}

std::optional<int> WorkflowArgumentPolicy::waitMilliseconds(const QString& value)
{
    const bool hasPlus = value.startsWith(u'+') && !value.startsWith("+-"_L1);
    const auto number = Numbers::parse<int>(value.sliced(hasPlus ? 1 : 0).toUtf8());
    return number && *number >= 0 && *number <= maximumWaitMilliseconds ? number : std::nullopt;
}

std::optional<Address> WorkflowArgumentPolicy::webAddress(const QString& value)
{
    const auto address = Address::parse(value);
    if (!address || !(address->hasScheme("https"_L1) || address->hasScheme("http"_L1)))
        return std::nullopt;
    const AddressComponents& parts = address->components();
    const bool namesOnlyAHost = parts.host && !parts.host->isEmpty() && !parts.user && !parts.password;
    return namesOnlyAHost ? address : std::nullopt;
}
