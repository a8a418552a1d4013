#pragma once

#include <QDir>
#include <QEventLoop>
#include <QProcess>
#include <QTimer>

#include <gtest/gtest.h>

#include <future>

// Runs another program to its end and gives what it printed. Events are handled meanwhile, as the program may ask for
// our clipboard or type into our windows.
inline QByteArray outputOf(const QString& name, const QStringList& arguments, const QByteArray& input = {})
{
    constexpr int patienceInMilliseconds = 60'000;
    QProcess program;
    QEventLoop untilFinished;
    QObject::connect(&program, &QProcess::finished, &untilFinished, &QEventLoop::quit);
    QObject::connect(&program, &QProcess::errorOccurred, &untilFinished, &QEventLoop::quit);
    QTimer::singleShot(patienceInMilliseconds, &untilFinished, &QEventLoop::quit);
    program.start(name, arguments);
    program.write(input);
    program.closeWriteChannel();
    untilFinished.exec();
    EXPECT_EQ(program.state(), QProcess::NotRunning) << name.toStdString() << " didn't end";
    return program.readAllStandardOutput();
}

// Handles events until the condition holds, some seconds at most.
template <typename Condition>
bool comesTrue(Condition condition)
{
    for (int attempt = 0; attempt < 2'000; ++attempt) {
        if (condition())
            return true;
        QEventLoop shortWhile;
        QTimer::singleShot(5, &shortWhile, &QEventLoop::quit);
        shortWhile.exec();
    }
    return false;
}

// What a blocking call on another thread gives, for windows that it needs meanwhile.
template <typename Call>
auto whileEventsRun(Call call)
{
    auto outcome = std::async(std::launch::async, call);
    comesTrue([&] { return outcome.wait_for(std::chrono::seconds(0)) == std::future_status::ready; });
    return outcome.get();
}

// Shown or not. A search is repeated, since it ends without an answer when any window closes meanwhile.
inline bool windowComes(const QString& title)
{
    using namespace Qt::StringLiterals;
    return comesTrue([&] {
        return !outputOf(u"xdotool"_s, {u"search"_s, u"--name"_s, u'^' + title + u'$'}).isEmpty();
    });
}

// This "NAME=value" among its variables. Whoever an extension starts has its identifier there.
inline bool anyProcessHas(const QByteArray& variable)
{
    using namespace Qt::StringLiterals;
    const QStringList processes = QDir(u"/proc"_s).entryList({u"[0-9]*"_s});
    return std::ranges::any_of(processes, [&](const QString& process) {
        QFile variables(u"/proc/%1/environ"_s.arg(process));
        return variables.open(QFile::ReadOnly) && ('\0' + variables.readAll()).contains('\0' + variable + '\0');
    });
}
