/*
 * Shows rows as a report with columns or as a grid of icons, and reports what happens to them as
 * notices to the parent window. The base class turns mouse and keys into calls of the virtual
 * methods here; these change the row first and send the notice afterwards. The columns live in the
 * header widget, and layout, hit testing and painting all read their widths there. A change of
 * style, font or column width has to pass through FitCells, which sets the cell size that the base
 * class lays out with. A handler may destroy the list during a notice, so code that goes on
 * afterwards checks a QPointer first.
 */
#include "platform/ui/native/ListViewWidget.h"

#include "platform/ui/Legible.h"

#include <QtGui/QKeyEvent>
#include <QtWidgets/QScrollBar>

// Room left and right of a cell's text. FittingWidth and the selection mark in PaintItem count
// with it too, so they have to change along with PaintCell.
constexpr int TextMargin = 6;
constexpr unsigned Unchecked = 0x1000, Checked = 0x2000;

// A header exists from the start, because SetStyle already uses it; MakeHeader may later put
// another in its place.
ListViewWidget::ListViewWidget(QWidget* parent, std::uint32_t style, bool frame)
    : ItemView(parent, frame), m_style(style), m_columns(new HeaderWidget(this))
{
    SetStyle(style);
}

// The header is a window of its own, whose notices come to the list.
void ListViewWidget::MakeHeader(CWnd& list)
{
    auto header = std::make_unique<CHeaderCtrl>();
    // On failure the first header stays in use with its columns.
    if (!header->Create(WS_VISIBLE, {}, &list, 0))
        return;
    auto* columns = Native<HeaderWidget>(header.get());
    // The columns have to move over before the old header is given up, or those already added
    // would be lost.
    columns->columns = std::move(m_columns->columns);
    columns->setFont(font());
    m_columns->deleteLater();
    m_columns = columns;
    m_headerHandle = header->m_hWnd;
    m_header = std::move(header);
    m_columns->changed = [this] { FitCells(); };
    // Applies sorting, visibility and place to the new header, which knows nothing of the style
    // yet.
    SetStyle(m_style);
}

void ListViewWidget::SetStyle(std::uint32_t style)
{
    m_style = style;
    SetChoice(style & LVS_SINGLESEL ? Choice::One : Choice::Many);
    m_columns->canSort = !(style & LVS_NOSORTHEADER);
    PlaceHeader();
    FitCells();
}

// The header is no part of the viewport: it lies in the margin kept free above it, inside the
// frame. Without that margin it would cover the first rows.
void ListViewWidget::PlaceHeader()
{
    const bool shown = IsReport() && !(m_style & LVS_NOCOLUMNHEADER);
    setViewportMargins(0, shown ? m_columns->Height() : 0, 0, 0);
    m_columns->setVisible(shown);
    const int edge = frameWidth();
    m_columns->setGeometry(edge, edge, width() - 2 * edge, m_columns->Height());
}

void ListViewWidget::FitCells()
{
    const int line = fontMetrics().height();
    if (!IsReport()) {
        const QSize image = large ? large->size : QSize(32, 32);
        // Space for the image and two lines of text. With an image of 32 x 32 and lines of 15
        // pixels the cell is max(76, 52) = 76 wide and 32 + 30 + 12 = 74 high.
        SetFlow(Flow::Grid, QSize(std::max(76, image.width() + 20), image.height() + 2 * line + 12));
        return;
    }
    const int height = std::max(line + 4, small ? small->size.height() : 0) + (extended & LVS_EX_GRIDLINES ? 1 : 0);
    SetContentWidth(m_columns->Total());
    SetFlow(Flow::Rows, QSize(1, std::max(18, height)));
}

// ---- Rows

int ListViewWidget::Insert(int index, std::string_view text, int image)
{
    Row row;
    row.texts.emplace_back(text);
    row.image = image;
    // An index out of range, such as -1, appends.
    auto place = index < 0 || index > Count() ? rows.end() : rows.begin() + index;
    // A sorted list ignores the wanted index and looks for the place by halving, which needs the
    // rows to be in ascending order already. Equal texts go behind those present: "b" put into a,
    // b, b, d lands at 3.
    if (m_style & LVS_SORTASCENDING)
        place = std::partition_point(rows.begin(), rows.end(), [&](const Row& other) { return other.texts[0] <= text; });
    index = static_cast<int>(place - rows.begin());
    // Keeps the caret on its row: a caret on 2 becomes 3 when something is inserted at 2 or
    // before. Without a caret, -1 stays.
    if (Caret() >= index)
        SetCaret(Caret() + 1);
    rows.insert(place, std::move(row));
    ItemsChanged();
    return index;
}

