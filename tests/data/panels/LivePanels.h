#pragma once

// Panels in a page, with a quote host that trades a made-up morning.

#include "data/pages/unit/UnitTypes.h"
#include "data/pages/UnitView.h"
#include "platform/ui/Robot.h"
#include "tests/data/panels/PanelFixture.h"
#include "tests/data/quote/Session.h"

class CPanelsPage : public CUnitView
{
public:
    CPanelsPage() : CUnitView(false)
    {
        m_frame.CreateEx(0, "View", "", WS_POPUP | WS_VISIBLE, { 0, 0, 1000, 700 }, nullptr, 0);
        CreateInFrame(&m_frame, nullptr, 1);
    }
    bool IsSlotShown(int, int) const override { return true; }
    void OnDraw(CDC*) override {}

    template <typename Unit>
    Unit& Add(int type, const CRect& place, int style = 0)
    {
        const int slot = Units.count;
        const UnitCreateBlock block { .Host = this, .UnitTable = &Units, .UnitId = slot, .Type = type, .Style = style };
        UnitTypes[static_cast<size_t>(slot)] = type;
        SetUnit(slot, MakeUnit(block));
        Units.units[slot]->ProcessMsg(
            WM_UNIT_PLACE, static_cast<WPARAM>(MAKELPARAM(place.left, place.top)), MAKELPARAM(place.Width(), place.Height()));
        return dynamic_cast<Unit&>(*Units.units[slot]);
    }
    void Show(std::string_view code, int market)
    {
        SendToUnits(WM_UNIT_SETCODE, static_cast<WPARAM>(g_stockTable->GetCodeIndex(code, market)));
        SendToUnits(WM_UNIT_RELOAD);
    }

private:
    CWnd m_frame;
};

class LivePanels : public testing::Test
{
protected:
    LivePanels() : session(TheHost().MainPort(), TheHost().SecondPort())
    {
        g_settings = {};
        session.supervisor.SetReceiver(KindComView, session.windows.Add([this](std::uint32_t message, WPARAM wParam, LPARAM lParam) {
            return page.SendMessage(message, wParam, lParam);
        }));
        isConnected = session.Connect(0) && session.Connect(1);
        g_state.tradingDate = MadeMarketDate;
    }

    CTestMarket market;
    CTestSession session;
    CPanelsPage page;
    bool isConnected = false;
};
