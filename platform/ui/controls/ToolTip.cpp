/*
 * Shows tips beside the mouse in two ways. The functions of namespace tip put up one shared window
 * after a fixed wait, while each tooltips_class32 control has its own window, timers and list of
 * tools. Moves reach all controls through tip::MouseAt, or one through RelayEvent, and the control
 * looks for a tool at that place. A hit starts the first timer, which shows the tip and starts the
 * second, which takes it down. Adding a tool or changing its text or rectangle looks again at the
 * place last stored in g_mouse, so a tip can come or go without a new move.
 */
#include "platform/ui/ControlOptions.h"
#include "platform/ui/native/ControlParts.h"
#include "platform/ui/native/TipWindow.h"

#include <QtCore/QTimer>
#include <QtGui/QScreen>
#include <QtWidgets/QApplication>

// ---- The window

TipWindow::TipWindow() : QWidget(nullptr, Qt::ToolTip | Qt::FramelessWindowHint)
{
    // The tip lies close to the pointer: it must neither take activation from the window in use
    // nor catch mouse events meant for what is below it.
    setAttribute(Qt::WA_ShowWithoutActivating);
    setAttribute(Qt::WA_TransparentForMouseEvents);
    setFont(FontOf(nullptr));
}

// The draw callback is asked first, with no painter, and either gives a size or declines.
// Otherwise the text is measured: 17 is the 8 pixels paintEvent leaves free on each side plus one
// spare, 10 is the 5 above and the 5 below. With a maxWidth of zero or less nothing is wrapped,
// and only line breaks in the text start new lines.
void TipWindow::FitText()
{
    QSize size;
    if (!draw || !draw(nullptr, &size)) {
        const int widest = maxWidth > 0 ? maxWidth : 4000;
        const int flags = maxWidth > 0 ? Qt::TextWordWrap | Qt::TextWrapAnywhere : 0;
        size = fontMetrics().boundingRect(QRect(0, 0, widest, 4000), flags | Qt::TextExpandTabs, text).size() + QSize(17, 10);
    }
    resize(size);
    update();
}

void TipWindow::ShowBelow(QPoint screen)
{
    FitText();
    const QScreen* on = QGuiApplication::screenAt(screen);
    const QRect room = (on ? on : QGuiApplication::primaryScreen())->availableGeometry();
    resize(size().boundedTo(room.size()));
    // Below the pointer if there is room, else above it. With room.bottom() at 1039, a pointer at
    // y 1020 and a height of 30, the first try would end at 1070, so the tip goes to 1020 - 30 - 4
    // = 986.
    QPoint at = screen + QPoint(2, 20);
    if (at.y() + height() > room.bottom())
        at.setY(std::max(room.y(), screen.y() - height() - 4));
    at.setX(std::max(room.x(), std::min(at.x(), room.right() - width())));
    move(at);
    show();
}

void TipWindow::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    if (draw && draw(&painter, nullptr))
        return;
    const QColor written = color.isValid() ? color : look::Color(&Theme::text);
    look::Box(painter, rect(), ground.isValid() ? ground : look::Color(&Theme::tip),
        look::Color(isBalloon ? &Theme::accent : &Theme::strongLine), 0);
    painter.setPen(written);
    painter.drawText(rect().adjusted(8, 5, -8, -5),
        Qt::AlignLeft | Qt::TextExpandTabs | (maxWidth > 0 ? Qt::TextWordWrap | Qt::TextWrapAnywhere : 0), text);
}

namespace tip
{

static TipWindow& Shared()
{
    static TipWindow* window = new TipWindow; // to the end of the program
    return *window;
}
static QTimer& Wait()
{
    static QTimer* timer = [] {
        auto* made = new QTimer;
        made->setSingleShot(true);
        // The place is read when the timer fires, so the tip opens where the mouse is by then, not
        // where it was at the call of ShowSoon.
        made->callOnTimeout([] { Shared().ShowBelow(QCursor::pos()); });
        return made;
    }();
    return *timer;
}

// A visible tip changes its text and place at once. Otherwise each call starts the 500 ms afresh,
// provided some window of the program is active.
void ShowSoon(QWidget* over, const QString& text)
{
    Shared().text = text;
    if (Shared().isVisible())
        return Shared().ShowBelow(QCursor::pos());
    if (over->isActiveWindow() || QApplication::activeWindow())
        Wait().start(500);
}

void Hide()
{
    Wait().stop();
    Shared().hide();
}

} // namespace tip