// A negative index removes all rows. Any other must be valid, as it is not checked.
void ListViewWidget::Remove(int index)
{
    if (index < 0) {
        rows.clear();
        SetCaret(-1);
        SetAnchor(-1);
        verticalScrollBar()->setValue(0);
    } else {
        rows.erase(rows.begin() + index);
        // Asked after the row is gone. With the caret on the last of three rows, removing that row
        // leaves Count() at 2 and moves the caret to 1; removing the only row ends at -1. If a row
        // in the middle goes, the caret keeps its number and so stands on the next row.
        if (Caret() > index || Caret() == Count())
            SetCaret(Caret() - 1);
    }
    ItemsChanged();
}

// The item must exist, while a missing sub item gives an empty text. The view points into the row
// and is good only until its texts change.
std::string_view ListViewWidget::CellText(int item, int subItem) const
{
    const Row& row = rows[static_cast<size_t>(item)];
    return subItem >= 0 && static_cast<size_t>(subItem) < row.texts.size() ? std::string_view(row.texts[static_cast<size_t>(subItem)])
                                                                           : std::string_view();
}

void ListViewWidget::Sort(CListCtrl::Compare compare, LPARAM context)
{
    // Caret and anchor go with their rows.
    std::vector<int> order(rows.size());
    // Numbers are sorted instead of the rows, so that the old place of each row is still known
    // when caret and anchor are moved.
    for (size_t i = 0; i < order.size(); ++i)
        order[i] = static_cast<int>(i);
    // The callback gets the data of the two rows and not their indexes. Being stable, the sort
    // keeps rows that compare equal in their earlier order.
    std::stable_sort(order.begin(), order.end(), [&](int a, int b) {
        return compare(
                   static_cast<LPARAM>(rows[static_cast<size_t>(a)].data), static_cast<LPARAM>(rows[static_cast<size_t>(b)].data), context)
            < 0;
    });
    std::vector<Row> sorted;
    sorted.reserve(rows.size());
    int caret = -1, anchor = -1;
    for (size_t i = 0; i < order.size(); ++i) {
        // With the order 2, 0, 1 a caret on row 0 moves to 1. The new values wait in locals,
        // because Caret() must give the old one until the loop ends.
        caret = order[i] == Caret() ? static_cast<int>(i) : caret;
        anchor = order[i] == Anchor() ? static_cast<int>(i) : anchor;
        sorted.push_back(std::move(rows[static_cast<size_t>(order[i])]));
    }
    rows = std::move(sorted);
    SetCaret(caret);
    SetAnchor(anchor);
    ItemsChanged();
    viewport()->update();
}

// ---- Notices

LRESULT ListViewWidget::Tell(int code, int item, int subItem, QPoint at)
{
    NMLISTVIEW notice;
    notice.iItem = item;
    notice.iSubItem = subItem;
    notice.ptAction = FromQt(at);
    // Clicks beside all rows come with item -1 and carry no data.
    notice.lParam = Has(item) ? rows[static_cast<size_t>(item)].data : 0;
    return TellParent(this, code, notice.hdr);
}

// The item must be valid, unlike in Tell. True means that the parent answered 0.
bool ListViewWidget::TellChange(int item, unsigned before, unsigned after)
{
    NMLISTVIEW notice;
    notice.iItem = item;
    notice.uOldState = before;
    notice.uNewState = after;
    notice.uChanged = LVIF_STATE;
    notice.lParam = rows[static_cast<size_t>(item)].data;
    return TellParent(this, LVN_ITEMCHANGED, notice.hdr) == 0;
}

void ListViewWidget::SetChosen(int item, bool on)
{
    Row& row = rows[static_cast<size_t>(item)];
    // No change, no notice: setting a state again stays silent towards the parent.
    if (row.isChosen == on)
        return;
    row.isChosen = on;
    UpdateItem(item);
    // On the caret's row the focus bit goes along with the selection: choosing it reports 0 before
    // and both bits after, giving it up the reverse.
    const unsigned focus = item == Caret() ? LVIS_FOCUSED : 0u;
    // The notice comes last, since a handler that adds or removes rows would leave the reference
    // to the row dangling.
    TellChange(item, on ? 0u : LVIS_SELECTED | focus, on ? LVIS_SELECTED | focus : 0u);
}

void ListViewWidget::ChangeCheck(int item, bool on)
{
    Row& row = rows[static_cast<size_t>(item)];
    if (row.isChecked == on)
        return;
    row.isChecked = on;
    UpdateItem(item);
    TellChange(item, on ? Unchecked : Checked, on ? Checked : Unchecked);
}

