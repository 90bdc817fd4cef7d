#pragma once

// What the widgets of controls share: their window, notices to the parent, colours asked of it, owner drawing.

#include "platform/ui/Controls.h"
#include "platform/ui/native/Control.h"
#include "platform/ui/native/Style.h"

// The widget behind a control; null when the window is gone or something else.
template <typename Widget>
Widget* Native(const CWnd* wnd)
{
    return wnd && wnd->m_hWnd ? dynamic_cast<Widget*>(wnd->GetWindow()->widget.data()) : nullptr;
}

inline CWnd::Window* WindowOf(const QWidget* widget) { return CWnd::Window::Of(widget); }
HWND HandleOf(const QWidget* control);
std::uint32_t StyleOf(const QWidget* control); // 0 once the window is gone

// Tells the parent. Nothing the caller holds need be there afterwards but what a QPointer says: handlers destroy windows.
void TellParent(const QWidget* control, int code);                   // WM_COMMAND
LRESULT TellParent(const QWidget* control, int code, NMHDR& header); // WM_NOTIFY; fills the header
LRESULT TellScroll(const QWidget* control, bool across, int code, int position);

// While a dialog fills its controls from its members, their notices stay unsent.
struct SilentExchange
{
    explicit SilentExchange(HWND dialog);
    ~SilentExchange();
    HWND before;
};

// The colours that the parent wants for a control (WM_CTLCOLOR...); invalid ones are left to the theme.
struct ControlColors
{
    QColor text;
    QColor ground;
};
ControlColors AskColors(const QWidget* control, std::uint32_t message);

look::States StateOf(const QWidget* widget); // hover, focus, disabled

// A device context for one item inside a control being painted. Positions are those of the control.
class ItemDrawing
{
public:
    ItemDrawing(QPainter& painter, const QRect& rect, const QColor& ground);
    ~ItemDrawing();
    CDC dc;

private:
    QPainter& m_painter;
    QRect m_rect;
    CBitmap m_bitmap;
};

// The same for an item that the program draws: the control's class, or its parent.
class OwnerDrawing : public ItemDrawing
{
public:
    OwnerDrawing(QPainter& painter, const CWnd::Window& control, int kind, const QRect& rect, const QColor& ground);
    void AskParent();
    DRAWITEMSTRUCT item; // number, state and data are the caller's to fill

private:
    HWND m_parent;
};

QImage PictureOf(const CBitmap* bitmap); // for a widget to draw at the screen's pixel ratio; null: an empty one

// Text messages that every control answers alike.
bool AnswerText(MessageCall& call, const std::string& text); // WM_GETTEXT, WM_GETTEXTLENGTH

QFont FontOf(const CFont* font);                     // null: the dialog font
bool AnswerFont(QWidget* widget, MessageCall& call); // WM_SETFONT; false for any other, and to keep the font in the window

// Pictures for lists, tabs and tool bars.
struct CImageList::Images
{
    struct Image
    {
        QImage image;   // with its transparent parts
        int iconId = 0; // an icon instead
    };
    QSize size;
    std::vector<Image> images;
    void Draw(QPainter& painter, QPoint at, int index, const QColor& color, bool enabled = true) const;
};
using SharedImages = std::shared_ptr<CImageList::Images>;
inline SharedImages ImagesOf(const CImageList* list) { return list ? list->GetImages() : SharedImages(); }
