/*
 * Lays out, scrolls, paints and lets the user choose items in rows or in a grid. The items
 * themselves are asked for through calls such as Count, IsChosen, TextOf and PaintItem; kept here
 * are their places, the caret, the anchor of a range and the item under the mouse. Changes merely
 * mark the layout as dirty, and LayOut catches up when a place is needed or the posted event
 * arrives. Mouse and keys mostly end in ChooseByMouse, which calls SetChosen for the items that
 * change and then UserChose once. Those calls may destroy the view, hence the QPointer checks
 * after them.
 */
#include "platform/ui/native/ItemView.h"

#include <QtGui/QMouseEvent>
#include <QtWidgets/QApplication>
#include <QtWidgets/QScrollBar>

ItemView::ItemView(QWidget* parent, bool frame) : QAbstractScrollArea(parent)
{
    setFrameStyle(frame ? QFrame::StyledPanel : QFrame::NoFrame);
    viewport()->setMouseTracking(true);
    // Qt then doesn't clear the viewport before painting, so PaintGround has to cover the whole
    // area it is given.
    viewport()->setAttribute(Qt::WA_OpaquePaintEvent);
    setAttribute(Qt::WA_Hover);
    setFocusPolicy(Qt::StrongFocus);
    // Typed letters thus come as plain key events, which the search by first letters needs.
    setAttribute(Qt::WA_InputMethodEnabled, false);
}

// ---- Places

void ItemView::SetFlow(Flow flow, QSize cell)
{
    m_flow = flow;
    // At least 1 each way, as the code below divides by both.
    m_cell = QSize(std::max(1, cell.width()), std::max(1, cell.height()));
    ItemsChanged();
}

void ItemView::SetContentWidth(int width)
{
    if (std::exchange(m_contentWidth, width) != width)
        ItemsChanged();
}

void ItemView::ItemsChanged()
{
    if (m_dirty)
        return;
    // The flag also keeps a long run of changes from posting more than one event: adding 1000
    // items leads to one layout.
    m_dirty = true;
    QCoreApplication::postEvent(this, new QEvent(QEvent::LayoutRequest));
    viewport()->update();
}

// How many items stand side by side: a viewport of 100 with cells of 30 holds 3. One narrower than
// a cell still gets 1, so that dividing by it is possible.
int ItemView::Perpendicular() const { return m_flow == Flow::Grid ? std::max(1, viewport()->width() / m_cell.width()) : 1; }

void ItemView::LayOut()
{
    if (!std::exchange(m_dirty, false))
        return;
    const int count = Count();
    // The caret and the anchor move to the last item when theirs is gone, and to -1 in an empty
    // list. The hover is dropped instead, as the mouse isn't over that last item.
    m_caret = std::min(m_caret, count - 1);
    m_anchor = std::min(m_anchor, count - 1);
    m_hover = m_hover < count ? m_hover : -1;
    m_tops.clear();
    if (m_flow == Flow::Rows && HasOwnHeights()) {
        // One entry more than there are items, so the last is the total height: heights 10 and 20
        // give 0, 10, 30. A height counts as at least 1, which keeps the entries strictly rising
        // for the search in First.
        m_tops.resize(static_cast<size_t>(count) + 1);
        for (int i = 0; i < count; ++i)
            m_tops[static_cast<size_t>(i) + 1] = m_tops[static_cast<size_t>(i)] + std::max(1, HeightOf(i));
    }

    const auto set = [](QScrollBar* bar, int whole, int room, int step) {
        bar->setPageStep(room);
        bar->setSingleStep(step);
        bar->setRange(0, std::max(0, whole - room));
    };
    // Twice: a bar that appears takes room from the other direction.
    for (int pass = 0; pass < 2; ++pass) {
        // Read anew in each pass, since setting the ranges in the first may have shown or hidden a
        // bar.
        const QSize room = viewport()->size();
        // Rounded up, so a part-filled last row counts: 10 items by 3 make 4 rows.
        const int steps = (count + Perpendicular() - 1) / Perpendicular();
        int height = m_flow == Flow::Grid ? steps * m_cell.height() : m_tops.empty() ? count * m_cell.height() : m_tops.back();
        // Offset rounds down to whole rows, so the range must end on one. Ten rows of 30 in a
        // height of 100 make 310 and a maximum of 210, with row 7 on top and row 9 whole. A
        // maximum of 200 would round to 180 and cut row 9 off.
        if (m_flow == Flow::Rows && m_tops.empty() && height > room.height())
            height += room.height() % m_cell.height(); // the last row can be scrolled whole into view
        set(verticalScrollBar(), height, room.height(), m_cell.height());
        set(horizontalScrollBar(), m_flow == Flow::Rows ? m_contentWidth : 0, room.width(), 20);
    }
    viewport()->update();
}

