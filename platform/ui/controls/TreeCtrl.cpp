/*
 * Keeps a tree of items and shows its open part as a flat list of rows. The CTreeCtrl calls work
 * on the TreeWidget behind them; an HTREEITEM is the address of a TreeItem, and all items hang in
 * the end from a hidden root. ItemView speaks of rows by number, and Shown() turns these into
 * items through a list that is built again after Changed(). Choose() and Open() ask the parent
 * window first and tell it afterwards, so both must reckon with a handler that destroys the
 * control.
 */
#include "platform/ui/ControlOptions.h"
#include "platform/ui/native/ItemView.h"

#include <QtGui/QKeyEvent>
#include <QtWidgets/QScrollBar>

// Owned by the children list of its parent through a pointer, so its address, which callers hold
// as a handle, stays the same while siblings come and go. Only the root has no parent.
struct TreeItem
{
    std::string text;
    std::uintptr_t data = 0;
    int image = -1;
    // Below zero, the item keeps its ordinary image when it is chosen.
    int selectedImage = -1;
    bool isOpen = false;
    bool isBold = false;
    bool isChecked = false;
    TreeItem* parent = nullptr;
    std::vector<std::unique_ptr<TreeItem>> children;

    // An item counts as within itself. DeleteItem needs that; Open() rules it out by hand.
    bool IsWithin(const TreeItem* ancestor) const { return this == ancestor || (parent && parent->IsWithin(ancestor)); }
    // The item's own mark does not count. The search goes through closed branches as well and ends
    // at the first mark found.
    bool HasCheckedBelow() const
    {
        return std::ranges::any_of(children, [](const auto& child) { return child->isChecked || child->HasCheckedBelow(); });
    }
    // Not for the root, which has no parent to search. The loop has no other end than finding the
    // item, so it must stand in its parent's list.
    size_t Place() const
    {
        size_t at = 0;
        while (parent->children[at].get() != this)
            ++at;
        return at;
    }
};

namespace
{

constexpr int Indent = 16;

class TreeWidget : public ItemView
{
public:
    TreeWidget(QWidget* parent, bool frame) : ItemView(parent, frame)
    {
        // ShowItem() climbs as far as the root and would otherwise take it for a branch it has
        // just opened. Open() refuses to change it, so it stays open.
        root.isOpen = true;
        SetFlow(Flow::Rows, QSize(1, 20));
    }

    TreeItem root;
    TreeItem* chosen = nullptr;
    SharedImages images;
    QColor text, ground;
    // All items but the root, those in closed branches too. InsertItem and DeleteItem keep it in
    // step with the tree.
    int total = 0;
    bool showsMixed = false;
    bool isChoiceDim = false;
    std::function<void()> whenPainted;
    std::function<void(HTREEITEM)> whenChecked;
    std::function<void(CDC*, const CRect&)> paintGround;

    // The TVI_ values are marks and not addresses, so they are ruled out before IsWithin() reads
    // the item. The climb from parent to parent needs an item that still exists.
    bool Has(const TreeItem* item) const
    {
        return item && item != TVI_FIRST && item != TVI_LAST && item != TVI_SORT && item->IsWithin(&root);
    }

    // Needed after each change to which rows there are: once an item is erased, the flat list
    // points to it until it is dropped here. The list goes first, so that a count taken from then
    // on is of the new tree.
    void Changed()
    {
        m_flat = false;
        ItemsChanged();
        viewport()->update();
    }

    // The items in view of a tree of any height: open ones with all below them.
    const std::vector<TreeItem*>& Shown() const
    {
        // The exchange sets the flag and gives back the old one, so the list is built at the first
        // call after Changed() and then reused by the many calls of one painting.
        if (!std::exchange(m_flat, true)) {
            m_shown.clear();
            Flatten(root);
        }
        return m_shown;
    }
    // Gives -1 for null and for an item inside a closed branch.
    int RowOf(const TreeItem* item) const
    {
        const auto& shown = Shown();
        const auto found = std::find(shown.begin(), shown.end(), item);
        return found == shown.end() ? -1 : static_cast<int>(found - shown.begin());
    }

