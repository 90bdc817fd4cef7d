#include "data/controls/FuncTreeBase.h"

#include "platform/ui/WindowClass.h"

static const bool registered = RegisterWindowClass<CFuncTreeBase>("CFuncTreeBase");

static constexpr int countedLevels = 3;

void CFuncTreeBase::PreSubclassWindow()
{
    HideScrollBars(*this);
    TellOfPaint(*this, [this] {
        if (CWnd* parent = GetParent())
            parent->PostMessage(WM_FUNCTREE_PAINTED);
    });
    if (m_hasOwnGround)
        SetGround(*this, [this](CDC* dc, const CRect& all) { DrawBackground(dc, all); });
}

// The item of that row among these and what shows below them; the row counts down on the way.
static HTREEITEM FindRow(const CTreeCtrl& tree, HTREEITEM item, int level, int& row)
{
    for (; item; item = tree.GetNextSiblingItem(item)) {
        if (row-- == 0)
            return item;
        if (level < countedLevels && tree.GetItemState(item, TVIS_EXPANDED) & TVIS_EXPANDED)
            if (HTREEITEM found = FindRow(tree, tree.GetChildItem(item), level + 1, row))
                return found;
    }
    return nullptr;
}

HTREEITEM CFuncTreeBase::GetItemByRow(int row) const { return row < 0 ? nullptr : FindRow(*this, GetRootItem(), 1, row); }
