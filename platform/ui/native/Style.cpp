/*
 * Keeps the current theme and turns it into what each kind of caller asks for: COLORREFs for code
 * that calls GetSysColor, a QPalette for Qt, and a proxy style over Fusion for Qt's own widgets.
 * All of it reads the one g_theme, so a theme change has to store the new theme before it rebuilds
 * the palette and asks for repaints. The style works out sizes and states itself and leaves most
 * shapes to the painting helpers in namespace look; what it doesn't handle goes on to Fusion.
 */
#include "platform/ui/native/Style.h"

#include "platform/ui/native/Glyphs.h"
#include "platform/ui/native/Window.h"

#include <QtWidgets/QAbstractItemView>
#include <QtWidgets/QApplication>
#include <QtWidgets/QStyleOption>

// Designated initialisers have to follow the order in which Theme declares its fields. A field
// left out compiles and takes its default, so a new colour needs a value both here and in
// LightTheme.
const Theme DarkTheme {
    .isDark = true,
    .window = RGB(0x0B, 0x0D, 0x10),
    .panel = RGB(0x14, 0x18, 0x1D),
    .bar = RGB(0x17, 0x1B, 0x21),
    .face = RGB(0x23, 0x2A, 0x33),
    .faceHover = RGB(0x2E, 0x37, 0x43),
    .facePressed = RGB(0x1A, 0x20, 0x27),
    .line = RGB(0x26, 0x2D, 0x36),
    .strongLine = RGB(0x3E, 0x49, 0x56),
    .text = RGB(0xC8, 0xD0, 0xDA),
    .dimText = RGB(0x8B, 0x96, 0xA4),
    .disabledText = RGB(0x55, 0x60, 0x6D),
    .accent = RGB(0x4C, 0x9D, 0xF0),
    .accentText = RGB(0x0B, 0x0D, 0x10),
    .hover = RGB(0x1E, 0x25, 0x2E),
    .chosen = RGB(0x1D, 0x3B, 0x5C),
    .chosenText = RGB(0xE9, 0xF0, 0xF8),
    .tip = RGB(0x23, 0x2A, 0x33),
    .warning = RGB(0xF0, 0x47, 0x4F),
};

const Theme LightTheme {
    .isDark = false,
    .window = RGB(0xFF, 0xFF, 0xFF),
    .panel = RGB(0xF4, 0xF6, 0xF8),
    .bar = RGB(0xE9, 0xED, 0xF1),
    .face = RGB(0xFF, 0xFF, 0xFF),
    .faceHover = RGB(0xEA, 0xF2, 0xFB),
    .facePressed = RGB(0xD9, 0xE4, 0xEF),
    .line = RGB(0xD5, 0xDC, 0xE3),
    .strongLine = RGB(0xAE, 0xB9, 0xC4),
    .text = RGB(0x1C, 0x27, 0x33),
    .dimText = RGB(0x5D, 0x6B, 0x7A),
    .disabledText = RGB(0xA0, 0xAB, 0xB6),
    .accent = RGB(0x16, 0x68, 0xC4),
    .accentText = RGB(0xFF, 0xFF, 0xFF),
    .hover = RGB(0xE8, 0xEE, 0xF4),
    .chosen = RGB(0xCF, 0xE3, 0xFB),
    .chosenText = RGB(0x0E, 0x2A, 0x4A),
    .tip = RGB(0xFF, 0xFF, 0xFF),
    .warning = RGB(0xD0, 0x20, 0x2A),
};

