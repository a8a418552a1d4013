#pragma once

#include <QString>

// A question with the signs that the calculator reads, whatever the user's keyboard has for them: "（１２−３）＊４"
// becomes
// "(12-3)*4".
QString withPlainSigns(QString question);