// Rows always begin at the edge: no half item above.
QPoint ItemView::Offset() const
{
    QPoint offset(horizontalScrollBar()->value(), verticalScrollBar()->value());
    // With rows of 30 a bar at 50 counts as 30. Rows with heights of their own are scrolled by the
    // pixel.
    if (m_flow == Flow::Rows && m_tops.empty())
        offset.setY(offset.y() / m_cell.height() * m_cell.height());
    return offset;
}

// In coordinates of the whole content, without the scrolling. The item must exist and the layout
// be up to date, because neither is checked here; RectOf does both.
QRect ItemView::PlaceOf(int item) const
{
    const int across = Perpendicular();
    if (m_flow == Flow::Grid)
        return { QPoint(item % across * m_cell.width(), item / across * m_cell.height()), m_cell };
    const int width = std::max(m_contentWidth, viewport()->width());
    if (m_tops.empty())
        return { 0, item * m_cell.height(), width, m_cell.height() };
    const auto at = static_cast<size_t>(item);
    return { 0, m_tops[at], width, m_tops[at + 1] - m_tops[at] };
}

QRect ItemView::RectOf(int item)
{
    LayOut();
    return item < 0 || item >= Count() ? QRect() : PlaceOf(item).translated(-Offset());
}

int ItemView::First(int from) const
{
    if (m_tops.empty())
        return from / m_cell.height();
    // The last row that begins at or above the position: with tops 0, 10, 30, position 10 gives
    // row 1. At 30, past the end, it gives 2, which is no item, so callers compare with Count.
    return static_cast<int>(std::upper_bound(m_tops.begin(), m_tops.end(), from) - m_tops.begin()) - 1;
}

int ItemView::ItemAt(QPoint at)
{
    LayOut();
    if (!viewport()->rect().contains(at))
        return -1;
    at += Offset();
    const int across = Perpendicular();
    int item = -1;
    if (m_flow == Flow::Rows)
        item = First(at.y());
    else {
        const int column = at.x() / m_cell.width(), row = at.y() / m_cell.height();
        // The strip to the right of the last column belongs to no item; without this test it would
        // count as the first cell of the next row.
        if (column < across)
            item = row * across + column;
    }
    return item >= 0 && item < Count() ? item : -1;
}

int ItemView::TopItem()
{
    LayOut();
    const QPoint offset = Offset();
    // In an empty list the result is 0 and not -1, so callers have to compare it with Count before
    // using it.
    return m_flow == Flow::Grid ? offset.y() / m_cell.height() * Perpendicular() : std::min(First(offset.y()), std::max(0, Count() - 1));
}

void ItemView::SetTopItem(int item)
{
    LayOut();
    if (item < 0 || item >= Count())
        return;
    // The bar keeps to its range, so an item near the end may stay below the top.
    verticalScrollBar()->setValue(PlaceOf(item).top());
}

int ItemView::PageSize()
{
    LayOut();
    // Counted by the cell height even where rows have heights of their own, so it is an estimate
    // for those.
    return std::max(1, viewport()->height() / m_cell.height()) * Perpendicular();
}

void ItemView::EnsureVisible(int item)
{
    const QRect rect = RectOf(item), room = viewport()->rect();
    if (rect.isNull())
        return;
    // An item taller than the view is shown from its top, since it can't fit either way.
    if (rect.top() < 0 || rect.height() > room.height())
        SetTopItem(item);
    else if (rect.bottom() > room.bottom()) {
        const int value = PlaceOf(item).bottom() + 1 - room.height();
        const int step = m_flow == Flow::Rows && m_tops.empty() ? m_cell.height() : 1;
        // Rounded up to a whole row, as Offset rounds down. With rows of 30 and a height of 100,
        // row 5 ends at 180 and needs 80; that becomes 90, whereas 80 would be shown as 60 and cut
        // the row off.
        verticalScrollBar()->setValue((value + step - 1) / step * step);
    }
}

void ItemView::UpdateItem(int item)
{
    // A dirty layout ends in a repaint of everything, and asking for the rectangle now would force
    // that layout too early.
    if (!m_dirty)
        viewport()->update(RectOf(item));
}

// ---- Choice

void ItemView::SetCaret(int item)
{
    if (m_caret == item)
        return;
    UpdateItem(m_caret);
    m_caret = item;
    UpdateItem(item);
}