namespace
{

// A copy, not a pointer to one of the two themes: SetTheme overwrites it in place. It starts out
// dark, and DarkTheme stands above it in this file so that it is initialised first.
Theme g_theme = DarkTheme;

// Built from g_theme at the time of the call, through look::Color; a palette made earlier doesn't
// follow a later theme change.
QPalette MakePalette()
{
    using look::Color;
    QPalette palette;
    // Takes members of Theme instead of colours, so the table below holds for both themes. Active
    // and Inactive get the same colour, so a selection keeps its look when its window loses the
    // focus.
    const auto set = [&palette](QPalette::ColorRole role, COLORREF Theme::*normal, COLORREF Theme::*disabled) {
        palette.setColor(QPalette::Active, role, Color(normal));
        palette.setColor(QPalette::Inactive, role, Color(normal));
        palette.setColor(QPalette::Disabled, role, Color(disabled));
    };
    set(QPalette::Window, &Theme::panel, &Theme::panel);
    set(QPalette::WindowText, &Theme::text, &Theme::disabledText);
    set(QPalette::Base, &Theme::window, &Theme::panel);
    set(QPalette::AlternateBase, &Theme::hover, &Theme::panel);
    set(QPalette::Text, &Theme::text, &Theme::disabledText);
    set(QPalette::Button, &Theme::face, &Theme::panel);
    set(QPalette::ButtonText, &Theme::text, &Theme::disabledText);
    set(QPalette::BrightText, &Theme::chosenText, &Theme::disabledText);
    set(QPalette::Highlight, &Theme::accent, &Theme::line);
    set(QPalette::HighlightedText, &Theme::accentText, &Theme::disabledText);
    set(QPalette::PlaceholderText, &Theme::dimText, &Theme::disabledText);
    set(QPalette::ToolTipBase, &Theme::tip, &Theme::tip);
    set(QPalette::ToolTipText, &Theme::text, &Theme::text);
    set(QPalette::Link, &Theme::accent, &Theme::accent);
    set(QPalette::LinkVisited, &Theme::accent, &Theme::accent);
    set(QPalette::Light, &Theme::faceHover, &Theme::line);
    set(QPalette::Midlight, &Theme::face, &Theme::line);
    set(QPalette::Mid, &Theme::line, &Theme::line);
    set(QPalette::Dark, &Theme::strongLine, &Theme::line);
    set(QPalette::Shadow, &Theme::line, &Theme::line);
    return palette;
}

// Translates Qt's state flags into the bits that the look helpers take. An enabled button with the
// mouse over it and held down gives Hover | Pressed, 1 | 2 = 3.
look::States StateOf(const QStyleOption* option)
{
    look::States state = look::Normal;
    if (!(option->state & QStyle::State_Enabled))
        return look::Disabled;
    if (option->state & QStyle::State_MouseOver)
        state |= look::Hover;
    if (option->state & QStyle::State_Sunken)
        state |= look::Pressed;
    if (option->state & QStyle::State_HasFocus)
        state |= look::Focused;
    if (option->state & QStyle::State_On)
        state |= look::Checked;
    if (option->state & QStyle::State_NoChange)
        state |= look::Mixed;
    return state;
}

} // namespace

// The reference is to the live theme: whoever keeps it sees other colours after SetTheme, and
// whoever needs the old ones has to copy them first.
const Theme& GetTheme() { return g_theme; }

void SetTheme(const Theme& theme)
{
    // Has to come first: MakePalette and the handlers called further down read g_theme.
    g_theme = theme;
    // Without an application there is no palette to set and no widget to repaint. The theme is
    // kept all the same, and look::Install builds its palette from it later.
    if (!qApp)
        return;
    QApplication::setPalette(MakePalette());
    for (QWidget* widget : QApplication::allWidgets())
        widget->update();
    // Windows that paint themselves hold a picture in the old colours.
    for (QWidget* widget : QApplication::allWidgets())
        if (const CWnd::Window* window = CWnd::Window::Of(widget); window && window->widget == widget && window->wnd)
            window->wnd->Invalidate();
    // Comes last, so that a handler which asks GetSysColor again, say to renew its brushes, gets
    // the new colours.
    SendMessage(HWND_BROADCAST, WM_SYSCOLORCHANGE);
}

