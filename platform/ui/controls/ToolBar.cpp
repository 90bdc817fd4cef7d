/*
 * Lays out, draws and runs a row of buttons, which may wrap into several. LayOut is the single
 * source of button places: painting, hit testing and measuring for a given width all use it. A
 * click travels from press to release and ends as WM_COMMAND to the parent, except on a drop-down
 * arrow, which sends its notice at the press. Most outside calls name a button by its command,
 * which IndexOf turns into an index; inside, everything goes by index, and such an index holds
 * until a button is inserted or deleted.
 */
#include "platform/ui/native/ControlParts.h"
#include "platform/ui/native/TipWindow.h"

#include <QtGui/QMouseEvent>

namespace
{

constexpr int Height = 26, Padding = 5, SeparatorWidth = 9, ArrowWidth = 12, TextGap = 4;

class ToolBarWidget : public QWidget
{
public:
    using Button = CToolBarCtrl::Button;

    explicit ToolBarWidget(QWidget* parent) : QWidget(parent) { setMouseTracking(true); }

    std::vector<Button> buttons;
    // Indexed by the TBIL_ constants. The list at 0 is the normal one: it alone decides sizes and
    // the arrangement of text, and stands in where the hot or disabled list is not set.
    SharedImages images[3];

    int Count() const { return static_cast<int>(buttons.size()); }
    bool Has(int index) const { return index >= 0 && index < Count(); }
    // Separators are passed over even if their command matches. Of several buttons with one
    // command, the first is found.
    int IndexOf(int command) const
    {
        for (int i = 0; i < Count(); ++i)
            if (buttons[static_cast<size_t>(i)].command == command && !(buttons[static_cast<size_t>(i)].style & TBSTYLE_SEP))
                return i;
        return -1;
    }

    QSize SizeOf(const Button& button) const
    {
        if (button.style & TBSTYLE_SEP)
            return { button.width > 0 ? button.width : SeparatorWidth, RowHeight() };
        const QSize image = images[0] && button.image >= 0 ? images[0]->size : QSize(0, 0);
        const int text = button.text.empty() ? 0 : look::TextWidth(font(), look::WithoutMnemonic(ToQt(button.text)));
        // Beside each other, an image of 16 and a text of 40 need 16 + 4 + 40 = 60; one above the
        // other, the wider of the two, 40. Padding adds 10 and a drop-down arrow 12. A width set
        // in the button replaces the whole sum.
        const int inside = IsBeside() ? image.width() + (image.width() && text ? TextGap : 0) + text : std::max(image.width(), text);
        const int width = inside + 2 * Padding + (button.style & TBSTYLE_DROPDOWN ? ArrowWidth : 0);
        return { button.width > 0 ? button.width : width, RowHeight() };
    }
    // Without a normal image list there is nothing to put text under, so the list arrangement
    // applies then too.
    bool IsBeside() const { return StyleOf(this) & TBSTYLE_LIST || !images[0]; }
    // One height serves all buttons, so a single text under the images makes every row taller.
    // With images of 24 and a font height of 16 that is 24 + 18 + 8 = 50. A small image of 16 in
    // the list arrangement gives 24 and is lifted to the minimum of 26.
    int RowHeight() const
    {
        const int image = images[0] ? images[0]->size.height() : 0;
        const bool hasTexts = std::any_of(buttons.begin(), buttons.end(), [](const Button& button) { return !button.text.empty(); });
        const int inside = IsBeside() ? std::max(image, 16) : image + (hasTexts ? fontMetrics().height() + 2 : 0);
        return std::max(Height, inside + 8);
    }

