#pragma once

#include <QImage>

namespace GUI {
// The picture of a bitmap number, read once; a null image when unknown
const QImage& LoadBitmap(unsigned short bitmap);
} // namespace GUI
