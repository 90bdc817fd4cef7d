/*
 * One class serves two units, a bar chart and a pair of nested dials with a table, told apart by
 * m_isVane. Day statistics come from the stock table into m_days, on loading, on a reply or on a
 * push. PaintSheet picks the day to end with, sums three horizons into m_sums and sets m_isDrawn;
 * PaintGround and the help tip rely on that flag, so PaintSheet has to run first. Following the
 * chart's cursor changes only m_shownDate and repaints from the days already held.
 */
#include "data/panels/ZlgjtUnit.h"

#include "data/pages/ChartStates.h"
#include "data/pages/unit/UnitTypes.h"
#include "data/quote/QuoteProtocol.h"
#include "data/store/history/BarFiles.h"
#include "data/store/LinkRules.h"
#include "data/store/NumberText.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/StockTable.h"
#include "platform/base/Text.h"
#include "platform/ui/Art.h"

#include <cmath>
#include <utility>

namespace
{

constexpr int flowReply = 0;
constexpr int rowHeight = 19, textDrop = 4;
// The outer ring is darkened more than the inner disc, so the two stay apart though they share
// their colours.
constexpr double activeShade = 0.6, mainShade = 0.9;

constexpr int helpIcon = 9230, iconSize = 16;
const Icons icons { { helpIcon, "M1.5 7.5a6 6 0 1 0 12 0a6 6 0 1 0-12 0M5.5 6a2 2 0 1 1 2 2v1M7.5 10.5v1" } };

constexpr std::uintptr_t helpTool = 207;
constexpr const char* trackHelp =
    "主力轨迹图\r\n\r\n本功能从当日、短周期、长周期等三个维度统计了主力资金买卖均量（左框）和主力资金买卖累计量（右框）。\r\n\r\n";
constexpr const char* vaneHelp =
    "主力风向标\r\n\r\n本功能从当日、短周期、长周期等三个维度统计了主动性买量及卖量(外框)和主力资金买量及卖量(内框)。\r\n\r\n"
    "如果所有参与者的主动买卖方向和主力资金的方向一致且都占用较大的比例，则预示着当前证券有走好的风向。\r\n"
    "在分析图中用左右箭头浏览历史K线时，风向标会联动。\r\n\r\n";
constexpr const char* helpEnd = "数据单位为成交量的手数。\r\n\r\n请确保下载的日线统计数据的完整性。";

// Both unit types create the same class; the constructor reads from the block which of them it is.
const UnitClass<CZlgjtUnit> isTrackRegistered(ZLGJT_UNIT), isVaneRegistered(ZLFXB_UNIT);

COLORREF ScaleColor(COLORREF color, double factor)
{
    // The factor must stay between 0 and 1, since RGB keeps only the low byte of a part and a
    // larger value would wrap to another colour.
    const auto scale = [factor](int part) { return static_cast<int>(part * factor); };
    return RGB(scale(GetRValue(color)), scale(GetGValue(color)), scale(GetBValue(color)));
}

void PutCentred(CTextSheet& sheet, int x, int y, COLORREF color, std::string_view text)
{
    // A text wider than its place starts at x 1 and runs over to the right, so that its beginning
    // stays readable.
    sheet.Put(std::max<int>(1, x - sheet.Measure(text, SmallFont).cx / 2), y, color, text, SmallFont);
}

// The share of buying lies around the top. It is that of the cubes, which makes a small lead plain to see.
void DrawDial(CDC& dc, const Disc& disc, double buys, double sells, double shade)
{
    // With 60 bought and 40 sold the cubes are 216000 and 64000, so buying gets 77% of the disc
    // instead of 60%. Without trades, or with a sum that is not finite, both sides get half.
    const double bought = std::pow(buys, 3), all = bought + std::pow(sells, 3);
    const double share = all >= 1 && std::isfinite(all) ? std::clamp(bought / all, 0.0, 1.0) : 0.5;
    FillSector(dc, disc, TopOfDisc - share / 2, share, ScaleColor(g_scheme[SchemeRise], shade));
    // Starts where the first sector ends and covers the rest of the turn, so the two leave no gap.
    FillSector(dc, disc, TopOfDisc + share / 2, 1 - share, ScaleColor(g_scheme[SchemeFall], shade));
    OutlineDisc(dc, disc, RGB(128, 128, 128));
}

} // namespace

