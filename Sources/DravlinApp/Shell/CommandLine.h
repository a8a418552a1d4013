#pragma once

#include <QStringList>

#include <optional>

// The flags with which Dravlin does one thing and ends.
namespace CommandLine {

// The exit status, or nothing when Dravlin is to start. Call it before there is a thread or an application object: some
// modes fork, others make their own.
std::optional<int> run(const QStringList& arguments);

}
