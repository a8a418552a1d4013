#include "Search/UsageStore.h"

#include "Base/PathBytes.h"

#include <cmath>

namespace {

// What has another type is left out, and so goes with the next write.
QMap<QString, double> numbersIn(const Json::Object& values, const QString& key)
{
    QMap<QString, double> numbers;
    const Json::Value stored = values.value(key);
    const auto* const object = std::get_if<Json::Object>(&stored.content);
    for (auto entry = object ? object->begin() : Json::Object::const_iterator(); object && entry != object->end();
         ++entry) {
        if (const auto* const number = std::get_if<Json::Number>(&entry->content))
            numbers.insert(entry.key(), Numbers::parse<double>(number->text()).value_or(0));
    }
    return numbers;
}

QSet<QString> keysFrom(const std::set<QString>& stored)
{
    QSet<QString> keys;
    for (const QString& text : stored)
        keys.insert(pathFromStored(text));
    return keys;
}

QMap<QString, double> keysFrom(const QMap<QString, double>& stored)
{
    QMap<QString, double> numbers;
    for (const auto& [text, number] : stored.asKeyValueRange())
        numbers.insert(pathFromStored(text), number);
    return numbers;
}

}

UsageStore::Marks UsageStore::lastSeenMarks(const QString& key) const
{
    const auto records = m_records.load();
    return {records->pinned.contains(key), records->favorites.contains(key)};
}

std::function<int(const QString&)> UsageStore::scoreBoost(Date now) const
{
    return [this, records = records(), now](const QString& key) { return scoreBoost(*records, key, now); };
}

int UsageStore::scoreBoost(const Records& records, const QString& key, Date now) const
{
    const double forUses = m_rules.perUse * std::trunc(records.counts.value(key));
    int boost = int(std::clamp<double>(forUses, 0, m_rules.mostForUses));
    if (records.pinned.contains(key))
        boost += m_rules.pinned;
    if (records.favorites.contains(key))
        boost += m_rules.favorite;
    if (const auto last = records.times.constFind(key); last != records.times.constEnd())
        boost += m_rules.recency.bonus(secondsFromDate(now) - *last);
    return boost;
}

void UsageStore::recordUse(const QString& key, Date at)
{
    try {
        m_suite.change([&](Json::Object& values) {
            QMap<QString, double> counts = numbersIn(values, m_rules.countsKey);
            for (double& count : counts)
                count = std::trunc(count);
            ++counts[storedPath(key)];
            values[m_rules.countsKey] = Json::write(counts);

            QMap<QString, double> times = numbersIn(values, m_rules.timesKey);
            times[storedPath(key)] = secondsFromDate(at);
            values[m_rules.timesKey] = Json::write(times);
        });
    } catch (const AnyError& error) { // what was opened is open; only the next ranking suffers
        qWarning("A use wasn't recorded: %s", error.what());
    }
}

QHash<QString, int> UsageStore::scoreBoosts(Date now) const
{
    const auto records = this->records();
    QHash<QString, int> boosts;
    for (const auto& keys : {records->pinned.values(), records->favorites.values(), records->times.keys()}) {
        for (const QString& key : keys)
            boosts.insert(key, scoreBoost(*records, key, now));
    }
    return boosts;
}

std::shared_ptr<const UsageStore::Records> UsageStore::records() const
{
    const std::lock_guard lock(m_mutex);
    if (const auto values = m_suite.values(); values != m_values) {
        m_records = std::make_shared<const Records>(
            Records{keysFrom(m_suite.texts(m_rules.pinnedKey)), keysFrom(m_suite.texts(m_rules.favoritesKey)),
                keysFrom(numbersIn(*values, m_rules.countsKey)), keysFrom(numbersIn(*values, m_rules.timesKey))});
        m_values = values;
    }
    return m_records;
}

bool UsageStore::toggle(QLatin1StringView list, const QString& key)
{
    const QString stored = storedPath(key);
    bool isMarked = false;
    m_suite.changeTexts(
        list, [&](std::set<QString>& keys) { isMarked = keys.erase(stored) == 0 && keys.insert(stored).second; });
    return isMarked;
}