// A mapping of its own beside the one in MakePalette, and the two differ on purpose of use:
// COLOR_HIGHLIGHT is the theme's chosen, while QPalette::Highlight is its accent; COLOR_BTNFACE is
// panel, while QPalette::Button is face. A change to one doesn't reach the other.
COLORREF GetSysColor(int which)
{
    switch (which) {
    case COLOR_SCROLLBAR: return g_theme.panel;
    case COLOR_MENU: return g_theme.bar;
    case COLOR_WINDOW: return g_theme.window;
    case COLOR_WINDOWFRAME: return g_theme.strongLine;
    case COLOR_HIGHLIGHT: return g_theme.chosen;
    case COLOR_HIGHLIGHTTEXT: return g_theme.chosenText;
    case COLOR_BTNFACE: return g_theme.panel;
    case COLOR_BTNSHADOW: return g_theme.line;
    case COLOR_GRAYTEXT: return g_theme.disabledText;
    case COLOR_BTNHIGHLIGHT: return g_theme.faceHover;
    case COLOR_3DDKSHADOW: return g_theme.strongLine;
    case COLOR_3DLIGHT: return g_theme.line;
    case COLOR_INFOBK: return g_theme.tip;
    case COLOR_HOTLIGHT: return g_theme.accent;
    // Indexes without a case of their own, COLOR_WINDOWTEXT and COLOR_BTNTEXT among them, get the
    // text colour. A ground colour that is missing above would therefore come out as text on text.
    default: return g_theme.text;
    }
}

void look::Install()
{
    static bool done = false;
    // A call before the application exists does nothing and leaves done unset, so a later call can
    // still do the work.
    if (done || !qApp)
        return;
    done = true;
    // QApplication takes ownership of the style, so it isn't deleted here.
    QApplication::setStyle(new ThemeStyle);
    QApplication::setPalette(MakePalette());
    QApplication::setFont(NativeFont(CFont()));
}

// Fusion is named so that whatever isn't overridden here looks the same on every desktop, instead
// of following the platform's default style.
ThemeStyle::ThemeStyle() : QProxyStyle(QStringLiteral(u"Fusion")) {}

// The palette that comes in is dropped whole, so Qt's own or the desktop's colours don't mix with
// the theme.
void ThemeStyle::polish(QPalette& palette) { palette = MakePalette(); }

int ThemeStyle::pixelMetric(PixelMetric metric, const QStyleOption* option, const QWidget* widget) const
{
    switch (metric) {
    case PM_ScrollBarExtent: return look::ScrollWidth;
    // Also the lower limit for the thumb in subControlRect, which asks for this metric.
    case PM_ScrollBarSliderMin: return 24;
    case PM_ScrollView_ScrollBarSpacing: return 0;
    case PM_DefaultFrameWidth: return 1;
    case PM_IndicatorWidth:
    case PM_IndicatorHeight:
    case PM_ExclusiveIndicatorWidth:
    case PM_ExclusiveIndicatorHeight: return look::MarkSize;
    case PM_SliderThickness:
    case PM_SliderControlThickness: return 15;
    case PM_SliderLength: return 11;
    case PM_TextCursorWidth: return 1;
    default: return QProxyStyle::pixelMetric(metric, option, widget);
    }
}

int ThemeStyle::styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget, QStyleHintReturn* answer) const
{
    switch (hint) {
    // With 0 here a click beside the thumb moves by a page instead of jumping to that place; the
    // next two keep scroll bars visible all the time and turn animations off.
    case SH_ScrollBar_LeftClickAbsolutePosition:
    case SH_ScrollBar_Transient:
    case SH_Widget_Animate:
    case SH_EtchDisabledText: return 0;
    case SH_LineEdit_PasswordCharacter: return '*';
    case SH_ScrollView_FrameOnlyAroundContents: return 0;
    default: return QProxyStyle::styleHint(hint, option, widget, answer);
    }
}

