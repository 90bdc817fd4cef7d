/*
 * Overloads of ToQt and FromQt translate text, colours, points, sizes and rectangles, picked by
 * the type of the argument; text passes through UTF-16 both ways.
 */
#pragma once

// Between the program's values and Qt's.

#include "platform/base/Geometry.h"
#include "platform/base/Text.h"
#include "platform/base/Types.h"

#include <QtCore/QRect>
#include <QtCore/QString>
#include <QtGui/QColor>

inline QString ToQt(std::string_view gbk)
{
    const std::u16string wide = text::ToUtf16(gbk);
    return QString::fromUtf16(wide.data(), static_cast<qsizetype>(wide.size()));
}
inline std::string FromQt(QStringView text)
{
    return text::FromUtf16({ reinterpret_cast<const char16_t*>(text.utf16()), static_cast<size_t>(text.size()) });
}
inline std::string FromQt(const QString& text) { return FromQt(QStringView(text)); }

inline QColor ToQt(COLORREF color) { return QColor(GetRValue(color), GetGValue(color), GetBValue(color)); }
// Only red, green and blue survive; transparency is lost.
inline COLORREF FromQt(const QColor& color) { return RGB(color.red(), color.green(), color.blue()); }

inline QPoint ToQt(CPoint at) { return { at.x, at.y }; }
inline QSize ToQt(CSize size) { return { size.cx, size.cy }; }
inline QRect ToQt(const CRect& rect) { return { rect.left, rect.top, rect.Width(), rect.Height() }; }
inline CPoint FromQt(const QPoint& at) { return { at.x(), at.y() }; }
inline CSize FromQt(const QSize& size) { return { size.width(), size.height() }; }
// CRect's right and bottom lie just past the last pixel, while QRect::right() is the last pixel
// itself. Hence x + width: 10 pixels from 5 give 15, not 14.
inline CRect FromQt(const QRect& rect) { return { rect.x(), rect.y(), rect.x() + rect.width(), rect.y() + rect.height() }; }