    // Where all buttons lie in a bar of this width; the height that they need.
    int LayOut(int width, std::vector<QRect>* places) const
    {
        const bool wraps = StyleOf(this) & TBSTYLE_WRAPABLE;
        int x = 2, y = 0;
        for (const Button& button : buttons) {
            // A hidden button takes no width but still gets a place, so that places and buttons
            // share their indexes.
            const QSize size = button.state & TBSTATE_HIDDEN ? QSize(0, RowHeight()) : SizeOf(button);
            // The test for x > 2 keeps a button wider than the bar from leaving an empty row
            // before it. With a width of 100 and two buttons of 50, the first ends at 52; the
            // second would reach 102 and goes to the next row, which makes the height 52 at rows
            // of 26.
            if (wraps && x > 2 && x + size.width() > width) {
                x = 2;
                y += RowHeight();
            }
            if (places)
                places->push_back(QRect(QPoint(x, y), size));
            x += size.width();
            // This state ends the row after its button whether or not the bar has the wrapping
            // style.
            if (button.state & TBSTATE_WRAP) {
                x = 2;
                y += RowHeight();
            }
        }
        return y + RowHeight();
    }
    // Works the places out anew at each call, so no change to the buttons has to invalidate them.
    // The result refers to one shared vector that the next call rewrites, At included: copy what
    // must last longer.
    const std::vector<QRect>& Places() const
    {
        m_places.clear();
        LayOut(width(), &m_places);
        return m_places;
    }
    int At(QPoint at) const
    {
        const auto& places = Places();
        // Hidden buttons have an empty rectangle, which contains no point, so they cannot be hit.
        for (int i = 0; i < Count(); ++i)
            if (places[static_cast<size_t>(i)].contains(at) && !(buttons[static_cast<size_t>(i)].style & TBSTYLE_SEP))
                return i;
        return -1;
    }

    // The index must be valid. Switching on a button of a group switches off its neighbours in
    // both directions, up to the first button without the group style: with a group at 2 to 4,
    // checking 3 clears 2 and 4. Switching off leaves the neighbours alone.
    void Check(int index, bool on)
    {
        Button& button = buttons[static_cast<size_t>(index)];
        button.state = on ? button.state | TBSTATE_CHECKED : button.state & ~TBSTATE_CHECKED;
        if (on && button.style & TBSTYLE_GROUP)
            for (const int by : { -1, 1 })
                for (int i = index + by; Has(i) && buttons[static_cast<size_t>(i)].style & TBSTYLE_GROUP; i += by)
                    buttons[static_cast<size_t>(i)].state &= ~TBSTATE_CHECKED;
        update();
    }

protected:
    void mousePressEvent(QMouseEvent* event) override
    {
        tip::Hide();
        const QPoint at = event->position().toPoint();
        const int index = At(at);
        if (event->button() != Qt::LeftButton || index < 0 || !(buttons[static_cast<size_t>(index)].state & TBSTATE_ENABLED))
            return;
        const Button& button = buttons[static_cast<size_t>(index)];
        const QRect place = Places()[static_cast<size_t>(index)];
        // The arrow part answers at once and leaves m_pressed unset, so the release that follows
        // sends no command.
        if (button.style & TBSTYLE_DROPDOWN && at.x() >= place.right() - ArrowWidth) {
            NMTOOLBAR notice;
            notice.iItem = button.command;
            notice.rcButton = FromQt(place);
            TellParent(this, TBN_DROPDOWN, notice.hdr);
            return;
        }
        // Only remembered here. The command waits for the release, which lets the user move off
        // the button and change their mind.
        m_pressed = index;
        update();
    }
    void mouseDoubleClickEvent(QMouseEvent* event) override { mousePressEvent(event); }
    void mouseReleaseEvent(QMouseEvent* event) override
    {
        // Cleared before anything else, so every way out of this method leaves no button pressed.
        const int pressed = std::exchange(m_pressed, -1);
        update();
        // The buttons may have become fewer since the press, hence the check of the index. A
        // release elsewhere cancels the click.
        if (!Has(pressed) || At(event->position().toPoint()) != pressed)
            return;
        const Button button = buttons[static_cast<size_t>(pressed)];
        // A button in a group stays on when it is clicked again; one on its own changes over.
        if (button.style & TBSTYLE_CHECK)
            Check(pressed, button.style & TBSTYLE_GROUP || !(button.state & TBSTATE_CHECKED));
        const CWnd::Window* window = WindowOf(this);
        if (!window || !window->wnd)
            return;
        // Sent after the check mark has changed, so a handler that asks for the state gets the new
        // one. It stays the last step because the handler may destroy the bar.
        if (CWnd* owner = window->wnd->GetParent())
            owner->SendMessage(WM_COMMAND, MAKEWPARAM(button.command, 0), 0);
    }
    void mouseMoveEvent(QMouseEvent* event) override
    {
        const int over = At(event->position().toPoint());
        // Moving within one button must not start its tip afresh or repaint the bar.
        if (over == m_hover)
            return;
        m_hover = over;
        update();
        const bool hasTip = over >= 0 && StyleOf(this) & TBSTYLE_TOOLTIPS && !buttons[static_cast<size_t>(over)].tip.empty();
        hasTip ? tip::ShowSoon(this, ToQt(buttons[static_cast<size_t>(over)].tip)) : tip::Hide();
    }
    void leaveEvent(QEvent*) override
    {
        m_hover = -1;
        tip::Hide();
        update();
    }

