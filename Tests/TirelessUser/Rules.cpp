#include "Rules.h"

#include "Person.h"

#include <QDirIterator>

using namespace Qt::StringLiterals;

namespace {

QStringList sorted(QStringList lines)
{
    lines.sort();
    return lines;
}

QStringList lettersOf(const Belongings& belongings) { return {belongings.letter}; }

// What has to be as the person remembers it.
const struct {
    const char* rule;
    std::function<QStringList(const Belongings&)> lines;
} things[] = {
    {"Nothing is pasted but what was picked", lettersOf},
    {"Nothing is opened but what was picked", &Belongings::opened},
    {"Each copy stands in the history once, as what it was", &Belongings::copies},
    {"A mark stands only on what was marked", &Belongings::marks},
    {"A setting changes only when it is picked", &Belongings::settings},
    {"A note holds just what was typed into its form", &Belongings::notes},
    {"A snippet holds just what was typed into its form", &Belongings::snippets},
    {"A quicklink holds just what was typed into its form", &Belongings::quicklinks},
    {"A workflow holds just what was typed into its form", &Belongings::workflows},
    {"A window layout holds just what was saved", &Belongings::layouts},
};

void checkBelongings(const Person& person)
{
    Belongings present;
    const auto differs = [&](const auto& thing) {
        return sorted(thing.lines(present)) != sorted(thing.lines(person.expected));
    };
    if (comesTrue([&] {
            present = person.present();
            return std::ranges::none_of(things, differs);
        }))
        return;
    const auto& [rule, lines] = *std::ranges::find_if(things, differs);
    throw Complaint{QString::fromUtf8(rule),
        "expected:\n  "_L1 + sorted(lines(person.expected)).join("\n  "_L1) + "\nbut there is:\n  "_L1
            + sorted(lines(present)).join("\n  "_L1)};
}

void checkSecrets(const Person& person)
{
    // Whatever a program keeps by itself stands in hidden folders.
    for (const QString& folder : QDir::home().entryList({u".*"_s}, QDir::Dirs | QDir::Hidden | QDir::NoDotAndDotDot)) {
        for (QDirIterator files(
                 QDir::home().filePath(folder), QDir::Files | QDir::Hidden, QDirIterator::Subdirectories);
             files.hasNext();) {
            QFile file(files.next());
            const QByteArray contents = file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
            for (const QString& secret : person.secrets) {
                if (contents.contains(secret.toUtf8()))
                    throw Complaint{u"Nothing secret stands in any file"_s, file.fileName()};
            }
        }
    }
}

}

void checkRules(Person& person)
{
    const bool doesAnswer = person.doesDravlinAnswer();
    if (!person.isDravlinRunning())
        throw Complaint{u"Dravlin has ended by itself"_s};
    if (!doesAnswer)
        throw Complaint{u"Dravlin doesn’t answer within a second"_s};
    checkBelongings(person);
    checkSecrets(person);
}
