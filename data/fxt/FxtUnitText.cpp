// One bar in words, the tip at the mouse, and the state that other windows follow.

#include "data/bridge/ModuleBars.h"
#include "data/fxt/FxtUnit.h"
#include "data/fxt/KlineBars.h"
#include "data/records/ExtendedMarkets.h"
#include "data/store/history/BarFiles.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/NumberText.h"
#include "data/store/table/StockTable.h"
#include "data/store/table/Turnover.h"
#include "modules/api/IsGiven.h"
#include "platform/base/SinglePrecision.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace
{

// Puts one bar into words, finds the tip for a point in the chart, and publishes the cursor for
// others to follow. GetCursorBar picks the bar, UpdateBarTexts has FormatBarValues fill the title
// record from it, and DescribeBar uses the same formatter for the tip. BuildCursorTip asks titles
// first, then the marks in the main pane, then the series, and stops at the first answer. Some
// fields of a bar change their meaning with the market, so the kind of instrument must be known
// before they are read.
constexpr double present = 0.0001;
constexpr int tipReach = 6; // pixels between the mouse and what it asks about

// Only the choice of unit uses the absolute value, the sign stays: 25000 gives 2.500万, -250000000
// gives -2.500亿.
std::string WithUnit(double value)
{
    const double size = std::abs(value); // money flows out, too
    if (size >= 1e8)
        return text::Format("%.3f亿", value * 1e-8);
    return size < 10000 ? text::Format("%.3f", value) : text::Format("%.3f万", value * 0.0001);
}

// Needs series.info to be set; BuildTitleTip tests it before calling.
std::string DescribeFormula(const FxtSeries& series)
{
    const char* kind = series.kind == SystemFormula ? "交易系统:" : series.kind == ColorBarFormula ? "五彩K线:" : "特色图:";
    return kind + series.info->code + "\r\n" + series.info->name;
}

} // namespace

bool CFxtUnit::IsFuture() const { return IsExtended && Code && Code->kind == FuturesClass; }
bool CFxtUnit::IsHongKongShare() const { return IsExtended && Code && Code->kind == HongKongClass; }

// The keyboard's cursor goes before the mouse, and without either the last bar counts. An empty
// chart yields 0 although no such bar exists, so callers must check the count, as FormatBarValues
// does.
int CFxtUnit::GetCursorBar() const
{
    const int bar = m_keyCursorOn ? m_cursorBar : m_cursorOn ? m_firstBar + XToVisibleBar(m_cursorPt.x) : m_barCount - 1;
    return std::clamp(bar, 0, std::max(m_barCount - 1, 0));
}

// The value at a place in the chart. The keyboard's cursor stands exactly on a close, so that price is told instead of the rounded
// one of the pixel.
double CFxtUnit::GetValueAt(CPoint at) const
{
    if (m_keyCursorOn && m_cursorBar < m_barCount && at.y == BarPoint(m_cursorBar - m_firstBar).y)
        return static_cast<double>(Bars()[static_cast<size_t>(m_cursorBar)].close);
    // The pane is looked up at the left edge of the drawing area, so only the height of the point
    // matters. A height outside the panes is read on the scale of pane 0.
    return YToValue(std::max(PaneAt({ m_rcDraw.left, at.y }), 0), at.y);
}

// m_cursorValue has to be set first, because FormatBarValues copies it into the record. When there
// is no bar to describe, the record is emptied so that old figures do not stay.
void CFxtUnit::UpdateBarTexts()
{
    if (m_barCount > 0)
        m_cursorValue = HasCursor() ? static_cast<float>(GetValueAt(m_cursorPt)) : Bars().back().close;
    if (!FormatBarValues(GetCursorBar(), m_titleItems))
        m_titleItems = {};
    UpdateDataWindow();
}

// Futures outside minute periods are measured from the settlement price, whose float bits lie in
// tailWord. Without one the close is used, and 0 means that neither is given.
float CFxtUnit::GetBasePrice(const DayRecord& before) const
{
    const float settlement = IsFuture() && !IsMinutePeriod() ? std::bit_cast<float>(std::uint32_t { before.tailWord }) : 0;
    return IsGiven(settlement) ? settlement : IsGiven(before.close) ? before.close : 0;
}

// Minute bars carry a packed dateWord that must be unpacked; other bars hold the date as a plain
// number.
int CFxtUnit::GetBarDate(int bar) const
{
    const DayRecord& wanted = Bars()[static_cast<size_t>(bar)];
    return IsMinutePeriod() ? MinuteDateToInt(wanted.dateWord) : wanted.date;
}

