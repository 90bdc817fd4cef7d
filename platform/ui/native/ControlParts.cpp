/*
 * Links a control's widget to the window behind it and to that window's parent. Notices, scroll
 * messages and colour questions are sent to the parent and answered before the call returns; they
 * stop early when the window is gone, being destroyed or without a parent. Items are drawn into a
 * bitmap through a device context, and the destructor puts that bitmap on the painter, so the
 * painter has to outlive the drawing object.
 */
#include "platform/ui/native/ControlParts.h"

#include "platform/ui/native/Glyphs.h"

namespace
{

HWND g_silentDialog = 0;

} // namespace

HWND HandleOf(const QWidget* control)
{
    const CWnd::Window* window = WindowOf(control);
    return window ? window->handle : 0;
}

std::uint32_t StyleOf(const QWidget* control)
{
    const CWnd::Window* window = WindowOf(control);
    return window ? window->style : 0;
}

// The dialog that was silent before is kept and put back, so exchanges may be nested, as long as
// they end in the reverse order of their start.
SilentExchange::SilentExchange(HWND dialog) : before(std::exchange(g_silentDialog, dialog)) {}
SilentExchange::~SilentExchange() { g_silentDialog = before; }

void TellParent(const QWidget* control, int code)
{
    const CWnd::Window* window = WindowOf(control);
    if (!window || window->destroying || !window->parent || window->parent->handle == g_silentDialog)
        return;
    SendMessage(window->parent->handle, WM_COMMAND, MAKEWPARAM(window->id, code), static_cast<LPARAM>(window->handle));
}

LRESULT TellParent(const QWidget* control, int code, NMHDR& header)
{
    const CWnd::Window* window = WindowOf(control);
    if (!window || window->destroying || !window->parent || window->parent->handle == g_silentDialog)
        return 0;
    // The message carries the address of the caller's own header, so a larger structure that
    // begins with it reaches the handler whole, and what the handler writes there is the caller's
    // to read.
    header = { window->handle, static_cast<std::uintptr_t>(window->id), code };
    return SendMessage(window->parent->handle, WM_NOTIFY, header.idFrom, reinterpret_cast<LPARAM>(&header));
}

LRESULT TellScroll(const QWidget* control, bool across, int code, int position)
{
    // Unlike the notices above, scrolling is told even to a silent dialog. Code 5 at position
    // 70000 gives 70000 << 16 | 5; a negative position goes through 32 unsigned bits, so that its
    // sign doesn't fill the bits above.
    const CWnd::Window* window = WindowOf(control);
    if (!window || window->destroying || !window->parent)
        return 0;
    // The position may need more than 16 bits: the upper half of wParam is as wide as it is.
    const WPARAM how = static_cast<WPARAM>(code) | static_cast<WPARAM>(static_cast<std::uint32_t>(position)) << 16;
    return SendMessage(window->parent->handle, across ? WM_HSCROLL : WM_VSCROLL, how, static_cast<LPARAM>(window->handle));
}

ControlColors AskColors(const QWidget* control, std::uint32_t message)
{
    const CWnd::Window* window = WindowOf(control);
    if (!window || window->destroying || !window->parent)
        return {};
    // The context starts with the theme's colours, and only a difference afterwards counts as a
    // choice. A parent that sets exactly the theme's colour therefore gets an invalid one back,
    // which means the same.
    const COLORREF text = GetTheme().text, ground = GetTheme().panel;
    CDC dc;
    dc.SetTextColor(text);
    dc.SetBkColor(ground);
    const auto* brush = reinterpret_cast<const CBrush*>(
        SendMessage(window->parent->handle, message, reinterpret_cast<WPARAM>(&dc), static_cast<LPARAM>(window->handle)));
    ControlColors colors;
    if (dc.GetTextColor() != text)
        colors.text = ToQt(dc.GetTextColor());
    // SetBkColor serves to read here: it returns the colour that it replaces.
    if (const COLORREF chosen = dc.SetBkColor(0); chosen != ground)
        colors.ground = ToQt(chosen);
    // Comes last, so that a solid brush wins over the background colour.
    if (brush && !brush->m_hollow)
        colors.ground = ToQt(brush->m_color);
    return colors;
}

