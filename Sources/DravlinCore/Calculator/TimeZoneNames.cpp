#include "Calculator/TimeZoneNames.h"

#include "Text/Words.h"

#include <QFileInfo>
#include <QHash>
#include <QRegularExpression>

using namespace Qt::StringLiterals;

namespace {

// QTimeZone takes almost any word for the name of a zone at UTC, so the system's database has to know it. Beside the
// zones, whose names begin with a capital letter, that folder holds lists and copies.
bool isIdentifier(const QString& name)
{
    static const QRegularExpression form(uR"(^[A-Z][A-Za-z0-9_+-]*(/[A-Za-z0-9_+-]+)*\z)"_s);
    return form.match(name).hasMatch() && QFileInfo(u"/usr/share/zoneinfo/"_s + name).isFile();
}

// Where several zones share an abbreviation, the one that most people mean.
QHash<QString, QString> zonesByAbbreviation()
{
    const std::pair<QString, QString> rows[] = {
        {u"America/Los_Angeles"_s, u"PST PDT"_s},
        {u"America/Denver"_s, u"MST MDT"_s},
        {u"America/Chicago"_s, u"CST CDT"_s},
        {u"America/New_York"_s, u"EST EDT"_s},
        {u"America/Anchorage"_s, u"AKST AKDT"_s},
        {u"Pacific/Honolulu"_s, u"HST"_s},
        {u"America/Halifax"_s, u"AST ADT"_s},
        {u"America/St_Johns"_s, u"NST NDT"_s},
        {u"America/Sao_Paulo"_s, u"BRT"_s},
        {u"America/Argentina/Buenos_Aires"_s, u"ART"_s},
        {u"Europe/London"_s, u"BST"_s},
        {u"Europe/Lisbon"_s, u"WET WEST"_s},
        {u"Europe/Paris"_s, u"CET CEST"_s},
        {u"Europe/Athens"_s, u"EET EEST"_s},
        {u"Europe/Moscow"_s, u"MSK"_s},
        {u"Europe/Istanbul"_s, u"TRT"_s},
        {u"Africa/Lagos"_s, u"WAT"_s},
        {u"Africa/Harare"_s, u"CAT"_s},
        {u"Africa/Johannesburg"_s, u"SAST"_s},
        {u"Africa/Nairobi"_s, u"EAT"_s},
        {u"Asia/Dubai"_s, u"GST"_s},
        {u"Asia/Karachi"_s, u"PKT"_s},
        {u"Asia/Kolkata"_s, u"IST"_s},
        {u"Asia/Bangkok"_s, u"ICT"_s},
        {u"Asia/Jakarta"_s, u"WIB"_s},
        {u"Asia/Singapore"_s, u"SGT"_s},
        {u"Asia/Hong_Kong"_s, u"HKT"_s},
        {u"Asia/Manila"_s, u"PHT"_s},
        {u"Asia/Seoul"_s, u"KST"_s},
        {u"Asia/Tokyo"_s, u"JST"_s},
        {u"Australia/Perth"_s, u"AWST"_s},
        {u"Australia/Adelaide"_s, u"ACST ACDT"_s},
        {u"Australia/Sydney"_s, u"AEST AEDT"_s},
        {u"Pacific/Auckland"_s, u"NZST NZDT"_s},
    };
    QHash<QString, QString> zones;
    for (const auto& [zone, abbreviations] : rows) {
        for (const QString& abbreviation : words(abbreviations))
            zones.insert(abbreviation, zone);
    }
    return zones;
}

}

std::optional<QTimeZone> resolvedTimeZone(const QString& name)
{
    static const QHash<QString, QString> zones = zonesByAbbreviation();
    const QString abbreviation = name.toUpper();
    if (abbreviation == "UTC"_L1)
        return QTimeZone("GMT"_ba);
    // The database's "EST" has no summer time. Whoever types "est" wants to know the time in New York.
    for (const QString& identifier : {name, zones.value(abbreviation), abbreviation}) {
        if (isIdentifier(identifier))
            return QTimeZone(identifier.toLatin1());
    }
    return std::nullopt;
}