// Four sizes of orders, the largest first, each with what was bought and sold, and with the active part of both.
ForceSums SumMainForce(std::span<const DayStatRecord> days, int period)
{
    constexpr size_t sizes = 4, mainSizes = 2, valuesOfSize = 4;
    ForceSums sums;
    // A period of 0 or less gives an empty span and days stays 0, which the painting shows as
    // missing. With fewer days than asked for, those present are summed, and sums.days tells how
    // many, so that averages stay right.
    for (const DayStatRecord& day : days.last(std::min(days.size(), static_cast<size_t>(std::max(period, 0))))) {
        ++sums.days;
        for (size_t size = 0; size < sizes; ++size) {
            // Each size takes four values in a row, so the second begins at index 4. The main
            // force is made of indices 0, 1, 4 and 5, while the active sums take the last two
            // values of all four sizes.
            const float* const values = day.groupA + size * valuesOfSize;
            sums.mainBuys += size < mainSizes ? values[0] : 0;
            sums.mainSells += size < mainSizes ? values[1] : 0;
            sums.activeBuys += values[2];
            sums.activeSells += values[3];
        }
    }
    return sums;
}

CZlgjtUnit::CZlgjtUnit(const UnitCreateBlock* block) : CSideUnit(block), m_isVane(block && block->Type == ZLFXB_UNIT)
{
    constexpr int tipWidth = 300, tipDelay = 10;
    // Without a host window or a tip control the panel works on without help; TrackHelpTip tests
    // the control's window before using it.
    if (!Host || !Host->m_hWnd || !m_help.Create(Host))
        return;
    m_help.SetMaxTipWidth(tipWidth);
    m_help.SetTipBkColor(RGB(0x28, 0x27, 0x69));
    m_help.SetTipTextColor(RGB(255, 255, 255));
    m_help.SetDelayTime(TTDT_INITIAL, tipDelay);
}

int CZlgjtUnit::ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    if (!Code)
        return CSideUnit::ProcessMsg(message, wParam, lParam);
    switch (message) {
    case WM_MOUSEMOVE: TrackHelpTip(ToLocal(lParam)); return 1;
    case WM_UNIT_NOTICE3: ShowDay(NewestDay); return 0; // where the chart still has a cursor, that one tells its day next
    case WM_UNIT_NOTICE6: FollowKlineCursor(); return 0;
    case WM_HQ_PUSHFULL:
        // A panel that is hidden or not yet loaded ignores the push. It reads the table anyway
        // when OnTimer loads it.
        if (static_cast<int>(wParam) == StockIndex && m_isLoaded && !IsRectEmpty()) {
            ReadStats();
            Paint();
        }
        return 1;
    default: return CSideUnit::ProcessMsg(message, wParam, lParam);
    }
}

// ---- Data

void CZlgjtUnit::Forget()
{
    m_days.clear();
    m_shownDate = NewestDay;
    m_isLoaded = m_isPending = m_isDrawn = false;
    // Must come after m_isDrawn is cleared: every point then counts as outside, and a tip still
    // registered is removed.
    TrackHelpTip({});
}

void CZlgjtUnit::Load(bool mayRequest)
{
    // Returning here leaves m_isLoaded false, which makes OnTimer try again.
    if (!IsHqLinkReady() || IsRectEmpty())
        return;
    // What the table already holds is taken at once, so the panel need not stay empty until the
    // host answers.
    ReadStats();
    if (!mayRequest || IsExtended || !CanRequest())
        return;
    const auto index = static_cast<std::int16_t>(StockIndex);
    m_isPending = Ask(flowReply)->RequestBatchCodeData({ &index, 1 }, BatchOfRecords);
}

