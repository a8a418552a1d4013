#pragma once

#include "Base/UUID.h"

// The private places that self-checks work in. They are gone when the mode returns or throws, and so before its line.

// A new, empty folder. Declare it before the stores that live in it, so that they close first.
class FixtureFolder {
public:
    // Both throw FileError.
    static FixtureFolder temporary(const QString& prefix);
    static FixtureFolder inCaches(const QString& name); // in place of whatever an earlier run left there

    ~FixtureFolder();
    FixtureFolder(const FixtureFolder&) = delete;
    FixtureFolder& operator=(const FixtureFolder&) = delete;

    // No link lies on the way to it.
    const QString& path() const { return m_path; }
    QString pathOf(const QString& name) const { return m_path + u'/' + name; }

private:
    explicit FixtureFolder(const QString& path);

    QString m_path;
};

void makeLink(const QString& target, const QString& path); // throws FileError

// The name of a preference suite that nobody else uses.
class PrivateSuite {
public:
    explicit PrivateSuite(const QString& prefix) : m_name(prefix + newUpperCaseUUID()) { }
    ~PrivateSuite();
    PrivateSuite(const PrivateSuite&) = delete;
    PrivateSuite& operator=(const PrivateSuite&) = delete;

    const QString& name() const { return m_name; }

private:
    const QString m_name;
};
