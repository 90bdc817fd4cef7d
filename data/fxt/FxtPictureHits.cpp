// What lies under the mouse, and its tip.

#include "data/formula/indicators/FormulaRun.h"
#include "data/fxt/FxtPicture.h"
#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/store/NumberText.h"
#include "data/store/table/Instruments.h"
#include "platform/base/SinglePrecision.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <cmath>

namespace
{

// Finds what lies at a point of the picture, as a text for the tip (BuildCursorTip) or as a
// selection for a click (HitTest). Both go from the pane to its titles, then to the event marks of
// the main pane, and last through the series slot by slot; the first match wins, so the order of
// the checks decides what is found where things overlap. Trade marks are located by GetSignalY,
// which also places them when they are drawn. The methods are const and hand back their results
// through the return value and "tip".
constexpr int tipReach = 6;  // pixels between the mouse and what it asks about
constexpr int lineReach = 5; // and what a click means

// Needs series.info to be set. Any kind other than the two named gets the third heading.
std::string DescribeFormula(const FxtSeries& series)
{
    const char* kind = series.kind == SystemFormula ? "交易系统:" : series.kind == ColorBarFormula ? "五彩K线:" : "特色图:";
    return kind + series.info->code + "\r\n" + series.info->name;
}

} // namespace

// The tip at a buying or selling mark of a trade system. Coloured bars have no marks; they are explained at the places of the first
// two.
bool CFxtPicture::BuildSignalTip(const FxtSeries& series, int bar, int y, std::string& tip) const
{
    const bool isSystem = series.kind == SystemFormula;
    // The number of lines that can have a tip. It is 0 for other kinds, so the loop does not run
    // and the answer is false.
    const size_t marks = isSystem ? std::size(SignalMarks) : series.kind == ColorBarFormula ? 2 : 0;
    const auto place = static_cast<size_t>(bar);
    for (size_t j = 0; j < std::min(series.lines.size(), marks); ++j) {
        // Only the height is compared, as the bar already follows from the mouse's x. The length
        // is checked first because a line may end before this bar.
        if (place >= series.lines[j].size() || !IsSignal(series.lines[j][place])
            || std::abs(GetSignalY(j, m_bars.GetBars()[place]) - y) >= tipReach)
            continue;
        tip = isSystem ? series.name + ":" + SignalMarks[j].text : DescribeFormula(series);
        return true;
    }
    return false;
}

// The tip at a title explains the formula. Titles of indicators have none, since a window of their own explains them.
bool CFxtPicture::BuildTitleTip(const FxtPane& pane, int number, CPoint at, std::string& tip) const
{
    for (const TitleItem& title : m_titleHits) {
        // The slot is checked against the pane's series before it is used as an index, and a
        // series without info has nothing to explain.
        if (title.pane != number || title.kind == IndicatorFormula || !title.rect.PtInRect(at)
            || title.slot >= static_cast<int>(pane.series.size()) || !pane.series[static_cast<size_t>(title.slot)]->info)
            continue;
        tip = DescribeFormula(*pane.series[static_cast<size_t>(title.slot)]);
        return true;
    }
    return false;
}

// Lines are good for seven digits. The volume of an index has more, but the bar knows them.
double CFxtPicture::GetExactValue(float value, int bar) const
{
    // The bar's volume in lots, to compare with the line. For 123456789 lots a float holds
    // 123456792; the difference of 3 is within the tolerance of about 25, so the bar's own number
    // is shown. Values further off are taken as they are, less their noise.
    const double lots = GetBarVolume(m_unit.Code, m_bars.GetBar(bar), m_bars.GetPeriod()) / GetBarUnitsPerLot(m_unit.Code);
    constexpr double precision = 2e-7; // of a line, once it has been divided by the lot size
    return std::abs(double { value } - lots) <= lots * precision ? lots : WithoutNoise(value);
}