// One that was hidden when its instrument came loads once it shows.
void CZlgjtUnit::OnTimer(int)
{
    if (!m_isLoaded)
        Load(true);
}

void CZlgjtUnit::OnReply(int sub)
{
    if (sub != flowReply)
        return;
    m_isPending = false;
    g_quoteProtocol->DecodeBatchCodeData(wire::TypeFlowRecords);
    ReadStats();
}

void CZlgjtUnit::ReadStats()
{
    constexpr int mostDays = 341;
    m_days = g_stockTable->GetDayStats(Code, mostDays);
    // An empty list counts as lacking the newest days, without asking for the market.
    m_hasNewestDays = !m_days.empty() && HasNewestDays(Code->market);
    // Set even when no days were found; otherwise the timer would load again and again for an
    // instrument without statistics.
    m_isLoaded = true;
}

void CZlgjtUnit::FollowKlineCursor()
{
    const DayRecord* bar = UnitTable ? UnitTable->KlineCursorShare.GetBar() : nullptr;
    // Without a bar under the cursor the day shown last stays.
    if (!bar)
        return;
    ShowDay(GetBarDate(*bar, UnitTable->KlineCursorShare.period));
}

void CZlgjtUnit::ShowDay(int date)
{
    // The exchange stores the date and yields the old one, so cursor moves within the same day
    // cost no repaint.
    if (std::exchange(m_shownDate, date) != date)
        Paint();
}

CRect CZlgjtUnit::GetHelpRect() const { return { CPoint(LocalRect.right - iconSize - 1, 2), CSize(iconSize, iconSize) }; }

void CZlgjtUnit::TrackHelpTip(CPoint at)
{
    CRect area = GetHelpRect();
    const bool isInside = m_isDrawn && area.PtInRect(at);
    // Acts only when the mouse crosses the border of the icon, not with each move. The state is
    // updated even where there is no tip window.
    if (std::exchange(m_isTipped, isInside) == isInside || !m_help.m_hWnd)
        return;
    // The mouse test above needs the panel's own coordinates, the tip those of the host window;
    // shifting the area earlier would spoil the test.
    area.OffsetRect(Rect.left, Rect.top);
    if (isInside)
        m_help.AddTool(Host, std::string(m_isVane ? vaneHelp : trackHelp) + helpEnd, &area, helpTool);
    else
        m_help.DelTool(Host, helpTool);
    m_help.Activate(isInside);
}

// ---- Painting

void CZlgjtUnit::PaintSheet(CTextSheet& sheet)
{
    // Cleared first, so that each early return below also keeps PaintGround from drawing and the
    // help tip from opening.
    m_isDrawn = false;
    if (!IsHqLinkReady() || IsExtended || (m_isVane && !LinkOnline))
        return DrawUnitNotice(sheet, m_isVane ? "该品种无主力风向标功能" : "该品种无主力轨迹图功能");
    if (m_days.empty())
        return;
    // Needs m_days sorted by date and not empty. It takes the first day not before the wanted one:
    // with days 5, 8 and 9, a wanted 6 gives 8, and anything after 9 gives 9.
    const auto day = std::min(std::ranges::lower_bound(m_days, m_shownDate, {}, &DayStatRecord::date), m_days.end() - 1);
    const std::span<const DayStatRecord> days(m_days.begin(), day + 1);
    // Without the days right before today, a period of several days would show today's figures or much older ones.
    const bool hasPast = days.size() > 1 && (m_hasNewestDays || day->date < g_state.tradingDate);
    // The order is long, short, one day, and the dials, captions and labels are indexed alike.
    // Without a usable past the first two get a period of 0 and appear as missing, while the
    // single day is still summed.
    m_sums = { SumMainForce(days, hasPast ? g_state.longWindow : 0), SumMainForce(days, hasPast ? g_state.shortWindow : 0),
        SumMainForce(days, 1) };
    m_isDrawn = true;
    const std::string date = text::Format("%04d年%02d月%02d日", day->date / 10000, day->date / 100 % 100, day->date % 100);
    m_isVane ? DrawVane(sheet, date) : DrawTrack(sheet, date);
}