void ListViewWidget::UserClicked(int item, Qt::MouseButton button, QPoint at)
{
    if (button != Qt::LeftButton && button != Qt::RightButton)
        return;
    const QPointer<QWidget> alive(this);
    // Right of the last column ColumnAt gives -1, which is reported as sub item 0.
    const int column = IsReport() ? ColumnAt(at.x()) : 0;
    Tell(button == Qt::LeftButton ? NM_CLICK : NM_RCLICK, item, std::max(0, column), at);
    if (!alive || button != Qt::RightButton)
        return;
    // The context menu follows the click notice, and only if the list survived it. Its position is
    // in screen coordinates, so the point is mapped first.
    const QPoint screen = viewport()->mapToGlobal(at);
    SendMessage(HandleOf(this), WM_CONTEXTMENU, HandleOf(this), MAKELPARAM(screen.x(), screen.y()));
}

void ListViewWidget::UserActivated(int item)
{
    const QPointer<QWidget> alive(this);
    // The base class passes no position here, so it is taken from the mouse.
    const QPoint at = viewport()->mapFromGlobal(QCursor::pos());
    Tell(NM_DBLCLK, item, IsReport() ? std::max(0, ColumnAt(at.x())) : 0, at);
    // A double click beside all rows is still told as NM_DBLCLK, but activates nothing.
    if (alive && item >= 0)
        Tell(LVN_ITEMACTIVATE, item);
}

bool ListViewWidget::PressedInside(int item, QPoint at)
{
    // The box reacts up to 3 pixels around its edge. True tells the base class that the press was
    // meant for the box.
    if (!(extended & LVS_EX_CHECKBOXES) || !CheckRect(RectOf(item)).adjusted(-3, -3, 3, 3).contains(at))
        return false;
    SetCaret(item);
    ChangeCheck(item, !rows[static_cast<size_t>(item)].isChecked);
    return true;
}

void ListViewWidget::keyPressEvent(QKeyEvent* event)
{
    const QPointer<QWidget> alive(this);
    NMKEYDOWN notice;
    const int key = event->key();
    // Letters, digits and signs below 0x80 pass with their Qt code. Keys that end up as 0, such as
    // the arrows, send no LVN_KEYDOWN but still reach the base class below.
    notice.wVKey = key == Qt::Key_Delete                ? VK_DELETE
        : key == Qt::Key_Insert                         ? VK_INSERT
        : key >= Qt::Key_F1 && key <= Qt::Key_F12       ? VK_F1 + key - Qt::Key_F1
        : key == Qt::Key_Space                          ? VK_SPACE
        : key == Qt::Key_Return || key == Qt::Key_Enter ? VK_RETURN
        : key < 0x80                                    ? key
                                                        : 0;
    if (notice.wVKey)
        TellParent(this, LVN_KEYDOWN, notice.hdr);
    if (!alive)
        return;
    if (key == Qt::Key_Return || key == Qt::Key_Enter) {
        // An answer other than 0 to NM_RETURN stops the activation. The list is checked again
        // after that notice, before the caret is read.
        if (Has(Caret()) && TellParent(this, NM_RETURN, notice.hdr) == 0 && alive)
            Tell(LVN_ITEMACTIVATE, Caret());
        return;
    }
    if (key == Qt::Key_Space && extended & LVS_EX_CHECKBOXES && Has(Caret())) {
        // The caret's row decides the new state, and if it is chosen itself all chosen rows take
        // that state. With rows 1 and 3 chosen and the caret on an unchecked 3, both end up
        // checked.
        const bool on = !rows[static_cast<size_t>(Caret())].isChecked;
        const bool all = IsChosen(Caret());
        ChangeCheck(Caret(), on);
        // Each ChangeCheck sends a notice, so both the list's survival and the number of rows are
        // asked anew in every round.
        for (int i = 0; alive && all && i < Count(); ++i)
            if (IsChosen(i))
                ChangeCheck(i, on);
        return;
    }
    ItemView::keyPressEvent(event);
}

void ListViewWidget::focusInEvent(QFocusEvent* event)
{
    ItemView::focusInEvent(event);
    NMHDR header;
    TellParent(this, NM_SETFOCUS, header);
}

void ListViewWidget::focusOutEvent(QFocusEvent* event)
{
    ItemView::focusOutEvent(event);
    NMHDR header;
    TellParent(this, NM_KILLFOCUS, header);
}

void ListViewWidget::resizeEvent(QResizeEvent* event)
{
    ItemView::resizeEvent(event);
    PlaceHeader();
}

