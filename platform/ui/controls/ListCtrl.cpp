/*
 * Carries out the CListCtrl calls on the ListViewWidget behind the window, where the rows,
 * columns, colours and selection are kept. The methods look the widget up anew through Widget,
 * WidgetWith, RowOf or ColumnOf, and answer with a plain failure value when the widget, row or
 * column is not there. A column's subItem, not its place in the header, picks its cell in a row's
 * texts and looks, and those vectors grow only when CellAt needs a cell. Window messages come the
 * other way, through AnswerListView, which also turns header clicks into notices for the parent.
 */
#include "platform/ui/native/ListViewWidget.h"

#include <QtWidgets/QScrollBar>

namespace
{

QWidget* MakeListView(const ControlSetup& how)
{
    // The border may come from the plain style or from either extended edge style. The extended
    // ones are not in how.style, so they are read from the window itself.
    const bool frame = how.style & WS_BORDER || how.wnd->GetWindow()->exStyle & (WS_EX_CLIENTEDGE | WS_EX_STATICEDGE);
    return new ListViewWidget(how.parent, how.style, frame);
}

bool AnswerListView(QWidget* widget, MessageCall& call)
{
    auto* list = static_cast<ListViewWidget*>(widget);
    switch (call.message) {
    case WM_CREATE: list->MakeHeader(*WindowOf(widget)->wnd); return false;
    case WM_STYLECHANGED: list->SetStyle(StyleOf(widget)); return true;
    case WM_NOTIFY: {
        // Only the common hdr part is read until the sender and the code have been checked. iItem
        // has a meaning only for a notice that really came from this list's header.
        const auto& header = *reinterpret_cast<const NMHEADER*>(call.lParam);
        if (!list->Header() || header.hdr.hwndFrom != list->Header()->m_hWnd || header.hdr.code != HDN_ITEMCLICK)
            return false;
        NMLISTVIEW notice;
        // The parent gets the column's place in the header, which can differ from that column's
        // subItem.
        notice.iSubItem = header.iItem;
        TellParent(widget, LVN_COLUMNCLICK, notice.hdr);
        return true;
    }
    default: return AnswerFont(widget, call);
    }
}

const ControlClass g_class("SysListView32", MakeListView, AnswerListView);

ListViewWidget* Widget(const CListCtrl* list) { return Native<ListViewWidget>(list); }

// One null test covers both a missing widget and an item that Has refuses, so callers may index
// rows right after it.
ListViewWidget* WidgetWith(const CListCtrl* list, int item)
{
    ListViewWidget* widget = Widget(list);
    return widget && widget->Has(item) ? widget : nullptr;
}

// The pointer goes into the widget's rows. Do not keep it across a call that inserts, removes or
// sorts rows.
ListViewWidget::Row* RowOf(const CListCtrl* list, int item)
{
    ListViewWidget* widget = WidgetWith(list, item);
    return widget ? &widget->rows[static_cast<size_t>(item)] : nullptr;
}

// The pointer goes into the header's columns and is stale once a column is inserted or removed.
HeaderWidget::Column* ColumnOf(const CListCtrl* list, int column)
{
    ListViewWidget* widget = Widget(list);
    return widget && widget->Columns().Has(column) ? &widget->Columns().columns[static_cast<size_t>(column)] : nullptr;
}

// Of a cell that need not have been there. The others of its row usually follow.
template <typename Cell>
Cell& CellAt(std::vector<Cell>& cells, int subItem, const ListViewWidget& list)
{
    // subItem must not be negative, since the cast would turn it into a huge index. The callers
    // test for that first.
    const auto place = static_cast<size_t>(subItem);
    if (cells.size() <= place) {
        // Room for the whole row is taken at once. With 5 columns and a first write to subItem 2,
        // the vector reserves 5 and grows to 3 cells, so cells 3 and 4 later fit without another
        // allocation.
        cells.reserve(static_cast<size_t>(list.Columns().Count()));
        cells.resize(place + 1);
    }
    return cells[place];
}

} // namespace

