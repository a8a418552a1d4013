#include "Queries/LauncherSources.h"

#include "Launcher/LauncherSearch.h"
#include "Launcher/SourceAnswer.h"

using namespace Qt::StringLiterals;

namespace {

QString noticeOf(DeveloperUtilityError error)
{
    switch (error) {
    case DeveloperUtilityError::unsupportedCommand:
    case DeveloperUtilityError::missingInput:
        return u"Type uuid, timestamp, base64, base64 decode, url encode, url decode, json pretty, json minify or "
               "sha256"_s;
    case DeveloperUtilityError::invalidBase64:
        return u"This isn’t a text in Base64"_s;
    case DeveloperUtilityError::invalidURLEncoding:
        return u"This isn’t a URL-encoded text"_s;
    case DeveloperUtilityError::invalidJSON:
        return u"This isn’t valid JSON"_s;
    case DeveloperUtilityError::invalidTimestamp:
        return u"This isn’t a Unix timestamp in seconds"_s;
    case DeveloperUtilityError::inputTooLarge:
        return u"This text is too long"_s;
    }
    Q_UNREACHABLE();
}

}

SourceQuery utilityQuery(const LauncherSearch& search, const LauncherServices&)
{
    if (search.route.scope != LauncherQueryScope::utilities)
        return {};
    return [search](std::stop_token) -> SourceAnswer {
        constexpr int score = 1420;
        try {
            return {{{DeveloperUtilityEngine::run(search.route.searchText, search.now), score}}};
        } catch (const Error<DeveloperUtilityError>& error) {
            return {.notice = noticeOf(error.kind)};
        }
    };
}
