#pragma once

#include <QStringList>

#include <optional>

// A program as its desktop entry describes it.
struct InstalledApplication {
    QString identifier; // the name of its desktop file: "org.gnome.TextEditor"
    QString name; // in the user's language
    QString originalName; // without translation
    QStringList keywords; // also without translation
    QStringList kinds; // what it is, likewise: "Web Browser"
    QString iconName; // in the icon theme, or a path
    QString path; // of its desktop file
    QString windowClass; // the WM_CLASS that its windows announce, where it declares one
    QString program; // what it runs, as a name or a path
    bool isListed = true; // false: menus leave it out, yet windows may belong to it
    bool isTerminal = false;
    bool isFileManager = false;
    bool runsInTerminal = false; // it opens no window of its own

    bool operator==(const InstalledApplication&) const = default;
};

// All applications of the user, the system, Flatpak and Snap, as installed right now: one that came or went since the
// last call counts. Safe to call from every thread.
namespace InstalledApplications {

// The list shares its data with the last one as long as nothing changed.
QList<InstalledApplication> all();
// As the last call of all() found them. It waits for no disk, unless there was no such call yet.
QList<InstalledApplication> lastSeen();
// Where icon themes may lie, or come to lie.
QStringList iconFolders();
// In any letter case, with or without ".desktop". The one that is written exactly so goes first.
std::optional<InstalledApplication> find(
    const QString& identifier, const QList<InstalledApplication>& applications = all());

}
