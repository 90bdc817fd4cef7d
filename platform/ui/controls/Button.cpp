/*
 * Implements the Windows button kinds, from push buttons to group boxes, as one Qt widget. CButton
 * sends BM_ messages, AnswerButton turns them into calls on ButtonWidget, and the kind in the
 * style decides how it behaves and looks. Mouse, space key and BM_CLICK all meet in Click, which
 * updates the mark before it tells the parent. Painting derives its state flags afresh each time
 * from the pressed and check members.
 */
#include "platform/ui/native/ButtonWidget.h"

#include <QtGui/QMouseEvent>

namespace
{

bool IsRadio(std::uint32_t kind) { return kind == BS_RADIOBUTTON || kind == BS_AUTORADIOBUTTON; }

QWidget* MakeButton(const ControlSetup& how) { return new ButtonWidget(how.parent, how.style); }

bool AnswerButton(QWidget* widget, MessageCall& call)
{
    auto* button = static_cast<ButtonWidget*>(widget);
    switch (call.message) {
    case BM_GETCHECK: call.result = button->Check(); return true;
    case BM_SETCHECK: button->SetCheck(static_cast<int>(call.wParam)); return true;
    case BM_SETSTATE: button->ShowPressed(call.wParam != 0); return true;
    case BM_SETSTYLE: button->SetStyle(static_cast<std::uint32_t>(call.wParam)); return true;
    case BM_CLICK: button->Click(); return true;
    // Returns false so that the message does not count as answered here. The update is only
    // queued, and the later paint event reads the window's text at that time.
    case WM_SETTEXT: widget->update(); return false;
    default: return AnswerFont(widget, call);
    }
}

const ControlClass g_class("Button", MakeButton, AnswerButton);

} // namespace

ButtonWidget::ButtonWidget(QWidget* parent, std::uint32_t style) : QWidget(parent)
{
    // Makes Qt repaint when the mouse enters or leaves, which the hover look depends on.
    setAttribute(Qt::WA_Hover);
    SetStyle(style);
}

void ButtonWidget::SetStyle(std::uint32_t style)
{
    if (CWnd::Window* window = WindowOf(this))
        window->style = (window->style & 0xFFFF0000) | (style & 0xFFFF);
    m_style = style;
    setFocusPolicy(Kind() == BS_GROUPBOX ? Qt::NoFocus : Qt::StrongFocus);
    // A group box surrounds other controls, so it takes neither focus nor mouse input.
    setAttribute(Qt::WA_TransparentForMouseEvents, Kind() == BS_GROUPBOX);
    update();
}

bool ButtonWidget::HasMark() const
{
    const std::uint32_t kind = Kind();
    // The range from BS_CHECKBOX to BS_AUTO3STATE includes BS_RADIOBUTTON. BS_AUTORADIOBUTTON is
    // tested by itself because BS_GROUPBOX lies in between. A push-like check box counts as having
    // no mark and is drawn as a push button.
    return !(m_style & BS_PUSHLIKE) && ((kind >= BS_CHECKBOX && kind <= BS_AUTO3STATE) || kind == BS_AUTORADIOBUTTON);
}

void ButtonWidget::SetCheck(int check)
{
    // Only the three-state kinds accept 2; for the others it becomes 1.
    check = std::clamp(check, 0, Kind() == BS_3STATE || Kind() == BS_AUTO3STATE ? 2 : 1);
    if (std::exchange(m_check, check) != check)
        update();
}

void ButtonWidget::ShowPressed(bool pressed)
{
    if (std::exchange(m_pressed, pressed) != pressed)
        update();
}

// The buttons between this one and the next ones with WS_GROUP on both sides.
void ButtonWidget::UncheckGroup()
{
    CWnd::Window* first = WindowOf(this);
    // Goes back to the window that opens the group, or to the first sibling if none has the flag.
    while (!(first->style & WS_GROUP) && first->previous)
        first = first->previous;
    // The first window may carry WS_GROUP itself; the next one that does ends the walk. With A, B,
    // C and D, where A and D have the flag, a click on C clears A and B and leaves D alone.
    // Controls of other classes in between are passed over.
    for (CWnd::Window* other = first; other && (other == first || !(other->style & WS_GROUP)); other = other->next)
        if (auto* button = dynamic_cast<ButtonWidget*>(other->widget.data());
            button && button != this && button->Kind() == BS_AUTORADIOBUTTON)
            button->SetCheck(BST_UNCHECKED);
}

void ButtonWidget::Click()
{
    // BM_CLICK arrives without any Qt input event, so the enabled state has to be tested here.
    if (!isEnabled() || !WindowOf(this))
        return;
    switch (Kind()) {
    case BS_AUTOCHECKBOX: SetCheck(!m_check); break;
    // Cycles from 0 to 1 to 2 and back to 0.
    case BS_AUTO3STATE: SetCheck((m_check + 1) % 3); break;
    case BS_AUTORADIOBUTTON:
        SetCheck(BST_CHECKED);
        UncheckGroup();
        break;
    // The kinds that are not automatic keep their mark; their parent has to change it in answer to
    // the click.
    default: break;
    }
    // Comes last, so a handler that asks for the check state already gets the new one, with the
    // rest of the radio group cleared.
    TellParent(this, BN_CLICKED);
}

