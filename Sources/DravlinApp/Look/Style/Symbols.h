#pragma once

#include <QPixmap>

// The line icons beside texts, under the names that commands and rows give them: "doc.text".
namespace Symbols {

// The icon in one colour. A square stands in for an unknown name.
QPixmap pixmap(const QString& name, int side, const QColor& color, double pixelRatio);

}
