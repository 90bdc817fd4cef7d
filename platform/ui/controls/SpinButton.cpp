/*
 * Draws a pair of arrows that count a position up and down and can show it in a neighbouring edit.
 * A mouse press, the repeat timer and the arrow keys of the buddy all lead to Step, which asks the
 * parent, moves the position through SetPosition and reports the change. The buddy is kept as a
 * handle and looked up at each use. With UDS_SETBUDDYINT the text in the buddy counts for more
 * than the stored position, so reading goes through Current.
 */
#include "platform/ui/native/ControlParts.h"

#include <QtCore/QTimer>
#include <QtGui/QKeyEvent>
#include <QtGui/QMouseEvent>

namespace
{

// Two arrows beside an edit, their buddy. Held down they repeat, then faster.
class SpinWidget : public QWidget
{
public:
    SpinWidget(QWidget* parent, std::uint32_t style) : QWidget(parent), m_style(style)
    {
        setMouseTracking(true);
        setAttribute(Qt::WA_Hover);
        // The first repeat comes 400 ms after the press, the next ones every 60 ms. From the 21st
        // on they come every 20 ms, and from the 61st on each one moves by 5 instead of 1.
        m_repeat.callOnTimeout(this, [this] {
            m_repeat.setInterval(++m_repeated > 20 ? 20 : 60);
            Step(m_down * (m_repeated > 60 ? 5 : 1));
        });
    }

    HWND buddy = 0;
    int lower = 100, upper = 0; // as ever: up counts down until a range is set
    int position = 0;

    // The bounds may stand in either order, as in the initial 100 and 0, but std::clamp needs the
    // smaller one first; hence min and max. The text is written even if the position stays the
    // same, which replaces typed text that was out of range.
    void SetPosition(int wanted)
    {
        position = std::clamp(wanted, std::min(lower, upper), std::max(lower, upper));
        if (m_style & UDS_SETBUDDYINT && IsWindow(buddy))
            SendMessage(buddy, WM_SETTEXT, 0, reinterpret_cast<LPARAM>(std::to_string(position).c_str()));
    }

    // Null detaches the buddy. The event filter of a former buddy stays installed, which is why
    // eventFilter compares the sender with the present one.
    void Attach(CWnd* wnd)
    {
        buddy = wnd ? wnd->m_hWnd : 0;
        if (QWidget* edit = Native<QWidget>(wnd); edit && m_style & UDS_ARROWKEYS)
            edit->installEventFilter(this);
        if (!wnd || !(m_style & UDS_ALIGNRIGHT))
            return;
        // The pair shares the buddy's place.
        constexpr int width = 15;
        CRect rect;
        wnd->GetWindowRect(&rect);
        // MoveWindow takes coordinates of the parent, while GetWindowRect gives those of the
        // screen.
        wnd->GetParent()->ScreenToClient(&rect);
        // The two overlap by one pixel so that their borders share a line: a buddy from 0 to 100
        // becomes 0 to 86, and the arrows take 85 to 100. They are raised afterwards to lie on top
        // in the shared column.
        wnd->MoveWindow(CRect(rect.left, rect.top, rect.right - width + 1, rect.bottom));
        WindowOf(this)->wnd->MoveWindow(CRect(rect.right - width, rect.top, rect.right, rect.bottom));
        raise();
    }

    // The buddy may have been typed into since.
    int Current() const
    {
        // Typed text is held to the range but not written back here: with 0 to 10, "25" counts as
        // 10. An empty edit leaves the stored position in force.
        if (!(m_style & UDS_SETBUDDYINT) || !IsWindow(buddy))
            return position;
        const std::string typed = CWnd::FromHandle(buddy)->GetWindowText();
        return typed.empty() ? position : std::clamp(text::ToInt(typed), std::min(lower, upper), std::max(lower, upper));
    }

    // One step of the arrows, positive for up. The parent hears of it before anything moves and
    // can refuse with a nonzero answer.
    void Step(int steps)
    {
        position = Current();
        NMUPDOWN notice;
        notice.iPos = position;
        // With the upper bound below the lower one the direction turns round: for 100 and 0, one
        // step up is a delta of -1.
        notice.iDelta = upper >= lower ? steps : -steps;
        // The handlers called from here may destroy this widget. The pointer then turns null, and
        // no member may be touched any more.
        const QPointer<QWidget> alive(this);
        if (TellParent(this, UDN_DELTAPOS, notice.hdr) != 0 || !alive)
            return;
        const int before = position;
        // The delta is read from the notice again, so a parent that changed it there decides how
        // far the position goes. At the end of the range the position stays put and no scroll
        // message follows.
        SetPosition(position + notice.iDelta);
        if (alive && position != before)
            TellScroll(this, false, SB_THUMBPOSITION, position);
    }

protected:
    int PartAt(QPoint at) const // +1 up, -1 down
    {
        if (!rect().contains(at))
            return 0;
        return at.y() < height() / 2 ? 1 : -1;
    }