// ---- Input

void ButtonWidget::mousePressEvent(QMouseEvent* event)
{
    if (event->button() != Qt::LeftButton)
        return event->ignore();
    // Remembers that the press began here, while the pressed look may come and go as the mouse
    // moves.
    m_held = true;
    ShowPressed(true);
}

void ButtonWidget::mouseDoubleClickEvent(QMouseEvent* event)
{
    // Qt delivers the second press of a quick pair as a double click. Where no BN_DOUBLECLICKED is
    // due it counts as a normal press, so fast clicking loses none. Where one is sent, m_held
    // stays false and the release that follows does not click.
    if (event->button() == Qt::LeftButton && (m_style & BS_NOTIFY || IsRadio(Kind())))
        TellParent(this, BN_DOUBLECLICKED);
    else
        mousePressEvent(event);
}

void ButtonWidget::mouseMoveEvent(QMouseEvent* event)
{
    // Dragging off the button lifts it and coming back presses it again, as m_held lasts until the
    // release or a loss of focus.
    if (m_held)
        ShowPressed(rect().contains(event->position().toPoint()));
}

void ButtonWidget::mouseReleaseEvent(QMouseEvent* event)
{
    if (event->button() != Qt::LeftButton)
        return event->ignore();
    // Has to be worked out before m_held is cleared. A release outside gives up the click.
    const bool inside = m_held && rect().contains(event->position().toPoint());
    m_held = false;
    ShowPressed(false);
    if (inside)
        Click();
}

void ButtonWidget::keyPressEvent(QKeyEvent* event)
{
    if (event->key() != Qt::Key_Space)
        return event->ignore();
    // A held space key repeats; only its first press counts.
    if (!event->isAutoRepeat())
        ShowPressed(true);
}

void ButtonWidget::keyReleaseEvent(QKeyEvent* event)
{
    // If the focus was lost while the key was down, m_pressed is already false and the release
    // does nothing.
    if (event->key() != Qt::Key_Space || event->isAutoRepeat() || !m_pressed)
        return event->ignore();
    ShowPressed(false);
    Click();
}

void ButtonWidget::focusInEvent(QFocusEvent*)
{
    update();
    if (m_style & BS_NOTIFY)
        TellParent(this, BN_SETFOCUS);
}

void ButtonWidget::focusOutEvent(QFocusEvent*)
{
    // Leaving the button abandons a press that has begun, by mouse or by key.
    m_held = false;
    ShowPressed(false);
    update();
    if (m_style & BS_NOTIFY)
        TellParent(this, BN_KILLFOCUS);
}

// ---- Painting

void ButtonWidget::paintEvent(QPaintEvent*)
{
    const CWnd::Window* window = WindowOf(this);
    if (!window)
        return;
    QPainter painter(this);
    look::States state = StateOf(this);
    if (m_pressed)
        state |= look::Pressed;
    if (m_check)
        state |= m_check == BST_INDETERMINATE ? look::Mixed : look::Checked;
    if (Kind() == BS_DEFPUSHBUTTON)
        state |= look::Default;

    const QString text = ToQt(window->text);
    // PaintPush takes what the other tests leave over, including push-like check boxes and radio
    // buttons.
    if (Kind() == BS_OWNERDRAW)
        PaintByOwner(painter, state);
    else if (Kind() == BS_GROUPBOX)
        PaintGroup(painter, text, state);
    else if (HasMark())
        PaintMarked(painter, text, state);
    else
        PaintPush(painter, text, state);
}

void ButtonWidget::PaintGroup(QPainter& painter, const QString& text, look::States state)
{
    const ControlColors colors = AskColors(this, WM_CTLCOLORSTATIC);
    // Half the text height, so that the top line of the frame runs through the middle of the
    // caption.
    const int half = painter.fontMetrics().height() / 2;
    const QString shown = look::WithoutMnemonic(text);
    const int width = shown.isEmpty() ? 0 : look::TextWidth(font(), shown) + 8;
    painter.save();
    // Leaves a gap in the frame for the caption. It starts at 8 and is 8 wider than the text,
    // which starts at 12, so 4 pixels stay free on each side. Without a caption the line is
    // unbroken.
    if (width)
        painter.setClipRegion(QRegion(rect()) - QRect(8, 0, width, 2 * half + 2));
    look::Box(painter, rect().adjusted(0, half, 0, 0), QColor(), look::Color(&Theme::line), 3);
    // The clip must be gone before the caption is drawn, as it shuts out exactly that place.
    painter.restore();
    const QColor color = colors.text.isValid() ? colors.text : look::Color(state & look::Disabled ? &Theme::disabledText : &Theme::dimText);
    look::Text(painter, QRect(12, 0, rect().width() - 20, 2 * half), Qt::AlignLeft | Qt::AlignTop, text, color, true);
}

