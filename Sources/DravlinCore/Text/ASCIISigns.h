#pragma once

#include <QString>

// Japanese and Chinese input methods write digits, Latin letters, signs and blanks as wide as their own letters:
// "（１２＋３）　２０２６". Persian keyboards have digits of their own, "۱۲٫۵", and so have Arabic and Indian ones.
// Each becomes its ordinary one, in its place.
QString withASCIISigns(QString text);