bool CFxtPicture::BuildLineTip(int pane, const FxtSeries& series, int bar, const ValueMap& map, int y, std::string& tip) const
{
    if (!series.IsIndicator() || !series.info)
        return false;
    for (size_t j = 0; j < series.lines.size(); ++j) {
        // A line too short for this bar counts as having no value there.
        const float value = static_cast<size_t>(bar) < series.lines[j].size() ? series.lines[j][static_cast<size_t>(bar)] : NoValue;
        // HitTest leaves out the same lines but is stricter about distance: 5 pixels away still
        // brings up the tip, while a click must be within 4.
        if (IsNoValue(value) || series.GetStyle(static_cast<int>(j)) == TitleOnly
            || std::abs(map(static_cast<double>(value)) - y) >= tipReach)
            continue;
        const ParameterValues parameters = GetParameterValues(*series.info, CalcInterface::SlotOfPeriod(m_bars.GetPeriod()));
        tip = series.name + "(" + series.info->lines[j].GetName(parameters)
            + "):" + FormatDecimals(GetExactValue(value, bar), GetLineDecimals(pane, series));
        return true;
    }
    return false;
}

std::string CFxtPicture::DescribeBar(int bar) const
{
    BarTextRecord texts;
    m_bars.FormatBarValues(bar, texts);
    std::string tip = texts.date + "\n开盘:" + texts.open + "\n最高:" + texts.high + "\n最低:" + texts.low + "\n收盘:" + texts.close
        + "\n总量:" + texts.volume;
    // One field serves two meanings: it is labelled as settlement for futures and as turnover rate
    // for others. Empty fields leave out their line.
    if (!texts.turnover.empty())
        tip += (m_bars.IsFuture() ? "\n结算:" : "\n换手:") + texts.turnover;
    // Open interest, where there is any, takes the place of the amount.
    tip += texts.openInterest.empty() ? "\n总额:" + texts.amount : (texts.isOrderedVolume ? "\n订货:" : "\n持仓:") + texts.openInterest;
    if (!texts.change.empty())
        tip += "\n涨跌:" + texts.change + "\n涨幅:" + texts.changePercent;
    // The name is needed only when other instruments are laid over the chart and the tip must say
    // whose bar it is.
    return m_panes.GetOverlays().empty() ? tip : texts.name + "\n" + tip;
}

std::string CFxtPicture::DescribeOverlaidBar(const CodeRecord* code, const DayRecord& bar) const
{
    const std::string name = code ? std::string(text::Field(code->name)) : "";
    // Without a code the tip has an empty name and uses the decimals of the chart's own
    // instrument.
    const int decimals = code ? GetPriceDecimals(code) : m_unit.PriceDecimals; // a fund over a share has one more
    // Each "%.*f" takes two arguments, first the decimals and then the price, so they must be
    // added or removed in pairs.
    return text::Format("%s\n%s\n开盘:%.*f\n最高:%.*f\n最低:%.*f\n收盘:%.*f\n总量:%.0f", name.c_str(),
        m_bars.FormatBarTime(bar, false).c_str(), decimals, static_cast<double>(bar.open), decimals, static_cast<double>(bar.high),
        decimals, static_cast<double>(bar.low), decimals, static_cast<double>(bar.close),
        GetBarVolume(code, bar, m_bars.GetPeriod()) / GetBarUnitsPerLot(code));
}