    // Up and Down in the buddy, once the message maps have let them through. A former buddy keeps its keys.
    bool eventFilter(QObject* watched, QEvent* event) override
    {
        // Keys are taken from the present buddy only, and only while the arrows are enabled.
        // Returning true keeps the key from the edit itself; Alt with an arrow is left to it.
        if (event->type() != QEvent::KeyPress || watched != Native<QWidget>(CWnd::FromHandle(buddy)) || !isEnabled())
            return false;
        const auto* press = static_cast<QKeyEvent*>(event);
        if ((press->key() != Qt::Key_Up && press->key() != Qt::Key_Down) || press->modifiers() & Qt::AltModifier)
            return false;
        Step(press->key() == Qt::Key_Up ? 1 : -1);
        return true;
    }

    void mousePressEvent(QMouseEvent* event) override
    {
        if (event->button() != Qt::LeftButton)
            return event->ignore();
        m_down = PartAt(event->position().toPoint());
        m_repeated = 0;
        // The timer starts before Step. If a handler hides the widget during the step, hideEvent
        // stops the timer; started afterwards, it would go on counting unseen.
        m_repeat.start(400);
        update();
        if (CWnd* edit = CWnd::FromHandle(buddy))
            edit->SetFocus();
        Step(m_down);
    }
    // Qt delivers the second of two quick presses as a double click. Without this, fast clicking
    // would lose every other step.
    void mouseDoubleClickEvent(QMouseEvent* event) override { mousePressEvent(event); }
    void mouseMoveEvent(QMouseEvent* event) override
    {
        if (const int part = PartAt(event->position().toPoint()); part != m_over) {
            m_over = part;
            update();
        }
    }
    void mouseReleaseEvent(QMouseEvent*) override { Stop(); }
    void leaveEvent(QEvent*) override
    {
        m_over = 0;
        update();
    }
    // A widget hidden while the button is held may not see the release, so the repeating ends here
    // too.
    void hideEvent(QHideEvent*) override { Stop(); }

    void paintEvent(QPaintEvent*) override
    {
        QPainter painter(this);
        look::Box(painter, rect(), look::Color(&Theme::face), look::Color(&Theme::strongLine), 2);
        const QRect all = rect().adjusted(1, 1, -1, -1);
        const int half = all.height() / 2;
        for (const int part : { 1, -1 }) {
            // Both halves are cut from the area inside the frame. With 20 rows there, the upper
            // one loses its last 10 and the lower one its first 10.
            const QRect place = part == 1 ? all.adjusted(0, 0, 0, half - all.height()) : all.adjusted(0, half, 0, 0);
            if (isEnabled() && (m_down == part || m_over == part))
                painter.fillRect(place, look::Color(m_down == part ? &Theme::facePressed : &Theme::faceHover));
            look::Arrow(painter, place, part == 1 ? Qt::UpArrow : Qt::DownArrow,
                look::Color(isEnabled() ? &Theme::dimText : &Theme::disabledText), 5);
        }
    }

private:
    void Stop()
    {
        m_repeat.stop();
        m_down = 0;
        update();
    }
    std::uint32_t m_style;
    QTimer m_repeat;
    int m_repeated = 0;
    int m_down = 0;
    int m_over = 0;
};

QWidget* MakeSpin(const ControlSetup& how) { return new SpinWidget(how.parent, how.style); }

bool AnswerSpin(QWidget* widget, MessageCall& call)
{
    // The buddy is the control made just before.
    if (call.message == WM_CREATE && StyleOf(widget) & UDS_AUTOBUDDY)
        if (CWnd::Window* before = WindowOf(widget)->previous; before && before->IsChild() && before->wnd)
            static_cast<SpinWidget*>(widget)->Attach(before->wnd);
    return false;
}

const ControlClass g_class("msctls_updown32", MakeSpin, AnswerSpin);

} // namespace

bool CSpinButtonCtrl::Create(std::uint32_t style, const CRect& rect, CWnd* parent, int id)
{
    return CWnd::Create("msctls_updown32", {}, style | WS_CHILD, rect, parent, id);
}

CWnd* CSpinButtonCtrl::SetBuddy(CWnd* buddy)
{
    // Read before Attach overwrites the handle, since the caller gets the former buddy back.
    CWnd* before = GetBuddy();
    if (auto* spin = Native<SpinWidget>(this))
        spin->Attach(buddy);
    return before;
}

CWnd* CSpinButtonCtrl::GetBuddy() const
{
    const auto* spin = Native<SpinWidget>(this);
    return spin ? FromHandle(spin->buddy) : nullptr;
}

int CSpinButtonCtrl::SetPos(int position)
{
    // This is the position as Current sees it, typed text included, and has to be read before
    // SetPosition replaces that text.
    const int before = GetPos();
    if (auto* spin = Native<SpinWidget>(this))
        spin->SetPosition(position);
    return before;
}

int CSpinButtonCtrl::GetPos() const
{
    const auto* spin = Native<SpinWidget>(this);
    return spin ? spin->Current() : 0;
}

void CSpinButtonCtrl::SetRange(int lower, int upper)
{
    if (auto* spin = Native<SpinWidget>(this)) {
        spin->lower = lower;
        spin->upper = upper;
        // The stored position is pulled into the new range at once. The text of the buddy is not
        // rewritten here; Current holds it to the range when it is read.
        spin->position = std::clamp(spin->position, std::min(lower, upper), std::max(lower, upper));
    }
}