// ---- The control: a hidden child that knows the tools of its owner

namespace
{

class ToolTipWidget;
// The living controls: the constructor adds each one and the destructor takes it out, so
// tip::MouseAt meets no dead one.
std::vector<ToolTipWidget*> g_tips;

// Where the last move left the mouse. No window after a click or a key: tips then wait for the next move.
struct RestingMouse
{
    HWND window = 0;
    CPoint at;
};
RestingMouse g_mouse;

class ToolTipWidget : public QWidget
{
public:
    struct Tool
    {
        HWND window;
        std::uintptr_t id;
        std::string text;
        // Without a value the tool covers its whole window.
        std::optional<CRect> rect;
    };

    explicit ToolTipWidget(QWidget* parent);
    ~ToolTipWidget() override { std::erase(g_tips, this); }

    std::vector<Tool> tools;
    TipWindow tip;
    bool isActive = true;
    int delays[4] = { 500, 100, 5000, 500 }; // by ToolTipDelay

    // Handle and id together name a tool. The pointer leads into the vector and holds only until
    // tools are added or removed. A null window finds nothing.
    Tool* Find(const CWnd* window, std::uintptr_t id)
    {
        const auto found = std::find_if(
            tools.begin(), tools.end(), [&](const Tool& tool) { return window && tool.window == window->m_hWnd && tool.id == id; });
        return found == tools.end() ? nullptr : &*found;
    }

    // Forgets the tool too, so the next move over it starts a new delay. The end timer hides only
    // the window and keeps m_over, which is why a tip that has run out stays away while the mouse
    // merely moves about within its tool.
    void Hide()
    {
        m_wait.stop();
        m_end.stop();
        m_over = {};
        tip.hide();
    }

    void Show(const std::string& text, QPoint at)
    {
        tip.text = ToQt(text).remove(QLatin1Char('\r'));
        tip.ShowBelow(at);
        m_end.start(delays[TTDT_AUTOPOP]);
    }

    // A tool with a rectangle lies over that of the whole window.
    const Tool* ToolAt(HWND window, CPoint at) const
    {
        // The first rectangle that holds the point wins at once. The first tool without one is
        // kept back as the answer if no rectangle fits.
        const Tool* whole = nullptr;
        for (const Tool& tool : tools) {
            if (tool.window != window)
                continue;
            if (tool.rect && tool.rect->PtInRect(at))
                return &tool;
            if (!tool.rect && !whole)
                whole = &tool;
        }
        return whole;
    }

    // Moves within the tool already found change nothing, else each would start the delay over.
    // Visibility is read before Hide() ends it: with the default delays the next tool's tip
    // follows after 100 ms if one was showing, else after 500.
    void MouseAt(HWND window, CPoint at)
    {
        const Tool* found = isActive ? ToolAt(window, at) : nullptr;
        if (!found || found->text.empty())
            return m_over.window ? Hide() : void();
        if (IsOver(*found))
            return;
        const bool wasShown = tip.isVisible();
        Hide();
        m_over = { found->window, found->id };
        m_wait.start(delays[wasShown ? TTDT_RESHOW : TTDT_INITIAL]);
    }

