#include "Calculator/UnitConversion.h"

#include "Base/Numbers.h"
#include "Calculator/CalculatorNumbers.h"
#include "Text/CanonicalText.h"
#include "Text/Words.h"

#include <QHash>

using namespace Qt::StringLiterals;

namespace {

struct UnitRow {
    UnitKind kind;
    double size;
    QString names; // the unit's own name comes first
};

QHash<QString, Unit> unitsByName()
{
    using enum UnitKind;
    const UnitRow rows[] = {
        {length, 0.001, u"mm millimeter millimeters"_s},
        {length, 0.01, u"cm centimeter centimeters"_s},
        {length, 1, u"m meter meters metre metres"_s},
        {length, 1000, u"km kilometer kilometers kilometre kilometres"_s},
        {length, 0.0254, u"in inch inches"_s},
        {length, 0.3048, u"ft foot feet"_s},
        {length, 0.9144, u"yd yard yards"_s},
        {length, 1609.344, u"mi mile miles"_s},
        {mass, 0.001, u"mg"_s},
        {mass, 1, u"g gram grams"_s},
        {mass, 1000, u"kg kilogram kilograms"_s},
        {mass, 28.349523125, u"oz ounce ounces"_s},
        {mass, 453.59237, u"lb pound pounds lbs"_s},
        {time, 0.001, u"ms"_s},
        {time, 1, u"s sec second seconds"_s},
        {time, 60, u"min mins minute minutes"_s},
        {time, 3600, u"h hour hours hr hrs"_s},
        {time, 86'400, u"day days"_s},
        {data, 1, u"b byte bytes"_s},
        {data, 1e3, u"kb kilobyte kilobytes"_s},
        {data, 1e6, u"mb megabyte megabytes"_s},
        {data, 1e9, u"gb gigabyte gigabytes"_s},
        {data, 1e12, u"tb terabyte terabytes"_s},
        {data, 0x1p10, u"kib"_s},
        {data, 0x1p20, u"mib"_s},
        {data, 0x1p30, u"gib"_s},
        {temperature, 0, u"c celsius"_s},
        {temperature, 0, u"f fahrenheit"_s},
        {temperature, 0, u"k kelvin"_s},
    };
    QHash<QString, Unit> units;
    for (const UnitRow& row : rows) {
        const QStringList names = words(row.names);
        for (const QString& name : names)
            units.insert(name, {names.first(), row.kind, row.size});
    }
    return units;
}

constexpr QLatin1StringView details[] = {"Length conversion"_L1, "Mass conversion"_L1, "Time conversion"_L1,
    "Data conversion"_L1, "Temperature conversion"_L1}; // by kind

double convertTemperature(double value, const Unit& source, const Unit& target)
{
    const double celsius = source.name == u'f' ? (value - 32) * 5 / 9 : source.name == u'k' ? value - 273.15 : value;
    return target.name == u'f' ? celsius * 9 / 5 + 32 : target.name == u'k' ? celsius + 273.15 : celsius;
}

}

std::optional<Unit> normalizeUnit(const QString& typed)
{
    static const QHash<QString, Unit> units = unitsByName();
    QString name = CanonicalText::lowerCased(typed);
    while (name.startsWith(u'.'))
        name.remove(0, 1);
    while (name.endsWith(u'.'))
        name.chop(1);
    const auto unit = units.find(name);
    return unit == units.end() ? std::nullopt : std::optional(*unit);
}

std::optional<CalculationResult> conversionResult(const QString& question, DecimalSign ofAnswer)
{
    const QStringList pieces = question.split(u' ', Qt::SkipEmptyParts);
    if (pieces.size() != 4 || pieces[2].toLower() != "to"_L1)
        return std::nullopt;
    const auto value = Numbers::parseTyped(pieces[0].toUtf8());
    if (!value)
        return std::nullopt;

    const auto source = normalizeUnit(pieces[1]);
    const auto target = normalizeUnit(pieces[3]);
    if (!source || !target || source->kind != target->kind)
        throw Error(CalculatorError::unsupportedConversion);
    const QString converted = source->kind == UnitKind::temperature
        ? formatNumber(convertTemperature(*value, *source, *target), ofAnswer) + u" °"_s + target->name.toUpper()
        : formatNumber(*value * source->size / target->size, ofAnswer) + u' ' + pieces[3];
    return CalculationResult{question, converted, details[std::size_t(source->kind)]};
}