// An item of -1 clears the whole choice. The old choice goes before the new one comes, so two
// items aren't chosen at once on the way.
void ItemView::ChooseOnly(int item)
{
    const QPointer<QWidget> alive(this);
    // SetChosen may delete this view or change the list, so both are checked again in each round,
    // the pointer first.
    for (int i = 0; alive && i < Count(); ++i)
        if (i != item && IsChosen(i))
            SetChosen(i, false);
    if (alive && item >= 0 && item < Count() && !IsChosen(item))
        SetChosen(item, true);
}

void ItemView::ChooseRange(int from, int to, bool on)
{
    const QPointer<QWidget> alive(this);
    for (int i = std::max(0, std::min(from, to)); alive && i <= std::max(from, to) && i < Count(); ++i)
        if (IsChosen(i) != on)
            SetChosen(i, on);
}

void ItemView::ChooseByMouse(int item, Qt::KeyboardModifiers keys)
{
    const QPointer<QWidget> alive(this);
    const bool extends = m_choice == Choice::Many && keys & Qt::ShiftModifier;
    const bool turns = m_choice == Choice::Many && keys & Qt::ControlModifier;
    // A click without Shift sets the anchor, and later ones with Shift stretch from it: anchor 2
    // and item 5 choose 2 to 5. If there is none, the old caret serves, which is why this comes
    // before SetCaret.
    if (!extends)
        m_anchor = item;
    else if (m_anchor < 0)
        m_anchor = std::max(0, m_caret);
    SetCaret(item);
    EnsureVisible(item);

    if (extends)
        for (int i = 0; alive && i < Count(); ++i) {
            const bool inside = i >= std::min(m_anchor, item) && i <= std::max(m_anchor, item);
            // Shift alone drops what lies outside the range; with Ctrl as well it stays chosen.
            if (IsChosen(i) != inside && (inside || !turns))
                SetChosen(i, inside);
        }
    else if (turns)
        SetChosen(item, !IsChosen(item));
    else
        ChooseOnly(item);
    if (alive)
        UserChose();
}

// Needs at least one item, as the clamp has no valid range otherwise; callers check that first.
void ItemView::MoveCaret(int to, Qt::KeyboardModifiers keys)
{
    to = std::clamp(to, 0, Count() - 1);
    // Ctrl alone moves the caret and leaves the choice as it is, so that Space can then turn
    // single items on or off.
    if (m_choice == Choice::Many && keys == Qt::ControlModifier) {
        SetCaret(to);
        EnsureVisible(to);
        return;
    }
    // Pressing Home on the first item when it is already chosen does nothing, and so sends no
    // further notice.
    if (to != m_caret || !IsChosen(to))
        ChooseByMouse(to, m_choice == Choice::Many ? keys & Qt::ShiftModifier : Qt::KeyboardModifiers());
}

int ItemView::FindText(const QString& start, int after, bool whole) const
{
    const int count = Count();
    for (int step = 1; step <= count; ++step) {
        // Starts behind the given item, wraps round and tries that item last: of 5 items after 3
        // the order is 4, 0, 1, 2, 3. With no items the loop isn't entered, so there is no
        // division by zero.
        const int item = (std::max(after, -1) + step) % count;
        const QString text = TextOf(item);
        if (whole ? text.compare(start, Qt::CaseInsensitive) == 0 : text.startsWith(start, Qt::CaseInsensitive))
            return item;
    }
    return -1;
}

int ItemView::FindTyped(const QString& letters, int now)
{
    // A letter within a second of the last one continues the word. The timer has no meaningful
    // value before its first start, hence isValid.
    const bool goesOn = m_lastLetter.isValid() && m_lastLetter.elapsed() < 1000 && !m_letters.isEmpty();
    m_lastLetter.start();
    const bool repeats = goesOn && m_letters == letters; // "aaa" steps through all that begin with "a"
    m_letters = goesOn && !repeats ? m_letters + letters : letters;
    // A longer word may still fit the present item, so the search begins with that one: "a" then
    // "b" looks for "ab" from now itself. A fresh or repeated letter begins with the next.
    return FindText(m_letters, goesOn && !repeats ? now - 1 : now, false);
}

// ---- Events

bool ItemView::event(QEvent* event)
{
    if (event->type() == QEvent::LayoutRequest) {
        LayOut();
        return true;
    }
    return QAbstractScrollArea::event(event);
}

bool ItemView::viewportEvent(QEvent* event)
{
    if (event->type() == QEvent::Leave)
        SetHover(-1);
    return QAbstractScrollArea::viewportEvent(event);
}

