#include "data/layouts/LayoutTree.h"

#include <gtest/gtest.h>

#include <random>

namespace
{

TEST(LayoutTree, SharesAndFixedSizesDivideTheRoom)
{
    const struct { float ratio; int fixedFirst, fixedSecond, width; CRect first, second; } cases[] = {
        { 70, 0, 0, 500, { 0, 0, 150, 90 }, { 150, 0, 500, 90 } },
        { 70, 200, 0, 500, { 0, 0, 200, 90 }, { 200, 0, 500, 90 } },
        { 70, 200, 0, 180, { 0, 0, 200, 90 }, {} }, // it reaches beyond its parent
        { 1, 0, 200, 500, { 0, 0, 300, 90 }, { 300, 0, 500, 90 } },
        { 1, 0, 0, 500, { 0, 0, 495, 90 }, { 495, 0, 500, 90 } },
        { 70, 200, 0, 1000, { 0, 0, 200, 90 }, { 200, 0, 1000, 90 } },
        { 30, 0, 200, 1000, { 0, 0, 800, 90 }, { 800, 0, 1000, 90 } },
        { 50, 200, 300, 1000, { 0, 0, 500, 90 }, { 500, 0, 1000, 90 } }, // somebody has to fill it
        { 0.5f, 0, 200, 500, { 0, 0, 500, 90 }, {} },
        { 99.5f, 0, 0, 500, {}, { 0, 0, 500, 90 } },
    };
    for (const auto& one : cases) {
        CLayoutTree tree;
        tree.CreateRoot(0);
        ASSERT_TRUE(tree.SplitLeaf(0, 1, SideBySide, one.ratio));
        tree.SetFixedSize(0, { one.fixedFirst, 0 });
        tree.SetFixedSize(1, { one.fixedSecond, 0 });
        tree.Place({ 0, 0, one.width, 90 });
        EXPECT_EQ(tree.FindLeaf(0)->Rect, one.first) << one.ratio << " of " << one.width;
        EXPECT_EQ(tree.FindLeaf(1)->Rect, one.second) << one.ratio << " of " << one.width;
        EXPECT_EQ(tree.BuildStepList().size(), one.ratio < 1 || one.ratio > 99 ? 1u : 2u);
    }
}

TEST(LayoutTree, OnlyAPlaceWhoseUnitsAreAllLockedKeepsItsSize)
{
    const struct { int direction; bool locksBoth; int width; } cases[] = {
        { SideBySide, true, 200 }, { SideBySide, false, 500 }, { Stacked, true, 100 }, { Stacked, false, 100 },
    };
    for (const auto& one : cases) {
        CLayoutTree tree;
        tree.CreateRoot(0);
        ASSERT_TRUE(tree.SplitLeaf(0, 1, SideBySide, 50) && tree.SplitLeaf(0, 2, one.direction, 50));
        tree.SetFixedSize(0, { 100, 0 });
        if (one.locksBoth)
            tree.SetFixedSize(2, { 100, 0 });
        tree.Place({ 0, 0, 1000, 90 });
        EXPECT_EQ(tree.FindLeaf(1)->Rect.left, one.width) << one.direction << one.locksBoth;
    }
}

TEST(LayoutTree, TheTenthSplitOfOnePlaceIsRefused)
{
    CLayoutTree tree;
    tree.CreateRoot(0);
    for (int added = 1; added <= 10; ++added)
        EXPECT_EQ(tree.SplitLeaf(0, added, Stacked, 50), added < 10);
}

TEST(LayoutTree, StepsMakeTheSamePlacesAgainWhateverWasInsertedAndDeleted)
{
    std::mt19937 random(7);
    const CRect area(0, 22, 1900, 1000);
    for (int round = 0; round < 200; ++round) {
        CLayoutTree tree;
        tree.CreateRoot(0);
        std::vector<int> shown { 0 };
        for (int added = 1; added < 14; ++added) {
            const int slot = shown[random() % shown.size()];
            if (random() % 4 == 0) {
                EXPECT_EQ(tree.HideLeaf(slot), shown.size() > 1);
                if (shown.size() > 1)
                    std::erase(shown, slot);
            } else if (tree.SplitLeaf(slot, added, random() % 2 ? Stacked : SideBySide, static_cast<float>(20 + random() % 60))) {
                shown.push_back(added);
                if (random() % 2)
                    tree.SwapCells(added);
            }
        }
        tree.Place(area);

        const std::vector<LayoutStep> steps = tree.BuildStepList();
        ASSERT_EQ(steps.size(), shown.size());
        CLayoutTree again;
        again.CreateRoot(0);
        for (int step = 1; step < std::ssize(steps); ++step)
            ASSERT_TRUE(again.SplitLeaf(steps[step].SplitWhich, step, steps[step].HowToSplit, steps[step].SplitRatio));
        again.Place(area);
        for (int step = 0; step < std::ssize(steps); ++step)
            ASSERT_EQ(again.FindLeaf(step)->Rect, steps[step].leaf->Rect) << "round " << round;
    }
}

} // namespace