bool CListCtrl::Create(std::uint32_t style, const CRect& rect, CWnd* parent, int id)
{
    return CWnd::Create("SysListView32", {}, style | WS_CHILD, rect, parent, id);
}

std::uint32_t CListCtrl::SetExtendedStyle(std::uint32_t style)
{
    ListViewWidget* widget = Widget(this);
    if (!widget)
        return 0;
    // The new style must be in place before FitCells runs. A result of 0 can mean either that
    // there is no widget or that no style was set before.
    const std::uint32_t before = std::exchange(widget->extended, style);
    widget->FitCells();
    return before;
}

// ---- Columns

int CListCtrl::InsertColumn(int column, std::string_view title, int format, int width, int subItem)
{
    ListViewWidget* widget = Widget(this);
    if (!widget || column < 0)
        return -1;
    // A negative subItem ties the column to the cell with the number asked for: column 2 with
    // subItem -1 shows the cells of subItem 2.
    return widget->Columns().Insert(column, { ToQt(title), width, format, subItem < 0 ? column : subItem });
}

bool CListCtrl::DeleteColumn(int column)
{
    ListViewWidget* widget = Widget(this);
    // ColumnOf finds nothing without a widget, so the test of gone also covers the uses of widget
    // below.
    const auto* gone = ColumnOf(this, column);
    if (!gone)
        return false;
    // The texts of a column go with it, and those behind it move up.
    const int subItem = gone->subItem;
    // Remove makes gone stale, which is why its subItem was copied out before.
    widget->Columns().Remove(column);
    // The comparison counts as 1 or 0. After subItem 1 is deleted, 2 becomes 1 and 3 becomes 2,
    // while 0 stays, in step with the cells that move up in the rows below.
    for (auto& other : widget->Columns().columns)
        other.subItem -= other.subItem > subItem;
    if (subItem > 0)
        for (auto& row : widget->rows) {
            // Rows hold only the cells that were once written, and texts and looks grow apart from
            // each other, so each vector needs its own length test.
            if (static_cast<size_t>(subItem) < row.texts.size())
                row.texts.erase(row.texts.begin() + subItem);
            if (static_cast<size_t>(subItem) < row.looks.size())
                row.looks.erase(row.looks.begin() + subItem);
        }
    return true;
}

int CListCtrl::GetColumnCount() const
{
    const ListViewWidget* widget = Widget(this);
    return widget ? widget->Columns().Count() : 0;
}

int CListCtrl::GetColumnWidth(int column) const
{
    const auto* found = ColumnOf(this, column);
    return found ? found->width : 0;
}

bool CListCtrl::SetColumnWidth(int column, int width)
{
    ListViewWidget* widget = Widget(this);
    const auto* found = ColumnOf(this, column);
    if (!found)
        return false;
    // A negative width asks for a measured one. LVSCW_AUTOSIZE_USEHEADER also makes room for the
    // title, and lets the last column fill what is left of the viewport; other negative values go
    // by FittingWidth alone.
    if (width < 0) {
        const int title = widget->fontMetrics().horizontalAdvance(found->text) + 24;
        const bool isLast = column + 1 == GetColumnCount();
        const int wanted = width == LVSCW_AUTOSIZE_USEHEADER
            ? std::max(title, isLast ? widget->viewport()->width() - widget->Columns().LeftOf(column) : 0)
            : 0;
        // For a last column that starts at 300 in a viewport of 500, with a title 60 wide and a
        // fitting width of 120, the title needs 84, the rest is 200, and so the width becomes 200.
        width = std::max(widget->FittingWidth(column), wanted);
    }
    widget->Columns().SetWidth(column, width);
    return true;
}

std::string CListCtrl::GetColumnText(int column) const
{
    const auto* found = ColumnOf(this, column);
    return found ? FromQt(found->text) : std::string();
}

void CListCtrl::SetColumnText(int column, std::string_view title)
{
    if (CHeaderCtrl* header = GetHeaderCtrl())
        header->SetItemText(column, title);
}

