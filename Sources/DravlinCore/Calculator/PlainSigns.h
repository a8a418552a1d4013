#pragma once

#include "Calculator/DecimalSign.h"

#include <QString>

// A question with the signs that the calculator reads, whatever the user's keyboard and country have for them:
// "（１２−３）＊４" becomes "(12-3)*4" and, with a decimal comma, "1.234,50 km to mi" "1234.50 km to mi".
QString withPlainSigns(QString question, DecimalSign decimalSign = DecimalSign::point);
