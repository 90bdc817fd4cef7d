/*
 * Draws a row of column headings and lets the user resize, hover over and click them. The columns
 * lie side by side in a vector, and positions are found by summing widths; mouse and paint code
 * start that sum at -m_offset to follow sideways scrolling. A press becomes either a drag of an
 * edge or a click on a column, and the release reports which. CHeaderCtrl reaches the same columns
 * by index.
 */
#include "platform/ui/native/HeaderWidget.h"

#include <QtGui/QMouseEvent>

HeaderWidget::HeaderWidget(QWidget* parent) : QWidget(parent) { setMouseTracking(true); }

// Returns the index really used: with 3 columns, 9 becomes 3 and a negative index becomes 0.
int HeaderWidget::Insert(int column, Column what)
{
    column = std::clamp(column, 0, Count());
    columns.insert(columns.begin() + column, std::move(what));
    Changed();
    return column;
}

bool HeaderWidget::Remove(int column)
{
    if (!Has(column))
        return false;
    columns.erase(columns.begin() + column);
    Changed();
    return true;
}

// An unchanged width returns early, so Changed does not run for every small mouse move.
void HeaderWidget::SetWidth(int column, int width)
{
    if (!Has(column) || columns[static_cast<size_t>(column)].width == std::max(0, width))
        return;
    columns[static_cast<size_t>(column)].width = std::max(0, width);
    Changed();
}

// Counts from the first column and leaves scrolling out. An index past the end gives the full
// width, which Total relies on.
int HeaderWidget::LeftOf(int column) const
{
    int left = 0;
    for (int i = 0; i < column && i < Count(); ++i)
        left += columns[static_cast<size_t>(i)].width;
    return left;
}

int HeaderWidget::Total() const { return LeftOf(Count()); }

// With widths 100 and 50 and an offset of 30, the right edges lie at 70 and 120, so x = 70 is in
// column 1 and x = 120 in none.
int HeaderWidget::ColumnAt(int x) const
{
    int right = -m_offset;
    for (int i = 0; i < Count(); ++i)
        if (right += columns[static_cast<size_t>(i)].width; x < right)
            return i;
    return -1;
}

int HeaderWidget::EdgeAt(int x) const
{
    int right = -m_offset;
    int found = -1;
    // With widths 100, 0 and 50, x = 101 is near the edges of columns 0 and 1, and column 1 wins.
    for (int i = 0; i < Count(); ++i)
        if (right += columns[static_cast<size_t>(i)].width; std::abs(x - right) <= 3)
            found = i; // the last of several, so that a column of no width can be opened
    return found;
}

void HeaderWidget::mousePressEvent(QMouseEvent* event)
{
    if (event->button() != Qt::LeftButton)
        return event->ignore();
    const int x = event->position().toPoint().x();
    m_dragged = EdgeAt(x);
    // Remembers the distance between pointer and width: a column 100 wide gripped at 98 gives 2,
    // so moving to 118 makes it 120 without a jump at the start.
    if (m_dragged >= 0)
        m_dragFrom = columns[static_cast<size_t>(m_dragged)].width - x;
    else
        m_pressed = canSort ? ColumnAt(x) : -1;
    update();
}

void HeaderWidget::mouseMoveEvent(QMouseEvent* event)
{
    const int x = event->position().toPoint().x();
    if (m_dragged >= 0)
        return SetWidth(m_dragged, x + m_dragFrom);
    setCursor(EdgeAt(x) >= 0 ? Qt::SplitHCursor : Qt::ArrowCursor);
    if (const int column = ColumnAt(x); column != m_hover) {
        m_hover = column;
        update();
    }
}