void CZlgjtUnit::PutTitle(CTextSheet& sheet, std::string_view title) const
{
    const CRect help = GetHelpRect();
    sheet.Put(textDrop, textDrop, g_scheme[SchemeText], title, SmallFont, help.left);
    sheet.Icon(help.left, help.top, helpIcon, g_scheme[SchemeAxisText]);
    sheet.Line(0, LocalRect.right, rowHeight);
}

void CZlgjtUnit::PaintGround(CDC& dc)
{
    if (!m_isDrawn)
        return;
    g_GdiKit.FillBox(&dc, 1, 0, LocalRect.right, rowHeight, ShadedBrush);
    if (!m_isVane) {
        const int zero = LocalRect.Height() / 2;
        return dc.DottedLine({ 0, zero }, { LocalRect.right, zero }, 2, g_scheme[SchemeAxes]);
    }
    // This band lies behind the table's heading, at the same top that DrawVane passes to
    // DrawVaneTable; the two must change together.
    g_GdiKit.FillBox(&dc, 1, GetDialsHeight() + rowHeight, LocalRect.right, GetDialsHeight() + 2 * rowHeight, ShadedBrush);
    const auto dials = PlaceDials();
    for (size_t i = 0; i < Horizons; ++i) {
        if (m_sums[i].days == 0)
            continue;
        DrawDial(dc, dials[i], m_sums[i].activeBuys, m_sums[i].activeSells, activeShade);
        // Drawn after the outer disc and at half its radius; in the reverse order the outer one
        // would cover it.
        DrawDial(dc, { dials[i].centre, dials[i].radius / 2 }, m_sums[i].mainBuys, m_sums[i].mainSells, mainShade);
    }
}

