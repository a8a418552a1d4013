#pragma once

#include <QUuid>

// 36 random characters, without braces. Stored identifiers are compared as they stand, so each kind keeps to its case.
inline QString newLowerCaseUUID() { return QUuid::createUuid().toString(QUuid::WithoutBraces); }
inline QString newUpperCaseUUID() { return newLowerCaseUUID().toUpper(); }