void CListCtrl::SetSortMark(int column, bool ascending)
{
    ListViewWidget* widget = Widget(this);
    if (!widget)
        return;
    // All columns are visited, so that the mark leaves the column that had it before. A column
    // number that matches none, such as -1, clears the marks altogether.
    for (int i = 0; i < widget->Columns().Count(); ++i) {
        int& format = widget->Columns().columns[static_cast<size_t>(i)].format;
        // Both sort bits are cleared before one is set, and the other bits of the format, such as
        // the alignment, stay as they are.
        format = (format & ~(HDF_SORTUP | HDF_SORTDOWN)) | (i != column ? 0 : ascending ? HDF_SORTUP : HDF_SORTDOWN);
    }
    widget->Columns().update();
}

CHeaderCtrl* CListCtrl::GetHeaderCtrl() const
{
    const ListViewWidget* widget = Widget(this);
    return widget ? widget->Header() : nullptr;
}

// ---- Rows

int CListCtrl::GetItemCount() const
{
    const ListViewWidget* widget = Widget(this);
    return widget ? widget->Count() : 0;
}

// This only reserves memory ahead of many inserts. The number of rows does not change.
void CListCtrl::SetItemCount(int count)
{
    if (ListViewWidget* widget = Widget(this); widget && count > 0)
        widget->rows.reserve(static_cast<size_t>(count));
}

int CListCtrl::InsertItem(int index, std::string_view text, int image)
{
    ListViewWidget* widget = Widget(this);
    return widget && index >= 0 ? widget->Insert(index, text, image) : -1;
}

bool CListCtrl::DeleteItem(int index)
{
    if (!RowOf(this, index))
        return false;
    // The row was found just above, so the widget must exist.
    Widget(this)->Remove(index);
    return true;
}

bool CListCtrl::DeleteAllItems()
{
    ListViewWidget* widget = Widget(this);
    // Here -1 stands for all rows instead of one, so an index from outside has to be checked
    // before it is handed to Remove, as DeleteItem does.
    if (widget)
        widget->Remove(-1);
    return widget != nullptr;
}

std::string CListCtrl::GetItemText(int item, int subItem) const
{
    return RowOf(this, item) ? std::string(Widget(this)->CellText(item, subItem)) : std::string();
}

bool CListCtrl::SetItemText(int item, int subItem, std::string_view text)
{
    ListViewWidget* widget = WidgetWith(this, item);
    if (!widget || subItem < 0)
        return false;
    std::string& cell = CellAt(widget->rows[static_cast<size_t>(item)].texts, subItem, *widget);
    // Writing the same text again causes no update. An empty text for a cell that was not there
    // yet adds the cell, but equals its new content and so causes none either.
    if (cell != text) {
        cell = text;
        widget->UpdateItem(item);
    }
    return true;
}

// A missing row gives 0, which cannot be told from a row whose data is 0.
std::uintptr_t CListCtrl::GetItemData(int item) const
{
    const auto* row = RowOf(this, item);
    return row ? row->data : 0;
}

bool CListCtrl::SetItemData(int item, std::uintptr_t data)
{
    auto* row = RowOf(this, item);
    if (row)
        row->data = data;
    return row != nullptr;
}

bool CListCtrl::SetItemImage(int item, int subItem, int image)
{
    ListViewWidget* widget = WidgetWith(this, item);
    if (!widget || subItem < 0)
        return false;
    // The image of subItem 0 lives in the row itself and the others in looks, so GetItemImage has
    // to make the same split.
    ListViewWidget::Row& row = widget->rows[static_cast<size_t>(item)];
    (subItem ? CellAt(row.looks, subItem, *widget).image : row.image) = image;
    widget->UpdateItem(item);
    return true;
}

int CListCtrl::GetItemImage(int item, int subItem) const
{
    const auto* row = RowOf(this, item);
    if (!row)
        return -1;
    // A cell that was never given a look has no entry in looks and answers -1, the same as a
    // missing row.
    return subItem == 0                                    ? row->image
        : static_cast<size_t>(subItem) < row->looks.size() ? row->looks[static_cast<size_t>(subItem)].image
                                                           : -1;
}

