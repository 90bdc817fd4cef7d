/*
 * Keeps the entries of a list box, measures and paints them, and tells the parent what the user
 * did. ListBoxWidget holds the texts, data and choice, while its base ItemView handles caret,
 * scrolling and layout, so changes to the entries end in ItemsChanged. Owner-drawn lists ask the
 * CListBox or CComboBox object behind the owner's window, or else the parent, for heights and
 * drawing. CListBox is the program's side: it checks indexes and modes, then calls the widget.
 */
#include "platform/ui/native/ListBoxWidget.h"

#include <QtGui/QKeyEvent>

ListBoxWidget::ListBoxWidget(QWidget* parent, bool frame, int kind, QWidget* owner) : ItemView(parent, frame), m_kind(kind), m_owner(owner)
{
    SetFlow(Flow::Rows, QSize(1, 18));
}

// A negative index means the sorted place, or the end if the list is not sorted. An index past the
// end appends, and any other index is used as given, even in a sorted list.
int ListBoxWidget::Insert(int index, std::string_view text)
{
    // Because of <=, the search stops at the first greater text, so equals keep their order of
    // arrival: "b" put into a, b, b, c gets index 3. The comparison is of bytes, not by language.
    const auto before = [](const Entry& a, std::string_view b) { return a.text <= b; };
    auto place = index < 0 && isSorted ? std::lower_bound(entries.begin(), entries.end(), text, before)
        : index < 0 || index > Count() ? entries.end()
                                       : entries.begin() + index;
    // Has to be taken before the insert, which makes the iterator invalid.
    index = static_cast<int>(place - entries.begin());
    Entry entry;
    entry.text = text;
    entries.insert(place, std::move(entry));
    // Keeps the caret on the same entry, which has moved down by one.
    if (Caret() >= index)
        SetCaret(Caret() + 1);
    if (hasOwnHeights && isOwnerDrawn)
        entries[static_cast<size_t>(index)].height = Measure(index);
    ItemsChanged();
    return index;
}

bool ListBoxWidget::Remove(int index)
{
    if (!Has(index))
        return false;
    entries.erase(entries.begin() + index);
    // A caret behind the removed entry moves up with its own entry. One on the removed last entry
    // goes to the new last: with 3 entries and caret 2, removing 2 leaves caret 1. Removing the
    // only entry gives -1.
    if (Caret() > index || Caret() == Count())
        SetCaret(Caret() - 1);
    ItemsChanged();
    return true;
}

void ListBoxWidget::Clear()
{
    entries.clear();
    SetCaret(-1);
    SetAnchor(-1);
    ItemsChanged();
}

int ListBoxWidget::FirstChosen() const
{
    const auto found = std::find_if(entries.begin(), entries.end(), [](const Entry& entry) { return entry.isChosen; });
    return found == entries.end() ? -1 : static_cast<int>(found - entries.begin());
}

// Does not check the item; it must exist.
void ListBoxWidget::SetChosen(int item, bool on)
{
    entries[static_cast<size_t>(item)].isChosen = on;
    UpdateItem(item);
}

// Asks for the height of one entry, or with -1 for the height common to all. Without a window or
// parent to ask, the present row height stands.
int ListBoxWidget::Measure(int index)
{
    const CWnd::Window* window = WindowOf(Owner());
    if (!window || !window->parent)
        return Cell().height();
    MEASUREITEMSTRUCT measure;
    measure.CtlType = m_kind;
    measure.CtlID = window->id;
    measure.itemID = index;
    // Filled in beforehand, so a handler that sets nothing keeps the present height.
    measure.itemHeight = Cell().height();
    measure.itemData = Has(index) ? entries[static_cast<size_t>(index)].data : 0;
    if (auto* list = dynamic_cast<CListBox*>(window->wnd))
        list->MeasureItem(&measure);
    else if (auto* combo = dynamic_cast<CComboBox*>(window->wnd))
        combo->MeasureItem(&measure);
    else
        SendMessage(window->parent->handle, WM_MEASUREITEM, static_cast<WPARAM>(window->id), reinterpret_cast<LPARAM>(&measure));
    // At least 1, because HeightOf reads 0 as having no height of its own.
    return std::max(1, measure.itemHeight);
}