bool CFxtPicture::BuildCursorTip(CPoint at, std::string& tip) const
{
    tip.clear();
    // Asked before the pane and the bars, so the buttons have their tips even while no bars are
    // ready.
    if (const int command = HitCorner(at)) {
        tip = command == CommandToggleSidePanel ? "显隐行情信息" : "显隐图形标识";
        return true;
    }
    const int number = m_layout.PaneAt(at);
    // The number of bars is tested before the last middle is read. To the right of the last body
    // there is no tip.
    if (number < 0 || !m_bars.IsReady() || m_layout.m_barsShown < 1 || at.x > m_layout.m_middles.back() + m_layout.HalfBody())
        return false;
    const FxtPane& pane = m_layout.GetPane(number);
    if (BuildTitleTip(pane, number, at, tip))
        return true;
    if (number == 0 && HitMines(at, tip).isActive)
        return true;
    const int bar = m_layout.m_firstBar + m_layout.XToVisibleBar(at.x);
    int overlay = 0;
    for (int slot = 0; slot < static_cast<int>(pane.series.size()); ++slot) {
        const FxtSeries& series = *pane.series[static_cast<size_t>(slot)];
        const ValueMap y = m_layout.MapOf(number, slot);
        if (BuildLineTip(number, series, bar, y, at.y, tip) || BuildSignalTip(series, bar, at.y, tip))
            return true;
        if (!series.IsKline() || static_cast<size_t>(bar) >= series.bars.size())
            continue;
        const int own = series.IsOverlay() ? overlay++ : -1;
        const DayRecord& record = series.bars[static_cast<size_t>(bar)];
        if (IsGapBar(record))
            continue;
        const int high = y(static_cast<double>(record.high)), low = y(static_cast<double>(record.low));
        // The whole range from high to low counts, not just the body. On a flipped scale the high
        // has the larger y, hence min and max.
        if (at.y < std::min(high, low) || at.y > std::max(high, low))
            continue;
        tip = own >= 0 ? DescribeOverlaidBar(m_panes.GetOverlays()[static_cast<size_t>(own)], record) : DescribeBar(bar);
        return true;
    }
    return false;
}

// ---- What lies under the mouse

FxtSelection CFxtPicture::HitTest(CPoint at) const
{
    const int number = m_layout.PaneAt(at);
    if (number < 0)
        return {};
    // Unlike for the tip, titles of indicators count here, and the title's line is passed on as
    // well.
    for (const TitleItem& title : m_titleHits) {
        if (title.pane == number && title.rect.PtInRect(at)) {
            return { true, title.pane, title.slot, title.line, title.kind };
        }
    }
    // A negative sum would turn into a huge number here and so fail the comparisons with the sizes
    // below.
    const size_t bar = static_cast<size_t>(m_layout.m_firstBar + m_layout.XToVisibleBar(at.x));
    const FxtPane& pane = m_layout.GetPane(number);
    std::string tip;
    // The text is thrown away; HitMines finds a mark by asking for its tip, so it needs somewhere
    // to put it.
    if (const FxtSelection mine = number == 0 ? HitMines(at, tip) : FxtSelection(); mine.isActive)
        return mine;
    for (int slot = 0; slot < static_cast<int>(pane.series.size()); ++slot) {
        const FxtSeries& series = *pane.series[static_cast<size_t>(slot)];
        const ValueMap y = m_layout.MapOf(number, slot);
        if (HitSignalIcons(number, slot, static_cast<int>(bar), at)) {
            return { true, number, slot, 0, series.kind };
        }
        if (series.IsKline() && bar < series.bars.size() && !IsGapBar(series.bars[bar])
            && IsBetweenValues(number, series.bars[bar].high, series.bars[bar].low, slot, at.y)) {
            // Coloured bars stand for the formula that colours them.
            const FxtSeries* colors = number == 0 && !series.IsOverlay() ? m_panes.FindSeries(0, ColorBarFormula) : nullptr;
            // A selection holds a slot, but FindSeries gives a pointer. The series is looked up by
            // its address, and its distance from the beginning is the slot: the third one gives 2.
            const auto found = std::ranges::find(pane.series, colors, &FxtSeriesPtr::get);
            return { true, number, colors ? static_cast<int>(found - pane.series.begin()) : slot, 0,
                colors ? std::uint8_t { ColorBarFormula } : KlineSeries };
        }
        for (int j = 0; series.IsIndicator() && j < static_cast<int>(series.lines.size()); ++j) {
            const std::vector<float>& values = series.lines[static_cast<size_t>(j)];
            if (bar >= values.size() || IsNoValue(values[bar]) || series.GetStyle(j) == TitleOnly
                || std::abs(y(static_cast<double>(values[bar])) - at.y) >= lineReach)
                continue;
            return { true, number, slot, j, IndicatorFormula };
        }
    }
    return {};
}

