#pragma once

#include <QString>

// What an area says when its store or catalog can't be used.
namespace Unavailable {

inline const QString clipboardHistory = QStringLiteral("Clipboard history is unavailable.");
inline const QString productivity = QStringLiteral("Productivity storage is unavailable.");
inline const QString notes = QStringLiteral("Notes storage is unavailable.");
inline const QString windowLayouts = QStringLiteral("Window layout storage is unavailable.");
inline const QString settings = QStringLiteral("Settings storage is unavailable.");
inline const QString workflows = QStringLiteral("Workflow storage is unavailable.");
inline const QString extensions = QStringLiteral("Extension support is unavailable.");

}
