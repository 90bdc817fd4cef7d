#include "data/formula/alarms/WarnSignal.h"

#include "data/formula/alarms/AlarmSettings.h"
#include "data/store/table/TradingTime.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Text.h"

#include <cstring>

namespace
{

constexpr const char* KindNames[WarnKindCount] = {
    "大买挂盘", "大卖挂盘", "量比突破", "价幅突破", "价幅跌破", "大量成交", "巨额成交", "单笔异涨",
    "单笔异跌", "低开长阳", "高开长阴", "今日新高", "今日新低", "价位上破", "价位下破", "换手突破",
    "高折溢率", "封涨停板", "封跌停板", "打开涨停", "打开跌停", "涨停至跌停", "跌停至涨停", "连续大量",
    "分时线金叉", "分时线死叉",
};

constexpr WarnKind RisingKinds[] = {
    WarnRiseBand, WarnJumpUp, WarnLongRise, WarnNewHigh, WarnUpBreak, WarnLimitUp, WarnLimitDownOpened, WarnLimitDownToUp,
};
constexpr WarnKind FallingKinds[] = { WarnFallBand, WarnJumpDown, WarnLongFall, WarnNewLow, WarnDownBreak, WarnLimitDown };
constexpr WarnKind TradeKinds[] = { WarnBigVolume, WarnHugeAmount, WarnVolumeSeries };

} // namespace

RadarSignalRecord RadarSignalRecord::Now(const CodeRecord& code, const QuoteRecord& quote, int kind)
{
    RadarSignalRecord signal {
        .index = g_stockTable->GetGlobalIndex(&code),
        .price = quote.last,
        .volume = quote.currentVolume,
        .side = GetTradeSide(quote),
        .kind = kind,
    };
    GetServerLocalTime(&signal.time);
    return signal;
}

bool RadarSignalRecord::IsSame(const RadarSignalRecord& other) const
{
    return index == other.index && kind == other.kind && std::memcmp(&time, &other.time, sizeof time) == 0;
}

std::string RadarSignalRecord::GetTimeText() const { return text::Format("%02d:%02d", time.wHour, time.wMinute); }

std::string GetWarnKindName(int kind)
{
    if (kind < WarnFirstFormula)
        return kind >= 0 && kind < WarnKindCount ? KindNames[kind] : "";

    const tag_INDEXINFO* formula = g_formulas->GetIndexInfo(ConditionFormula, kind - WarnFirstFormula);
    const std::string_view name = text::Trim(formula->name);
    return std::string(name.size() < 2 ? text::Trim(formula->code) : name);
}

WarnColorClass GetWarnKindColorClass(int kind, int side)
{
    const auto isAmong = [kind](const auto& kinds) { return std::ranges::count(kinds, kind) > 0; };
    if (isAmong(RisingKinds) || (isAmong(TradeKinds) && side == WarnSideBought))
        return WarnRising;
    if (isAmong(FallingKinds) || (isAmong(TradeKinds) && side == WarnSideSold))
        return WarnFalling;
    return WarnNeutral;
}

int GetTradeSide(const QuoteRecord& quote)
{
    constexpr int sideBits = 3;
    return quote.flags & sideBits;
}

bool HasPrices(const QuoteRecord& quote) { return IsGiven(quote.last) && IsGiven(quote.prevClose); }

float GetEarlierPrice(const CodeRecord& code, const QuoteRecord& quote)
{
    constexpr float mostPercent = 99;
    return std::abs(code.speed) < mostPercent ? quote.last / (code.speed / 100 + 1) : quote.last;
}