    // The action tells the parent where the choice came from: 0 for calls and for the closing of a
    // branch, 1 for SetChosen(), 2 for the arrow keys. Choosing what is already chosen sends
    // nothing, and a non-zero answer to TVN_SELCHANGING leaves the choice as it was.
    void Choose(TreeItem* item, int action)
    {
        if (item == chosen)
            return;
        NMTREEVIEW notice;
        notice.action = action;
        notice.itemOld = chosen;
        notice.itemNew = item;
        const QPointer<QWidget> alive(this);
        if (TellParent(this, TVN_SELCHANGING, notice.hdr) != 0 || !alive || (item && !Has(item)))
            return;
        // Set before the second notice, so a handler of TVN_SELCHANGED that asks for the selected
        // item gets the new one.
        chosen = item;
        if (item)
            ShowItem(item);
        viewport()->update();
        TellParent(this, TVN_SELCHANGED, notice.hdr);
    }

    // Opens the branches above the item but not the item itself, and sends no expanding notices
    // for them.
    void ShowItem(TreeItem* item)
    {
        bool opened = false;
        // The exchange must stand left of the ||. The other way round, the first closed branch
        // would make opened true, and those further up would stay closed.
        for (TreeItem* above = item->parent; above; above = above->parent)
            opened = !std::exchange(above->isOpen, true) || opened;
        if (opened)
            Changed();
        SetCaret(RowOf(item));
        EnsureVisible(Caret());
    }

    // Returns whether the item is now as asked: true without any notice if it was so before, false
    // if the parent refused.
    bool Open(TreeItem* item, bool open)
    {
        if (item->isOpen == open || item == &root)
            return item->isOpen == open;
        NMTREEVIEW notice;
        notice.action = open ? TVE_EXPAND : TVE_COLLAPSE;
        notice.itemNew = item;
        const QPointer<QWidget> alive(this);
        if (TellParent(this, TVN_ITEMEXPANDING, notice.hdr) != 0 || !alive || !Has(item))
            return false;
        item->isOpen = open;
        // Rows below the item shift, so the caret is remembered as an item and looked up again.
        // With the caret on row 5, opening row 2 with three closed children takes it to row 8.
        // This has to be read before Changed(), while m_shown still has the old rows.
        const TreeItem* caret = m_flat && Caret() >= 0 && Caret() < Count() ? m_shown[static_cast<size_t>(Caret())] : nullptr;
        Changed();
        SetCaret(RowOf(caret));
        // When the chosen item disappears into the closed branch, the branch is chosen in its
        // place. That sends notices of its own, hence the further look at alive.
        if (!open && chosen && chosen != item && chosen->IsWithin(item))
            Choose(item, 0);
        if (alive)
            TellParent(this, TVN_ITEMEXPANDED, notice.hdr);
        return true;
    }

    bool HasMarks() const { return StyleOf(this) & TVS_CHECKBOXES; }
    // Distance from the left of the row to the image or text. A top item without check marks gets
    // 4 - 16 + 16 + 16 = 20, its child 36. The last 16 are the room for the arrow.
    int TextLeft(const TreeItem& item) const
    {
        int left = 4 - Indent;
        for (const TreeItem* one = &item; one->parent; one = one->parent)
            left += Indent;
        return left + Indent + (HasMarks() ? look::MarkSize + 4 : 0);
    }

    int Count() const override { return static_cast<int>(Shown().size()); }
    bool IsChosen(int item) const override { return Shown()[static_cast<size_t>(item)] == chosen; }
    // Switching a row off is ignored; the choice moves when another row is switched on.
    void SetChosen(int item, bool on) override
    {
        if (on)
            Choose(Shown()[static_cast<size_t>(item)], 1);
    }
    QString TextOf(int item) const override { return ToQt(Shown()[static_cast<size_t>(item)]->text); }

protected:
    void Flatten(const TreeItem& parent) const
    {
        for (const auto& child : parent.children) {
            m_shown.push_back(child.get());
            if (child->isOpen)
                Flatten(*child);
        }
    }

    void paintEvent(QPaintEvent* event) override
    {
        if (whenPainted)
            whenPainted();
        ItemView::paintEvent(event);
    }

