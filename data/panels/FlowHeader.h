#pragma once

// Above a list of trades: the net buying of the day and of the last days, by all and by large orders. With its tip.

#include "data/controls/MyToolTipCtrl.h"
#include "data/controls/TextSheet.h"
#include "data/pages/unit/Unit.h"

class CFlowHeader
{
public:
    CFlowHeader(const CUnit& unit, std::uintptr_t tipId);

    int Paint(CTextSheet& sheet, bool isReplay = false); // gives where the list begins
    // True for what is about it alone: the mouse, and the past days, which it asks for when its unit loads.
    bool ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam);
    void Forget();

private:
    bool IsWanted() const;
    void TrackTip(CPoint at); // in the unit

    const CUnit& m_unit;
    const std::uintptr_t m_tipId;
    CRect m_tipArea;
    CMyToolTipCtrl m_tip;
};