bool CFxtPicture::IsBetweenValues(int pane, float a, float b, int slot, int y) const
{
    const ValueMap map = m_layout.MapOf(pane, slot);
    // The braces matter: with a list std::minmax returns values, while with two plain arguments it
    // would return references to temporaries that are gone after this line.
    const auto [top, bottom] = std::minmax({ map(static_cast<double>(a)), map(static_cast<double>(b)) });
    return y >= top && y <= bottom;
}

// The marks of a trade system: in the order of its lines, where each stands from the bar's end.
bool CFxtPicture::HitSignalIcons(int pane, int slot, int bar, CPoint at) const
{
    constexpr int reach = 6;
    const FxtSeries& series = *m_layout.GetPane(pane).series[static_cast<size_t>(slot)];
    // The bar is checked here, before GetBar is asked for it; the lines may be shorter still and
    // are checked one by one.
    if (series.kind != SystemFormula || bar < 0 || bar >= m_bars.GetCount())
        return false;
    const DayRecord& record = m_bars.GetBar(bar);
    // GetSignalY looks up SignalMarks by this index, so lines beyond the table are left out.
    for (size_t j = 0; j < std::min(series.lines.size(), std::size(SignalMarks)); ++j) {
        if (static_cast<size_t>(bar) < series.lines[j].size() && IsSignal(series.lines[j][static_cast<size_t>(bar)])
            && std::abs(GetSignalY(j, record) - at.y) < reach)
            return true;
    }
    return false;
}

// Marks are wider than most bars, and lie over each other.
FxtSelection CFxtPicture::HitMines(CPoint at, std::string& tip) const
{
    constexpr int reach = 8;
    FxtSelection hit;
    // One more than the reach, so that a mark exactly 8 pixels away is still accepted.
    int nearest = reach + 1;
    const int last = m_layout.m_firstBar + m_layout.XToVisibleBar(at.x + reach);
    // Looks at all bars within reach on both sides, from left to right, and starts no earlier than
    // the first one shown.
    for (int bar = m_layout.m_firstBar + std::max(m_layout.XToVisibleBar(at.x - reach), 0); bar <= last; ++bar) {
        const int distance = std::abs(m_layout.XOfBar(bar) - at.x);
        const auto hasMark = [&](const auto& mine) { return mine->BuildTipText(at.y, bar, tip); };
        // The distance is tested first because asking a mark may write to "tip", and a farther bar
        // must not replace the text of a nearer one. With marks 6 pixels to the left and 2 to the
        // right, the second takes over. At equal distance the left one stays, and within a bar the
        // first in m_marks.events wins.
        const auto mine = distance < nearest ? std::ranges::find_if(m_marks.events, hasMark) : m_marks.events.end();
        if (mine == m_marks.events.end())
            continue;
        nearest = distance;
        // Marks belong to no series, so pane, slot and line are 0 and only the kind and the item
        // tell them apart.
        hit = { true, 0, 0, 0, static_cast<std::uint8_t>((*mine)->GetKind()), (*mine)->GetRecord((*mine)->GetMineAt(bar))->item };
    }
    return hit;
}

int CFxtPicture::HitCorner(CPoint at) const
{
    // 0 stands for neither button, which BuildCursorTip relies on when it uses the result as a
    // condition.
    return m_rcMaxButton.PtInRect(at) ? CommandToggleSidePanel : m_rcDiamondButton.PtInRect(at) ? CommandToggleTradeMarks : 0;
}