    void PaintGround(QPainter& painter, const QRect& part) override
    {
        if (!paintGround)
            return ItemView::PaintGround(painter, part);
        // The painter function gets the whole view and not just the part to repaint, so a picture
        // keeps its place whichever part is drawn.
        const QRect all = viewport()->rect();
        ItemDrawing behind(painter, all, Ground());
        paintGround(&behind.dc, FromQt(all));
    }

    QColor Ground() override { return ground.isValid() ? ground : look::Color(isEnabled() ? &Theme::window : &Theme::panel); }

    void PaintItem(QPainter& painter, const QRect& rect, int row, look::States state) override
    {
        const TreeItem& item = *Shown()[static_cast<size_t>(row)];
        // The dimming touches only the ground of the row; mark and text below still follow the
        // real state.
        look::Row(painter, rect, isChoiceDim ? state | look::Disabled : state);
        int x = rect.x() + TextLeft(item);
        if (!item.children.empty()) {
            const QRect arrow(x - Indent - (HasMarks() ? look::MarkSize + 4 : 0), rect.y(), Indent - 2, rect.height());
            look::Arrow(painter, arrow, item.isOpen ? Qt::DownArrow : Qt::RightArrow, look::Color(&Theme::dimText), 7);
        }
        if (HasMarks()) {
            // Worked out from the descendants at each painting and never stored. An item with a
            // mark of its own does not count as mixed.
            const bool isMixed = showsMixed && !item.isChecked && item.HasCheckedBelow();
            const look::States mark = (item.isChecked ? look::Checked : 0u) | (isMixed ? look::Mixed : 0u);
            look::CheckMark(painter, MarkRect(rect, item), mark | (state & look::Disabled));
        }

        // The parent may change clrText while it handles the notice, so the colour is read only
        // after it. A disabled row ignores the answer.
        NMCUSTOMDRAW custom;
        custom.iItem = row;
        custom.itemData = item.data;
        custom.isSelected = state & look::Checked;
        custom.clrText = custom.isSelected ? GetTheme().chosenText : text.isValid() ? FromQt(text) : GetTheme().text;
        TellParent(this, NM_CUSTOMDRAW, custom.hdr);
        const QColor color = state & look::Disabled ? look::Color(&Theme::disabledText) : ToQt(custom.clrText);
        if (images) {
            const int image = &item == chosen && item.selectedImage >= 0 ? item.selectedImage : item.image;
            images->Draw(painter, QPoint(x, rect.y() + (rect.height() - images->size.height()) / 2), image, color, isEnabled());
            // Moves on by the same width whichever image was drawn, so the texts of one level line
            // up.
            x += images->size.width() + 4;
        }
        if (item.isBold) {
            QFont bold = font();
            bold.setBold(true);
            painter.setFont(bold);
        }
        look::Text(painter, QRect(x, rect.y(), rect.right() - x - 2, rect.height()), Qt::AlignLeft | Qt::AlignVCenter, TextOf(row), color);
        // Takes back the bold font, which would otherwise stay with the painter for whatever it
        // draws next.
        painter.setFont(font());
    }

    // Lies in the room TextLeft() adds for it: it ends 4 pixels before the image or text and is
    // centred in the height of the row.
    QRect MarkRect(const QRect& rect, const TreeItem& item) const
    {
        return { rect.x() + TextLeft(item) - look::MarkSize - 4, rect.y() + (rect.height() - look::MarkSize) / 2, look::MarkSize,
            look::MarkSize };
    }

    // The way of marks set by the user. Only this one calls whenChecked, while SetCheck does not,
    // so a listener may set further marks without being called again. Parents and children keep
    // the marks they have.
    void ToggleMark(TreeItem& item)
    {
        item.isChecked = !item.isChecked;
        viewport()->update();
        if (whenChecked)
            whenChecked(&item);
    }

    bool PressedInside(int row, QPoint at) override
    {
        TreeItem& item = *Shown()[static_cast<size_t>(row)];
        const QRect rect = RectOf(row);
        // Two pixels around the mark count as the mark.
        if (HasMarks() && MarkRect(rect, item).adjusted(-2, -2, 2, 2).contains(at)) {
            ToggleMark(item);
            return false; // and is chosen
        }
        // For a top item in a row that starts at x 0, without check marks, arrow is 4, so a press
        // at x 2 to 19 opens or closes. An item without children has no arrow, and a press there
        // counts as one on the row.
        const int arrow = rect.x() + TextLeft(item) - Indent - (HasMarks() ? look::MarkSize + 4 : 0);
        if (item.children.empty() || at.x() < arrow - 2 || at.x() >= arrow + Indent)
            return false;
        // The press is used up even if the parent refuses the change.
        Open(&item, !item.isOpen);
        return true;
    }

