#pragma once

// How everything native looks: a few shapes that all controls and menus are painted with, and Qt's own widgets in the same look.

#include "platform/ui/Theme.h"
#include "platform/ui/native/Convert.h"

#include <QtGui/QPainter>
#include <QtWidgets/QProxyStyle>

namespace look
{

void Install(); // once, with the first native widget

// A colour of the theme: look::Color(&Theme::accent).
inline QColor Color(COLORREF Theme::*which) { return ToQt(GetTheme().*which); }
QColor Mix(const QColor& a, const QColor& b, double share); // this share of b

enum State : unsigned {
    Normal = 0,
    Hover = 1,
    Pressed = 2,
    Focused = 4,
    Disabled = 8,
    Checked = 16,
    Default = 32,
    Mixed = 64,
};
using States = unsigned;

// The text colour of a control in this state.
QColor TextColor(States state);

void Box(QPainter& painter, const QRect& rect, const QColor& ground, const QColor& line, int radius = 3); // one exact pixel around
void ButtonFace(QPainter& painter, const QRect& rect, States state, const QColor& own = {}); // own: in place of the theme's face
void FieldFrame(QPainter& painter, const QRect& rect, States state, const QColor& ground);   // around what can be typed into or chosen from
void CheckMark(QPainter& painter, const QRect& rect, States state);                          // a square with a tick
void RadioMark(QPainter& painter, const QRect& rect, States state);
void Tick(QPainter& painter, const QRect& rect, const QColor& color);
void Arrow(QPainter& painter, const QRect& rect, Qt::ArrowType direction, const QColor& color, int size = 7);
void Icon(QPainter& painter, const QRect& rect, int iconId, const QColor& color); // one of the program's own, in the middle
void Row(QPainter& painter, const QRect& rect, States state); // ground of a list row, tab or menu entry; normal ones have none

constexpr int MarkSize = 13; // of check boxes and radio buttons
constexpr int ScrollWidth = 11;

// Text with '&' before the letter that Alt presses: how it shows, and where the underline lies (-1: none).
QString WithoutMnemonic(const QString& text, int* at = nullptr);
int TextWidth(const QFont& font, const QString& text);

// In one line, cut with "…" where it is too long; the letter after '&' underlined while mnemonics show.
void Text(QPainter& painter, const QRect& rect, int align, const QString& text, const QColor& color, bool mnemonic = false);

} // namespace look

class ThemeStyle : public QProxyStyle
{
public:
    ThemeStyle();
    void polish(QPalette& palette) override;
    int pixelMetric(PixelMetric metric, const QStyleOption* option, const QWidget* widget) const override;
    int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget, QStyleHintReturn* answer) const override;
    void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter, const QWidget* widget) const override;
    void drawControl(ControlElement element, const QStyleOption* option, QPainter* painter, const QWidget* widget) const override;
    void drawComplexControl(
        ComplexControl control, const QStyleOptionComplex* option, QPainter* painter, const QWidget* widget) const override;
    QRect subControlRect(ComplexControl control, const QStyleOptionComplex* option, SubControl part, const QWidget* widget) const override;
};