look::States StateOf(const QWidget* widget)
{
    // A disabled control shows neither hover nor focus.
    if (!widget->isEnabled())
        return look::Disabled;
    return (widget->underMouse() ? look::Hover : 0u) | (widget->hasFocus() ? look::Focused : 0u);
}

ItemDrawing::ItemDrawing(QPainter& painter, const QRect& rect, const QColor& ground) : m_painter(painter), m_rect(rect)
{
    dc.CreateCompatibleDC(nullptr);
    // At least one pixel each way, since an empty item still needs a surface to fill.
    m_bitmap.CreateCompatibleBitmap(nullptr, std::max(1, rect.width()), std::max(1, rect.height()));
    m_bitmap.GetSurface()->image.fill(ground); // all of it: the last pixel may be only partly the item's
    dc.SelectObject(&m_bitmap);
    // For an item at (30, 40) the control's position (30, 40) becomes the bitmap's (0, 0).
    dc.SetViewportOrg(-rect.x(), -rect.y());
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(GetTheme().text);
}

QImage PictureOf(const CBitmap* bitmap)
{
    if (!bitmap || !bitmap->GetSurface())
        return {};
    const CBitmap::Surface& surface = *bitmap->GetSurface();
    // Where its size isn't a whole number of the screen's pixels, nobody draws on the last one.
    const auto drawn = [ratio = surface.ratio](int pixels) { return static_cast<int>(static_cast<int>(pixels / ratio) * ratio + 0.5); };
    // At ratio 1.25 a picture 12 pixels wide holds 9 whole program pixels, which end at 11.25, so
    // 11 columns are kept.
    QImage image = surface.image.copy(0, 0, drawn(surface.image.width()), drawn(surface.image.height()));
    image.setDevicePixelRatio(surface.ratio);
    return image;
}

// Pixel by pixel: squeezed into a part of a pixel less, it would lose a line.
ItemDrawing::~ItemDrawing()
{
    CBitmap::Surface& surface = *m_bitmap.GetSurface();
    surface.image.setDevicePixelRatio(surface.ratio);
    m_painter.drawImage(m_rect.topLeft(), surface.image);
}

OwnerDrawing::OwnerDrawing(QPainter& painter, const CWnd::Window& control, int kind, const QRect& rect, const QColor& ground)
    : ItemDrawing(painter, rect, ground), m_parent(control.parent ? control.parent->handle : 0)
{
    item.CtlType = kind;
    item.CtlID = control.id;
    item.itemAction = ODA_DRAWENTIRE;
    item.hwndItem = control.handle;
    item.dc = &dc;
    item.rcItem = FromQt(rect);
}

void OwnerDrawing::AskParent() { SendMessage(m_parent, WM_DRAWITEM, static_cast<WPARAM>(item.CtlID), reinterpret_cast<LPARAM>(&item)); }

bool AnswerText(MessageCall& call, const std::string& text)
{
    if (call.message == WM_GETTEXTLENGTH) {
        call.result = static_cast<LRESULT>(text.size());
        return true;
    }
    if (call.message != WM_GETTEXT)
        return false;
    // wParam is the size of the buffer with the closing zero: 5 leaves room for 4 bytes. Without a
    // buffer, or with size 0, nothing is written and the result stays as it was, but the message
    // still counts as answered.
    if (call.wParam && call.lParam) {
        const std::string_view part = text::Cut(text, call.wParam - 1);
        *std::copy(part.begin(), part.end(), reinterpret_cast<char*>(call.lParam)) = 0;
        call.result = static_cast<LRESULT>(part.size());
    }
    return true;
}

QFont FontOf(const CFont* font)
{
    static const CFont standard;
    return NativeFont(font ? *font : standard);
}

bool AnswerFont(QWidget* widget, MessageCall& call)
{
    if (call.message == WM_SETFONT)
        widget->setFont(FontOf(reinterpret_cast<const CFont*>(call.wParam)));
    return false;
}