// As the shares were then: the volumes of adjusted bars may count what has become of them. Bars of rises and falls hold several days
// each, for which there are no others.
std::span<const DayRecord> CFxtUnit::GetTradedBars() const
{
    // Both lists end at the newest bar, so the raw one is cut at its front: of 500 raw bars for
    // 300 shown, those from 200 on are taken. An index into Bars() then fits here as well. The
    // span is valid only as long as the vector behind it is unchanged.
    const size_t count = Bars().size();
    return m_kLineStyle == 0 && m_pRawBars.size() >= count ? std::span(m_pRawBars).last(count) : std::span(Bars());
}

double CFxtUnit::GetTradedCount(int bar) const { return GetScaledCount(GetTradedBars()[static_cast<size_t>(bar)]); }

std::string CFxtUnit::FormatBarVolume(const DayRecord& bar) const
{
    constexpr double longest = 1e8;
    // Code is read without a test for extended markets, so callers must have checked it.
    const bool hasNone = IsExtended ? Code->kind == CurrencyClass || Code->kind == IndexClass : IsIndex && IsMinutePeriod();
    if (hasNone)
        return "--";
    const double lots = GetBarVolume(bar, m_period) / GetBarUnitsPerLot(Code);
    // An index is always told in 万, other instruments only above 1e8 lots: 123456 lots of an index
    // become 12.3万.
    if (IsIndex || lots > longest)
        return text::Format("%.1f万", lots * 0.0001);
    return FormatDecimals(lots, IsShareKind && !IsExtended ? 1 : 0);
}

// On false the record is left as it was. True does not promise all fields: those that do not
// apply, or have no previous close to start from, stay empty, and DescribeBar goes by that.
bool CFxtUnit::FormatBarValues(int number, BarTextRecord& texts) const
{
    if (m_barCount == 0 || !Code || number < 0 || number >= m_barCount)
        return false;
    const std::vector<DayRecord>& bars = Bars();
    const DayRecord& bar = bars[static_cast<size_t>(number)];
    const int decimals = std::clamp(PriceDecimals, 0, 4);
    texts = {};
    texts.code = text::Field(Code->code);
    texts.name = text::Field(Code->name);
    texts.date = FormatBarTime(bar, true);
    texts.value = WithUnit(static_cast<double>(m_cursorValue));
    texts.open = FormatDecimals(static_cast<double>(bar.open), decimals);
    texts.high = FormatDecimals(static_cast<double>(bar.high), decimals);
    texts.low = FormatDecimals(static_cast<double>(bar.low), decimals);
    texts.close = FormatDecimals(static_cast<double>(bar.close), decimals);
    texts.volume = FormatBarVolume(bar);

    const bool isFuture = IsFuture();
    // For futures the field amount holds the bits of an unsigned open interest, not a float, so it
    // must be reinterpreted and not converted. For the others the lower bound on the factor
    // prevents a division by zero.
    if (isFuture)
        texts.openInterest = text::Trim(FormatVolume(std::bit_cast<std::uint32_t>(bar.amount)));
    else
        texts.amount =
            text::Trim(FormatAmount(static_cast<double>(bar.amount) / std::max(static_cast<double>(Code->amountFactor), present)));
    // The field turnover has three sources: futures put their settlement price there, Hong Kong
    // shares and domestic shares a rate. DescribeBar picks its label to match.
    if (isFuture) {
        const double settlement = std::bit_cast<float>(std::uint32_t { bar.tailWord });
        texts.turnover = IsGiven(settlement) ? FormatDecimals(settlement, decimals) : "--";
    } else if (IsExtended) {
        // Dividing by 100 gives a percentage for a float counted in ten thousands: a volume of
        // 1000000 with a float of 5000 makes 2.00%.
        if (const double floating = GetFloatShares(*Code); IsHongKongShare() && floating > 1)
            texts.turnover = FormatDecimals(GetBarVolume(bar, m_period) / floating / 100, 2) + "%";
    } else if (!IsIndex && g_stockTable) {
        // The capital is that of the bar's own date, and GetTradedCount takes the raw volume, so
        // both sides of the rate belong to the same day.
        const ShareCapital capital = g_stockTable->GetShareCapitalAt(Code, GetBarDate(number));
        if (capital.floating > 1) {
            texts.turnover =
                FormatDecimals(GetTurnoverRate(Code, GetTradedCount(number), static_cast<double>(capital.floating), m_period), 2) + "%";
            texts.floatShares = text::Trim(FormatWanValue(static_cast<int>(capital.floating)));
        }
    }

    // The first bar has none before it. Only when it is today's, outside minute periods, can Code
    // supply the previous close; otherwise it stays 0. Later bars fall back on their own open.
    double previous = 0;
    if (number > 0) {
        previous = static_cast<double>(GetBasePrice(bars[static_cast<size_t>(number - 1)]));
        if (!IsGiven(previous))
            previous = static_cast<double>(bar.open);
    } else if (!IsMinutePeriod() && bar.date == GetTradingDate()) {
        previous = static_cast<double>(Code->prevClose);
    }
    // At least three decimals, so 12.4 reads 12.400 even where prices have two.
    texts.previousClose = FormatDecimals(previous, std::max(decimals, 3));
    texts.isOrderedVolume = IsDsMarket50To53;
    // Everything below needs the previous close as its base. The changes stay empty without it,
    // and the bar still counts as described.
    if (!IsGiven(previous))
        return true;
    const double open = static_cast<double>(bar.open), high = static_cast<double>(bar.high), low = static_cast<double>(bar.low),
                 close = static_cast<double>(bar.close);
    const auto percent = [previous](double from, double to) { return FormatDecimals(PercentBetween(from, to, previous), 2) + "%"; };
    texts.openChange = percent(previous, open);
    texts.change = FormatDecimals(close - previous, decimals);
    texts.changePercent = percent(previous, close);
    texts.range = FormatDecimals(high - low, decimals);
    texts.rangePercent = percent(low, high);
    return true;
}

