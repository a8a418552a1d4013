// Uses Dravlin for as long as it may, as a person does all day, and stops at the first thing that such a person would
// complain about. Then it looks for the fewest steps that lead there.
#include "Day.h"
#include "InputMethod.h"
#include "Steps.h"

#include <QApplication>
#include <QCommandLineParser>
#include <QDeadlineTimer>

#include <cstdio>

using namespace Qt::StringLiterals;

namespace {

void print(const QString& text)
{
    std::puts(qUtf8Printable(text));
    std::fflush(stdout);
}

QString listed(const QList<int>& steps)
{
    QStringList numbers;
    for (const int step : steps)
        numbers.append(QString::number(step));
    return numbers.join(u',');
}

void tell(const Day& day)
{
    print(day.diary.join(u'\n') + u'\n' + day.complaint->what + u'\n' + day.complaint->details);
    print(u"To see it again: --seed %1 --steps %2,\n"_s.arg(QString::number(day.lived.seed), listed(day.lived.steps)));
}

// Tells of the fewest steps that still lead to the same complaint.
void explain(const Day& day, const std::function<Day(const Plan&)>& liveThrough)
{
    Day shortest = day;
    const auto stillFails = [&](const Plan& plan) {
        const Day again = liveThrough(plan);
        print(u"%1: %2"_s.arg(listed(plan.steps), again.complaint ? again.complaint->what : u"content"_s));
        const bool isSame = again.complaint && again.complaint->what == day.complaint->what;
        if (isSame)
            shortest = again;
        return isSame;
    };
    print(u"The same steps again, and fewer of them:"_s);
    if (!stillFails(day.lived) && !stillFails(day.lived))
        return print(u"It came by chance."_s);
    shorten(day.lived, stillFails);
    tell(shortest);
}

}

int main(int argumentCount, char** arguments)
{
    if (!qEnvironmentVariableIsSet("DRAVLIN_OWN_DESKTOP")) {
        std::fprintf(stderr, "This types and clicks. Run it with Scripts/desktop in front.\n");
        return EXIT_FAILURE;
    }
    const InputMethod inputMethod;
    const QApplication application(argumentCount, arguments);
    // Starts the bus over which Dravlin's windows can be read.
    outputOf(u"dbus-send"_s,
        {u"--print-reply"_s, u"--dest=org.a11y.Bus"_s, u"/org/a11y/bus"_s, u"org.a11y.Bus.GetAddress"_s});

    QCommandLineParser options;
    options.addHelpOption();
    options.addOptions({
        {u"seed"_s, u"The first day's; each next day has the next one."_s, u"number"_s, u"1"_s},
        {u"minutes"_s, u"After so many, no other day begins."_s, u"number"_s, u"2"_s},
        {u"steps"_s, u"Of one day: how many, or only these, as in “3,17,18”."_s, u"numbers"_s, u"25"_s},
        {u"survey"_s, u"Goes on after a fault, with the next day, and without looking for the fewest steps."_s},
        {u"dravlin"_s, u"Another build of the program."_s, u"path"_s, QStringLiteral(DRAVLIN_PROGRAM)},
        {u"picture"_s, u"Where the picture of a fault goes."_s, u"path"_s, QDir::current().filePath(u"fault.png"_s)},
    });
    options.process(application);
    const auto liveThrough = [&](const Plan& plan) {
        return live(plan, options.value(u"dravlin"_s), options.value(u"picture"_s));
    };

    const QString steps = options.value(u"steps"_s);
    const auto planOf = [&](quint64 seed) {
        if (!steps.contains(u','))
            return Plan::of(seed, steps.toInt());
        Plan plan{seed, {}};
        for (const QString& number : steps.split(u',', Qt::SkipEmptyParts))
            plan.steps.append(number.toInt());
        return plan;
    };

    bool isContent = true;
    const QDeadlineTimer evening(options.value(u"minutes"_s).toInt() * 60'000);
    for (quint64 seed = options.value(u"seed"_s).toULongLong(); !evening.hasExpired(); ++seed) {
        print(u"Seed %1: %2"_s.arg(seed).arg(QString::fromUtf8(subjectOf(seed).name)));
        const Day day = liveThrough(planOf(seed));
        if (!day.complaint)
            continue;
        isContent = false;
        tell(day);
        if (options.isSet(u"survey"_s))
            continue;
        explain(day, liveThrough);
        break;
    }
    return isContent ? EXIT_SUCCESS : EXIT_FAILURE;
}
