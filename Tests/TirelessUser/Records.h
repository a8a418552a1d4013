#pragma once

#include <QMap>
#include <QStringList>

#include <span>

struct Belongings;

// What stands in a form, by the names of its fields. A box that is ticked holds "yes".
using Texts = QMap<QString, QString>;

struct RecordField {
    enum Kind { line, list, address, text, recipe, choice, tick };
    enum Need { optional, required, untouched };

    QLatin1StringView name; // in the form
    QLatin1StringView key; // in the record
    Kind kind;
    Need need = optional;

    bool isLong() const { return kind == text || kind == recipe; }
    // What has to stand before the first word, and in a recipe before that of each line.
    QLatin1StringView beginning() const
    {
        using namespace Qt::StringLiterals;
        return kind == address ? "https://"_L1 : kind == recipe ? "copy: "_L1 : QLatin1StringView();
    }
};

// Something that people write into a form and keep: notes, snippets, quicklinks and workflows.
struct RecordKind {
    QLatin1StringView name; // "Note"
    QLatin1StringView command; // that opens a new one's form; none of workflows, which have a window for that
    QLatin1StringView scope; // where the launcher finds them
    int linesToEdit; // down in the menu of its row, or none where Return does that
    std::span<const RecordField> fields; // in the order of Tab
    QStringList Belongings::*lines;
    // As a sync changes it, which another machine has asked for. Without a line before, it brings a new one.
    void (*sync)(const QString& lineBefore, const QString& lineAfter);

    bool hasOwnWindow() const { return command.isEmpty(); }
    QString lineOf(const Texts& texts) const; // among the belongings
    Texts textsOf(const QString& line) const; // of no line: a blank form
    QString nameOf(const Texts& texts) const { return texts[fields.front().name].trimmed(); }
};

std::span<const RecordKind> recordKinds();

// What somebody typed into a form and left with Escape.
struct Unfinished {
    const RecordKind* kind = nullptr;
    QString record; // its line, or none of a new one
    Texts given, typed; // before and after
};
