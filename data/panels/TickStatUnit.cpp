/*
 * Shows how traded volume or the number of deals divides among large, medium and small orders,
 * bought and sold, as a pie or two columns with a table below. Load requests the statistics,
 * OnReply decodes them, and the timer asks again after a minute. ComputeShares turns them into six
 * values according to m_modes, and chart and table both draw from it. Texts go on the sheet in
 * PaintSheet; coloured shapes of the chart are drawn in PaintGround.
 */
#include "data/panels/TickStatUnit.h"

#include "data/pages/unit/UnitTypes.h"
#include "data/panels/Discs.h"
#include "data/quote/QuoteProtocol.h"
#include "data/store/history/OrderFlow.h"
#include "data/store/LinkState.h"
#include "data/store/NumberText.h"
#include "platform/base/Text.h"

#include <numeric>

namespace
{

constexpr int statisticsReply = 0;
constexpr int rowHeight = 19, tableHeight = 6 * rowHeight, textDrop = 3;
// Where the three buttons of the title bar end. Drawing and the click test share them: x from 0 to
// 18 is the first, 19 to 37 the second, 38 to 75 the third.
constexpr int buttonEnds[] = { 19, 38, 76 };
// Indexed by Part, in the order ComputeShares fills: three greens for sold, then three reds for
// bought, darkest at the small orders. A COLORREF holds red in its lowest byte.
constexpr COLORREF partColors[] = { 0x50C050, 0x287F28, 0x184C18, 0x18184C, 0x28287F, 0x5050FF };

// Outlives the units: a new one starts with the modes of the one destroyed last.
CTickStatUnit::Modes g_lastModes;

const UnitClass<CTickStatUnit> isRegistered(TICKSTAT_UNIT);

double Sum(std::span<const double> values) { return std::accumulate(values.begin(), values.end(), 0.0); }

std::string FormatShare(double value, bool isVolume)
{
    constexpr double wan = 10'000;
    // Below 100,000 the number is written out. Above it 123,456 becomes 12万手 as volume but 12.3万单
    // as deals.
    if (value < 10 * wan)
        return FormatDecimals(value, 0) + (isVolume ? "手" : "单");
    return isVolume ? FormatDecimals(value / wan, 0) + "万手" : FormatDecimals(value / wan, 1) + "万单";
}

} // namespace

CTickStatUnit::CTickStatUnit(const UnitCreateBlock* block) : CSideUnit(block), m_modes(g_lastModes) {}

CTickStatUnit::~CTickStatUnit() { g_lastModes = m_modes; }

int CTickStatUnit::ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    const CPoint at = ToLocal(lParam);
    if (message != WM_LBUTTONDOWN || !Code || !CRect(0, 0, buttonEnds[2], rowHeight).PtInRect(at))
        return CSideUnit::ProcessMsg(message, wParam, lParam);
    // A reference to the flag itself, so the next line flips it in place. No request follows,
    // since the statistics held already cover all the modes.
    bool& mode = at.x < buttonEnds[0] ? m_modes.hasColumns : at.x < buttonEnds[1] ? m_modes.isByVolume : m_modes.isOfAll;
    mode = !mode;
    Paint();
    return 1;
}

// ---- Data

void CTickStatUnit::Forget()
{
    m_statistics = {};
    m_lastRequest.reset();
    m_isPending = false;
}

// Doesn't call Forget, so the old figures stay on view until the new ones are decoded.
void CTickStatUnit::Load(bool mayRequest)
{
    if (!mayRequest || !HasStatistics() || !CanRequest())
        return;
    m_isPending = Ask(statisticsReply)->RequestIntradayAux1394(Code);
    // Set whether or not the request went out, so a failed one is tried again after the pause and
    // not on the next timer.
    m_lastRequest = GetSecondsOfDay();
}

void CTickStatUnit::OnTimer(int)
{
    constexpr int pause = 60;
    // Nothing is repeated before a first request has been made. The absolute value covers
    // midnight: from 86390 to 5 the difference is -86385, which would otherwise hold up the
    // refresh for most of a day.
    if (m_lastRequest && std::abs(GetSecondsOfDay() - *m_lastRequest) >= pause)
        Load(true);
}

void CTickStatUnit::OnReply(int sub)
{
    if (sub != statisticsReply)
        return;
    m_isPending = false;
    g_quoteProtocol->DecodeIntradayAux1394(&m_statistics);
}

