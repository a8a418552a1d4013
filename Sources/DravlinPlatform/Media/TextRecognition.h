#pragma once

#include "Base/Error.h"

#include <QImage>
#include <QRectF>

#include <stop_token>

// A line of printed text as it stands in a picture.
struct RecognizedLine {
    QString text; // its words, with one space between them where their script has any
    QRectF box; // as parts of the picture's width and height, from its top left corner
};

enum class TextRecognitionError {
    unreadablePicture, // damaged, of an unknown format, or too large to hold
    engineFailed // also where it isn't installed
};

// Reads pictures on this machine, in English and the user's languages as far as their data are installed. Takes some
// seconds for a full screen, at the priority of the thread that asks. Throws ChildProgramError too.
namespace TextRecognition {

// Block by block, as people read.
QList<RecognizedLine> linesIn(QImage picture, std::stop_token stop = {});
// The same for the contents of a picture file.
QList<RecognizedLine> linesIn(const QByteArray& pictureFile, std::stop_token stop = {});

}