// At the left what was bought and sold on an average day, at the right what was bought on balance.
void CZlgjtUnit::DrawTrack(CTextSheet& sheet, const std::string& date) const
{
    constexpr double mostInLots = 10'000'000, wan = 10'000;
    constexpr int figureHeight = 14;
    // Starting at 1 keeps the divisions in bar from dividing by zero when nothing was traded.
    double mostAverage = 1, mostNet = 1;
    for (const ForceSums& sums : m_sums) {
        mostAverage = std::max(mostAverage, std::max(sums.mainBuys, sums.mainSells) / std::max(sums.days, 1));
        mostNet = std::max(mostNet, std::fabs(sums.mainBuys - sums.mainSells));
    }
    // Both halves share one unit, so a single large value switches all figures: 12,000,000 is then
    // written as 1200.
    const bool isInWan = std::max(mostAverage, mostNet) > mostInLots;
    PutTitle(sheet, "主力轨迹图(" + date + ",统计大资金操作)" + (isInWan ? " (万手)" : ""));

    const int width = LocalRect.Width(), zero = LocalRect.Height() / 2, barWidth = width / 18;
    // What is left above the zero line after the title, a figure and a gap. A height of 200 gives
    // 100 - 19 - 14 - 2 = 65; a panel too low for bars gets 0 and not a negative length.
    const int reach = std::max(0, zero - rowHeight - figureHeight - 2);
    sheet.Fill({ width / 2, rowHeight, width / 2 + 1, LocalRect.bottom }, g_scheme[SchemeAxes]);
    const auto bar = [&](int x, double value, double most, bool isUp) {
        // A value that is not finite gets no height, as converting it to int would be undefined.
        const int height = std::isfinite(value) ? static_cast<int>(reach * std::min(std::fabs(value) / most, 1.0)) : 0;
        const COLORREF color = g_scheme[isUp ? SchemeRise : SchemeFall];
        sheet.Fill({ CPoint(x - barWidth / 2, isUp ? zero - height : zero), CSize(barWidth, height) }, color, true);
        PutCentred(
            sheet, x, isUp ? zero - height - figureHeight : zero + height + 2, color, FormatDecimals(value / (isInWan ? wan : 1), 0));
    };
    const int periods[] = { g_state.longWindow, g_state.shortWindow };
    // The samples stand for the longest labels to expect, so the columns drop their words together
    // and do not differ by their number of digits. In a narrow panel only the days remain.
    const auto fits = [&](const char* label) { return sheet.Measure(label, SmallFont).cx < width / (2 * static_cast<int>(Horizons)); };
    for (size_t i = 0; i < Horizons; ++i) {
        const ForceSums& sums = m_sums[i];
        // At width 360 the left half has its centres at 30, 90 and 150, and the right half repeats
        // them 180 further on. Bars are 20 wide, a third of that spacing.
        const int x = width * (2 * static_cast<int>(i) + 1) / 12, y = LocalRect.bottom - rowHeight + textDrop;
        if (sums.days > 0) {
            bar(x, sums.mainBuys / sums.days, mostAverage, true);
            // Passed as negative so that the figure carries a minus sign; the length comes from
            // the absolute value.
            bar(x, -sums.mainSells / sums.days, mostAverage, false);
            // The balance is the sum over the period, not an average, and so has its own scale. A
            // balance of 0 counts as up.
            bar(x + width / 2, sums.mainBuys - sums.mainSells, mostNet, sums.mainBuys >= sums.mainSells);
        } else {
            for (const int middle : { x, x + width / 2 })
                PutCentred(sheet, middle, zero - figureHeight, g_scheme[SchemeAxisText], "--");
        }
        const auto label = [&](int middle, const char* what) {
            // The single day has to be tested first, because periods has no entry for it.
            const std::string days = i == OneDay ? "当日" : text::Format("%d日", periods[i]);
            PutCentred(
                sheet, middle, y, g_scheme[SchemeText], days + (fits("000日主力均量") ? "主力" : "") + (fits("00日均量") ? what : ""));
        };
        label(x, i == OneDay ? "买卖" : "均量");
        label(x + width / 2, i == OneDay ? "净买" : "累计");
    }
}

// Five rows are kept free: one for captions, one for the heading and three for the horizons. At
// height 300 the dials end at 205, the heading begins at 224 and the last row ends at 300. In a
// low panel the dials keep five rows and the table runs past the bottom.
int CZlgjtUnit::GetDialsHeight() const { return std::max(LocalRect.Height() - 5 * rowHeight, 5 * rowHeight); }

// The day's dial is the large one; the others stand beside it or below it.
std::array<Disc, CZlgjtUnit::Horizons> CZlgjtUnit::PlaceDials() const
{
    const int height = GetDialsHeight(), width = LocalRect.Width();
    if (height < width) {
        // For 300 by 205, row is 83 and the small dials have radius 40 at x 250, the short period
        // at y 61 and the long one below it at 162. The large dial has its centre at 100, 112 and
        // radius 91.
        const int row = height / 2 - rowHeight, x = 5 * width / 6, small = std::min(width / 6, row / 2) - 1;
        return { { { { x, 2 * rowHeight + 3 * row / 2 }, small }, { { x, rowHeight + row / 2 + 1 }, small },
            { { width / 3, (height + rowHeight) / 2 }, std::min(width / 3, (height - rowHeight) / 2) - 2 } } };
    }
    // For 200 by 205, a third is 55: the large dial has radius 53 around y 75, and the two small
    // ones have radius 26 at y 178. As above, the result is ordered long, short, day.
    const int third = (height - 2 * rowHeight) / 3, large = std::min(width / 2, third) - 2, y = height - third / 2;
    return { { { { 3 * width / 4, y }, large / 2 }, { { width / 4, y }, large / 2 }, { { width / 2, rowHeight + third + 1 }, large } } };
}