// The tip at a buying or selling mark of a trade system. Coloured bars have no marks; they are explained at the places of the first
// two.
bool CFxtUnit::BuildSignalTip(const FxtSeries& series, int bar, int y, std::string& tip) const
{
    const bool isSystem = series.kind == SystemFormula;
    // Other kinds get 0 marks, so the loop does not run for them.
    const size_t marks = isSystem ? std::size(SignalMarks) : series.kind == ColorBarFormula ? 2 : 0;
    const auto place = static_cast<size_t>(bar);
    for (size_t j = 0; j < std::min(series.lines.size(), marks); ++j) {
        // A line can be shorter than the bars, so its length is tested before the value is read.
        // The reach is exclusive: 5 pixels away still hits, 6 does not.
        if (place >= series.lines[j].size() || !IsSignal(series.lines[j][place]) || std::abs(GetSignalY(j, Bars()[place]) - y) >= tipReach)
            continue;
        tip = isSystem ? series.name + ":" + SignalMarks[j].text : DescribeFormula(series);
        return true;
    }
    return false;
}

// The tip at a title explains the formula. Titles of indicators have none, since a window of their own explains them.
bool CFxtUnit::BuildTitleTip(const FxtPane& pane, int number, CPoint at, std::string& tip) const
{
    // The slot in a hit is checked against the series the pane has now before it is used as an
    // index.
    for (const TitleItem& title : m_titleHits) {
        if (title.pane != number || title.kind == IndicatorFormula || !title.rect.PtInRect(at)
            || title.slot >= static_cast<int>(pane.series.size()) || !pane.series[static_cast<size_t>(title.slot)]->info)
            continue;
        tip = DescribeFormula(*pane.series[static_cast<size_t>(title.slot)]);
        return true;
    }
    return false;
}

bool CFxtUnit::BuildLineTip(const FxtSeries& series, int bar, const ValueMap& map, int y, std::string& tip) const
{
    if (!series.IsIndicator() || !series.info)
        return false;
    for (size_t j = 0; j < series.lines.size(); ++j) {
        // A bar beyond the end of a line is treated like a gap in it.
        const float value = static_cast<size_t>(bar) < series.lines[j].size() ? series.lines[j][static_cast<size_t>(bar)] : NoValue;
        if (IsNoValue(value) || series.GetStyle(static_cast<int>(j)) == TitleOnly
            || std::abs(map(static_cast<double>(value)) - y) >= tipReach)
            continue;
        // The names come from the formula, so info must describe at least as many lines as the
        // series holds.
        tip = series.name + "(" + series.info->lines[j].name
            + "):" + FormatDecimals(static_cast<double>(value), GetLineDecimals(*series.info));
        return true;
    }
    return false;
}

std::string CFxtUnit::DescribeBar(int bar) const
{
    BarTextRecord texts;
    FormatBarValues(bar, texts);
    std::string tip = texts.date + "\n开盘:" + texts.open + "\n最高:" + texts.high + "\n最低:" + texts.low + "\n收盘:" + texts.close
        + "\n总量:" + texts.volume;
    if (!texts.turnover.empty())
        tip += (IsFuture() ? "\n结算:" : "\n换手:") + texts.turnover;
    // An empty openInterest marks an instrument that is not a future, which gets its amount
    // instead.
    tip += texts.openInterest.empty() ? "\n总额:" + texts.amount : (texts.isOrderedVolume ? "\n订货:" : "\n持仓:") + texts.openInterest;
    if (!texts.change.empty())
        tip += "\n涨跌:" + texts.change + "\n涨幅:" + texts.changePercent;
    // The name is needed only when overlaid instruments could be meant as well.
    return GetOverlays().empty() ? tip : texts.name + "\n" + tip;
}