bool CListCtrl::GetCheck(int item) const
{
    const auto* row = RowOf(this, item);
    return row && row->isChecked;
}

bool CListCtrl::SetCheck(int item, bool on)
{
    if (!RowOf(this, item))
        return false;
    Widget(this)->ChangeCheck(item, on);
    return true;
}

bool CListCtrl::SetItemColors(int item, int subItem, COLORREF text, COLORREF ground)
{
    ListViewWidget* widget = WidgetWith(this, item);
    if (!widget)
        return false;
    ListViewWidget::Row& row = widget->rows[static_cast<size_t>(item)];
    // A negative subItem colours the row as a whole. Unlike the image, the colours of subItem 0 go
    // into looks, so the first cell can differ from its row.
    if (subItem < 0) {
        row.text = text;
        row.ground = ground;
    } else {
        ListViewWidget::Look& look = CellAt(row.looks, subItem, *widget);
        look.text = text;
        look.ground = ground;
    }
    widget->UpdateItem(item);
    return true;
}

// ---- Choice

unsigned CListCtrl::GetItemState(int item, unsigned mask) const
{
    const auto* row = RowOf(this, item);
    if (!row)
        return 0;
    // The check mark is reported as a state image: 0x2000 for a checked row and 0x1000 for an
    // unchecked one. One of the two is there for every row, so callers must pass a mask that picks
    // what they want.
    const unsigned state =
        (row->isChosen ? LVIS_SELECTED : 0u) | (Widget(this)->Caret() == item ? LVIS_FOCUSED : 0u) | (row->isChecked ? 0x2000u : 0x1000u);
    return state & mask;
}

bool CListCtrl::SetItemState(int item, unsigned state, unsigned mask)
{
    ListViewWidget* widget = Widget(this);
    // A negative item is let through on purpose: it means all rows, but only for the selection.
    // The caret and the check mark need a real row.
    if (!widget || item >= widget->Count())
        return false;
    // Taking the focus from a row that does not have it leaves the caret where it is. Only the row
    // that holds it can drop it, which sets the caret to -1.
    if (mask & LVIS_FOCUSED && item >= 0)
        widget->SetCaret(state & LVIS_FOCUSED ? item : widget->Caret() == item ? -1 : widget->Caret());
    if (mask & LVIS_SELECTED) {
        const bool on = state & LVIS_SELECTED;
        // A list that allows one choice cannot have all rows chosen, so that request clears the
        // selection instead.
        if (item < 0)
            widget->ChooseRange(0, widget->Count() - 1, on && widget->GetChoice() != ItemView::Choice::One);
        else if (on && widget->GetChoice() == ItemView::Choice::One)
            widget->ChooseOnly(item);
        else
            widget->SetChosen(item, on);
        if (on && item >= 0)
            widget->SetAnchor(item);
    }
    // The row is looked up again after the caret and selection calls, so the check is changed only
    // if the item still exists. Any state image other than 0x2000 unchecks it.
    if (mask & LVIS_STATEIMAGEMASK && item >= 0 && RowOf(this, item))
        widget->ChangeCheck(item, (state & LVIS_STATEIMAGEMASK) == 0x2000);
    return true;
}

int CListCtrl::GetNextItem(int after, int what) const
{
    const ListViewWidget* widget = Widget(this);
    if (!widget)
        return -1;
    // This needs what to be exactly LVNI_FOCUSED; combined with other flags, the caret is not
    // considered. A caret at or before the start counts as not found, which ends a loop over the
    // results.
    if (what == LVNI_FOCUSED)
        return widget->Caret() > after ? widget->Caret() : -1;
    // The search begins behind after, and -1 begins at the first row. With rows 2 and 5 chosen,
    // the calls with -1, 2 and 5 give 2, 5 and -1. Without LVNI_SELECTED the next row is taken as
    // it is.
    for (int i = std::max(after, -1) + 1; i < widget->Count(); ++i)
        if (!(what & LVNI_SELECTED) || widget->IsChosen(i))
            return i;
    return -1;
}

