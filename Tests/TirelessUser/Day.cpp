#include "Day.h"

#include "DravlinApp/Viewer.h"
#include "FormerDays.h"
#include "InstalledExtensions.h"
#include "LocalModel.h"
#include "Rules.h"
#include "Steps.h"

#include <QElapsedTimer>
#include <QTemporaryDir>

#include <numeric>

using namespace Qt::StringLiterals;

namespace {

void take(const Plan& plan, int number, Person& person)
{
    person.dice = Dice(plan.seed * 1'000'003 + quint64(number)); // whatever the steps before have drawn
    const Step& step = subjectOf(plan.seed).draw(person.dice);
    person.note(u"%1. %2"_s.arg(number).arg(QString::fromUtf8(step.name)));
    step.take(person);
    checkRules(person);
}

}

Plan Plan::of(quint64 seed, int stepCount)
{
    Plan plan{seed, QList<int>(stepCount)};
    std::iota(plan.steps.begin(), plan.steps.end(), 1);
    return plan;
}

Day live(const Plan& plan, const QString& dravlin, const QString& picture)
{
    const QTemporaryDir home;
    qputenv("HOME", QFile::encodeName(home.path()));
    const Viewer viewer;
    const LocalModel model;
    installExtensions();
    Person person(dravlin, bringFormerDays(Dice(plan.seed)));
    person.expected = storedBelongings();
    Day day{{}, {plan.seed, {}}, {}};
    try {
        person.startDravlin();
        for (const int number : plan.steps) {
            day.lived.steps.append(number);
            take(plan, number, person);
        }
    } catch (const Complaint& complaint) {
        day.complaint = complaint;
        outputOf(u"maim"_s, {picture});
    }
    day.diary = person.diary();
    return day;
}

void shorten(Plan plan, const std::function<bool(const Plan&)>& stillFails)
{
    constexpr qint64 patienceInMilliseconds = 30 * 60 * 1000;
    QElapsedTimer time;
    time.start();
    for (qsizetype size = plan.steps.size() / 2; size > 0; size /= 2) {
        // From there back, so that what doesn't matter goes first.
        for (qsizetype start = plan.steps.size() - 1 - size; start > -size; start -= size) {
            if (time.elapsed() > patienceInMilliseconds)
                return;
            Plan shorter = plan;
            shorter.steps.remove(std::max<qsizetype>(start, 0), size + std::min<qsizetype>(start, 0));
            if (stillFails(shorter) || stillFails(shorter)) // many a fault needs some luck
                plan = shorter;
        }
    }
}
