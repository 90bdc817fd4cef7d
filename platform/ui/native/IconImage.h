#pragma once

#include <QtGui/QImage>

// An icon at a size in screen pixels, ready to be laid over anything; null for an unknown one. Kept for the next time.
const QImage& IconImage(int id, int pixels, QRgb color);