std::string CFxtUnit::DescribeOverlaidBar(const CodeRecord* code, const DayRecord& bar) const
{
    const std::string name = code ? std::string(text::Field(code->name)) : "";
    // Without a code the name stays empty and the chart's own decimals apply.
    const int decimals = code ? GetPriceDecimals(code) : PriceDecimals; // a fund over a share has one more
    return text::Format("%s\n%s\n开盘:%.*f\n最高:%.*f\n最低:%.*f\n收盘:%.*f\n总量:%.0f", name.c_str(), FormatBarTime(bar, false).c_str(),
        decimals, static_cast<double>(bar.open), decimals, static_cast<double>(bar.high), decimals, static_cast<double>(bar.low), decimals,
        static_cast<double>(bar.close), GetBarVolume(bar, m_period) / GetBarUnitsPerLot(code));
}

bool CFxtUnit::BuildCursorTip(CPoint at, std::string& tip) const
{
    tip.clear();
    const int number = PaneAt(at);
    // The test of m_barsShown must stand before back(), which is undefined on an empty vector.
    if (number < 0 || !m_dataReady || m_barsShown < 1 || at.x > m_pXVisible.back() + HalfBody())
        return false;
    const FxtPane& pane = m_panes[static_cast<size_t>(number)];
    if (BuildTitleTip(pane, number, at, tip))
        return true;
    if (number == 0) {
        for (const auto& mine : m_mines) {
            // The marks are asked for a range of 8 pixels to each side of the mouse, turned into
            // bars. The left end stops at 0, so x = 5 covers 0 to 13.
            if (mine->BuildTipText(at.y, m_firstBar + XToVisibleBar(std::max(at.x - 8, 0)), m_firstBar + XToVisibleBar(at.x + 8), tip))
                return true;
        }
    }
    const int bar = m_firstBar + XToVisibleBar(at.x);
    int overlay = 0;
    for (int slot = 0; slot < static_cast<int>(pane.series.size()); ++slot) {
        const FxtSeries& series = *pane.series[static_cast<size_t>(slot)];
        const ValueMap y = MapOf(number, slot);
        if (BuildLineTip(series, bar, y, at.y, tip) || BuildSignalTip(series, bar, at.y, tip))
            return true;
        if (!series.IsKline() || static_cast<size_t>(bar) >= series.bars.size())
            continue;
        // Numbers the overlays in the order of GetOverlays(). It counts before the gap test, so an
        // overlay with a gap at this bar still uses up its number and the next one keeps its own
        // name.
        const int own = series.IsOverlay() ? overlay++ : -1;
        const DayRecord& record = series.bars[static_cast<size_t>(bar)];
        if (IsGapBar(record))
            continue;
        const int high = y(static_cast<double>(record.high)), low = y(static_cast<double>(record.low));
        // Takes the smaller and larger of the two heights, so the test holds whichever way the
        // scale runs.
        if (at.y < std::min(high, low) || at.y > std::max(high, low))
            continue;
        tip = own >= 0 ? DescribeOverlaidBar(GetOverlays()[static_cast<size_t>(own)], record) : DescribeBar(bar);
        return true;
    }
    return false;
}

void CFxtUnit::PublishCursorState(int y, int bar)
{
    KlineCursor& share = KlineCursorShare;
    // A pointer into the chart's own vector: it must be published again once the bars change. It
    // is null, like code, when there are none.
    share.bars = m_barCount > 0 ? Bars().data() : nullptr;
    share.barCount = m_barCount;
    share.period = m_period;
    share.bottomY = ValueToY(0, m_panes[0].displayBottom, 0);
    share.topY = ValueToY(0, m_panes[0].displayTop, 0);
    share.code = m_barCount > 0 ? Code : nullptr;
    // From here on the old values stay in place if there is no data, so bar, cursorY and closeY
    // mean something only together with a bars pointer that is set.
    if (!m_dataReady || m_barCount == 0)
        return;
    share.bar = std::clamp(bar, 0, m_barCount - 1);
    share.cursorY = y;
    share.closeY = ValueToY(0, static_cast<double>(Bars()[static_cast<size_t>(share.bar)].close), 0);
    // With overlays the pane's range covers more than this instrument, so the main series' own
    // extremes are given. On the percent scale the pane's range is kept.
    const bool hasOwnRange = m_axisMode != PercentScale && !GetOverlays().empty();
    share.high = hasOwnRange ? m_main->maxValue : m_panes[0].displayTop;
    share.low = hasOwnRange ? m_main->minValue : m_panes[0].displayBottom;
}