    bool FollowsMouse() const override { return false; }

    // The right button chooses nothing: in some trees an item that is chosen opens.
    void UserClicked(int, Qt::MouseButton button, QPoint at) override
    {
        const QPointer<QWidget> alive(this);
        NMHDR header;
        TellParent(this, button == Qt::RightButton ? NM_RCLICK : NM_CLICK, header);
        if (!alive || button != Qt::RightButton)
            return;
        // The menu message carries screen coordinates and follows NM_RCLICK whatever the parent
        // answered to it.
        const QPoint screen = viewport()->mapToGlobal(at);
        SendMessage(HandleOf(this), WM_CONTEXTMENU, HandleOf(this), MAKELPARAM(screen.x(), screen.y()));
    }

    void UserActivated(int row) override
    {
        NMHDR header;
        const QPointer<QWidget> alive(this);
        // The row is checked after the notice, since its handler may have removed items. A
        // non-zero answer leaves the branch as it is.
        if (TellParent(this, NM_DBLCLK, header) != 0 || !alive || row < 0 || row >= Count())
            return;
        TreeItem* item = Shown()[static_cast<size_t>(row)];
        if (!item->children.empty())
            Open(item, !item->isOpen);
    }

    void keyPressEvent(QKeyEvent* event) override
    {
        NMKEYDOWN notice;
        // For letters and digits Qt's codes equal the virtual keys: Key_A and the key A are both
        // 0x41. Arrows and Enter lie above 0x7F, become 0 and send no TVN_KEYDOWN.
        notice.wVKey = event->key() == Qt::Key_Delete ? VK_DELETE : event->key() < 0x80 ? event->key() : 0;
        const QPointer<QWidget> alive(this);
        if (notice.wVKey && TellParent(this, TVN_KEYDOWN, notice.hdr) != 0)
            return;
        if (!alive)
            return;
        switch (event->key()) {
        case Qt::Key_Return:
        case Qt::Key_Enter: TellParent(this, NM_RETURN, notice.hdr); return;
        case Qt::Key_Space:
            if (HasMarks() && chosen)
                ToggleMark(*chosen);
            return;
        // An open branch closes first, and the next press goes to its parent. A top item has only
        // the hidden root above it, so the choice stays.
        case Qt::Key_Left:
            if (chosen && chosen->isOpen && !chosen->children.empty())
                Open(chosen, false);
            else if (chosen && chosen->parent != &root)
                Choose(chosen->parent, 2);
            return;
        // The counterpart: a closed branch opens first, and the next press goes to its first
        // child.
        case Qt::Key_Right:
            if (!chosen || chosen->children.empty())
                return;
            if (!chosen->isOpen)
                Open(chosen, true);
            else
                Choose(chosen->children.front().get(), 2);
            return;
        default: ItemView::keyPressEvent(event);
        }
    }

private:
    // Both are mutable because Shown() is const and fills the list when it is first asked for.
    mutable std::vector<TreeItem*> m_shown;
    mutable bool m_flat = false;
};

QWidget* MakeTree(const ControlSetup& how)
{
    const bool frame = how.style & WS_BORDER || how.wnd->GetWindow()->exStyle & (WS_EX_CLIENTEDGE | WS_EX_STATICEDGE);
    return new TreeWidget(how.parent, frame);
}

const ControlClass g_class("SysTreeView32", MakeTree, [](QWidget* widget, MessageCall& call) { return AnswerFont(widget, call); });

TreeWidget* Widget(const CTreeCtrl* tree) { return Native<TreeWidget>(tree); }

// The widget when the item is one of its own, else null.
TreeWidget* WidgetOf(const CTreeCtrl* tree, HTREEITEM item)
{
    TreeWidget* widget = Widget(tree);
    return widget && item && widget->Has(item) ? widget : nullptr;
}

// Counts the item itself as well, since DeleteItem takes the whole branch off the total.
int CountAll(const TreeItem& item)
{
    int count = 1;
    for (const auto& child : item.children)
        count += CountAll(*child);
    return count;
}

} // namespace