bool CListCtrl::SortItems(Compare compare, LPARAM context)
{
    ListViewWidget* widget = Widget(this);
    if (!widget || !compare)
        return false;
    widget->Sort(compare, context);
    return true;
}

int CListCtrl::FindItem(std::string_view text, int after, bool whole) const
{
    const ListViewWidget* widget = Widget(this);
    return widget ? widget->FindText(ToQt(text), after, whole) : -1;
}

int CListCtrl::FindItemData(std::uintptr_t data, int after) const
{
    const ListViewWidget* widget = Widget(this);
    // The widget is tested in the loop condition, so without one the loop never starts and the
    // answer is -1.
    for (int i = std::max(after, -1) + 1; widget && i < widget->Count(); ++i)
        if (widget->rows[static_cast<size_t>(i)].data == data)
            return i;
    return -1;
}

// ---- Places and look

bool CListCtrl::EnsureVisible(int item, bool)
{
    if (!RowOf(this, item))
        return false;
    Widget(this)->EnsureVisible(item);
    return true;
}

int CListCtrl::GetTopIndex() const
{
    ListViewWidget* widget = Widget(this);
    return widget ? widget->TopItem() : 0;
}

int CListCtrl::GetCountPerPage() const
{
    ListViewWidget* widget = Widget(this);
    return widget ? widget->PageSize() : 0;
}

// RectOf counts from the corner of the viewport, so the viewport's own place is added to get
// coordinates of the list: a row at 40 in a viewport that starts at 25 is reported at 65. The rect
// is written only on success and must not be null.
bool CListCtrl::GetItemRect(int item, CRect* rect, int) const
{
    ListViewWidget* widget = Widget(this);
    if (!RowOf(this, item))
        return false;
    *rect = FromQt(widget->RectOf(item).translated(widget->viewport()->pos()));
    return true;
}

bool CListCtrl::GetSubItemRect(int item, int subItem, int, CRect& rect) const
{
    ListViewWidget* widget = Widget(this);
    // RowOf comes first because it also proves that there is a widget for the column test.
    if (!RowOf(this, item) || !widget->Columns().Has(subItem))
        return false;
    rect = FromQt(widget->CellRect(item, subItem).translated(widget->viewport()->pos()));
    return true;
}

void CListCtrl::SetImageList(const CImageList* images, int which)
{
    ListViewWidget* widget = Widget(this);
    // State images are left aside. Any other kind that is not LVSIL_NORMAL becomes the small list.
    if (!widget || which == LVSIL_STATE)
        return;
    (which == LVSIL_NORMAL ? widget->large : widget->small) = ImagesOf(images);
    widget->FitCells();
}

COLORREF CListCtrl::GetBkColor() const
{
    const ListViewWidget* widget = Widget(this);
    // An invalid colour means that none was set, and the theme's window colour is reported
    // instead.
    return widget && widget->ground.isValid() ? FromQt(widget->ground) : GetTheme().window;
}

bool CListCtrl::SetBkColor(COLORREF color)
{
    ListViewWidget* widget = Widget(this);
    if (!widget)
        return false;
    // None goes back to the invalid colour, so GetBkColor follows the theme again.
    widget->ground = color == ListViewWidget::None ? QColor() : ToQt(color);
    widget->viewport()->update();
    return true;
}

bool CListCtrl::SetTextColor(COLORREF color)
{
    ListViewWidget* widget = Widget(this);
    if (!widget)
        return false;
    widget->text = color == ListViewWidget::None ? QColor() : ToQt(color);
    widget->viewport()->update();
    return true;
}

// The ground of the texts and that of the list are one setting here, so the later of the two calls
// wins.
bool CListCtrl::SetTextBkColor(COLORREF color) { return SetBkColor(color); }