// The values stand in pairs, bought and sold, for four sizes of orders; the two largest count as one.
CTickStatUnit::Shares CTickStatUnit::ComputeShares() const
{
    // The two modes pick one of four runs of values. Within a run, size 2 has its bought value at
    // first + 4 and its sold one at first + 5.
    const int first =
        m_modes.isByVolume ? (m_modes.isOfAll ? VolumeBySize : ActiveVolumeBySize) : (m_modes.isOfAll ? DealsBySize : ActiveDealsBySize);
    const auto bought = [&](int size) { return GetFlowStatValue(m_statistics, first + 2 * size); };
    const auto sold = [&](int size) { return GetFlowStatValue(m_statistics, first + 2 * size + 1); };
    // Sold runs from large to small and bought from small to large, so the small parts meet in the
    // middle of the pie. The order must match Part and partColors.
    const Shares shares { sold(0) + sold(1), sold(2), sold(3), bought(3), bought(2), bought(0) + bought(1) };
    // One negative or non-finite value discards all six: the charts then draw nothing and the
    // table shows zeros, instead of sectors of impossible size.
    return std::ranges::all_of(shares, [](double share) { return share >= 0 && std::isfinite(share); }) ? shares : Shares {};
}

// ---- Painting

bool CTickStatUnit::HasTable() const
{
    constexpr int lowest = 190;
    return LocalRect.Height() >= lowest;
}

void CTickStatUnit::PaintSheet(CTextSheet& sheet)
{
    constexpr int narrowestWithTitle = 160;
    if (!HasStatistics())
        return DrawUnitNotice(sheet, "该品种无龙虎看盘功能");
    if (LocalRect.Width() >= narrowestWithTitle)
        DrawTitleBar(sheet);
    if (HasTable())
        DrawTable(sheet);
}

// Each button shows what it switches to.
void CTickStatUnit::DrawTitleBar(CTextSheet& sheet) const
{
    const COLORREF color = g_scheme[SchemeText];
    const char* const buttons[] = { m_modes.hasColumns ? "饼" : "柱", m_modes.isByVolume ? "单" : "量",
        m_modes.isOfAll ? "仅主动" : "全部" };
    int left = 0;
    // The step of the loop moves left to the end of the button just drawn, so afterwards it is 76
    // and the title can start from there.
    for (size_t i = 0; i < std::size(buttons); left = buttonEnds[i++]) {
        sheet.Put((left + buttonEnds[i] + 1 - sheet.Measure(buttons[i], SmallFont).cx) / 2, textDrop, color, buttons[i], SmallFont);
        sheet.Fill({ buttonEnds[i], 0, buttonEnds[i] + 1, rowHeight }, g_scheme[SchemeAxes]);
    }
    sheet.Line(0, LocalRect.right, rowHeight);

    left += 2 * textDrop;
    const std::string modes = std::string(m_modes.isByVolume ? "成交量" : "单数") + (m_modes.isOfAll ? "/按所有" : "/按主动");
    const std::string title = "龙虎看盘(" + modes + ")";
    // If the full title would pass the right border, the modes alone are written, limited to that
    // border.
    sheet.Put(
        left, textDrop, color, left + sheet.Measure(title, SmallFont).cx <= LocalRect.right ? title : modes, SmallFont, LocalRect.right);
}

