#include "Productivity/QuicklinkResolver.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;
using enum QuicklinkResolutionError;

namespace {

// These run what stands behind them as a program.
constexpr QLatin1StringView unsafeSchemes[] = {"javascript"_L1, "data"_L1, "vbscript"_L1};

}

QuicklinkResolution QuicklinkResolver::resolve(const Quicklink& quicklink, const std::optional<QString>& argument)
{
    const bool isURL = quicklink.targetKind == QuicklinkTargetKind::url;
    QString target = quicklink.target.trimmed();
    if (target.isEmpty())
        throw Error(emptyTarget);
    if (quicklink.requiresArgument()) {
        if (!argument || argument->isEmpty())
            throw Error(argumentRequired);
        for (const QLatin1StringView placeholder : Quicklink::placeholders)
            target.replace(placeholder, isURL ? percentEncodedQueryValue(*argument) : *argument);
    }
    if (!isURL)
        return target;

    // Else "localhost:3000" would pass for an address with the scheme "localhost".
    static const QRegularExpression serverAndPort(
        u"^(localhost|[a-z0-9-]+(\\.[a-z0-9-]+)+):[0-9]"_s, QRegularExpression::CaseInsensitiveOption);
    if (target.contains(serverAndPort))
        target.prepend("http://"_L1);
    const auto address = Address::parse(target);
    if (!address || !address->components().scheme)
        throw Error(invalidURL);
    for (const QLatin1StringView scheme : unsafeSchemes) {
        if (address->hasScheme(scheme))
            throw Error(unsafeScheme);
    }
    return *address;
}
