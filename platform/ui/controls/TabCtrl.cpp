/*
 * Keeps a strip of titles with one current tab and draws it, with two scroll arrows when the
 * titles need more room than there is. Clicks and arrow keys go through ChooseByUser, which lets
 * the parent refuse and then tells it of the change, while calls from the program go straight to
 * SetCurrent and send no notice. All places derive from the title widths and one scroll offset, so
 * hit testing, painting and scrolling agree. The pages that belong to the tabs are not handled
 * here; a change of tab is only reported.
 */
#include "platform/ui/native/ControlParts.h"

#include <QtGui/QMouseEvent>

namespace
{

constexpr int StripHeight = 24;
constexpr int ArrowWidth = 16;

// A strip of titles; when they need more room than there is, two arrows scroll them.
class TabWidget : public QWidget
{
public:
    TabWidget(QWidget* parent) : QWidget(parent)
    {
        setMouseTracking(true);
        // The strip takes focus by the Tab key, not by a click.
        setFocusPolicy(Qt::TabFocus);
    }

    std::vector<QString> tabs; // their titles
    int current = -1;
    QSize size; // of a tab, where set

    int Count() const { return static_cast<int>(tabs.size()); }
    bool Has(int index) const { return index >= 0 && index < Count(); }
    bool IsBelow() const { return StyleOf(this) & TCS_BOTTOM; }
    int StripSize() const { return size.height() > 0 ? size.height() : StripHeight; }

    // The 20 pixels are the space beside the title, ten at each side as it is centred.
    int WidthOf(int index) const { return look::TextWidth(font(), look::WithoutMnemonic(tabs[static_cast<size_t>(index)])) + 20; }

    // The index must be valid. Tabs lie end to end from minus the scroll offset: with widths of 60
    // and 70 and an offset of 30, the second begins at 30. Parts scrolled out have negative
    // coordinates.
    QRect RectOf(int index) const
    {
        int x = -m_offset;
        for (int i = 0; i < index; ++i)
            x += WidthOf(i);
        return { x, IsBelow() ? height() - StripSize() : 0, WidthOf(index), StripSize() };
    }

    int TabAt(QPoint at) const
    {
        // The arrows cover the tabs below them, so a point there belongs to no tab.
        if (HasArrows() && at.x() >= width() - 2 * ArrowWidth)
            return -1;
        for (int i = 0; i < Count(); ++i)
            if (RectOf(i).contains(at))
                return i;
        return -1;
    }

    // Any index out of range means no current tab. Otherwise the strip scrolls just far enough to
    // show the tab.
    void SetCurrent(int index)
    {
        current = Has(index) ? index : -1;
        if (Has(current)) {
            const QRect place = RectOf(current);
            // A tab cut off at the left is brought to 0: at -20 with an offset of 60, the offset
            // becomes 40.
            if (place.x() < 0)
                m_offset += place.x();
            else if (HasArrows() && place.right() > width() - 2 * ArrowWidth)
                m_offset += std::min(place.right() - width() + 2 * ArrowWidth, place.x());
        }
        update();
    }

    // Does nothing for the tab that is already current or an index past either end, so the arrow
    // keys simply stop there.
    void ChooseByUser(int index)
    {
        if (!Has(index) || index == current)
            return;
        // The parent may destroy the strip while it answers; the pointer shows whether it did. A
        // nonzero answer keeps the old tab.
        const QPointer<QWidget> alive(this);
        NMHDR header;
        if (TellParent(this, TCN_SELCHANGING, header) != 0 || !alive)
            return;
        SetCurrent(index);
        TellParent(this, TCN_SELCHANGE, header);
    }

protected:
    // QRect::right() is the last column inside, hence the 1. Adding the offset back makes the sum
    // the same however far the strip is scrolled; otherwise the arrows would vanish while
    // scrolling.
    int Total() const { return Count() ? RectOf(Count() - 1).right() + 1 + m_offset : 0; }
    bool HasArrows() const { return Total() > width(); }

    void mousePressEvent(QMouseEvent* event) override
    {
        if (event->button() != Qt::LeftButton)
            return event->ignore();
        const QPoint at = event->position().toPoint();
        if (HasArrows() && at.x() >= width() - 2 * ArrowWidth) {
            // The last tab must be able to clear the arrows, so their width is added: titles of
            // 300 in a strip of 200 scroll by up to 132. Each click moves 60 within that limit.
            const int most = std::max(0, Total() - width() + 2 * ArrowWidth);
            m_offset = std::clamp(m_offset + (at.x() >= width() - ArrowWidth ? 60 : -60), 0, most);
            return update();
        }
        ChooseByUser(TabAt(at));
    }
    void mouseReleaseEvent(QMouseEvent* event) override
    {
        NMHDR header;
        if (event->button() == Qt::LeftButton || event->button() == Qt::RightButton)
            TellParent(this, event->button() == Qt::LeftButton ? NM_CLICK : NM_RCLICK, header);
    }
    void mouseMoveEvent(QMouseEvent* event) override
    {
        // The mouse moves far more often than it changes tabs, so only a change repaints.
        if (const int over = TabAt(event->position().toPoint()); over != m_hover) {
            m_hover = over;
            update();
        }
    }
    void resizeEvent(QResizeEvent*) override
    {
        // A wider strip may need no scrolling at all. It starts from the left again, and
        // SetCurrent scrolls only if the current tab would be out of sight.
        m_offset = 0;
        SetCurrent(current);
    }
    void leaveEvent(QEvent*) override
    {
        m_hover = -1;
        update();
    }
    void keyPressEvent(QKeyEvent* event) override
    {
        // With no current tab, -1, the right key chooses the first one.
        if (event->key() == Qt::Key_Left || event->key() == Qt::Key_Right)
            ChooseByUser(current + (event->key() == Qt::Key_Left ? -1 : 1));
        else
            event->ignore();
    }
    void focusInEvent(QFocusEvent*) override { update(); }
    void focusOutEvent(QFocusEvent*) override { update(); }