void ListBoxWidget::MeasureAll() { SetFlow(Flow::Rows, QSize(1, Measure(-1))); }

int ListBoxWidget::HeightOf(int item) const
{
    const int own = entries[static_cast<size_t>(item)].height;
    return own ? own : Cell().height();
}

// Without own heights, or with an index that has no entry, the height goes to all rows that have
// none of their own.
void ListBoxWidget::SetItemHeight(int index, int height)
{
    if (hasOwnHeights && Has(index))
        entries[static_cast<size_t>(index)].height = height;
    else
        SetFlow(Flow::Rows, QSize(1, height));
    ItemsChanged();
}

int ListBoxWidget::WidestText() const
{
    int widest = 0;
    const QFontMetrics metrics(font());
    for (const Entry& entry : entries)
        widest = std::max(widest, metrics.horizontalAdvance(ToQt(entry.text)));
    return widest;
}

// Also stores the parent's colours, from which PaintEntry later takes the text colour.
QColor ListBoxWidget::Ground()
{
    m_colors = AskColors(Owner(), WM_CTLCOLORLISTBOX);
    return m_colors.ground.isValid() ? m_colors.ground : look::Color(isEnabled() ? &Theme::window : &Theme::panel);
}

// Paints one entry, either as a row of the list or, with inEdit, in the field of a combo box.
// There it gets no row background, no left margin and no chosen colour.
void ListBoxWidget::PaintEntry(QPainter& painter, const QRect& rect, int index, look::States state, bool inEdit)
{
    const CWnd::Window* window = WindowOf(Owner());
    if (!window || !window->parent)
        return;
    if (isOwnerDrawn) {
        OwnerDrawing drawing(painter, *window, m_kind, rect, look::Color(inEdit ? &Theme::face : &Theme::window));
        drawing.item.itemID = index;
        drawing.item.itemState = (state & look::Checked ? ODS_SELECTED : 0) | (state & look::Focused ? ODS_FOCUS : 0)
            | (state & look::Disabled ? ODS_DISABLED : 0) | (inEdit ? ODS_COMBOBOXEDIT : 0) | (state & look::Hover ? ODS_HOTLIGHT : 0);
        // An owner-drawn entry is drawn even if the index has no entry, with 0 as its data; a
        // plain one is skipped below.
        drawing.item.itemData = Has(index) ? entries[static_cast<size_t>(index)].data : 0;
        if (auto* list = dynamic_cast<CListBox*>(window->wnd))
            list->DrawItem(&drawing.item);
        else if (auto* combo = dynamic_cast<CComboBox*>(window->wnd))
            combo->DrawItem(&drawing.item);
        else
            drawing.AskParent();
        return;
    }
    if (!Has(index))
        return;
    if (!inEdit)
        look::Row(painter, rect, state);
    QColor color = look::Color(state & look::Disabled ? &Theme::disabledText
            : state & look::Checked && !inEdit        ? &Theme::chosenText
                                                      : &Theme::text);
    // The parent's colour gives way on disabled and chosen entries, which have colours of their
    // own.
    if (m_colors.text.isValid() && !(state & (look::Disabled | look::Checked)))
        color = m_colors.text;
    const QString text = TextOf(index);
    const QRect room = rect.adjusted(inEdit ? 0 : 5, 0, -3, 0);
    look::Text(painter, room, Qt::AlignLeft | Qt::AlignVCenter, text, color);
}

// ---- What the user did

void ListBoxWidget::UserChose() { TellParent(this, LBN_SELCHANGE); }

// A negative item means that no entry was hit, so there is nothing to report.
void ListBoxWidget::UserActivated(int item)
{
    if (item >= 0)
        TellParent(this, LBN_DBLCLK);
}

void ListBoxWidget::keyPressEvent(QKeyEvent* event)
{
    if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter)
        event->ignore(); // the dialog's
    else
        ItemView::keyPressEvent(event);
}

