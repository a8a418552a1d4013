#pragma once

#include <QByteArray>
#include <QImageReader>

#include <memory>

// Reads a picture that comes from another program: upright, and only if it is in a format that is recorded, whatever
// its sender calls it. Qt would also take a drawing, which may name any file of this machine, and wait for a pipe. Of
// anything else it reads a null image.
std::shared_ptr<QImageReader> pictureReader(const QByteArray& file);
