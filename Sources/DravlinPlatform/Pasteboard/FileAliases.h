#pragma once

#include <QByteArray>
#include <QList>

#include <optional>

// Addresses by which only some programs know a file, and by which they copy it. Others can't open it there, or only for
// a time.
namespace FileAliases {

// With the addresses of the files themselves in their place. Nothing where there are none, or no answer comes.
std::optional<QList<QByteArray>> resolved(QList<QByteArray> addresses);

}