    void paintEvent(QPaintEvent*) override
    {
        QPainter painter(this);
        painter.fillRect(rect(), look::Color(&Theme::bar));
        // A copy, as the shared vector is rewritten whenever places are asked for.
        const std::vector<QRect> places = Places();
        for (int i = 0; i < Count(); ++i)
            if (!(buttons[static_cast<size_t>(i)].state & TBSTATE_HIDDEN))
                PaintButton(painter, i, places[static_cast<size_t>(i)]);
    }

    void PaintButton(QPainter& painter, int index, const QRect& place)
    {
        const Button& button = buttons[static_cast<size_t>(index)];
        // A separator is a single line in the middle of its place, however wide that is.
        if (button.style & TBSTYLE_SEP)
            return painter.fillRect(place.center().x(), place.y() + 5, 1, place.height() - 10, look::Color(&Theme::strongLine));

        const bool isOn = button.state & TBSTATE_ENABLED && isEnabled(), isChecked = button.state & TBSTATE_CHECKED;
        const QRect face = place.adjusted(1, 2, -1, -2);
        if (isChecked || (isOn && (index == m_hover || index == m_pressed))) {
            // A check mark goes before a press, and a press before hovering. The latter two show
            // only on an enabled button; a checked one keeps its ground when disabled.
            const QColor ground = look::Color(isChecked ? &Theme::chosen : index == m_pressed ? &Theme::facePressed : &Theme::faceHover);
            look::Box(painter, face, ground, ground, 2);
        }
        const QColor color = look::Color(!isOn ? &Theme::disabledText : isChecked ? &Theme::chosenText : &Theme::text);
        QRect room = place.adjusted(Padding, 0, -Padding, 0);
        if (button.style & TBSTYLE_DROPDOWN) {
            look::Arrow(painter, QRect(place.right() - ArrowWidth, place.y(), ArrowWidth - 2, place.height()), Qt::DownArrow, color, 5);
            // The arrow takes its strip at the right, so that picture and text are centred in what
            // is left.
            room.setRight(room.right() - ArrowWidth + 2);
        }
        // A button that is off looks for the disabled list first, one under the mouse for the hot
        // list. If that list is missing, the normal one is used.
        const SharedImages& shown = !isOn && images[TBIL_DISABLED] ? images[TBIL_DISABLED]
            : index == m_hover && images[TBIL_HOT]                 ? images[TBIL_HOT]
                                                                   : images[0];
        const bool hasImage = shown && button.image >= 0;
        const int text = look::TextWidth(font(), look::WithoutMnemonic(ToQt(button.text)));
        if (hasImage) {
            const QSize size = shown->size;
            // Image and text are centred as one block, so its size includes the gap and the text.
            // In a room of 80, an image of 16 with a text of 40 makes a block of 60 that starts 10
            // in.
            const int width = IsBeside() && text ? size.width() + TextGap + text : size.width();
            const int height = IsBeside() || !text ? size.height() : size.height() + fontMetrics().height() + 2;
            const QPoint at(room.x() + (room.width() - width) / 2, room.y() + (room.height() - height) / 2);
            shown->Draw(painter, at, button.image, color, isOn || images[TBIL_DISABLED]);
            // What remains of the room, right of the image or below it, is for the text.
            if (IsBeside())
                room.setLeft(at.x() + size.width() + TextGap);
            else
                room.setTop(at.y() + size.height() + 2);
        }
        if (text)
            look::Text(painter, room.adjusted(-1, 0, 2, 0),
                (hasImage && IsBeside() ? Qt::AlignLeft : Qt::AlignHCenter) | (hasImage && !IsBeside() ? Qt::AlignTop : Qt::AlignVCenter),
                ToQt(button.text), color, true);
    }

private:
    // Mutable because Places fills it from const methods.
    mutable std::vector<QRect> m_places;
    int m_hover = -1;
    int m_pressed = -1;
};

const ControlClass g_class(
    "ToolbarWindow32", [](const ControlSetup& how) -> QWidget* { return new ToolBarWidget(how.parent); },
    [](QWidget* widget, MessageCall& call) { return AnswerFont(widget, call); });

ToolBarWidget* Widget(const CToolBarCtrl* bar) { return Native<ToolBarWidget>(bar); }

// Null when the bar has no widget or no button has this command. The pointer goes into the vector,
// so it ends with the next insertion or deletion.
CToolBarCtrl::Button* ButtonOf(const CToolBarCtrl* bar, int command)
{
    ToolBarWidget* widget = Widget(bar);
    const int index = widget ? widget->IndexOf(command) : -1;
    return index < 0 ? nullptr : &widget->buttons[static_cast<size_t>(index)];
}

// Passes the result through and repaints on success. It uses the widget unchecked, so done may be
// true only if the caller has already found one.
bool Changed(const CToolBarCtrl* bar, bool done)
{
    if (done)
        Widget(bar)->update();
    return done;
}

} // namespace

