#pragma once

// A page in a window of its own that shows the units which a test adds.

#include "data/pages/unit/UnitTypes.h"
#include "data/pages/UnitView.h"

class CUnitPage : public CUnitView
{
public:
    explicit CUnitPage(CSize size = { 1200, 800 }) : CUnitView(false), m_size(size)
    {
        m_frame.CreateEx(0, "View", "", WS_POPUP | WS_VISIBLE, { 0, 0, size.cx, size.cy }, nullptr, 0);
        CreateInFrame(&m_frame, nullptr, 1);
    }
    bool IsSlotShown(int, int) const override { return true; }
    void OnDraw(CDC*) override {}

    template <typename Unit>
    Unit& Add(int type, CRect place = {}, int style = 0, int hostOption = 0) // without a place it fills the page
    {
        if (place.IsRectEmpty())
            place = { {}, m_size };
        const int slot = Units.count;
        UnitTypes[static_cast<size_t>(slot)] = type;
        SetUnit(
            slot, MakeUnit({ .Host = this, .UnitTable = &Units, .UnitId = slot, .Type = type, .Style = style, .HostOption = hostOption }));
        CUnit& unit = *Units.units[slot];
        unit.ProcessMsg(WM_UNIT_PLACE, static_cast<WPARAM>(MAKELPARAM(place.left, place.top)), MAKELPARAM(place.Width(), place.Height()));
        return dynamic_cast<Unit&>(unit);
    }

private:
    CSize m_size;
    CWnd m_frame;
};
