#include "data/zst/ZstUnit.h"

#include "data/pages/ChartStates.h"
#include "data/records/ExtendedMarkets.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/LinkState.h"
#include "data/store/settings/UserSettings.h"
#include "modules/api/IsGiven.h"

#include <algorithm>

static const UnitClass<CZstUnit> intradayChart(ZST_UNIT);

CZstUnit::CZstUnit(const UnitCreateBlock* block) : CUnit(block)
{
    m_layout.SetYAxisMode(Style == ZST_CELL && g_settings.multiWithoutLeftAxis ? 1 : 0);
    SelectPaneIndicator();
    if (!g_charts.mainIndicator.empty()) {
        m_indicators.m_main.SelectIndicator(g_charts.mainIndicator);
        m_indicators.m_showsMain = g_charts.hasMainIndicator;
    }
    m_layout.SetSessions(Sessions, -1, 0);
    if (!Host || !Host->m_hWnd || IsSmallChart(Style))
        return;
    m_tip.CreateFor(Host);
    LayoutSwitchBars();
}

CZstUnit::~CZstUnit() { EndDrag(); }

CZstUnit::DayMinute CZstUnit::ToDayMinute(ZstPlace place) const
{
    constexpr int auction = 30;
    const int minute = m_layout.RecordToMinute(place.record) + 1;
    return { m_layout.m_extraDays - place.day, place.record == 0 ? minute - auction : minute };
}

void CZstUnit::PrepareScales()
{
    if (!Code)
        return;
    m_layout.ScalePrices(*this, m_minutes);
    m_minutes.RepairAverages();
    m_layout.ScaleAverages(*this, m_minutes);
    m_layout.ScaleIndicators(m_indicators.m_pane, m_indicators.GetMain());
    m_layout.ScalePanes(*this, m_minutes);
    m_alarm = g_charts.findPriceAlarm ? g_charts.findPriceAlarm(Code) : ChartStates::PriceAlarm();
}