void ItemView::SetHover(int item)
{
    if (m_hover == item)
        return;
    UpdateItem(m_hover);
    m_hover = item;
    UpdateItem(item);
}

void ItemView::resizeEvent(QResizeEvent* event)
{
    QAbstractScrollArea::resizeEvent(event);
    // Laid out at once and not by a posted event, because the number of columns and the ranges of
    // the bars depend on the new size.
    m_dirty = true;
    LayOut();
}

void ItemView::paintEvent(QPaintEvent* event)
{
    LayOut();
    QPainter painter(viewport());
    painter.setFont(font());
    PaintGround(painter, event->rect());
    const bool isActive = hasFocus();
    const int count = Count();
    for (int item = TopItem(); item < count; ++item) {
        const QRect rect = PlaceOf(item).translated(-Offset());
        // Items come from top to bottom, so none after this one can be in view.
        if (rect.top() > viewport()->height())
            break;
        if (!rect.intersects(event->rect()))
            continue;
        look::States state = isEnabled() ? look::Normal : look::Disabled;
        state |= (IsChosen(item) ? look::Checked : 0u) | (item == m_hover && isEnabled() ? look::Hover : 0u)
            | (isActive && item == m_caret ? look::Focused : 0u);
        PaintItem(painter, rect, item, state);
    }
    PaintBelow(painter, event->rect());
}

void ItemView::mousePressEvent(QMouseEvent* event)
{
    const QPointer<QWidget> alive(this);
    const QPoint at = event->position().toPoint();
    const int item = ItemAt(at);
    // -1 stands for a press beside the items, -2 for no press at all; the release sets it back to
    // -2.
    m_pressed = item;
    m_pressedAt = at;
    m_dragging = false;
    const bool right = event->button() == Qt::RightButton;
    if (event->button() != Qt::LeftButton && !right)
        return;
    if (item < 0) {
        if (EmptyClickClears() && !(event->modifiers() & (Qt::ControlModifier | Qt::ShiftModifier))) {
            ChooseOnly(-1);
            if (alive)
                UserChose();
        }
    } else if (right) {
        // A right click on a chosen item leaves the choice alone, so several chosen items stay
        // chosen.
        if (EmptyClickClears() && !IsChosen(item))
            ChooseByMouse(item, {});
    } else if (!PressedInside(item, at) && alive)
        ChooseByMouse(item, event->modifiers());
}

void ItemView::mouseMoveEvent(QMouseEvent* event)
{
    const QPoint at = event->position().toPoint();
    if (!(event->buttons() & Qt::LeftButton) || m_pressed == -2) {
        SetHover(ItemAt(at));
        return;
    }
    if (!FollowsMouse()) {
        // Once the mouse has gone far enough this is no click any more, and the release won't
        // report one.
        m_dragging |= m_pressed >= 0 && (at - m_pressedAt).manhattanLength() >= QApplication::startDragDistance();
        return;
    }
    const QRect room = viewport()->rect();
    // The position is brought into the view to find the nearest item. Beyond the top or bottom
    // edge it then goes one further, and as choosing makes the item visible, the list scrolls
    // along with the mouse.
    int item = ItemAt(QPoint(std::clamp(at.x(), 0, room.right()), std::clamp(at.y(), 0, room.bottom())));
    if (at.y() < 0 && item > 0)
        --item;
    else if (at.y() > room.bottom() && item >= 0 && item + 1 < Count())
        ++item;
    if (item >= 0 && item != m_caret && m_pressed >= 0)
        ChooseByMouse(item, m_choice == Choice::Many ? Qt::ShiftModifier : Qt::NoModifier);
}

void ItemView::mouseReleaseEvent(QMouseEvent* event)
{
    // A double click doesn't set m_pressed, so the release that follows finds -2 and isn't
    // reported as another click.
    const int pressed = std::exchange(m_pressed, -2);
    const QPoint at = event->position().toPoint();
    if (pressed != -2 && !m_dragging && viewport()->rect().contains(at))
        UserClicked(ItemAt(at), event->button(), at);
}

void ItemView::mouseDoubleClickEvent(QMouseEvent* event)
{
    const int item = ItemAt(event->position().toPoint());
    if (event->button() != Qt::LeftButton)
        return;
    // A quick second press on something inside an item counts as a press there and doesn't
    // activate the item.
    if (item >= 0 && PressedInside(item, event->position().toPoint()))
        return;
    UserActivated(item);
}