    // The tools have changed below a mouse that may never move again.
    void Review() { MouseAt(g_mouse.window, g_mouse.at); }
    bool IsOver(const Tool& tool) const { return m_over.window == tool.window && m_over.id == tool.id; }

private:
    struct Over
    {
        HWND window = 0;
        std::uintptr_t id = 0;
    };
    // Kept as handle and id, not as a pointer, since the tools may move in their vector while a
    // timer runs.
    Over m_over;
    QTimer m_wait, m_end;
};

ToolTipWidget::ToolTipWidget(QWidget* parent) : QWidget(parent)
{
    g_tips.push_back(this);
    m_wait.setSingleShot(true);
    m_end.setSingleShot(true);
    m_end.callOnTimeout([this] { tip.hide(); });
    m_wait.callOnTimeout([this] {
        for (const Tool& tool : tools)
            if (IsOver(tool))
                return Show(tool.text, QCursor::pos());
    });
    // A class that draws its tips is asked for the size first.
    tip.draw = [this](QPainter* painter, QSize* size) {
        CWnd::Window* window = WindowOf(this);
        auto* object = window ? dynamic_cast<CToolTipCtrl*>(window->wnd) : nullptr;
        if (!object)
            return false;
        const std::string text = FromQt(tip.text);
        CSize wanted = FromQt(tip.size());
        // Without a painter only the size is wanted. What DrawTip leaves in wanted counts only if
        // it returns true; on false FitText measures the text itself.
        if (!painter) {
            const bool own = object->DrawTip(nullptr, text, &wanted);
            *size = ToQt(wanted);
            return own;
        }
        ItemDrawing drawing(*painter, tip.rect(), tip.ground.isValid() ? tip.ground : look::Color(&Theme::tip));
        return object->DrawTip(&drawing.dc, text, &wanted);
    };
}

const ControlClass g_class(
    "tooltips_class32", [](const ControlSetup& how) -> QWidget* { return new ToolTipWidget(how.parent); }, nullptr);

ToolTipWidget* Widget(const CToolTipCtrl* tip) { return Native<ToolTipWidget>(tip); }

} // namespace

void tip::MouseAt(HWND window, CPoint at)
{
    // Stored before the controls look, because Review() reads the place from here.
    g_mouse = { window, at };
    for (ToolTipWidget* one : g_tips)
        one->Review();
}

void tip::MouseLeft(HWND window)
{
    // If a move in the next window is reported first, the late leave of the old one does not take
    // down the new tip.
    if (g_mouse.window == window)
        Interrupt();
}

// No tool has a null window, as AddTool refuses one without a handle, so each control finds
// nothing and hides. The null stays in g_mouse and keeps later reviews from bringing a tip back
// before the mouse moves.
void tip::Interrupt() { MouseAt(0, {}); }

int GetMaxTipWidth(const CToolTipCtrl& tip) { return Widget(&tip) ? Widget(&tip)->tip.maxWidth : -1; }

bool CToolTipCtrl::Create(CWnd* owner, std::uint32_t style)
{
    if (!CWnd::Create("tooltips_class32", {}, style | WS_CHILD, CRect(), owner, 0))
        return false;
    Widget(this)->tip.isBalloon = style & TTS_BALLOON;
    return true;
}

bool CToolTipCtrl::AddTool(CWnd* window, std::string_view text, const CRect* rect, std::uintptr_t id)
{
    ToolTipWidget* tip = Widget(this);
    if (!tip || !window || !window->m_hWnd)
        return false;
    const std::optional<CRect> place = rect ? std::optional(*rect) : std::nullopt;
    // Owners add their tool again with every move: its delay runs on.
    if (const auto* known = tip->Find(window, id); known && known->rect == place) {
        UpdateTipText(text, window, id);
        return true;
    }
    // A known tool with another rectangle is replaced, so window and id stay unique in the list.
    DelTool(window, id);
    tip->tools.push_back({ window->m_hWnd, id, std::string(text), place });
    tip->Review();
    return true;
}

void CToolTipCtrl::DelTool(CWnd* window, std::uintptr_t id)
{
    ToolTipWidget* tip = Widget(this);
    const auto* tool = tip ? tip->Find(window, id) : nullptr;
    if (!tool)
        return;
    // Must come before the erase, while the tool can still be compared.
    if (tip->IsOver(*tool))
        tip->Hide();
    tip->tools.erase(tip->tools.begin() + (tool - tip->tools.data()));
}