// The header lies outside the viewport and has to be moved sideways by hand to stay above its
// columns.
void ListViewWidget::scrollContentsBy(int dx, int dy)
{
    m_columns->Scroll(horizontalScrollBar()->value());
    ItemView::scrollContentsBy(dx, dy);
}

void ListViewWidget::changeEvent(QEvent* event)
{
    ItemView::changeEvent(event);
    if (event->type() == QEvent::FontChange && m_columns) {
        // The header gets the font first, because its height sets the margin that PlaceHeader
        // makes.
        m_columns->setFont(font());
        PlaceHeader();
        FitCells();
    }
}

// ---- Places

QRect ListViewWidget::CheckRect(const QRect& row) const
{
    return { row.x() + 5, row.y() + (row.height() - look::MarkSize) / 2, look::MarkSize, look::MarkSize };
}

// Takes x in the viewport and counts the scrolled part. With widths of 100 and 50, scrolled by 30,
// the columns end at 70 and 120: x = 80 gives 1, x = 130 gives -1.
int ListViewWidget::ColumnAt(int x) const
{
    int right = -horizontalScrollBar()->value();
    for (int i = 0; i < m_columns->Count(); ++i)
        if (right += m_columns->columns[static_cast<size_t>(i)].width; x < right)
            return i;
    return -1;
}

QRect ListViewWidget::CellRect(int item, int column)
{
    const QRect row = RectOf(item);
    // Without columns, or for one that does not exist, the whole cell of the item is the answer.
    if (!IsReport() || !m_columns->Has(column))
        return row;
    return { row.x() + m_columns->LeftOf(column), row.y(), m_columns->columns[static_cast<size_t>(column)].width, row.height() };
}

int ListViewWidget::FittingWidth(int column) const
{
    const int subItem = m_columns->Has(column) ? m_columns->columns[static_cast<size_t>(column)].subItem : 0;
    const QFontMetrics metrics(font());
    int widest = 0;
    for (int i = 0; i < Count(); ++i)
        widest = std::max(widest, metrics.horizontalAdvance(ToQt(CellText(i, subItem))));
    // Check box and small image stand only before sub item 0. A text of 80 pixels in another
    // column needs 80 + 12 + 1 = 93.
    const int before = subItem ? 0 : (extended & LVS_EX_CHECKBOXES ? look::MarkSize + 4 : 0) + (small ? small->size.width() + 4 : 0);
    return widest + before + 2 * TextMargin + 1;
}

// ---- Painting

QColor ListViewWidget::Ground() { return ground.isValid() ? ground : look::Color(isEnabled() ? &Theme::window : &Theme::panel); }

// Paints from back to front: the row's own ground, the mark of the selection, then the cells.
void ListViewWidget::PaintItem(QPainter& painter, const QRect& rect, int item, look::States state)
{
    if (!IsReport())
        return PaintIcon(painter, rect, item, state);

    const Row& row = rows[static_cast<size_t>(item)];
    if (row.ground != None)
        painter.fillRect(rect, ToQt(row.ground));
    const bool wholeRow = extended & LVS_EX_FULLROWSELECT;
    if (wholeRow)
        look::Row(painter, rect, state);
    else if (state & look::Checked) {
        // Without full row selection the mark lies only behind the first text. It starts 3 pixels
        // before the text margin and is 6 wider than the text, but no wider than the first column.
        const int left =
            rect.x() + TextMargin - 3 + (extended & LVS_EX_CHECKBOXES ? look::MarkSize + 5 : 0) + (small ? small->size.width() + 4 : 0);
        const int width =
            std::min(fontMetrics().horizontalAdvance(TextOf(item)) + 6, m_columns->Count() ? m_columns->columns[0].width : rect.width());
        look::Row(painter, QRect(left, rect.y(), width, rect.height()), state);
    }
    if (!IsReport())
        return PaintCell(painter, rect, item, -1, state);
    int x = rect.x();
    for (int column = 0; column < m_columns->Count(); ++column) {
        const int width = m_columns->columns[static_cast<size_t>(column)].width;
        // Columns scrolled out of view are skipped, which also saves their notice. The position x
        // moves on regardless.
        if (width > 0 && x < viewport()->width() && x + width > 0)
            PaintCell(
                painter, QRect(x, rect.y(), width, rect.height()), item, column, wholeRow || !column ? state : state & ~look::Checked);
        x += width;
    }
}