void ListBoxWidget::focusInEvent(QFocusEvent* event)
{
    ItemView::focusInEvent(event);
    // Comes last, so nothing here touches the list after the parent's handler has run.
    TellParent(this, LBN_SETFOCUS);
}

void ListBoxWidget::focusOutEvent(QFocusEvent* event)
{
    ItemView::focusOutEvent(event);
    TellParent(this, LBN_KILLFOCUS);
}

// ---- The window class

namespace
{

QWidget* MakeListBox(const ControlSetup& how)
{
    const bool frame = how.style & WS_BORDER || how.wnd->GetWindow()->exStyle & (WS_EX_CLIENTEDGE | WS_EX_STATICEDGE);
    auto* list = new ListBoxWidget(how.parent, frame, ODT_LISTBOX);
    list->isSorted = how.style & LBS_SORT;
    // Variable heights count as owner-drawn too, so hasOwnHeights implies isOwnerDrawn in a list
    // made here.
    list->isOwnerDrawn = how.style & (LBS_OWNERDRAWFIXED | LBS_OWNERDRAWVARIABLE);
    list->hasOwnHeights = how.style & LBS_OWNERDRAWVARIABLE;
    list->SetChoice(how.style & LBS_EXTENDEDSEL ? ItemView::Choice::Many : ItemView::Choice::One);
    return list;
}

bool AnswerListBox(QWidget* widget, MessageCall& call)
{
    auto* list = static_cast<ListBoxWidget*>(widget);
    // Measure needs the window and its parent, so the common height is asked for at WM_CREATE and
    // not in MakeListBox. Lists with own heights are measured entry by entry in Insert.
    if (call.message == WM_CREATE && list->isOwnerDrawn && !list->hasOwnHeights)
        list->MeasureAll();
    return AnswerFont(widget, call);
}

const ControlClass g_class("ListBox", MakeListBox, AnswerListBox);

ListBoxWidget* Widget(const CListBox* list) { return Native<ListBoxWidget>(list); }

// Gives null for a missing widget or a bad index, so callers need one test. The pointer holds only
// until entries are added or removed.
const ListBoxWidget::Entry* EntryOf(const CListBox* list, int index)
{
    const ListBoxWidget* widget = Widget(list);
    return widget && widget->Has(index) ? &widget->entries[static_cast<size_t>(index)] : nullptr;
}

bool IsMany(const ListBoxWidget* widget) { return widget->GetChoice() == ItemView::Choice::Many; }

} // namespace

bool CListBox::Create(std::uint32_t style, const CRect& rect, CWnd* parent, int id)
{
    return CWnd::Create("ListBox", {}, style | WS_CHILD, rect, parent, id);
}

int CListBox::GetCount() const
{
    const ListBoxWidget* widget = Widget(this);
    return widget ? widget->Count() : 0;
}

// Passes -1, which leaves the place to the sort order.
int CListBox::AddString(std::string_view text)
{
    ListBoxWidget* widget = Widget(this);
    return widget ? widget->Insert(-1, text) : LB_ERR;
}

int CListBox::InsertString(int index, std::string_view text)
{
    ListBoxWidget* widget = Widget(this);
    if (!widget || index > widget->Count())
        return LB_ERR;
    // A negative index becomes the count here, since Insert would take it as a request to sort.
    return widget->Insert(index < 0 ? widget->Count() : index, text);
}

// Returns how many entries are left, so 0 is a success.
int CListBox::DeleteString(int index)
{
    ListBoxWidget* widget = Widget(this);
    return widget && widget->Remove(index) ? widget->Count() : LB_ERR;
}

void CListBox::ResetContent()
{
    if (ListBoxWidget* widget = Widget(this))
        widget->Clear();
}

std::string CListBox::GetText(int index) const
{
    const auto* entry = EntryOf(this, index);
    return entry ? entry->text : std::string();
}

// A bad index gives LB_ERR, which cannot be told from an entry whose data has that value.
std::uintptr_t CListBox::GetItemData(int index) const
{
    const auto* entry = EntryOf(this, index);
    return entry ? entry->data : static_cast<std::uintptr_t>(LB_ERR);
}

