/*
 * Keeps the division of a page as a binary tree: leaves hold units, and an inner node splits its
 * rectangle between two children by percentages. Splitting, hiding, locking and dragging change
 * only ratios, fixed sizes and links; rectangles follow when Place runs from the root down.
 * Splitter bars are derived from those rectangles, so Place must come before FindSplitter.
 * BuildStepList turns the visible part of the tree into a sequence of splits that starts from a
 * single leaf.
 */
#include "data/layouts/LayoutTree.h"

#include <algorithm>
#include <utility>

namespace
{

// Slots number the nodes as in a heap: the children of slot n are 2n + 1 and 2n + 2.
constexpr int NodeTableSize = 1024;
constexpr int BarReach = 2;
constexpr float Whole = 100;
constexpr float LeastDraggedShare = 3;

// Looks at a node before its children and at the first child before the second, so where splitter
// bars overlap, the outer one is found.
LayoutNode* FindBelow(LayoutNode* node, const std::function<bool(const LayoutNode&)>& fits)
{
    if (!node || fits(*node))
        return node;
    LayoutNode* found = FindBelow(node->first.get(), fits);
    return found ? found : FindBelow(node->second.get(), fits);
}

// Fixed sizes add up along the split and take the larger value across it: 200 x 0 beside 100 x 50
// makes 300 x 50. Starts at the parent, so the changed node must already have its new size.
void PropagateFixedSizes(const LayoutNode& changed)
{
    for (LayoutNode* node = changed.parent; node; node = node->parent) {
        const CSize a = node->first->Fixed, b = node->second->Fixed;
        const bool isSideBySide = node->HowToSplit == SideBySide;
        node->Fixed = isSideBySide ? CSize(a.cx + b.cx, std::max(a.cy, b.cy)) : CSize(std::max(a.cx, b.cx), a.cy + b.cy);
    }
}

// Whether all that lies there has a locked size, so that more room is of no use to it.
bool HoldsSize(const LayoutNode& node, bool isWidth)
{
    if (node.IsLeaf())
        return (isWidth ? node.Fixed.cx : node.Fixed.cy) > 0;
    // A hidden child takes no room, so the other one decides alone.
    if (!node.first->IsVisible() || !node.second->IsVisible())
        return HoldsSize(node.first->IsVisible() ? *node.first : *node.second, isWidth);
    const bool first = HoldsSize(*node.first, isWidth), second = HoldsSize(*node.second, isWidth);
    // Along the split, one flexible child is enough to use more room; across it, one locked child
    // is enough to hold the size.
    return (node.HowToSplit == SideBySide) == isWidth ? first && second : first || second;
}

// How much of the parent's extent goes to its first child.
int ExtentOfFirst(const LayoutNode& parent, int extent)
{
    const LayoutNode &first = *parent.first, &second = *parent.second;
    if (parent.HowToSplit == NotSplit || !second.IsVisible())
        return extent;
    if (!first.IsVisible())
        return 0;

    const bool isSideBySide = parent.HowToSplit == SideBySide;
    const int firstFixed = isSideBySide ? first.Fixed.cx : first.Fixed.cy;
    const int secondFixed = isSideBySide ? second.Fixed.cx : second.Fixed.cy;
    // The share by ratio is only the starting point. Of 1000 at 50 percent it is 500, but a first
    // child locked at 300 beside a flexible one gets 300 and leaves 700.
    const int share = static_cast<int>(first.Ratio * static_cast<float>(extent) / Whole);
    const bool holdsFirst = HoldsSize(first, isSideBySide), holdsSecond = HoldsSize(second, isSideBySide);
    if (firstFixed >= share || (holdsFirst && !holdsSecond))
        return std::min(firstFixed, extent);
    // The same from the other side: a second child that needs 600 of 1000 leaves 400, never less
    // than 0. If both are locked and fit their shares, the ratio stands.
    return secondFixed >= extent - share || (holdsSecond && !holdsFirst) ? std::max(0, extent - secondFixed) : share;
}

void PlaceChildren(LayoutNode& parent)
{
    CRect near = parent.Rect, far = parent.Rect;
    if (parent.HowToSplit == Stacked)
        near.bottom = far.top = near.top + ExtentOfFirst(parent, near.Height());
    else
        near.right = far.left = near.left + ExtentOfFirst(parent, near.Width());
    parent.first->Rect = near;
    parent.second->Rect = far;

    for (LayoutNode* child : { parent.first.get(), parent.second.get() }) {
        CRect& rect = child->Rect;
        // Clearing it makes everything below empty too, and GetSplitterBar gives no bar for it.
        if (rect.IsRectEmpty())
            rect = {};
        else if (child->IsLeaf())
            rect = { rect.TopLeft(), CSize(std::max(rect.Width(), child->Fixed.cx), std::max(rect.Height(), child->Fixed.cy)) };
    }
}

void LayoutSubtree(LayoutNode& node)
{
    if (node.IsLeaf())
        return;
    PlaceChildren(node);
    LayoutSubtree(*node.first);
    LayoutSubtree(*node.second);
}

const LayoutNode* FirstVisibleLeaf(const LayoutNode* node)
{
    while (!node->IsLeaf())
        node = node->first->IsVisible() ? node->first.get() : node->second.get();
    return node;
}

// The first visible leaf of the node is there already, made by the given step.
void AddSteps(const LayoutNode& node, int step, std::vector<LayoutStep>& steps)
{
    if (node.IsLeaf())
        return;
    if (!node.first->IsVisible() || !node.second->IsVisible())
        return AddSteps(node.first->IsVisible() ? *node.first : *node.second, step, steps);
    // The index that the new step is about to get, taken before it is added. Splits within the
    // second child refer to it; those within the first go on from the old step.
    const int added = static_cast<int>(steps.size());
    steps.push_back({ step, node.HowToSplit, node.second->Ratio, FirstVisibleLeaf(node.second.get()) });
    AddSteps(*node.first, step, steps);
    AddSteps(*node.second, added, steps);
}

} // namespace