    void paintEvent(QPaintEvent*) override
    {
        QPainter painter(this);
        const bool below = IsBelow(), areFramed = StyleOf(this) & TCS_BUTTONS;
        // The row of the strip that borders on the page: its last row when the strip is on top,
        // its first when it is at the bottom.
        const int edge = below ? height() - StripSize() : StripSize() - 1;
        if (!areFramed)
            painter.fillRect(0, edge, width(), 1, look::Color(&Theme::line));
        for (int i = 0; i < Count(); ++i) {
            const QRect place = RectOf(i);
            const bool isCurrent = i == current;
            if (isCurrent) {
                painter.fillRect(place, look::Color(&Theme::chosen));
                // The accent lies on the side away from the page and is two rows high; at the
                // bottom it therefore starts one row above the last.
                if (!areFramed)
                    painter.fillRect(place.x(), below ? place.bottom() - 1 : place.y(), place.width(), 2, look::Color(&Theme::accent));
                if (hasFocus())
                    look::Box(painter, place.adjusted(3, 4, -3, -4), QColor(), look::Color(&Theme::accent), 2);
            } else if (i == m_hover && isEnabled())
                painter.fillRect(place.adjusted(0, below ? 1 : 0, 0, below ? 0 : -1), look::Color(&Theme::hover));
            if (areFramed) // neighbours share a line
                look::Box(painter, place.adjusted(0, 0, 1, 0), QColor(), look::Color(&Theme::dimText), 0);
            const QColor color = look::Color(!isEnabled() ? &Theme::disabledText
                    : isCurrent                           ? &Theme::chosenText
                    : i == m_hover                        ? &Theme::text
                                                          : &Theme::dimText);
            look::Text(painter, place, Qt::AlignCenter, tabs[static_cast<size_t>(i)], color, true);
        }
        if (!HasArrows())
            return;
        // Painted after the tabs, to cover those that reach below the arrows. The line along the
        // page is left free.
        const QRect arrows(width() - 2 * ArrowWidth, below ? edge + 1 : 0, 2 * ArrowWidth, StripSize() - 1);
        painter.fillRect(arrows, look::Color(&Theme::panel));
        // Greyed when the strip stands at its start and cannot go further left.
        look::Arrow(
            painter, arrows.adjusted(0, 0, -ArrowWidth, 0), Qt::LeftArrow, look::Color(m_offset ? &Theme::text : &Theme::disabledText), 6);
        look::Arrow(painter, arrows.adjusted(ArrowWidth, 0, 0, 0), Qt::RightArrow, look::Color(&Theme::text), 6);
    }

private:
    int m_offset = 0;
    int m_hover = -1;
};

QWidget* MakeTab(const ControlSetup& how) { return new TabWidget(how.parent); }
const ControlClass g_class("SysTabControl32", MakeTab, [](QWidget* widget, MessageCall& call) { return AnswerFont(widget, call); });

TabWidget* Widget(const CTabCtrl* tab) { return Native<TabWidget>(tab); }

} // namespace

bool CTabCtrl::Create(std::uint32_t style, const CRect& rect, CWnd* parent, int id)
{
    return CWnd::Create("SysTabControl32", {}, style | WS_CHILD, rect, parent, id);
}

int CTabCtrl::GetItemCount() const
{
    const TabWidget* widget = Widget(this);
    return widget ? widget->Count() : 0;
}

int CTabCtrl::InsertItem(int index, std::string_view text)
{
    TabWidget* widget = Widget(this);
    if (!widget || index < 0)
        return -1;
    // An index past the end appends: 9 with three tabs becomes 3, and that is what the caller gets
    // back.
    index = std::min(index, widget->Count());
    widget->tabs.insert(widget->tabs.begin() + index, ToQt(text));
    // The first tab inserted becomes current. Later the same tab stays current: one inserted at or
    // before it moves its index up by one, so inserting at 1 turns a current 2 into 3.
    widget->SetCurrent(widget->current < 0 ? 0 : widget->current + (widget->current >= index));
    return index;
}

bool CTabCtrl::DeleteAllItems()
{
    TabWidget* widget = Widget(this);
    if (!widget)
        return false;
    widget->tabs.clear();
    // Has to follow the clearing: it drops the old index, which no longer names a tab.
    widget->SetCurrent(-1);
    return true;
}

std::string CTabCtrl::GetItemText(int index) const
{
    const TabWidget* widget = Widget(this);
    return widget && widget->Has(index) ? FromQt(widget->tabs[static_cast<size_t>(index)]) : std::string();
}

int CTabCtrl::GetCurSel() const
{
    const TabWidget* widget = Widget(this);
    return widget ? widget->current : -1;
}

int CTabCtrl::SetCurSel(int index)
{
    const int before = GetCurSel();
    if (TabWidget* widget = Widget(this))
        widget->SetCurrent(index);
    return before;
}

bool CTabCtrl::GetItemRect(int index, CRect* rect) const
{
    const TabWidget* widget = Widget(this);
    if (!widget || !widget->Has(index))
        return false;
    *rect = FromQt(widget->RectOf(index));
    return true;
}

// Only the height takes effect, as the height of the strip; widths still come from the titles. A
// height of 0 or less brings back the default.
CSize CTabCtrl::SetItemSize(CSize size)
{
    TabWidget* widget = Widget(this);
    if (!widget)
        return {};
    const CSize before = FromQt(std::exchange(widget->size, ToQt(size)));
    widget->update();
    return before;
}
