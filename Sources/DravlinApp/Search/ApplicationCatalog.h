#pragma once

#include "Ranking/LauncherTextRanker.h"

#include <QList>

#include <memory>
#include <mutex>

struct DiscoveredApplication {
    QString id; // what its pins, favourites and uses are remembered under
    QString name;
    QString bundleIdentifier; // the name of its desktop file: "org.gnome.TextEditor"
    QString path; // of its desktop file
    QString pathHint; // the folder of that file as people read it
    QString iconName; // in the icon theme, or a path

    bool operator==(const DiscoveredApplication&) const = default;
};

struct ApplicationSearchMatch {
    DiscoveredApplication application;
    int baseScore = 0; // before any boost for being used
    bool isByChance = false; // "ref", typed for "Referral", is also in "Firefox"
    bool isItsKind = false; // "text editor" is what Mousepad is

    const QString& name() const { return application.name; }
    bool operator==(const ApplicationSearchMatch&) const = default;
};

// The installed applications that menus list, found by name, identifier and keyword.
class ApplicationCatalog {
public:
    ApplicationCatalog();
    ~ApplicationCatalog();

    // In the order of their names, as installed right now.
    QList<DiscoveredApplication> allApplications() const;
    // The best first, and always room for one.
    QList<ApplicationSearchMatch> search(const QString& query, qsizetype limit,
        LauncherTextRanker::Letters letters = LauncherTextRanker::Letters::inOrder) const;

private:
    struct Contents;
    std::shared_ptr<const Contents> contents() const;

    mutable std::mutex m_lock;
    mutable std::shared_ptr<const Contents> m_contents;
};
