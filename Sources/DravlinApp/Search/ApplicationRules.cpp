#include "Search/ApplicationRules.h"

#include "Applications/InstalledApplications.h"
#include "Base/Reason.h"
#include "Desktop/ApplicationWindows.h"
#include "Text/CanonicalText.h"

using namespace Qt::StringLiterals;

namespace {

// "LibreOffice" means each of its programs.
QStringList identifiersOf(const QString& name)
{
    const auto isCalledSo = [searched = u' ' + CanonicalText::lowerCased(name) + u' '](const QString& known) {
        return (u' ' + CanonicalText::lowerCased(known) + u' ').contains(searched);
    };
    QStringList identifiers;
    for (const InstalledApplication& application : InstalledApplications::all()) {
        if (application.isListed && (isCalledSo(application.name) || isCalledSo(application.originalName)))
            identifiers.append(application.identifier);
    }
    return identifiers;
}

// One that was never installed is known by what its windows call themselves.
bool isIdentifier(const QString& word)
{
    return InstalledApplications::find(word) || ApplicationWindows::ofApplication(word);
}

}

QStringList applicationIdentifiers(const QStringList& typed, const QStringList& before)
{
    QStringList identifiers;
    for (const QString& word : typed) {
        const QStringList named = isIdentifier(word) ? QStringList(word) : identifiersOf(word);
        if (named.isEmpty() && !before.contains(word)) {
            throw ErrorWithReason(ApplicationRuleError::unknownApplication, {word},
                u"No installed application is called “%1”."_s.arg(word));
        }
        identifiers += named.isEmpty() ? QStringList(word) : named;
    }
    identifiers.removeDuplicates();
    return identifiers;
}
