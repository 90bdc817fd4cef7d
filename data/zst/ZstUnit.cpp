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
    SetYAxisMode(Style == ZST_CELL && g_settings.multiWithoutLeftAxis ? 1 : 0);
    m_dayClosed = g_HostOptions.closedDay != 0;
    SelectPaneIndicator();
    if (!g_charts.mainIndicator.empty()) {
        m_mainIndex.SelectIndicator(g_charts.mainIndicator);
        m_showMainIndex = g_charts.hasMainIndicator;
    }
    SetSessions(Sessions, -1, 0);
    if (!Host || !Host->m_hWnd || IsSmallChart(Style))
        return;
    m_tip.CreateFor(Host);
    LayoutSwitchBars();
}

CZstUnit::~CZstUnit() { EndDrag(); }

std::vector<const CodeRecord*> CZstUnit::GetOverlays() const
{
    std::vector<const CodeRecord*> codes;
    for (int i = 0; i < m_overlayCount; ++i) {
        if (const CodeRecord* code = GetOverlayCode(i))
            codes.push_back(code);
    }
    return codes;
}

bool CZstUnit::IsOpenFund() const { return IsExtended && (Code->kind == OpenFundClass || Code->kind == MoneyFundClass); }

int CZstUnit::GetElapsedMinutes()
{
    if (!IsExtended)
        return GetElapsedTradeMinutes(Sessions);
    m_dayClosed = IsBarClosed(&m_quoteExtra);
    return IsOpenFund() ? 0 : GetDsElapsedMinutes(DsTime, m_dayClosed);
}

int CZstUnit::GetDayDate(int day) const
{
    if (day < m_extraDays && m_days[static_cast<size_t>(day)].date > 0)
        return m_days[static_cast<size_t>(day)].date;
    if (Value > 0)
        return Value;
    return IsExtended ? m_quoteExtra.date : g_state.tradingDate;
}

CZstUnit::DayMinute CZstUnit::XToDayMinute(int x) const
{
    constexpr int auction = 30;
    const Place place = XToPlace(x);
    const int minute = RecordToMinute(place.record) + 1;
    return { m_extraDays - place.day, place.record == 0 ? minute - auction : minute };
}

const ZstMinuteRecord* CZstUnit::GetRecord(Place place) const
{
    if (place.record < 0 || place.record >= GetMinutesShown(place.day))
        return nullptr;
    const auto record = static_cast<size_t>(place.record);
    if (place.day >= m_extraDays)
        return &m_today[record];
    const ZstEarlierDay& day = m_days[static_cast<size_t>(place.day)];
    return day.minutes && IsGiven(day.prevClose) ? &(*day.minutes)[record] : nullptr;
}

float CZstUnit::GetPrevClose(int day) const { return day < m_extraDays ? m_days[static_cast<size_t>(day)].prevClose : m_quote.prevClose; }

void CZstUnit::RecalcAverageLine()
{
    double volume = 0, amount = 0;
    for (int i = 0; i < m_minuteCount; ++i) {
        ZstMinuteRecord& minute = m_today[static_cast<size_t>(i)];
        volume += minute.volume;
        amount += static_cast<double>(minute.price) * minute.volume;
        minute.average = IsGiven(volume) ? static_cast<float>(amount / volume) : m_quote.prevClose;
    }
}

const char* CZstUnit::GetVolumeCaption() const
{
    if (IsFhMarket)
        return "成交额(千)";
    return IsIndex ? "成交额(万)" : "成交量";
}

bool CZstUnit::IsVolumeShown() const
{
    if (IsOpenFund())
        return false;
    return !IsExtended || (Code->kind != CurrencyClass && (Code->kind != IndexClass || Market == HongKongIndexMarket));
}

// The average is what was paid divided by the volume. It tells nothing where there are no volumes, nor for bonds, which are traded
// in too many ways.
bool CZstUnit::IsAverageShown() const { return (!IsIndex || m_isBreadthIndex) && !IsHkOrHg && !IsBondKind && IsVolumeShown(); }
