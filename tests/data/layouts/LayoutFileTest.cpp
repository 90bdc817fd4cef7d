#include "data/layouts/LayoutFile.h"

#include "data/layouts/UnitStyles.h"
#include "platform/base/Files.h"
#include "platform/base/Ini.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace
{

TEST(LayoutFile, WildValuesBecomeSoundOnes)
{
    CTemporaryFolder folder;
    const std::string path = folder / "wild.sp";
    EXPECT_FALSE(ReadLayoutFile(path));
    files::Replace(path,
        "[DEAFULTGP]\nUnitNum=2000000000\n"
        "[STEP1]\nSplitWhich=7\nHowToSplit=-3\nSplitRatio=150\nShowGpNo=99\nFixed_Width=-4\nUnitType=NO_UNIT\n"
        "[STEP2]\nSplitWhich=0\nHowToSplit=-1\nSplitRatio=nan\nUnitType=TICK_UNIT\nUnitStyle=NONE\nShowGpNo=-1\n"
        "[STEP3]\nUnitType=FXT_UNIT\nUnitStyle=FXT_HS300\nShowGpNo=3\n"
        "[STEP4]\nUnitType=ZST_UNIT\nUnitStyle=ZST_ZXG2\nShowGp");
    const LayoutContent content = ReadLayoutFile(path).value();
    ASSERT_EQ(content.steps.size(), UnitSlotCount + 1u);

    const struct { int which, direction, group, type, style; bool isLocked; } expected[] = {
        { 0, SideBySide, FirstUserGroup, BlankUnit, BlankUnit, false },
        { 0, Stacked, ShanghaiGroup, TICK_UNIT, TICK_SMALL, false },
        { 2, SideBySide, Csi300Group, FXT_UNIT, FXT_HS300, true },
        { 3, SideBySide, ReservedGroup, ZST_UNIT, ZST_ZXG2, false },
    };
    for (int number = 1; const auto& one : expected) {
        const LayoutFileStep& step = content.steps[number++];
        EXPECT_EQ(std::tuple(step.SplitWhich, step.HowToSplit, step.Group, step.keys.GetType(), step.keys.GetStyle(), step.Locked),
            std::tuple(one.which, one.direction, one.group, one.type, one.style, one.isLocked));
        EXPECT_EQ(step.Fixed, CSize(0, 0));
    }
    EXPECT_EQ(content.steps[1].SplitRatio, 50);
}

TEST(LayoutFile, KeysMoveWithTheirUnit)
{
    CTemporaryFolder folder;
    const std::string path = folder / "own.sp";
    files::Replace(path,
        "[DEAFULTGP]\nUnitNum=3\nShowShortCut=0\n[STEP0]\nUnitType=ZST_UNIT\n[STEP1]\nUnitType=WEB_UNIT\nUrl=a.htm\n"
        "[STEP2]\nUnitType=LATER_UNIT\nWhichGUI=2\nOwnBlockName=\"\"A\" + \"B\"\"\n");
    LayoutContent content = ReadLayoutFile(path).value();
    content.steps.erase(content.steps.begin() + 1);
    ASSERT_TRUE(WriteLayoutFile(path, content));

    EXPECT_EQ(ini::GetInt(path, LayoutSection, "UnitNum"), 2);
    EXPECT_EQ(ini::GetInt(path, LayoutSection, "ShowShortCut", 1), 0);
    EXPECT_EQ(ini::GetText(path, "STEP1", "UnitType"), "LATER_UNIT");
    EXPECT_EQ(ini::GetInt(path, "STEP1", "WhichGUI"), 2);
    EXPECT_EQ(ini::GetText(path, "STEP1", "OwnBlockName"), "\"A\" + \"B\"");
    EXPECT_FALSE(ini::Has(path, "STEP1", "Url"));
}

} // namespace