bool CTreeCtrl::Create(std::uint32_t style, const CRect& rect, CWnd* parent, int id)
{
    return CWnd::Create("SysTreeView32", {}, style | WS_CHILD, rect, parent, id);
}

HTREEITEM CTreeCtrl::InsertItem(std::string_view text, HTREEITEM parent, HTREEITEM after)
{
    return InsertItem(text, -1, -1, parent, after);
}

HTREEITEM CTreeCtrl::InsertItem(std::string_view text, int image, int selectedImage, HTREEITEM parent, HTREEITEM after)
{
    TreeWidget* widget = Widget(this);
    if (!widget)
        return nullptr;
    // Without a parent the item goes to the top level.
    TreeItem& above = parent ? *parent : widget->root;
    auto item = std::make_unique<TreeItem>();
    item->text = text;
    item->image = image;
    item->selectedImage = selectedImage;
    item->parent = &above;
    // TVI_SORT finds the place by halving, so the siblings must already be in order. Into a, c a
    // new b goes before c, and a second b goes after the first. For null, TVI_LAST or a sibling
    // that is not found, place stays at the end.
    auto place = above.children.end();
    if (after == TVI_FIRST)
        place = above.children.begin();
    else if (after == TVI_SORT)
        place =
            std::partition_point(above.children.begin(), above.children.end(), [text](const auto& other) { return other->text <= text; });
    else if (after && after != TVI_LAST)
        place = std::find_if(above.children.begin(), above.children.end(), [after](const auto& other) { return other.get() == after; });
    // insert() puts the item before place, so a sibling given in after has to be stepped over.
    if (after && after != TVI_FIRST && after != TVI_SORT && place != above.children.end())
        ++place;
    // Taken before the move, which leaves item empty.
    HTREEITEM made = item.get();
    above.children.insert(place, std::move(item));
    ++widget->total;
    widget->Changed();
    return made;
}

// If the choice was in the deleted branch, a neighbour gets it. Of A, B and C, deleting B at place
// 1 brings C there; deleting C at place 2 gives min(2, 1) and so B. When the last top item goes,
// Choose() is given null, finds the choice already null and sends nothing.
bool CTreeCtrl::DeleteItem(HTREEITEM item)
{
    TreeWidget* widget = Widget(this);
    if (!widget || (item && !widget->Has(item)))
        return false;
    // Null empties the whole tree. The choice is cleared directly, without the notices of
    // Choose().
    if (!item) {
        widget->chosen = nullptr;
        widget->root.children.clear();
        widget->total = 0;
        widget->SetCaret(-1);
        widget->Changed();
        return true;
    }
    // Parent, place and count must be read while the item lives, as the erase destroys it with all
    // below it. The choice is dropped before that, so it never points into the destroyed branch.
    TreeItem* above = item->parent;
    const size_t place = item->Place();
    const bool wasChosen = widget->chosen && widget->chosen->IsWithin(item);
    if (wasChosen)
        widget->chosen = nullptr;
    widget->total -= CountAll(*item);
    above->children.erase(above->children.begin() + static_cast<std::ptrdiff_t>(place));
    widget->Changed();
    widget->SetCaret(-1);
    // The one that takes its place is chosen, else the one before, else the parent.
    if (wasChosen)
        widget->Choose(!above->children.empty() ? above->children[std::min(place, above->children.size() - 1)].get()
                : above == &widget->root        ? nullptr
                                                : above,
            0);
    return true;
}

int CTreeCtrl::GetCount() const
{
    const TreeWidget* widget = Widget(this);
    return widget ? widget->total : 0;
}

HTREEITEM CTreeCtrl::GetRootItem() const { return GetChildItem(nullptr); }

// Null asks for the first top item, which is how GetRootItem gets its answer.
HTREEITEM CTreeCtrl::GetChildItem(HTREEITEM item) const
{
    TreeWidget* widget = Widget(this);
    if (!widget)
        return nullptr;
    const TreeItem& above = item ? *item : widget->root;
    return above.children.empty() ? nullptr : above.children.front().get();
}

