#pragma once

// How a custom layout divides its page: each inner node halves its rectangle, each leaf is the place of one unit.

#include "platform/base/Geometry.h"

#include <functional>
#include <memory>
#include <vector>

enum SplitDirection { Stacked = -1, NotSplit = 0, SideBySide = 1 };

struct LayoutNode
{
    int Slot = 0; // in heap order, which limits how deep a tree grows
    int HowToSplit = NotSplit;
    float Ratio = 100; // percent of the parent's extent
    CRect Rect;
    int UnitSlot = -1; // of a leaf
    CSize Fixed;       // the least that it takes; 0: free

    LayoutNode* parent = nullptr;
    std::unique_ptr<LayoutNode> first, second;

    bool IsLeaf() const { return !first; }
    bool IsVisible() const { return Ratio >= 1; }
    CRect GetSplitterBar() const; // empty while one of its children has no room
};

// One unit more: it takes a share of the unit that an earlier step made.
struct LayoutStep
{
    int SplitWhich = -1;
    int HowToSplit = NotSplit;
    float SplitRatio = 100;
    const LayoutNode* leaf = nullptr;
};

class CLayoutTree
{
public:
    void CreateRoot(int unitSlot);
    void Clear() { m_root.reset(); }
    LayoutNode* FindLeaf(int unitSlot) const;

    // The new unit lies to the right of the old one or below it. False where the tree would grow too deep.
    bool SplitLeaf(int unitSlot, int newUnitSlot, int direction, float ratio);
    void SwapCells(int unitSlot); // with its sibling
    bool HideLeaf(int unitSlot);  // its sibling takes the room; false for the last one
    void SetFixedSize(int unitSlot, CSize size);

    void Place(const CRect& area);

    LayoutNode* FindSplitter(CPoint at) const;
    static bool MoveSplitter(LayoutNode& node, CPoint to); // false: it is locked, or too little would be left of a side

    std::vector<LayoutStep> BuildStepList() const; // what makes the visible tree anew

private:
    LayoutNode* Find(const std::function<bool(const LayoutNode&)>& fits) const;

    std::unique_ptr<LayoutNode> m_root;
};
