#pragma once

#include "Base/UUID.h"

#include <functional>
#include <mutex>

// The private places that self-checks work in. They are gone when the mode returns or throws, and so before its line,
// and also when somebody ends the program meanwhile.

// Does its work when it goes, or when the program is told to end, once at most. What the work throws is ignored.
class CleanUp {
public:
    explicit CleanUp(std::function<void()> work);
    ~CleanUp();
    CleanUp(const CleanUp&) = delete;
    CleanUp& operator=(const CleanUp&) = delete;

private:
    friend void cleanUpOnTermination();
    void run() const;

    const std::function<void()> m_work;
};
void cleanUpOnTermination(); // from now on; call it before any thread starts
// As long as this is held, the program isn't ended: for what goes on elsewhere once it is begun.
[[nodiscard]] std::unique_lock<std::mutex> holdOffTermination();

// A new, empty folder. Declare it before the stores that live in it, so that they close first.
class FixtureFolder {
public:
    // Both throw FileError.
    static FixtureFolder temporary(const QString& prefix);
    static FixtureFolder inCaches(const QString& name); // in place of whatever an earlier run left there

    // No link lies on the way to it.
    const QString& path() const { return m_path; }
    QString pathOf(const QString& name) const { return m_path + u'/' + name; }

private:
    explicit FixtureFolder(const QString& path);

    const QString m_path;
    const CleanUp m_cleanUp;
};

void makeLink(const QString& target, const QString& path); // throws FileError

// The name of a preference suite that nobody else uses.
class PrivateSuite {
public:
    explicit PrivateSuite(const QString& prefix);

    const QString& name() const { return m_name; }

private:
    const QString m_name;
    const CleanUp m_cleanUp;
};