void ThemeStyle::drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter, const QWidget* widget) const
{
    const look::States state = StateOf(option);
    switch (element) {
    case PE_PanelLineEdit:
        // What is only read, such as a figure that can be copied, is no field; a frame shows where the focus is.
        if (const auto* frame = qstyleoption_cast<const QStyleOptionFrame*>(option);
            (frame && frame->lineWidth <= 0) || (option->state & State_ReadOnly && !(option->state & State_HasFocus)))
            painter->fillRect(option->rect, option->palette.brush(QPalette::Base));
        else
            look::FieldFrame(*painter, option->rect, state, option->palette.color(QPalette::Base));
        return;
    case PE_FrameLineEdit:
    // Pressed is taken out, since a mouse button held down inside a frame shouldn't change its
    // border. The invalid QColor stands for no ground colour, where a line edit passes its Base.
    case PE_Frame: look::FieldFrame(*painter, option->rect, state & ~look::Pressed, QColor()); return;
    case PE_PanelButtonCommand:
    case PE_PanelButtonTool:
    case PE_PanelButtonBevel:
        // A tool button stays flat until it is hovered, pressed or checked: Focused alone is 4,
        // and 4 & (1 | 2 | 16) is 0, so no face is drawn. The other two kinds have theirs in every
        // state.
        if (element != PE_PanelButtonTool || state & (look::Hover | look::Pressed | look::Checked))
            look::ButtonFace(*painter, option->rect, state);
        return;
    case PE_IndicatorCheckBox:
    case PE_IndicatorItemViewItemCheck: look::CheckMark(*painter, option->rect, state); return;
    case PE_IndicatorRadioButton: look::RadioMark(*painter, option->rect, state); return;
    case PE_FrameFocusRect: return; // the frame shows the focus
    default: QProxyStyle::drawPrimitive(element, option, painter, widget);
    }
}

void ThemeStyle::drawControl(ControlElement element, const QStyleOption* option, QPainter* painter, const QWidget* widget) const
{
    // Fusion draws the labels, tabs, menu entries and the like, and calls back into this style for
    // the primitives and metrics it needs on the way.
    QProxyStyle::drawControl(element, option, painter, widget);
}

// Lays out scroll bars for drawing as well as for mouse hits, so that the thumb is grabbed where
// it is seen. Other controls keep the layout of the base style.
QRect ThemeStyle::subControlRect(ComplexControl control, const QStyleOptionComplex* option, SubControl part, const QWidget* widget) const
{
    const auto* slider = qstyleoption_cast<const QStyleOptionSlider*>(option);
    if (control != CC_ScrollBar || !slider)
        return QProxyStyle::subControlRect(control, option, part, widget);

    // No arrows: the thumb has the whole length.
    const bool across = slider->orientation == Qt::Horizontal;
    const int length = across ? option->rect.width() : option->rect.height();
    // In 64 bits, because the difference of two ints, and the page step times the length below,
    // can be too large for an int.
    const qint64 range = qint64(slider->maximum) - slider->minimum;
    // The thumb is to the bar as a page is to the whole content. With values 0 to 300, a page step
    // of 100 and a length of 200 it is 100 * 200 / 400 = 50. With nothing to scroll it fills the
    // bar, which also avoids a division by zero.
    int thumb = range > 0 ? static_cast<int>(qint64(slider->pageStep) * length / (range + slider->pageStep)) : length;
    // The limit by length is applied last and wins: a bar 20 long gets a thumb of 20, not 24, and
    // the room left for moving doesn't go below zero.
    thumb = std::min(std::max(thumb, pixelMetric(PM_ScrollBarSliderMin, option, widget)), length);
    // The thumb's start can move over length - thumb only. In the example above, position 150 of
    // 300 gives 75 of 150, so the thumb lies from 75 to 125. sliderPosition is used because it
    // follows a drag even where the value waits for the release.
    const int start = sliderPositionFromValue(slider->minimum, slider->maximum, slider->sliderPosition, length - thumb, slider->upsideDown);
    // from and to count along the bar from its own beginning, to being just past the end; the
    // shift by topLeft puts the result where the bar lies in its widget.
    const auto place = [&](int from, int to) {
        const QRect rect = across ? QRect(from, 0, to - from, option->rect.height()) : QRect(0, from, option->rect.width(), to - from);
        return rect.translated(option->rect.topLeft());
    };
    switch (part) {
    case SC_ScrollBarGroove: return option->rect;
    case SC_ScrollBarSlider: return place(start, start + thumb);
    case SC_ScrollBarSubPage: return place(0, start);
    case SC_ScrollBarAddPage: return place(start + thumb, length);
    // The arrows and the remaining parts are empty, so they take neither room nor clicks.
    default: return {};
    }
}

