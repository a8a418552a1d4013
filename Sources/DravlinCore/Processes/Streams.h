#pragma once

#include <QByteArray>

#include <optional>

// Standard input to its end; nothing if there is more than this.
std::optional<QByteArray> readInput(qsizetype maximumBytes);

bool writeAll(QByteArrayView bytes, int descriptor);
