#pragma once

#include "Launcher/UnifiedLauncherModel.h"
#include "Look/Drafts.h"

// A change to one of the user's records, on its way to their store.
struct RecordChange {
    std::function<bool()> write; // in the background; throws, or answers false when the record has vanished
    QString success;
    QString failure;

    // Where the list then shows the record, and selects it, unless the user has gone on. Else the selection, and the
    // list with it, would stay at the command, perhaps far below.
    struct Place {
        QString query, resultID;
    };
    std::optional<Place> place = std::nullopt;
    std::optional<Drafts::Record> deleted = std::nullopt; // what was typed about it goes with it

    // Of one that is done unless it throws: what is saved is there, and what is deleted is gone, whoever deleted it.
    static RecordChange of(const std::function<void()>& write, const QString& success, const QString& failure);
    static RecordChange deletion(const Drafts::Record& record, const std::function<void()>& write,
        const QString& success, const QString& failure);
};

// Tells a form how saving went. After a failure it stays open with all that was typed.
using SaveAnswer = std::function<void(const std::optional<QString>& failure)>;

// Brings the list up to date and tells how it went: in the status line, and to a form that waits for it.
void changeRecord(UnifiedLauncherModel& model, const RecordChange& change, const SaveAnswer& answer = {});