void ItemView::wheelEvent(QWheelEvent* event)
{
    QScrollBar* bar = event->modifiers() & Qt::ShiftModifier ? horizontalScrollBar() : verticalScrollBar();
    // Wheels that turn sideways, and systems that swap the axes while a key is held, report their
    // movement in x.
    const int turned = event->angleDelta().y() ? event->angleDelta().y() : event->angleDelta().x();
    // With nothing to scroll, the event is left to the parent.
    if (bar->maximum() == 0)
        return event->ignore();
    // One notch is 120 and moves three steps: with a cell height of 30 that is 90 pixels.
    bar->setValue(bar->value() - turned * 3 * bar->singleStep() / 120);
    // The content has moved under a resting mouse, so another item may be below it now.
    SetHover(ItemAt(event->position().toPoint()));
}

void ItemView::keyPressEvent(QKeyEvent* event)
{
    const int count = Count(), across = Perpendicular();
    const Qt::KeyboardModifiers keys = event->modifiers() & (Qt::ShiftModifier | Qt::ControlModifier);
    const int down = m_flow == Flow::Grid ? across : 1;
    const int right = m_flow == Flow::Grid ? 1 : 0;
    // Where nothing is chosen yet, an arrow begins with the item that has the focus.
    const bool isArrow = event->key() == Qt::Key_Up || event->key() == Qt::Key_Down;
    if (isArrow && m_choice == Choice::One && m_caret >= 0 && m_caret < count && !IsChosen(m_caret))
        return MoveCaret(m_caret, keys);
    switch (event->key()) {
    // In the top row of a grid the caret stays put instead of jumping to the first item: with 3
    // columns, Up on item 1 stays at 1.
    case Qt::Key_Up: return count ? MoveCaret(m_caret < 0 ? 0 : m_caret >= down ? m_caret - down : m_caret, keys) : void();
    case Qt::Key_Down: return count ? MoveCaret(m_caret < 0 ? 0 : m_caret + down < count ? m_caret + down : m_caret, keys) : void();
    case Qt::Key_Left:
    case Qt::Key_Right: {
        const int by = event->key() == Qt::Key_Left ? -right : right;
        // Rows have no neighbours to the side, so the arrows scroll the content by 20 pixels
        // instead.
        if (!right)
            horizontalScrollBar()->setValue(horizontalScrollBar()->value() + (event->key() == Qt::Key_Left ? -20 : 20));
        else if (count)
            MoveCaret(m_caret + by >= 0 && m_caret + by < count ? m_caret + by : m_caret, keys);
        return;
    }
    // One less than a page, so that one row remains in view as a link: a page of 10 rows moves by
    // 9. MoveCaret cuts off what goes past the ends.
    case Qt::Key_PageUp: return count ? MoveCaret(m_caret - std::max(1, PageSize() - 1), keys) : void();
    case Qt::Key_PageDown: return count ? MoveCaret(m_caret + std::max(1, PageSize() - 1), keys) : void();
    case Qt::Key_Home: return count ? MoveCaret(0, keys) : void();
    case Qt::Key_End: return count ? MoveCaret(count - 1, keys) : void();
    case Qt::Key_Space:
        if (m_caret >= 0 && m_choice == Choice::Many)
            ChooseByMouse(m_caret, event->modifiers());
        return;
    case Qt::Key_A:
        if (keys == Qt::ControlModifier && m_choice == Choice::Many) {
            const QPointer<QWidget> alive(this);
            ChooseRange(0, count - 1, true);
            if (alive)
                UserChose();
            return;
        }
        // An A without Ctrl goes on to the search by letters like any other.
        break;
    default: break;
    }
    const QString text = event->text();
    const bool isLetter = !text.isEmpty() && text[0].isPrint() && !(event->modifiers() & (Qt::ControlModifier | Qt::AltModifier));
    if (const int found = isLetter ? FindTyped(text, m_caret) : -1; found >= 0)
        MoveCaret(found, {});
    // Keys without a use here go on to the parent. A letter that finds nothing still counts as
    // used, unless the list is empty.
    if (!isLetter || count == 0)
        event->ignore();
}

void ItemView::focusInEvent(QFocusEvent* event)
{
    QAbstractScrollArea::focusInEvent(event);
    // Gives the keyboard a place to start from without choosing anything; the first arrow key then
    // chooses this item where one can be chosen.
    if (m_caret < 0 && Count() > 0)
        m_caret = 0;
    // The frame and the viewport are separate widgets, so both need a repaint to show the focus.
    update();
    viewport()->update();
}

void ItemView::focusOutEvent(QFocusEvent* event)
{
    QAbstractScrollArea::focusOutEvent(event);
    update();
    viewport()->update();
}