void CZlgjtUnit::DrawVane(CTextSheet& sheet, const std::string& date) const
{
    PutTitle(sheet, "主力风向标(" + date + ")");
    const std::string captions[] = { text::Format("%d日累计", g_state.longWindow), text::Format("%d日累计", g_state.shortWindow), "当日" };
    const auto dials = PlaceDials();
    for (size_t i = 0; i < Horizons; ++i)
        PutCentred(sheet, dials[i].centre.x, dials[i].centre.y + dials[i].radius + textDrop, g_scheme[SchemeText], captions[i]);
    DrawVaneTable(sheet, GetDialsHeight() + rowHeight);
}

void CZlgjtUnit::DrawVaneTable(CTextSheet& sheet, int top) const
{
    constexpr int labelsWidth = 36, margin = 2;
    constexpr struct Column
    {
        const char* heading;
        double ForceSums::*value;
        SchemeWord color;
    } columns[] = {
        { "主动买", &ForceSums::activeBuys, SchemeRise }, { "主动卖", &ForceSums::activeSells, SchemeFall },
        { "主力买", &ForceSums::mainBuys, SchemeRise }, { "主力卖", &ForceSums::mainSells, SchemeFall },
    };
    constexpr struct Scale
    {
        double above, divisor;
        const char* name;
    } scales[] = { { 1e7, 1e6, "百万手" }, { 1e5, 1e4, "万手" }, { -1, 100, "百手" } };

    double largest = 0;
    for (const ForceSums& sums : m_sums) {
        for (const Column& column : columns)
            largest = std::max(largest, sums.*column.value);
    }
    // The search cannot fail, since largest is at least 0 and the last scale accepts anything
    // above -1. A largest value of 250,000 is shown as 25.00 in the middle scale; exactly 100,000
    // still takes the smallest one.
    const Scale& scale = *std::ranges::find_if(scales, [largest](const Scale& each) { return largest > each.above; });
    const int width = (LocalRect.Width() - labelsWidth - margin) / static_cast<int>(std::size(columns));
    sheet.Line(0, LocalRect.right, top);
    sheet.Line(0, LocalRect.right, top + rowHeight);
    sheet.Put(1, top + textDrop, g_scheme[SchemeAxisText], scale.name, SmallFont);

    const std::string labels[] = { text::Format("%d日", g_state.longWindow), text::Format("%d日", g_state.shortWindow), "当日" };
    // The rows run against the index: the single day, the last horizon, stands right below the
    // heading and the long period at the bottom.
    const auto rowOf = [top](size_t horizon) { return top + static_cast<int>(Horizons - horizon) * rowHeight + textDrop; };
    for (size_t i = 0; i < Horizons; ++i)
        PutCentred(sheet, labelsWidth / 2, rowOf(i), g_scheme[SchemeText], labels[i]);
    int right = labelsWidth;
    for (const Column& column : columns) {
        right += width;
        const std::string_view heading = column.heading;
        sheet.Put(right - sheet.Measure(heading, SmallFont).cx, top + textDrop, g_scheme[column.color], heading, SmallFont);
        for (size_t i = 0; i < Horizons; ++i) {
            std::string figure = m_sums[i].days > 0 ? "" : "--";
            // An empty figure is first written with two decimals and then loses one at a time
            // while it is too wide: 12345.67, 12345.7, 12346. Without decimals it is kept whatever
            // its width.
            for (int decimals = 2; decimals >= 0 && (figure.empty() || sheet.Measure(figure, SmallFont).cx > width - 2 * margin);
                 --decimals)
                figure = FormatDecimals(m_sums[i].*column.value / scale.divisor, decimals);
            sheet.PutRight(right - width, right, rowOf(i), g_scheme[column.color], figure, SmallFont);
        }
    }
}
