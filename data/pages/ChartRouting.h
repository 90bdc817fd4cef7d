#pragma once

// What every window that holds charts does for them, be it a page or a dialog: menu commands become messages, and replies
// find the unit that asked.

#include "data/pages/ChartStates.h"
#include "data/pages/unit/Unit.h"

struct ChartMessage
{
    std::uint32_t message = 0; // 0: the unit would do nothing
    WPARAM wParam = 0;
};

bool IsChartCommand(int id);
ChartMessage GetChartMessage(int id, const CUnit* unit, int unitType);
bool OnChartCommand(int id, CUnit* unit, int unitType, CCmdUI* ui); // runs it, or tells its state; false: it is none of the charts

MultiDay& GetDayChoice(const CUnit& chart); // the window of a past day has one of its own
void ShowEarlierDays(CUnit& chart, int days);
void UpdateDayCountCommand(const MultiDay& choice, CCmdUI* ui);

struct ReplyTarget
{
    int slot = -1; // -1: it answers what was asked before, or by another window
    int sub = 0;
};
ReplyTarget FindReplyTarget(std::uint16_t requestId, int channel);
