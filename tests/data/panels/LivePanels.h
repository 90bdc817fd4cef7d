#pragma once

// Panels in a page, with a quote host that trades a made-up morning.

#include "platform/ui/Robot.h"
#include "tests/data/panels/PanelFixture.h"
#include "tests/data/quote/Session.h"
#include "tests/data/UnitPage.h"

class CPanelsPage : public CUnitPage
{
public:
    CPanelsPage() : CUnitPage({ 1000, 700 }) {}

    void Show(std::string_view code, int market)
    {
        SendToUnits(WM_UNIT_SETCODE, static_cast<WPARAM>(g_stockTable->GetCodeIndex(code, market)));
        SendToUnits(WM_UNIT_RELOAD);
    }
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
