#pragma once

#include <QString>

// Japanese and Chinese input methods write digits, Latin letters, signs and blanks as wide as their own letters:
// "（１２＋３）　２０２６". Each becomes its ordinary one, in its place.
QString withoutWideSigns(QString text);