void CTickStatUnit::DrawTable(CTextSheet& sheet) const
{
    constexpr int sideX = 4, sizeX = 23, markX = 40, valueX = 57, narrowestWithShares = 153, shareWidth = 54;
    constexpr CSize mark(15, 11);
    constexpr struct
    {
        Part part;
        const char* size;
        const char* ofAll; // the side, written downwards
        const char* active;
    } rows[] = {
        { BuyLarge, "大", "买", "主" }, { BuyMedium, "中", "", "动" }, { BuySmall, "小", "入", "买" },
        { SellLarge, "大", "卖", "主" }, { SellMedium, "中", "", "动" }, { SellSmall, "小", "出", "卖" },
    };
    const Shares shares = ComputeShares();
    const double total = Sum(shares);
    const COLORREF color = GetFigureColor();
    // The table stands on the lower border, six rows of 19 making 114 pixels; the line at half its
    // height parts bought from sold.
    const int top = LocalRect.bottom - tableHeight, right = LocalRect.right - sideX;
    const bool hasShares = LocalRect.Width() >= narrowestWithShares;
    sheet.Line(0, LocalRect.right, top);
    sheet.Line(0, LocalRect.right, top + tableHeight / 2);
    sheet.Fill({ buttonEnds[0], top, buttonEnds[0] + 1, LocalRect.bottom }, g_scheme[SchemeAxes]);
    int y = top + textDrop;
    // The rows follow the reading order of the table, not that of Part, so value and colour are
    // looked up by row.part.
    for (const auto& row : rows) {
        sheet.Put(sideX, y, g_scheme[SchemeAxisText], m_modes.isOfAll ? row.ofAll : row.active, AxisFont);
        sheet.Put(sizeX, y, g_scheme[SchemeAxisText], row.size, AxisFont);
        sheet.Fill({ CPoint(markX, y + 2), mark }, partColors[row.part]);
        sheet.PutRight(valueX, right - (hasShares ? shareWidth : 0), y, color, FormatShare(shares[row.part], m_modes.isByVolume), AxisFont);
        // Of a total of 120, a part of 30 shows 25.00%. A total below 1 gives 0, which avoids
        // dividing by zero.
        if (hasShares)
            sheet.PutRight(
                right - shareWidth, right, y, color, FormatDecimals(total >= 1 ? shares[row.part] * 100 / total : 0, 2) + "%", AxisFont);
        y += rowHeight;
    }
}

void CTickStatUnit::PaintGround(CDC& dc)
{
    constexpr int air = 9;
    if (!HasStatistics())
        return;
    g_GdiKit.FillBox(&dc, 1, 0, LocalRect.right, rowHeight, ShadedBrush);
    // What remains between title bar and table, with 9 pixels of air: a unit of 200 by 400 with a
    // table leaves 9 to 191 across and 28 to 277 down. A small unit can leave nothing, hence the
    // check below.
    const CRect room(air, rowHeight + air, LocalRect.right - air, LocalRect.bottom - air - (HasTable() ? tableHeight : 0));
    if (room.Width() > 0 && room.Height() > 0)
        m_modes.hasColumns ? DrawBars(dc, room) : DrawPieChart(dc, room);
}

void CTickStatUnit::DrawPieChart(CDC& dc, const CRect& room) const
{
    const Shares shares = ComputeShares();
    const double total = Sum(shares);
    if (total < 1)
        return;
    const Disc disc { room.CenterPoint(), std::min(room.Width(), room.Height()) / 2 };
    double start = TopOfDisc;
    // Each sector begins where the previous one ended. Both start and size are fractions of a full
    // turn, so the six close the disc.
    for (size_t part = 0; part < Parts; start += shares[part++] / total)
        FillSector(dc, disc, start, shares[part] / total, partColors[part]);
    OutlineDisc(dc, disc, g_scheme[SchemeAxes]);
}

void CTickStatUnit::DrawBars(CDC& dc, const CRect& room) const
{
    const Shares shares = ComputeShares();
    // BuySmall is the first bought part, so it splits the six into sold and bought. The larger sum
    // fills the full height: 300 sold against 200 bought in 150 pixels gives columns of 150 and
    // 100.
    const double larger = std::max(Sum(std::span(shares).first(BuySmall)), Sum(std::span(shares).subspan(BuySmall)));
    if (larger < 1)
        return;
    // Builds a column from the bottom up. The running sum is scaled, not the single part, and each
    // block starts at the top of the one before, so rounding leaves no gaps and doesn't add up.
    const auto stack = [&](int left, int right, std::initializer_list<Part> parts) {
        double sum = 0;
        int bottom = room.bottom;
        for (const Part part : parts) {
            sum += shares[part];
            const CRect block(left, room.bottom - static_cast<int>(sum * room.Height() / larger), right, bottom);
            dc.FillSolidRect(block, partColors[part]);
            g_GdiKit.FrameRectWithPen(&dc, block, g_scheme[SchemeAxes]);
            bottom = block.top;
        }
    };
    // Sold stands on the left and bought on the right, with the small orders at the bottom of both
    // so that equal sizes can be compared.
    stack(room.left, room.CenterPoint().x, { SellSmall, SellMedium, SellLarge });
    stack(room.CenterPoint().x, room.right, { BuySmall, BuyMedium, BuyLarge });
}
