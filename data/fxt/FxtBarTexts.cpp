// One bar of the K-line chart in words.

#include "data/fxt/FxtBars.h"
#include "data/fxt/KlineBars.h"
#include "data/pages/ChartStates.h"
#include "data/store/NumberText.h"
#include "data/store/history/BarAdjustment.h"
#include "data/store/history/BarFiles.h"
#include "data/store/history/DayReference.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/StockTable.h"
#include "data/store/table/TradingTime.h"
#include "data/store/table/Turnover.h"
#include "modules/api/IsGiven.h"
#include "platform/base/SinglePrecision.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <bit>
#include <cmath>

static constexpr double present = 0.0001;

bool CFxtBars::IsFuture() const { return m_unit.IsExtended && m_unit.Code && m_unit.Code->kind == FuturesClass; }

bool CFxtBars::IsHongKongShare() const { return m_unit.IsExtended && m_unit.Code && m_unit.Code->kind == HongKongClass; }

double CFxtBars::GetLastPrice(const DayRecord& bar) const
{
    const float settlement = IsFuture() && !IsMinutePeriod() ? std::bit_cast<float>(std::uint32_t { bar.tailWord }) : 0;
    return IsGiven(settlement) ? settlement : bar.close;
}

double CFxtBars::GetBasePrice(const DayRecord* before, const DayRecord& bar, int adjustType) const
{
    // Stored days may lack yesterday, and the bar before may be of the contract that the series stood for until then.
    const bool isToday = GetPeriod() == PeriodDay && bar.date == GetTradingDate();
    if (isToday && (!before || !IsBackward(adjustType)) && IsGiven(m_quote.prevClose))
        return m_quote.prevClose;
    if (!before)
        return 0;
    if (IsFuture() || IsLongPeriod(GetPeriod()))
        return GetLastPrice(*before);
    DayRecord from = *before, to = bar;
    from.date = GetBarDate(*before, GetPeriod());
    to.date = GetBarDate(bar, GetPeriod());
    return GetReferenceClose(*m_unit.Code, from, to, adjustType);
}

std::string CFxtBars::FormatBarVolume(const DayRecord& bar) const
{
    constexpr double longest = 1e8;
    const bool hasNone = m_unit.IsExtended ? IsOnlyQuoted(m_unit.Code->kind) : m_unit.IsIndex && IsMinutePeriod();
    if (hasNone)
        return "--";
    const double lots = GetBarVolume(m_unit.Code, bar, GetPeriod()) / GetBarUnitsPerLot(m_unit.Code);
    if (m_unit.IsIndex || lots > longest)
        return text::Format("%.1f万", lots * 0.0001);
    const bool hasOddLot = m_unit.IsShareKind && !m_unit.IsExtended && std::abs(lots - std::round(lots)) >= 0.05;
    return FormatDecimals(lots, hasOddLot ? 1 : 0);
}

std::string CFxtBars::FormatBarTime(const DayRecord& bar, bool isLong) const
{
    if (IsMinutePeriod()) {
        const int day = GetMonthDay(bar.dateWord);
        return text::Format("%02d/%02d %s", day / 100, day % 100, MinuteToHHMM(bar.minute).c_str());
    }
    return isLong ? FormatBarDate(bar.date) : FormatDateSep(bar.date, '/');
}

bool CFxtBars::FormatBarValues(int number, BarTextRecord& texts) const
{
    if (GetCount() == 0 || !m_unit.Code || number < 0 || number >= GetCount())
        return false;
    const std::vector<DayRecord>& bars = GetBars();
    const DayRecord& bar = bars[static_cast<size_t>(number)];
    const int decimals = std::clamp(m_unit.PriceDecimals, 0, 4);
    texts = {};
    texts.code = text::Field(m_unit.Code->code);
    texts.name = text::Field(m_unit.Code->name);
    texts.date = FormatBarTime(bar, true);
    texts.open = FormatDecimals(static_cast<double>(bar.open), decimals);
    texts.high = FormatDecimals(static_cast<double>(bar.high), decimals);
    texts.low = FormatDecimals(static_cast<double>(bar.low), decimals);
    texts.close = FormatDecimals(static_cast<double>(bar.close), decimals);
    texts.volume = FormatBarVolume(bar);

    const bool isFuture = IsFuture();
    if (isFuture)
        texts.openInterest = text::Trim(FormatVolume(std::bit_cast<std::uint32_t>(bar.amount)));
    else
        texts.amount =
            text::Trim(FormatAmount(static_cast<double>(bar.amount) / std::max(static_cast<double>(m_unit.Code->amountFactor), present)));
    if (isFuture) {
        const double settlement = std::bit_cast<float>(std::uint32_t { bar.tailWord });
        texts.turnover = IsGiven(settlement) ? FormatDecimals(settlement, decimals) : "--";
    } else if (m_unit.IsExtended) {
        if (const double floating = GetFloatShares(*m_unit.Code); IsHongKongShare() && floating > 1)
            texts.turnover = FormatDecimals(GetBarVolume(m_unit.Code, bar, GetPeriod()) / floating / 100, 2) + "%";
    } else if (!m_unit.IsIndex) {
        const ShareCapital capital = g_stockTable->GetShareCapitalAt(m_unit.Code, GetBarDate(bar, GetPeriod()));
        if (capital.floating > 1) {
            texts.turnover =
                FormatDecimals(GetTurnoverOfBar(*m_unit.Code, GetTradedBars(), static_cast<size_t>(number), GetPeriod()), 2) + "%";
            texts.floatShares = text::Trim(FormatWanValue(static_cast<int>(capital.floating)));
        }
    }

    const DayRecord* before = number > 0 ? &bars[static_cast<size_t>(number - 1)] : nullptr;
    double previous = m_style == 0 ? GetBasePrice(before, bar, GetAdjustType()) : before ? GetLastPrice(*before) : 0;
    const bool isTold = IsGiven(std::abs(previous)) || (before && m_unit.IsExtern); // a difference or a rate may be 0 and less
    if (before && !isTold)
        previous = static_cast<double>(bar.open);
    texts.previousClose = FormatDecimals(previous, std::max(decimals, 3));
    texts.isOrderedVolume = m_unit.IsDsMarket50To53;
    if (!isTold && !IsGiven(previous))
        return true;
    const double open = static_cast<double>(bar.open), high = static_cast<double>(bar.high), low = static_cast<double>(bar.low),
                 close = static_cast<double>(bar.close);
    const auto percent = [previous](double from, double to) {
        return IsGiven(previous) ? FormatDecimals(PercentBetween(from, to, previous), 2) + "%" : "--";
    };
    texts.openChange = percent(previous, open);
    texts.change = FormatDecimals(close - previous, decimals);
    texts.changePercent = percent(previous, close);
    texts.range = FormatDecimals(high - low, decimals);
    texts.rangePercent = percent(low, high);
    return true;
}