// Looks for the item among its siblings from the front at each call, so a walk through a very long
// level grows slow.
HTREEITEM CTreeCtrl::GetNextSiblingItem(HTREEITEM item) const
{
    if (!WidgetOf(this, item))
        return nullptr;
    const size_t next = item->Place() + 1;
    return next < item->parent->children.size() ? item->parent->children[next].get() : nullptr;
}

// A top item gives null: the hidden root is not handed out.
HTREEITEM CTreeCtrl::GetParentItem(HTREEITEM item) const
{
    const TreeWidget* widget = WidgetOf(this, item);
    return widget && item->parent != &widget->root ? item->parent : nullptr;
}

// Asked with null, tells whether the tree has any item.
bool CTreeCtrl::ItemHasChildren(HTREEITEM item) const { return GetChildItem(item) != nullptr; }
std::string CTreeCtrl::GetItemText(HTREEITEM item) const { return WidgetOf(this, item) ? item->text : std::string(); }
std::uintptr_t CTreeCtrl::GetItemData(HTREEITEM item) const { return WidgetOf(this, item) ? item->data : 0; }
bool CTreeCtrl::GetCheck(HTREEITEM item) const { return WidgetOf(this, item) && item->isChecked; }

// The item keeps its place even among siblings put in with TVI_SORT. The rows stay the same, so a
// repaint does without Changed().
bool CTreeCtrl::SetItemText(HTREEITEM item, std::string_view text)
{
    TreeWidget* widget = WidgetOf(this, item);
    if (!widget)
        return false;
    item->text = text;
    widget->viewport()->update();
    return true;
}

bool CTreeCtrl::SetItemData(HTREEITEM item, std::uintptr_t data)
{
    if (!WidgetOf(this, item))
        return false;
    item->data = data;
    return true;
}

bool CTreeCtrl::SetItemImage(HTREEITEM item, int image, int selectedImage)
{
    TreeWidget* widget = WidgetOf(this, item);
    if (!widget)
        return false;
    item->image = image;
    item->selectedImage = selectedImage;
    widget->viewport()->update();
    return true;
}

// Only the bold and the selected bit are heeded, each if mask has it. Clearing the selected bit
// does nothing, and true comes back even if the parent refuses the choice.
bool CTreeCtrl::SetItemState(HTREEITEM item, unsigned state, unsigned mask)
{
    TreeWidget* widget = WidgetOf(this, item);
    if (!widget)
        return false;
    if (mask & TVIS_BOLD)
        item->isBold = state & TVIS_BOLD;
    if (mask & TVIS_SELECTED && state & TVIS_SELECTED)
        widget->Choose(item, 0);
    widget->viewport()->update();
    return true;
}

bool CTreeCtrl::SetCheck(HTREEITEM item, bool on)
{
    TreeWidget* widget = WidgetOf(this, item);
    if (!widget)
        return false;
    item->isChecked = on;
    widget->viewport()->update();
    return true;
}

HTREEITEM CTreeCtrl::GetSelectedItem() const
{
    const TreeWidget* widget = Widget(this);
    return widget ? widget->chosen : nullptr;
}

// Null clears the choice. True means that the item belongs to this tree, not that the parent
// agreed.
bool CTreeCtrl::SelectItem(HTREEITEM item)
{
    TreeWidget* widget = Widget(this);
    if (!widget || (item && !widget->Has(item)))
        return false;
    widget->Choose(item, 0);
    return true;
}

// Any value but TVE_TOGGLE and TVE_EXPAND closes. An item without children gives false, one that
// is already as asked gives true.
bool CTreeCtrl::Expand(HTREEITEM item, int how)
{
    TreeWidget* widget = WidgetOf(this, item);
    if (!widget || item->children.empty())
        return false;
    return widget->Open(item, how == TVE_TOGGLE ? !item->isOpen : how == TVE_EXPAND);
}

// Moves the caret to the item as well, but does not choose it.
bool CTreeCtrl::EnsureVisible(HTREEITEM item)
{
    TreeWidget* widget = WidgetOf(this, item);
    if (widget)
        widget->ShowItem(item);
    return widget != nullptr;
}

