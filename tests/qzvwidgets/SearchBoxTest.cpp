#include "platform/ui/Robot.h"
#include "qzvwidgets/PinyinConverter.h"
#include "qzvwidgets/SearchBox.h"

#include <gtest/gtest.h>

namespace
{

using Texts = std::vector<std::string>;
constexpr unsigned Picked = 3031;

// A pane with a field, as the box's creators have it.
class SearchBox : public testing::Test, public CWnd
{
protected:
    SearchBox()
    {
        Create("SearchHost", "", WS_OVERLAPPED | WS_VISIBLE, { 50, 50, 450, 450 }, nullptr, 0);
        field.Create(WS_VISIBLE, { 0, 300, 200, 324 }, this, 1);
        other.Create(WS_VISIBLE, { 0, 330, 200, 354 }, this, 2);
        box = std::make_unique<CSearchBox>(this, SearchBoxSize, Picked, 1);
        for (const char* name : { "EXPMA", "MACD", "净利润", "净利率", "扣非净利润", "MA" })
            box->AddItem(name);
        field.SetFocus();
        robot.Rest();
    }

    bool PreTranslateMessage(MSG* message) override { return box->FilterMessage(message); }
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        if (message == Picked)
            picks.emplace_back(wParam ? PickedName(wParam) : "closed");
        return CWnd::WindowProc(message, wParam, lParam);
    }

    Texts Find(std::string_view typed, bool onlyIfFound = false)
    {
        const bool isFound = box->Search(typed, { 60, 350 }, onlyIfFound);
        Texts rows;
        for (int row = 0; row < box->GetList().GetItemCount(); ++row)
            rows.push_back(box->GetList().GetItemText(row));
        EXPECT_EQ(isFound, !rows.empty());
        robot.Rest();
        return rows;
    }

    CRobot robot;
    CEdit field;
    CEdit other;
    std::unique_ptr<CSearchBox> box;
    Texts picks;
};

}

TEST(PinyinConverter, WritesEachCharacterByItself)
{
    struct Case
    {
        CPinyinConverter options;
        std::string_view text, pinyin;
    };
    const Case cases[] = {
        { {}, "指标a", "ZHIBIAOa" },
        { { .separator = true }, "MA，吕", "M'A''LU'" },
        { { .otherLettersUpper = false }, "逼谬略", "BiMiuLue" },
        { { .firstLetterUpper = false, .firstLetterOnly = true }, "银行增长（A）", "yxzcA" },
        { {}, "亍丐噩", "CHUGAIE" },
        { {}, "\x81\x41" "B\xD6", "AB" },
    };
    for (const Case& one : cases)
        EXPECT_EQ(one.options.Convert(one.text), one.pinyin);
}

TEST(PinyinConverter, KnowsEveryCommonCharacterInTheOrderOfItsTable)
{
    std::string_view before = "A";
    for (int code = 1601; code <= 5589; ++code) {
        const std::string_view syllable = CPinyinConverter::GetSyllable(code);
        if (code % 100 == 0 || code % 100 > 94) {
            EXPECT_EQ(syllable, "") << code;
            continue;
        }
        EXPECT_GE(syllable.substr(0, 1), before.substr(0, 1)) << code;
        before = syllable;
    }
    EXPECT_EQ(before, "ZUO");
}

TEST_F(SearchBox, ListsBeginningsFirstAndEachNameOnce)
{
    EXPECT_EQ(Find("ma"), (Texts { "MACD", "MA", "EXPMA" }));
    EXPECT_EQ(Find("JL"), (Texts { "净利润", "净利率", "扣非净利润" }));
    EXPECT_EQ(Find("利率"), Texts { "净利率" });
    EXPECT_EQ(Find("").size(), 6u);
    box->AddItem("日增长率(%)");
    EXPECT_EQ(Find("rzzl"), Find("rzcl"));
    EXPECT_EQ(Find("rzzl"), Texts { "日增长率(%)" });

    box->ClearItems();
    box->AddItem(std::string(126, 'x') + "净利润");
    EXPECT_EQ(Find("x"), Texts { std::string(126, 'x') });
}

TEST_F(SearchBox, OpensAboveTheFieldAndLeavesItTheFocus)
{
    Find("zz", true);
    EXPECT_FALSE(box->IsWindowVisible());
    Find("zz");
    EXPECT_TRUE(box->IsWindowVisible());
    CRect place;
    box->GetWindowRect(&place);
    EXPECT_EQ(place, CRect(60, 150, 320, 350));
    EXPECT_EQ(GetFocus(), &field);

    robot.Press(*box, { 8, 100 });
    robot.MoveTo(*box, { 38, 80 });
    robot.Release(*box, { 8, 100 });
    box->GetWindowRect(&place);
    EXPECT_EQ(place, CRect(90, 130, 350, 330));
}

TEST_F(SearchBox, DoesNotStayBehindWhenTheUserTurnsAway)
{
    Find("ma");
    robot.Key(VK_DOWN);
    other.SetFocus();
    robot.Key(VK_RETURN);
    EXPECT_FALSE(box->IsWindowVisible());
    EXPECT_EQ(picks, Texts());

    Find("ma");
    ShowWindow(SW_HIDE);
    EXPECT_TRUE(robot.WaitUntil([&] { return !box->IsWindowVisible(); }));
}

TEST_F(SearchBox, PicksByKeysAndMouseAndThenHides)
{
    Find("ma");
    for (const int key : { VK_UP, VK_DOWN, VK_DOWN, VK_DOWN, VK_UP, VK_RETURN, VK_RETURN })
        robot.Key(key);
    Find("zz");
    robot.Key(VK_RETURN);
    Find("jl");
    robot.Key(VK_ESCAPE);
    EXPECT_FALSE(box->IsWindowVisible());
    Find("jl");
    robot.DoubleClick(box->GetList(), { 40, 2 * CSearchListCtrl::RowHeight + 4 });
    Find("jl");
    robot.Click(*box, { 8, 8 });
    EXPECT_EQ(picks, (Texts { "MA", "", "扣非净利润", "closed" }));
    EXPECT_FALSE(box->IsWindowVisible());
}

TEST(QzvWidgets, ExportsItsTwoEntries)
{
    const HMODULE library = LoadLibrary("QzvWidgets.dll");
    ASSERT_TRUE(library);
    EXPECT_TRUE(GetProcAddress(library, "CreateSearchBox"));
    GetProcAddressAs<decltype(&DeleteSearchBox)>(library, "DeleteSearchBox")(nullptr);
}