int CListBox::SetItemData(int index, std::uintptr_t data)
{
    ListBoxWidget* widget = Widget(this);
    if (!widget || !widget->Has(index))
        return LB_ERR;
    widget->entries[static_cast<size_t>(index)].data = data;
    return 0;
}

int CListBox::GetCurSel() const
{
    const ListBoxWidget* widget = Widget(this);
    // With many chosen there is no single choice, so the caret is returned, whether or not its
    // entry is chosen.
    return !widget ? LB_ERR : IsMany(widget) ? widget->Caret() : widget->FirstChosen();
}

// Works only where a single entry can be chosen. An index without an entry, such as -1, still goes
// through all three calls, but the result is LB_ERR.
int CListBox::SetCurSel(int index)
{
    ListBoxWidget* widget = Widget(this);
    if (!widget || IsMany(widget))
        return LB_ERR;
    widget->ChooseOnly(index);
    widget->SetCaret(index);
    widget->EnsureVisible(index);
    return widget->Has(index) ? index : LB_ERR;
}

bool CListBox::GetSel(int index) const
{
    const auto* entry = EntryOf(this, index);
    return entry && entry->isChosen;
}

// The counterpart for lists with many choices; a single-choice list gives LB_ERR.
int CListBox::SelItemRange(bool on, int first, int last)
{
    ListBoxWidget* widget = Widget(this);
    if (!widget || !IsMany(widget))
        return LB_ERR;
    widget->ChooseRange(first, last, on);
    return 0;
}

int CListBox::GetCaretIndex() const
{
    const ListBoxWidget* widget = Widget(this);
    return widget ? widget->Caret() : LB_ERR;
}

int CListBox::FindString(int after, std::string_view start) const
{
    const ListBoxWidget* widget = Widget(this);
    return widget ? widget->FindText(ToQt(start), after, false) : LB_ERR;
}

int CListBox::FindStringExact(int after, std::string_view text) const
{
    const ListBoxWidget* widget = Widget(this);
    return widget ? widget->FindText(ToQt(text), after, true) : LB_ERR;
}

int CListBox::GetTopIndex() const
{
    ListBoxWidget* widget = Widget(this);
    return widget ? widget->TopItem() : 0;
}

int CListBox::SetTopIndex(int index)
{
    ListBoxWidget* widget = Widget(this);
    if (!widget || !widget->Has(index))
        return LB_ERR;
    widget->SetTopItem(index);
    return 0;
}

int CListBox::SetItemHeight(int index, int height)
{
    ListBoxWidget* widget = Widget(this);
    // Zero is refused because a stored height of 0 means that the entry has none.
    if (!widget || height <= 0)
        return LB_ERR;
    widget->SetItemHeight(index, height);
    return 0;
}

bool CListBox::GetItemRect(int index, CRect* rect) const
{
    ListBoxWidget* widget = Widget(this);
    if (!widget || !widget->Has(index))
        return false;
    *rect = FromQt(widget->RectOf(index).translated(widget->viewport()->pos()));
    return true;
}

void CListBox::SetHorizontalExtent(int pixels)
{
    if (ListBoxWidget* widget = Widget(this))
        widget->SetContentWidth(pixels);
}

// Called by ListBoxWidget::Measure. Unless a derived class overrides it, the question goes on to
// the parent, and the answer comes back in the same struct.
void CListBox::MeasureItem(MEASUREITEMSTRUCT* item)
{
    if (CWnd* parent = GetParent())
        parent->SendMessage(WM_MEASUREITEM, static_cast<WPARAM>(item->CtlID), reinterpret_cast<LPARAM>(item));
}

// Passes the drawing to the parent in the same way, for a list whose class does not draw its own
// entries.
void CListBox::DrawItem(DRAWITEMSTRUCT* item)
{
    if (CWnd* parent = GetParent())
        parent->SendMessage(WM_DRAWITEM, static_cast<WPARAM>(item->CtlID), reinterpret_cast<LPARAM>(item));
}