// The point counts from the corner of the control, ItemAt() from that of the viewport, so the
// offset between them is taken off first.
HTREEITEM CTreeCtrl::HitTest(CPoint at, unsigned*) const
{
    TreeWidget* widget = Widget(this);
    const int row = widget ? widget->ItemAt(ToQt(at) - widget->viewport()->pos()) : -1;
    return row < 0 ? nullptr : widget->Shown()[static_cast<size_t>(row)];
}

// False for an item in a closed branch, which has no row. With textOnly the left edge moves past
// indent, mark and image, while the right edge stays.
bool CTreeCtrl::GetItemRect(HTREEITEM item, CRect* rect, bool textOnly) const
{
    TreeWidget* widget = WidgetOf(this, item);
    const int row = widget ? widget->RowOf(item) : -1;
    if (row < 0)
        return false;
    QRect place = widget->RectOf(row);
    if (textOnly)
        place.setLeft(place.x() + widget->TextLeft(*item) + (widget->images ? widget->images->size.width() + 4 : 0));
    *rect = FromQt(place.translated(widget->viewport()->pos()));
    return true;
}

void CTreeCtrl::SetImageList(const CImageList* images, int)
{
    if (TreeWidget* widget = Widget(this)) {
        widget->images = ImagesOf(images);
        widget->viewport()->update();
    }
}

bool CTreeCtrl::SetBkColor(COLORREF color)
{
    TreeWidget* widget = Widget(this);
    if (!widget)
        return false;
    widget->ground = ToQt(color);
    widget->viewport()->update();
    return true;
}

bool CTreeCtrl::SetTextColor(COLORREF color)
{
    TreeWidget* widget = Widget(this);
    if (!widget)
        return false;
    widget->text = ToQt(color);
    widget->viewport()->update();
    return true;
}

// Returns the height before, or 0 if there is no widget or the new height is not positive.
int CTreeCtrl::SetItemHeight(int pixels)
{
    TreeWidget* widget = Widget(this);
    if (!widget || pixels <= 0)
        return 0;
    const int before = widget->Cell().height();
    widget->SetFlow(ItemView::Flow::Rows, QSize(1, pixels));
    return before;
}

// ---- Options

void HideScrollBars(CTreeCtrl& tree)
{
    if (TreeWidget* widget = Widget(&tree)) {
        widget->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
        widget->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    }
}

TreeRows GetRows(const CTreeCtrl& tree)
{
    TreeWidget* widget = Widget(&tree);
    return widget ? TreeRows { std::max(0, widget->TopItem()), widget->PageSize(), widget->Count() } : TreeRows();
}

// Row 50 of 10 becomes 9. In an empty tree the upper bound would be -1, below the lower one, which
// std::clamp does not allow; the inner max makes it 0.
void SetFirstRow(CTreeCtrl& tree, int row)
{
    if (TreeWidget* widget = Widget(&tree))
        widget->SetTopItem(std::clamp(row, 0, std::max(0, widget->Count() - 1)));
}

// There is one listener at a time: a later call replaces it, and an empty function ends it.
void TellOfPaint(CTreeCtrl& tree, std::function<void()> listener)
{
    if (TreeWidget* widget = Widget(&tree))
        widget->whenPainted = std::move(listener);
}

// An empty function brings back the ground of ItemView.
void SetGround(CTreeCtrl& tree, std::function<void(CDC* dc, const CRect& all)> paint)
{
    if (TreeWidget* widget = Widget(&tree))
        widget->paintGround = std::move(paint);
}

// Hears of marks the user sets by mouse or space bar, after the item has changed.
void TellOfCheck(CTreeCtrl& tree, std::function<void(HTREEITEM)> listener)
{
    if (TreeWidget* widget = Widget(&tree))
        widget->whenChecked = std::move(listener);
}

void ShowMixedMarks(CTreeCtrl& tree, bool show)
{
    if (TreeWidget* widget = Widget(&tree))
        widget->showsMixed = show;
}

void DimChoice(CTreeCtrl& tree, bool dim)
{
    if (TreeWidget* widget = Widget(&tree)) {
        widget->isChoiceDim = dim;
        widget->viewport()->update();
    }
}
