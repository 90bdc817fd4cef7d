#pragma once

#include <QtGui/QImage>

// An icon at a size in screen pixels, ready to be laid over anything; null for an unknown one. Kept for the next time.
// A plain one is in the given colour alone, as what can't be used.
const QImage& IconImage(int id, int pixels, QRgb color, bool isPlain = false);