CRect LayoutNode::GetSplitterBar() const
{
    if (IsLeaf() || first->Rect.IsRectEmpty() || second->Rect.IsRectEmpty())
        return {};
    const CRect &near = first->Rect, &far = second->Rect;
    if (HowToSplit == SideBySide)
        return { near.right - BarReach, near.top, far.left + BarReach, far.bottom };
    return { near.left, near.bottom - BarReach, far.right, far.top + BarReach };
}

void CLayoutTree::CreateRoot(int unitSlot)
{
    m_root = std::make_unique<LayoutNode>();
    m_root->UnitSlot = unitSlot;
}

LayoutNode* CLayoutTree::Find(const std::function<bool(const LayoutNode&)>& fits) const { return FindBelow(m_root.get(), fits); }

LayoutNode* CLayoutTree::FindLeaf(int unitSlot) const
{
    return Find([unitSlot](const LayoutNode& node) { return node.IsLeaf() && node.UnitSlot == unitSlot; });
}

bool CLayoutTree::SplitLeaf(int unitSlot, int newUnitSlot, int direction, float ratio)
{
    LayoutNode* node = FindLeaf(unitSlot);
    // Both children need a slot below 1024, so a leaf in slot 511 can't be split: its second child
    // would get 1024.
    if (!node || 2 * node->Slot + 2 >= NodeTableSize)
        return false;
    // The new unit's percentage: 30 leaves 70 to the old one. Below 1 it becomes 0, above 99 it
    // becomes 100.
    const float share = ratio < 1 ? 0 : ratio > Whole - 1 ? Whole : ratio;
    const auto makeChild = [node](int place, float part, int unit, CSize fixed) {
        return std::make_unique<LayoutNode>(
            LayoutNode { .Slot = 2 * node->Slot + place, .Ratio = part, .UnitSlot = unit, .Fixed = fixed, .parent = node });
    };
    // The old unit moves down into the first child with its locked size. The new one has none, so
    // the node's own total remains right and nothing has to be passed upwards.
    node->first = makeChild(1, Whole - share, unitSlot, node->Fixed);
    node->second = makeChild(2, share, newUnitSlot, {});
    node->HowToSplit = direction;
    node->UnitSlot = -1;
    return true;
}

void CLayoutTree::SwapCells(int unitSlot)
{
    const LayoutNode* leaf = FindLeaf(unitSlot);
    if (!leaf || !leaf->parent)
        return;
    LayoutNode& parent = *leaf->parent;
    std::swap(parent.first, parent.second);
    // Swapped back, so that the slot belongs to the place: the first child has 2n + 1 again and
    // the second 2n + 2.
    std::swap(parent.first->Slot, parent.second->Slot);
}

bool CLayoutTree::HideLeaf(int unitSlot)
{
    const auto siblingOf = [](const LayoutNode& node) {
        return node.parent->first.get() == &node ? node.parent->second.get() : node.parent->first.get();
    };
    LayoutNode* node = FindLeaf(unitSlot);
    // Climbs while the sibling is hidden, because the whole branch then has nothing left to show.
    // Arriving at the root means that this is the last visible unit, which can't be hidden.
    while (node && node->parent && !siblingOf(*node)->IsVisible())
        node = node->parent;
    if (!node || !node->parent)
        return false;
    node->Ratio = 0;
    // Otherwise the ancestors would go on reserving room for a hidden unit.
    node->Fixed = {};
    siblingOf(*node)->Ratio = Whole;
    PropagateFixedSizes(*node);
    return true;
}

void CLayoutTree::SetFixedSize(int unitSlot, CSize size)
{
    if (LayoutNode* leaf = FindLeaf(unitSlot); leaf && leaf->IsVisible()) {
        leaf->Fixed = size;
        PropagateFixedSizes(*leaf);
    }
}

void CLayoutTree::Place(const CRect& area)
{
    if (!m_root)
        return;
    m_root->Rect = area;
    LayoutSubtree(*m_root);
}

LayoutNode* CLayoutTree::FindSplitter(CPoint at) const
{
    return Find([at](const LayoutNode& node) { return node.GetSplitterBar().PtInRect(at); });
}

bool CLayoutTree::MoveSplitter(LayoutNode& node, CPoint to)
{
    const bool isSideBySide = node.HowToSplit == SideBySide;
    const int extent = isSideBySide ? node.Rect.Width() : node.Rect.Height();
    // A locked size anywhere along this split shows up in the node's total and stops the dragging.
    if ((isSideBySide ? node.Fixed.cx : node.Fixed.cy) > 0 || extent <= 0)
        return false;
    const int before = isSideBySide ? to.x - node.Rect.left : to.y - node.Rect.top;
    const float share = static_cast<float>(before) * Whole / static_cast<float>(extent);
    if (share <= LeastDraggedShare || share >= Whole - LeastDraggedShare)
        return false;
    // A bar dragged to 200 of 800 gives 25 and 75. Only the ratios change; the rectangles wait for
    // the next Place.
    node.first->Ratio = share;
    node.second->Ratio = Whole - share;
    return true;
}

std::vector<LayoutStep> CLayoutTree::BuildStepList() const
{
    if (!m_root)
        return {};
    // Step 0 is the leaf that fills the whole area. For a left unit beside two stacked ones, step
    // 1 splits step 0 side by side and step 2 splits step 1.
    std::vector<LayoutStep> steps { { .leaf = FirstVisibleLeaf(m_root.get()) } };
    AddSteps(*m_root, 0, steps);
    return steps;
}
