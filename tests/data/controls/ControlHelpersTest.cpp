/*
 * Checks two helpers on real controls: the history of a combo box, whose new order is returned as
 * texts, and the range of dates that a picker accepts.
 */
#include "data/controls/ControlHelpers.h"

#include "platform/ui/Ui.h"

#include <gtest/gtest.h>

TEST(ControlHelpers, WhatWasEnteredComesFirst)
{
    CWnd parent;
    ASSERT_TRUE(parent.Create("Parent", "", WS_OVERLAPPED, { 0, 0, 300, 300 }, nullptr, 0));
    CComboBox combo;
    ASSERT_TRUE(combo.Create(WS_CHILD | WS_VISIBLE | CBS_DROPDOWN, { 0, 0, 200, 200 }, &parent, 7));
    for (const char* item : { "甲", "乙", "丙" })
        combo.AddString(item);
    using Texts = std::vector<std::string>;
    combo.SetWindowText(" 丁 ");
    // The blanks around the entry are cut off, and the limit of 3 drops the last item.
    EXPECT_EQ(UpdateComboHistory(combo, 3), (Texts { "丁", "甲", "乙" }));
    combo.SetWindowText("丙");
    // The box still has its three first items, without the fourth. An entry that is already there
    // changes places with the first.
    EXPECT_EQ(UpdateComboHistory(combo, 9), (Texts { "丙", "乙", "甲" }));
    combo.SetWindowText("");
    EXPECT_EQ(UpdateComboHistory(combo, 9), (Texts { "甲", "乙", "丙" }));
}

TEST(ControlHelpers, PickersStayWithinTheYearsOfTheProgram)
{
    CWnd parent;
    ASSERT_TRUE(parent.Create("Parent", "", WS_OVERLAPPED, { 0, 0, 300, 300 }, nullptr, 0));
    CDateTimeCtrl picker;
    ASSERT_TRUE(picker.Create(WS_CHILD | WS_VISIBLE, { 0, 0, 100, 20 }, &parent, 8));
    SetDateTimeCtrlRange(picker);
    EXPECT_TRUE(picker.SetDate(20120613));
    EXPECT_FALSE(picker.SetDate(19791231));
    EXPECT_FALSE(picker.SetDate(20380102));
    // A refused date leaves the one before it in place.
    EXPECT_EQ(picker.GetDate(), 20120613);
}