// A column of -1 stands for a cell without a header column, and is painted as sub item 0, aligned
// left.
void ListViewWidget::PaintCell(QPainter& painter, const QRect& rect, int item, int column, look::States state)
{
    const Row& row = rows[static_cast<size_t>(item)];
    const int subItem = column < 0 ? 0 : m_columns->columns[static_cast<size_t>(column)].subItem;
    const Look look = static_cast<size_t>(subItem) < row.looks.size() ? row.looks[static_cast<size_t>(subItem)] : Look();
    const bool chosen = state & look::Checked;

    NMCUSTOMDRAW custom;
    custom.iItem = item;
    custom.iSubItem = subItem;
    custom.itemData = row.data;
    custom.isSelected = chosen;
    const QColor normal = text.isValid() ? text : look::Color(&Theme::text);
    // The cell's own color wins over the row's, and both win over the color for chosen rows.
    custom.clrText = look.text != None ? look.text : row.text != None ? row.text : chosen ? GetTheme().chosenText : FromQt(normal);
    // A chosen cell drops its own ground, which would otherwise cover the mark painted before.
    custom.clrTextBk = chosen || look.ground == None ? None : look.ground;
    // The parent may change both colors in the notice, so they are read back from it afterwards.
    // This happens for each cell painted.
    TellParent(this, NM_CUSTOMDRAW, custom.hdr);
    if (custom.clrTextBk != None)
        painter.fillRect(rect, ToQt(custom.clrTextBk));

    QRect room = rect.adjusted(TextMargin, 0, -TextMargin, 0);
    if (subItem == 0 && extended & LVS_EX_CHECKBOXES) {
        look::CheckMark(painter, CheckRect(rect), (row.isChecked ? look::Checked : 0u) | (state & look::Disabled));
        // The box starts 5 pixels in, see CheckRect, so the text follows it at a distance of 6.
        room.setLeft(rect.x() + look::MarkSize + 11);
    }
    const int image = subItem ? look.image : row.image;
    // The text color may come from the row or the parent and was not chosen with the selection's
    // ground in mind.
    const COLORREF legible = chosen ? MakeLegible(custom.clrText, GetTheme().chosen) : custom.clrText;
    const QColor color = state & look::Disabled ? look::Color(&Theme::disabledText) : ToQt(legible);
    // Sub item 0 keeps room for an image even if it has none, so that the texts of all rows begin
    // at the same place.
    if (small && (subItem == 0 || image >= 0)) {
        small->Draw(painter, QPoint(room.x() - 2, rect.y() + (rect.height() - small->size.height()) / 2), image, color, isEnabled());
        if (small->size.width() > 1) // narrower ones only give rows their height
            room.setLeft(room.x() + small->size.width() + 2);
    }
    const int align = column < 0 ? Qt::AlignLeft | Qt::AlignVCenter : m_columns->columns[static_cast<size_t>(column)].Align();
    look::Text(painter, room, align, ToQt(CellText(item, subItem)), color);
}

void ListViewWidget::PaintIcon(QPainter& painter, const QRect& rect, int item, look::States state)
{
    const Row& row = rows[static_cast<size_t>(item)];
    if (state & (look::Checked | look::Hover))
        look::Box(painter, rect.adjusted(2, 2, -2, -2), look::Color(state & look::Checked ? &Theme::chosen : &Theme::hover),
            look::Color(state & look::Checked ? &Theme::chosen : &Theme::hover));
    const QColor color = look::Color(state & look::Disabled ? &Theme::disabledText
            : state & look::Checked                         ? &Theme::chosenText
                                                            : &Theme::text);
    const QSize image = large ? large->size : QSize(32, 32);
    if (large)
        large->Draw(painter, QPoint(rect.x() + (rect.width() - image.width()) / 2, rect.y() + 6), row.image, color, isEnabled());
    painter.setPen(color);
    // The image starts 6 pixels down and the text 3 below it. In a cell from FitCells this leaves
    // two lines and 2 pixels for the text.
    painter.drawText(rect.adjusted(4, image.height() + 9, -4, -1), Qt::AlignHCenter | Qt::AlignTop | Qt::TextWrapAnywhere, TextOf(item));
}

void ListViewWidget::PaintBelow(QPainter& painter, const QRect&)
{
    if (!IsReport() || !(extended & LVS_EX_GRIDLINES))
        return;
    const QColor line = look::Color(&Theme::line);
    // The lines go on below the last row down to the foot of the viewport. Each takes the last
    // pixel of a row, which FitCells added for it.
    for (int y = Cell().height() - 1; y < viewport()->height(); y += Cell().height())
        painter.fillRect(0, y, viewport()->width(), 1, line);
    int x = -horizontalScrollBar()->value();
    // Each line is the last pixel of its column: widths of 100 and 50, scrolled by 30, give lines
    // at 69 and 119.
    for (const auto& column : m_columns->columns)
        painter.fillRect((x += column.width) - 1, 0, 1, viewport()->height(), line);
}
