#pragma once

// The pixels behind a bitmap or a window. Positions are logical pixels; the image has ratio times as many.

#include "platform/ui/Gdi.h"

#include <QtGui/QImage>

#include <cmath>
#include <functional>

struct CBitmap::Surface
{
    QImage image; // Format_RGB32: the fourth byte is always 255, so raster operations can work on whole words
    double ratio = 1;
    QPointF shift;          // from the picture's corner to the window's: on a scaled screen windows begin within a pixel; -0.5 to 0.5
    std::vector<int> icons; // it shows these side by side; image lists take them instead of the pixels
    std::function<void(const CRect&)> changed; // a window's picture: what to bring to the screen, logical pixels

    // Where the program's pixels lie in it.
    static int Scale(int value, double ratio, double from)
    {
        return ratio == 1 ? value : static_cast<int>(std::floor(value * ratio + from + 0.5));
    }
    QRect Pixels(const QRect& rect) const
    {
        const int left = Scale(rect.x(), ratio, shift.x()), top = Scale(rect.y(), ratio, shift.y());
        const int right = Scale(rect.x() + rect.width(), ratio, shift.x()), bottom = Scale(rect.y() + rect.height(), ratio, shift.y());
        return { left, top, right - left, bottom - top };
    }
    CSize Size() const { return { static_cast<int>(image.width() / ratio + 0.5), static_cast<int>(image.height() / ratio + 0.5) }; }
};

void KeepPicture(const QImage& image, CBitmap* picture); // a picture of the screen, at its pixel ratio

// The picture in a file's bytes, which say what they are, not the file's name. Files from outside bring pixels only: a drawing (SVG)
// could name other files of this machine.
QImage ReadPixels(QByteArray bytes);
