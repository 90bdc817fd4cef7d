/*
 * Gives the dialog tests their market, a robot for input and a message box that records its text
 * and returns a preset answer. Within queues the work and then runs the dialog modally.
 */
#pragma once

#include "data/manage/InstrumentListCtrl.h"
#include "data/store/ShellServices.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/blocks/UserBlocks.h"
#include "platform/base/Base.h"
#include "platform/ui/Dialog.h"
#include "platform/ui/Robot.h"
#include "tests/MadeMarket.h"

#include <gtest/gtest.h>

// A made-up market, and a user who reads every message.
class Managing : public testing::Test
{
protected:
    Managing()
    {
        g_userBlocks.clear();
        g_shell.messageBox = [this](HWND, std::string_view text, std::uint32_t, std::string_view) { return told = text, answer; };
    }
    ~Managing() override
    {
        // The handler holds this fixture's address, so it must go before the fixture does.
        g_shell.messageBox = nullptr;
        g_userBlocks.clear();
    }

    // Runs the work inside the dialog, which is cancelled unless the work has ended it.
    int Within(CDialog& dialog, const std::function<void()>& work, bool isEndedByWork = false)
    {
        robot.Later([&] {
            work();
            if (!isEndedByWork)
                dialog.EndDialog(IDCANCEL);
        });
        return dialog.DoModal();
    }
    static CListCtrl& ListOf(CWnd& dialog, int id) { return dynamic_cast<CListCtrl&>(*dialog.GetDlgItem(id)); }
    void ClickRow(CListCtrl& list, int row)
    {
        CRect place;
        // A row that is scrolled out of sight can't be clicked, so its place is read only after
        // this.
        list.EnsureVisible(row);
        list.GetItemRect(row, &place);
        robot.Click(list, place.CenterPoint());
    }

    // Declared ahead of shares, which is filled from this market.
    CMadeMarket market;
    CRobot robot;
    const IndexList shares = GetCategoryCodes(-1, CategoryShAShares, 4);
    std::string told;
    int answer = IDOK;
};