void HeaderWidget::mouseReleaseEvent(QMouseEvent* event)
{
    // Both are reset before anyone is told, so a handler finds no press or drag still going on. At
    // most one of them is a column, the other being -1, which is why the larger goes into the
    // notice.
    const int pressed = std::exchange(m_pressed, -1), dragged = std::exchange(m_dragged, -1);
    update();
    NMHEADER notice;
    notice.iItem = std::max(pressed, dragged);
    if (dragged >= 0)
        TellParent(this, HDN_ENDTRACK, notice.hdr);
    else if (pressed >= 0 && pressed == ColumnAt(event->position().toPoint().x()) && rect().contains(event->position().toPoint()))
        clicked ? clicked(pressed) : void(TellParent(this, HDN_ITEMCLICK, notice.hdr));
}

// Qt sends this in place of the second press; without it a quick second click would be lost.
void HeaderWidget::mouseDoubleClickEvent(QMouseEvent* event) { mousePressEvent(event); }

void HeaderWidget::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.fillRect(rect(), look::Color(&Theme::bar));
    painter.fillRect(0, height() - 1, width(), 1, look::Color(&Theme::line));
    int x = -m_offset;
    for (int i = 0; i < Count(); ++i) {
        const Column& column = columns[static_cast<size_t>(i)];
        const QRect place(x, 0, column.width, height() - 1);
        // Advanced before the separator is drawn, which puts the separator on the column's last
        // pixel.
        x += column.width;
        if (isEnabled() && canSort && (i == m_pressed || i == m_hover))
            painter.fillRect(place, look::Color(i == m_pressed ? &Theme::facePressed : &Theme::hover));
        painter.fillRect(x - 1, 4, 1, height() - 9, look::Color(&Theme::line));
        QRect room = place.adjusted(6, 0, -6, 0);
        const bool isSorted = column.format & (HDF_SORTUP | HDF_SORTDOWN);
        if (isSorted) {
            // For a column 100 wide at 0 the room is 6 to 93, the arrow takes 86 to 94, and the
            // text then ends at 83.
            const QRect mark(room.right() - 7, 0, 9, height());
            look::Arrow(painter, mark, column.format & HDF_SORTUP ? Qt::UpArrow : Qt::DownArrow, look::Color(&Theme::accent), 6);
            room.setRight(room.right() - 10);
        }
        look::Text(painter, room, column.Align(), column.text, look::Color(isSorted ? &Theme::accent : &Theme::dimText));
    }
}

// ---- The window class

namespace
{

// The program also uses windows of this class as plain containers.
QWidget* MakeHeader(const ControlSetup& how) { return dynamic_cast<CHeaderCtrl*>(how.wnd) ? new HeaderWidget(how.parent) : nullptr; }

const ControlClass g_class("SysHeader32", MakeHeader, [](QWidget* widget, MessageCall& call) { return AnswerFont(widget, call); });

HeaderWidget* Widget(const CHeaderCtrl* header) { return Native<HeaderWidget>(header); }

// The pointer goes straight into the vector, so it holds only until a column is inserted or
// removed.
HeaderWidget::Column* ColumnOf(const CHeaderCtrl* header, int index)
{
    HeaderWidget* widget = Widget(header);
    return widget && widget->Has(index) ? &widget->columns[static_cast<size_t>(index)] : nullptr;
}

} // namespace

bool CHeaderCtrl::Create(std::uint32_t style, const CRect& rect, CWnd* parent, int id)
{
    return CWnd::Create("SysHeader32", {}, style | WS_CHILD, rect, parent, id);
}

void CHeaderCtrl::SetItemText(int index, std::string_view text)
{
    if (auto* column = ColumnOf(this, index)) {
        column->text = ToQt(text);
        Widget(this)->update();
    }
}

bool CHeaderCtrl::GetItemRect(int index, CRect* rect) const
{
    const HeaderWidget* widget = Widget(this);
    if (!widget || !widget->Has(index))
        return false;
    // Measured from the first column, without the scroll offset; the right side is exclusive.
    const int left = widget->LeftOf(index);
    *rect = CRect(left, 0, left + widget->columns[static_cast<size_t>(index)].width, widget->height());
    return true;
}
