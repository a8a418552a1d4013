#include "Settings/FirstRunExperienceStore.h"

namespace {

constexpr qint64 welcomeVersion = 1;

}

bool FirstRunExperienceStore::shouldPresent() const
{
    try {
        return Json::read<qint64>(PreferenceSuite(m_suiteName).knownValues()->value(m_key)) < welcomeVersion;
    } catch (const Error<FileError>&) {
        return false; // who has such a file has seen it, and that couldn't be noted again
    } catch (const Error<JsonError>&) {
        return true; // there is no number
    }
}

void FirstRunExperienceStore::markCompleted() const
{
    PreferenceSuite(m_suiteName).change([this](Json::Object& values) { values[m_key] = Json::write(welcomeVersion); });
}

void FirstRunExperienceStore::reset() const
{
    PreferenceSuite(m_suiteName).change([this](Json::Object& values) { values.remove(m_key); });
}
