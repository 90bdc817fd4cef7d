#pragma once

// The made-up market with the formula engine, for dialogs that are worked by hand.

#include "data/bridge/FormulaStart.h"
#include "data/formula/indicators/FormulaRun.h"
#include "data/store/ShellServices.h"
#include "data/store/blocks/BlockCategories.h"
#include "platform/ui/Dialog.h"
#include "platform/ui/Robot.h"
#include "tests/MadeMarket.h"
#include "tests/data/OwnFormula.h"

#include <gtest/gtest.h>

class ToolDialogs : public testing::Test
{
protected:
    ToolDialogs()
    {
        g_shell.messageBox = [this](HWND, std::string_view text, std::uint32_t, std::string_view) {
            messages.emplace_back(text);
            return IDOK;
        };
        InitFormulaEngine();
    }
    ~ToolDialogs() override
    {
        g_formulas.reset();
        g_shell = {};
    }

    template <typename Control>
    static Control& Item(CWnd& dialog, int id)
    {
        return dynamic_cast<Control&>(*dialog.GetDlgItem(id));
    }
    static void Press(CWnd& dialog, int button) { Item<CButton>(dialog, button).Click(); }
    static void Pick(CWnd& dialog, int combo, int row)
    {
        Item<CComboBox>(dialog, combo).SetCurSel(row);
        dialog.SendMessage(WM_COMMAND, MAKEWPARAM(combo, CBN_SELCHANGE), dialog.GetDlgItem(combo)->m_hWnd);
    }
    std::string TakeMessage() { return messages.empty() ? "" : std::exchange(messages, {}).back(); }

    static std::vector<CalcBarRecord> BarsOf(int index, int from = 0, int to = 0)
    {
        LoadBars(*g_stockTable->GetCodeRecord(index), { .firstDate = from, .lastDate = to });
        return { g_formulas->GetBars().begin(), g_formulas->GetBars().end() };
    }
    static double Average(std::span<const CalcBarRecord> bars, size_t last, size_t length)
    {
        double sum = 0;
        for (const CalcBarRecord& bar : bars.subspan(last + 1 - length, length))
            sum += bar.close;
        return sum / static_cast<double>(length);
    }

    CMadeMarket market;
    CRobot robot;
    std::vector<std::string> messages;
};