void ButtonWidget::PaintMarked(QPainter& painter, const QString& text, look::States state)
{
    const ControlColors colors = AskColors(this, WM_CTLCOLORSTATIC);
    if (colors.ground.isValid())
        painter.fillRect(rect(), colors.ground);
    // BS_LEFTTEXT puts the text on the left and so the mark at the right edge.
    const bool markRight = m_style & BS_LEFTTEXT;
    const QRect mark(markRight ? width() - look::MarkSize : 0, (height() - look::MarkSize) / 2, look::MarkSize, look::MarkSize);
    if (IsRadio(Kind()))
        look::RadioMark(painter, mark, state);
    else
        look::CheckMark(painter, mark, state);
    const int gap = look::MarkSize + 5;
    const QRect room = rect().adjusted(markRight ? 0 : gap, 0, markRight ? -gap : 0, 0);
    const QColor color = colors.text.isValid() && !(state & look::Disabled) ? colors.text : look::TextColor(state);
    if (m_style & BS_MULTILINE) {
        painter.setPen(color);
        // Wrapped text is drawn by Qt directly, so the mnemonic sign is taken out first.
        painter.drawText(room, Qt::AlignLeft | Qt::AlignVCenter | Qt::TextWordWrap, look::WithoutMnemonic(text));
    } else
        look::Text(painter, room, Qt::AlignLeft | Qt::AlignVCenter, text, color, true);
}

void ButtonWidget::PaintPush(QPainter& painter, const QString& text, look::States state)
{
    // A disabled button does not ask the parent for colours and keeps the theme's.
    const ControlColors own = state & look::Disabled ? ControlColors() : AskColors(this, WM_CTLCOLORBTN);
    // A flat button gets a face only while it is hovered, pressed, checked or focused.
    if (!(m_style & BS_FLAT) || state & (look::Hover | look::Pressed | look::Checked | look::Focused))
        look::ButtonFace(painter, rect(), state, own.ground);
    const QColor color = state & look::Disabled ? look::Color(&Theme::disabledText)
        : own.text.isValid()                    ? own.text
        : state & look::Checked                 ? look::Color(&Theme::chosenText)
                                                : look::Color(&Theme::text);
    const QRect room = rect().adjusted(4, 1, -4, -1);
    // BS_CENTER is BS_LEFT and BS_RIGHT together, so it serves as the mask. Both bits or neither
    // give centred text.
    const std::uint32_t align = m_style & BS_CENTER;
    const auto side = align == BS_LEFT ? Qt::AlignLeft : align == BS_RIGHT ? Qt::AlignRight : Qt::AlignHCenter;
    if (m_style & BS_MULTILINE) {
        painter.setPen(color);
        painter.drawText(room, side | Qt::AlignVCenter | Qt::TextWordWrap, look::WithoutMnemonic(text));
    } else
        look::Text(painter, room, side | Qt::AlignVCenter, text, color, true);
}

void ButtonWidget::PaintByOwner(QPainter& painter, look::States state)
{
    const CWnd::Window* window = WindowOf(this);
    auto* object = dynamic_cast<CButton*>(window->wnd);
    OwnerDrawing drawing(painter, *window, ODT_BUTTON, rect(), look::Color(&Theme::panel));
    drawing.item.itemState = (state & look::Pressed ? ODS_SELECTED : 0) | (state & look::Disabled ? ODS_DISABLED | ODS_GRAYED : 0)
        | (state & look::Focused ? ODS_FOCUS : 0) | (state & look::Hover ? ODS_HOTLIGHT : 0) | (m_check ? ODS_CHECKED : 0);
    // A CButton object draws through its virtual DrawItem, which a derived class can override. A
    // window without such an object leaves the drawing to its parent.
    if (object)
        object->DrawItem(&drawing.item);
    else
        drawing.AskParent();
}

// ---- The class

bool CButton::Create(std::string_view text, std::uint32_t style, const CRect& rect, CWnd* parent, int id)
{
    return CWnd::Create("Button", text, style | WS_CHILD, rect, parent, id);
}

int CButton::GetCheck() const { return static_cast<int>(::SendMessage(m_hWnd, BM_GETCHECK)); }
void CButton::SetCheck(int state) { SendMessage(BM_SETCHECK, static_cast<WPARAM>(state)); }
void CButton::SetState(bool pressed) { SendMessage(BM_SETSTATE, pressed); }
// The redraw flag is ignored because SetStyle repaints in any case.
void CButton::SetButtonStyle(std::uint32_t style, bool) { SendMessage(BM_SETSTYLE, style); }
void CButton::Click() { SendMessage(BM_CLICK); }

void CButton::DrawItem(DRAWITEMSTRUCT* item)
{
    // The default passes the drawing on to the parent; without a parent nothing is drawn.
    if (CWnd* parent = GetParent())
        parent->SendMessage(WM_DRAWITEM, static_cast<WPARAM>(item->CtlID), reinterpret_cast<LPARAM>(item));
}
