#pragma once

#include <QByteArrayView>
#include <QString>

// To the system, the name of a file is bytes, and in old archives they may spell no text. In a QString each odd byte
// then stands as half a surrogate pair, which no text has, so that every file can be told from the others and opened.

QString pathFromBytes(QByteArrayView bytes);
QByteArray bytesOfPath(const QString& path);
QString readablePath(const QString& path); // with a sign in place of each odd byte, as file managers have it

// For documents, which hold text alone: a path that is none stands there as its file's address.
QString storedPath(const QString& path);
QString pathFromStored(const QString& stored);