// The same text again leaves tip and delay alone. Over a visible tip new text appears at once, and
// its time to the end starts over. A tip still waiting, or one whose text is now empty, is hidden
// first, and Review() then starts a new delay if there is something to show.
void CToolTipCtrl::UpdateTipText(std::string_view text, CWnd* window, std::uintptr_t id)
{
    ToolTipWidget* tip = Widget(this);
    auto* tool = tip ? tip->Find(window, id) : nullptr;
    if (!tool || tool->text == text)
        return;
    tool->text = text;
    if (tip->IsOver(*tool) && tip->tip.isVisible() && !text.empty())
        tip->Show(tool->text, QCursor::pos()); // beside what it tells of now
    else if (tip->IsOver(*tool))
        tip->Hide(); // the new text has a delay of its own
    tip->Review();
}

std::string CToolTipCtrl::GetText(CWnd* window, std::uintptr_t id) const
{
    ToolTipWidget* tip = Widget(this);
    const auto* tool = tip ? tip->Find(window, id) : nullptr;
    return tool ? tool->text : std::string();
}

void CToolTipCtrl::SetToolRect(CWnd* window, std::uintptr_t id, const CRect& rect)
{
    ToolTipWidget* tip = Widget(this);
    if (auto* tool = tip ? tip->Find(window, id) : nullptr) {
        tool->rect = rect;
        tip->Review();
    }
}

void CToolTipCtrl::Activate(bool on)
{
    if (ToolTipWidget* tip = Widget(this)) {
        tip->isActive = on;
        // Switching on looks at the resting mouse at once, so a tip may come without a further
        // move.
        on ? tip->Review() : tip->Hide();
    }
}

void CToolTipCtrl::Pop()
{
    if (ToolTipWidget* tip = Widget(this))
        tip->Hide();
}

// Acts on this control alone and leaves g_mouse as it is. The messages above WM_MOUSEMOVE up to
// WM_MOUSEWHEEL, buttons among them, take the tip down.
void CToolTipCtrl::RelayEvent(MSG* message)
{
    ToolTipWidget* tip = Widget(this);
    if (!tip)
        return;
    if (message->message == WM_MOUSEMOVE)
        tip->MouseAt(message->hwnd, CPoint(GET_X_LPARAM(message->lParam), GET_Y_LPARAM(message->lParam)));
    else if (message->message > WM_MOUSEMOVE && message->message <= WM_MOUSEWHEEL)
        tip->Hide();
}

bool CToolTipCtrl::IsShown() const
{
    const ToolTipWidget* tip = Widget(this);
    return tip && tip->tip.isVisible();
}

void CToolTipCtrl::SetDelayTime(int which, int milliseconds)
{
    ToolTipWidget* tip = Widget(this);
    if (!tip || which < 0 || which > TTDT_INITIAL)
        return;
    tip->delays[which] = std::max(0, milliseconds);
    if (which == TTDT_AUTOMATIC) // the others follow in the usual relation
    {
        // 500 gives 500 before a first tip, 100 before the next and 5000 until the end, the same
        // as the defaults.
        tip->delays[TTDT_INITIAL] = milliseconds;
        tip->delays[TTDT_RESHOW] = milliseconds / 5;
        tip->delays[TTDT_AUTOPOP] = milliseconds * 10;
    }
}

// Returns the width before, or -1 without a widget. The window is measured anew only when a tip is
// next shown.
int CToolTipCtrl::SetMaxTipWidth(int pixels)
{
    ToolTipWidget* tip = Widget(this);
    return tip ? std::exchange(tip->tip.maxWidth, pixels) : -1;
}

void CToolTipCtrl::SetTipBkColor(COLORREF color)
{
    if (ToolTipWidget* tip = Widget(this))
        tip->tip.ground = ToQt(color);
}

void CToolTipCtrl::SetTipTextColor(COLORREF color)
{
    if (ToolTipWidget* tip = Widget(this))
        tip->tip.color = ToQt(color);
}

// False leaves measuring and painting to TipWindow. An override is called with a null dc when only
// the size is wanted, and with a real one to paint.
bool CToolTipCtrl::DrawTip(CDC*, std::string_view, CSize*) { return false; }