bool CToolBarCtrl::Create(std::uint32_t style, const CRect& rect, CWnd* parent, int id)
{
    return CWnd::Create("ToolbarWindow32", {}, style | WS_CHILD, rect, parent, id);
}

bool CToolBarCtrl::InsertButton(int index, const Button& button)
{
    ToolBarWidget* widget = Widget(this);
    // An index equal to the count is allowed and appends.
    if (!widget || index < 0 || index > widget->Count())
        return false;
    widget->buttons.insert(widget->buttons.begin() + index, button);
    return Changed(this, true);
}

bool CToolBarCtrl::DeleteButton(int index)
{
    ToolBarWidget* widget = Widget(this);
    if (!widget || !widget->Has(index))
        return false;
    widget->buttons.erase(widget->buttons.begin() + index);
    return Changed(this, true);
}

int CToolBarCtrl::GetButtonCount() const
{
    const ToolBarWidget* widget = Widget(this);
    return widget ? widget->Count() : 0;
}

bool CToolBarCtrl::GetButton(int index, Button* button) const
{
    const ToolBarWidget* widget = Widget(this);
    if (!widget || !widget->Has(index))
        return false;
    *button = widget->buttons[static_cast<size_t>(index)];
    return true;
}

int CToolBarCtrl::CommandToIndex(int command) const
{
    const ToolBarWidget* widget = Widget(this);
    return widget ? widget->IndexOf(command) : -1;
}

bool CToolBarCtrl::GetItemRect(int index, CRect* rect) const
{
    // The place follows the present width of the bar. For a hidden button the rectangle has no
    // width.
    const ToolBarWidget* widget = Widget(this);
    if (!widget || !widget->Has(index))
        return false;
    *rect = FromQt(widget->Places()[static_cast<size_t>(index)]);
    return true;
}

int CToolBarCtrl::GetState(int command) const
{
    const Button* button = ButtonOf(this, command);
    // An unknown command gives 0, the same as a button with no state set.
    return button ? button->state : 0;
}

bool CToolBarCtrl::SetState(int command, int state)
{
    // Replaces all state bits at once and leaves the rest of a group as it is; CheckButton is the
    // way to keep a group to one choice.
    Button* button = ButtonOf(this, command);
    if (button)
        button->state = state;
    return Changed(this, button);
}

bool CToolBarCtrl::CheckButton(int command, bool on)
{
    const int index = CommandToIndex(command);
    if (index >= 0)
        Widget(this)->Check(index, on);
    return index >= 0;
}

bool CToolBarCtrl::SetButtonText(int command, std::string_view text)
{
    Button* button = ButtonOf(this, command);
    if (button)
        button->text = text;
    return Changed(this, button);
}

void CToolBarCtrl::SetImageList(const CImageList* images, int which)
{
    // The bounds are those of the images array; other numbers are ignored.
    if (ToolBarWidget* widget = Widget(this); widget && which >= 0 && which < 3) {
        widget->images[which] = ImagesOf(images);
        widget->update();
    }
}

CSize CToolBarCtrl::GetMaxSize() const
{
    const ToolBarWidget* widget = Widget(this);
    if (!widget)
        return {};
    // The 4 is the margin of 2 at each end. The size is that of one single row, with wrapping left
    // out and hidden buttons not counted.
    int width = 4;
    for (const Button& button : widget->buttons)
        width += button.state & TBSTATE_HIDDEN ? 0 : widget->SizeOf(button).width();
    return { width, widget->RowHeight() };
}

int CToolBarCtrl::GetHeightForWidth(int width) const
{
    const ToolBarWidget* widget = Widget(this);
    // Runs the same layout as painting, but without a list of places: it measures and changes
    // nothing.
    return widget ? widget->LayOut(width, nullptr) : 0;
}