void ThemeStyle::drawComplexControl(
    ComplexControl control, const QStyleOptionComplex* option, QPainter* painter, const QWidget* widget) const
{
    const auto* slider = qstyleoption_cast<const QStyleOptionSlider*>(option);
    if (!slider || (control != CC_ScrollBar && control != CC_Slider)) {
        QProxyStyle::drawComplexControl(control, option, painter, widget);
        return;
    }
    const look::States state = StateOf(option);
    const bool across = slider->orientation == Qt::Horizontal;
    if (control == CC_ScrollBar) {
        painter->fillRect(option->rect, look::Color(&Theme::panel));
        // With nothing to scroll, or disabled, the bar shows as an empty strip without a thumb.
        if (slider->maximum <= slider->minimum || state & look::Disabled)
            return;
        // Two pixels narrower on each side than the part that takes the mouse: 7 of the bar's 11
        // across.
        const QRect thumb = subControlRect(CC_ScrollBar, option, SC_ScrollBarSlider, widget).adjusted(2, 2, -2, -2);
        QColor color = look::Color(&Theme::strongLine);
        if (option->activeSubControls & SC_ScrollBarSlider)
            color = look::Mix(color, look::Color(&Theme::text), state & look::Pressed ? 0.5 : 0.25);
        // The painter belongs to the caller, so the hint, pen and brush set here are undone again.
        painter->save();
        painter->setRenderHint(QPainter::Antialiasing);
        painter->setPen(Qt::NoPen);
        painter->setBrush(color);
        painter->drawRoundedRect(thumb, 3, 3);
        painter->restore();
        return;
    }

    const QRect handle = QProxyStyle::subControlRect(CC_Slider, option, SC_SliderHandle, widget);
    const QPoint middle = handle.center();
    // Three pixels thick around the handle's middle, and four short of the control at both ends.
    const QRect groove = across ? QRect(option->rect.x() + 4, middle.y() - 1, option->rect.width() - 8, 3)
                                : QRect(middle.x() - 1, option->rect.y() + 4, 3, option->rect.height() - 8);
    painter->fillRect(groove, look::Color(state & look::Disabled ? &Theme::line : &Theme::strongLine));
    if (!(state & look::Disabled)) {
        // The accent runs from the left end to the handle, or in a vertical slider from the handle
        // down to the bottom.
        const QRect passed = across ? QRect(groove.topLeft(), QPoint(middle.x(), groove.bottom()))
                                    : QRect(QPoint(groove.x(), middle.y()), groove.bottomRight());
        painter->fillRect(passed, look::Color(&Theme::accent));
    }
    // An interval of zero would keep the loop below from ever advancing.
    if (option->subControls & SC_SliderTickmarks && slider->tickInterval > 0) {
        const int room = across ? option->rect.width() - handle.width() : option->rect.height() - handle.height();
        for (int value = slider->minimum; value <= slider->maximum; value += slider->tickInterval) {
            // Ticks stand where the handle's middle comes to lie for that value, hence the room
            // without the handle plus half of it. In a width of 111 with a handle of 11, the value
            // 5 of 0 to 10 is at 50 + 5 = 55.
            const int at = sliderPositionFromValue(slider->minimum, slider->maximum, value, room, slider->upsideDown)
                + (across ? handle.width() : handle.height()) / 2;
            painter->fillRect(
                across ? QRect(at, handle.bottom() + 2, 1, 3) : QRect(handle.right() + 2, at, 3, 1), look::Color(&Theme::dimText));
        }
    }
    // Drawn last, so that it covers the groove and the accent, which run on beneath it.
    look::ButtonFace(*painter, handle, state & ~look::Checked);
}
