// The list of trades as it is drawn.

#include "data/panels/TickUnit.h"

#include "data/controls/PriceText.h"
#include "data/pages/unit/UnitTypes.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/LinkRules.h"
#include "data/store/LinkState.h"
#include "data/store/NumberText.h"
#include "data/store/history/OrderFlow.h"
#include "data/store/table/StockTable.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/Text.h"

namespace
{

constexpr int rowHeight = 18;
constexpr int hongKongClass = 2;

} // namespace

void CTickUnit::PaintList(CTextSheet& sheet)
{
    constexpr int lowest = 20;
    m_tipArea = {};
    if (!Code || LocalRect.Height() < lowest)
        return;
    if (IsSmall())
        PaintSmall(sheet);
    else
        PaintBig(sheet);
}

void CTickUnit::PaintSmall(CTextSheet& sheet)
{
    const int width = LocalRect.Width();
    int y = PaintFlow(sheet);
    if (IsFutures()) {
        PaintHeadings(sheet, 0, y, width);
        y += rowHeight;
    }
    m_pageSize = std::max(1, (LocalRect.Height() - y) / rowHeight);
    m_first = std::max(0, m_last - m_pageSize + 1);
    for (int i = m_first; i <= m_last && i < static_cast<int>(m_ticks.size()); ++i, y += rowHeight)
        PaintTick(sheet, 0, y, width, m_ticks[static_cast<size_t>(i)]);
}

void CTickUnit::PaintBig(CTextSheet& sheet)
{
    constexpr int titleX = 18, titleY = 3, hintGap = 42, headingLine = 26, headingY = 28, firstLine = 48, firstRow = 52, blockGap = 9;
    const int width = LocalRect.Width(), height = LocalRect.Height();
    const std::string title =
        text::Format("%s %s 分时成交明细", std::string(text::Field(Code->code)).c_str(), std::string(text::Field(Code->name)).c_str());
    const CRect shown = sheet.Put(titleX, titleY, g_scheme[SchemeTitle], title, ListFont, width);
    sheet.Put(shown.right + hintGap, titleY, g_scheme[SchemeAxisText], "Up/PageUp:上翻 Down/PageDown:下翻", TextFont, width);

    const int blocks = std::max(1, width / (g_settings.sidePanelWidth + blockGap));
    const int blockWidth = (width - 1) / blocks;
    sheet.Line(0, blocks * blockWidth, headingLine);
    sheet.Line(0, blocks * blockWidth, firstLine);
    for (int block = 0; block < blocks; ++block) {
        PaintHeadings(sheet, block * blockWidth, headingY, blockWidth);
        const int right = (block + 1) * blockWidth;
        sheet.Fill({ right, headingLine, right + 1, height }, g_scheme[SchemeAxes]);
    }
    const int rows = std::max(1, (height - firstRow) / rowHeight);
    m_pageSize = rows * blocks;
    m_first = std::max(0, m_last - m_pageSize + 1);
    for (int i = m_first; i <= m_last && i < static_cast<int>(m_ticks.size()); ++i) {
        const int place = i - m_first;
        PaintTick(sheet, place / rows * blockWidth, firstRow + place % rows * rowHeight, blockWidth, m_ticks[static_cast<size_t>(i)]);
    }
}

// ---- Columns

// Each ends where its share of the width leads.
CTickUnit::Columns CTickUnit::GetColumns(int width) const
{
    const int right = width - GetPanelMargin(width);
    if (IsFutures()) {
        constexpr int natureWidth = 32;
        return {
            .price = 4 * width / 11 + 17, .volume = 7 * width / 11, .side = right, .trades = std::min(9 * width / 11, right - natureWidth)
        };
    }
    if (IsIndex)
        return { .price = 5 * width / 9 + 4, .volume = right, .side = right, .trades = right };
    const int countWidth = HasTradeCounts() ? 24 : 0;
    const int marks = g_settings.buySellMarks ? 0 : width / 18;
    return { .price = 5 * width / 9 + 4 - countWidth / 2,
        .volume = 8 * width / 9 - countWidth + marks,
        .side = right - countWidth,
        .trades = right };
}

bool CTickUnit::HasTradeCounts() const
{
    return !IsExtended && Value == 0 && !IsIndex && !IsCheapListedFund && !std::string_view(Code->code).starts_with("150");
}

void CTickUnit::PaintHeadings(CTextSheet& sheet, int x, int y, int width) const
{
    const Columns columns = GetColumns(width);
    const COLORREF color = g_scheme[SchemeAxisText];
    const int font = GetPanelFont(width);
    const int time = sheet.Put(x + GetPanelMargin(width), y, color, "时间", font).right;
    const int price = sheet.PutRight(time, x + columns.price, y, color, "价格", font).right;
    const int volume = sheet.PutRight(price, x + columns.volume, y, color, "现量", font).right;
    if (!IsFutures())
        return;
    const int change = sheet.PutRight(volume, x + columns.trades, y, color, "增仓", font).right;
    sheet.PutRight(change, x + columns.side, y, color, "性质", font);
}

int CTickUnit::SideOf(const TickRecord& tick) const { return IsExtended && Code->kind == hongKongClass ? tick.nature >> 8 : tick.nature; }

void CTickUnit::PaintTick(CTextSheet& sheet, int x, int y, int width, const TickRecord& tick) const
{
    constexpr int gap = 3, directionFactor = 10000, mostTrades = 999;
    const Columns columns = GetColumns(width);
    const int font = GetPanelFont(width);
    const COLORREF quiet = g_scheme[SchemeAxisText], volumeColor = g_scheme[SchemeVolume];
    const int timeEnd =
        sheet.Put(x + GetPanelMargin(width), y, quiet, text::Format("%02d:%02d", tick.minute / 60 % 24, tick.minute % 60), font).right;
    const int priceEnd = PaintPrice(sheet, timeEnd + gap, x + columns.price, y, font, tick) + gap;
    if (IsIndex) {
        sheet.PutRight(priceEnd, x + columns.volume, y, volumeColor, FormatAmount(tick.volume * 10000.0), font);
        return;
    }

    const int side = SideOf(tick);
    const auto sideColor = [](int direction) { return g_scheme[direction == 0 ? SchemeRise : direction == 1 ? SchemeFall : SchemeLevel]; };
    COLORREF color = IsHighlightVolume(tick.volume, Code) ? GetHighlightVolumeColor() : volumeColor;
    if (!g_settings.buySellMarks && !IsFutures())
        color = side <= 1 ? sideColor(side) : volumeColor;
    const CRect volume = sheet.PutRight(priceEnd, x + columns.volume, y, color, FormatVolume(static_cast<unsigned>(tick.volume)), font);

    if (IsFutures()) {
        const COLORREF natureColor = sideColor(static_cast<std::int16_t>(tick.nature) / directionFactor);
        const int change = sheet.PutRight(volume.right + gap, x + columns.trades, y, natureColor, std::to_string(tick.value), font).right;
        sheet.PutRight(change, x + columns.side, y, natureColor, GetTradeNatureText(IsDsMarket23To26, tick), TextFont);
        return;
    }
    const char letter = static_cast<char>(tick.nature & 0xFF);
    if (IsExtended && Code->kind == hongKongClass && letter > ' ')
        sheet.Put(priceEnd, y, quiet, std::string(1, letter), font, volume.left);
    if (g_settings.buySellMarks && tick.volume > 0 && side <= 1)
        sheet.PutRight(volume.right, x + columns.side, y, sideColor(side), side == 0 ? "B" : "S", font);
    const bool isCounted = tick.value > 0 || (tick.value == 0 && (Market == Shenzhen || IsHqLinkUsable()));
    if (HasTradeCounts() && isCounted)
        sheet.PutRight(
            x + columns.side, x + columns.trades, y + 2, quiet, tick.value > mostTrades ? "--" : std::to_string(tick.value), SmallFont);
}

// Funds show what a unit was worth beside what was paid for it. Gives where the price ends.
int CTickUnit::PaintPrice(CTextSheet& sheet, int left, int right, int y, int font, const TickRecord& tick) const
{
    const double price = IntToPrice(Code, tick.price, PriceDecimals);
    const std::string shown = text::Format("%.*f", PriceDecimals, price);
    const COLORREF color = GetPriceColor(price, m_quote.prevClose);
    if (!IsCheapListedFund || tick.value <= 0)
        return sheet.PutRight(left, right, y, color, shown, font).right;
    const int compared = tick.price > tick.value ? 1 : tick.price < tick.value ? -1 : 0;
    const COLORREF valueColor = g_scheme[compared > 0 ? SchemeRise : compared < 0 ? SchemeFall : SchemeLevel];
    const std::string value = text::Format("/%03d%s", tick.value % 1000, compared > 0 ? "+" : compared < 0 ? "-" : "");
    const int volumeRoom = sheet.Measure("99999", font).cx;
    const bool isNarrow = left + sheet.Measure(shown + value, font).cx > right + volumeRoom / 2;
    const int small = isNarrow ? SmallFont : font;
    const int end = sheet.Put(left, y + (isNarrow ? 2 : 0), color, shown, small).right;
    return sheet.Put(end, y + (isNarrow ? 2 : 0), valueColor, value, small).right;
}

// ---- The flow of money

// The day's and the last days' net buying, of all and of large orders. Gives where the list begins.
int CTickUnit::PaintFlow(CTextSheet& sheet)
{
    constexpr int listTop = 1, flowStep = 19;
    constexpr double tiny = 0.0001;
    if (!g_HostOptions.secondCodeSet || Option2 || Value != 0 || IsExtended || !g_stockTable)
        return listTop;
    FlowStatRecord flow {};
    const CodeExtraRecord* extra = g_stockTable->GetCodeExtra(Market, Code->index);
    if (!extra || !g_stockTable->GetFlowStats(Code, nullptr, &flow))
        return listTop;

    const auto value = [&](int number) { return GetFlowStatValue(flow, number); };
    const double net = value(40) - value(41), large = value(44) + value(42) - value(43) - value(45);
    struct Line
    {
        std::string label;
        double value;
        double share;
        bool isKnown = true;
    };
    std::vector<Line> lines { { "净流入额", net, m_quote.amount > tiny ? net * 100 / m_quote.amount : 0 },
        { "大宗流入", large, m_quote.amount > tiny ? large * 100 / m_quote.amount : 0 } };
    if (g_HostOptions.secondCodeSetPush) {
        const int days = g_state.dayChoice;
        const int block = days == 3 ? 0 : days == 5 ? 1 : 2;
        constexpr int firstSum = 60, sums = 6;
        const auto sum = [&](int place) { return SumFlowStatValue(flow, extra->flow, static_cast<char>(firstSum + block * sums + place)); };
        const double amount = extra->flow.history[block].factor + static_cast<double>(m_quote.amount);
        const double pastNet = sum(0) - sum(1), pastLarge = sum(4) + sum(2) - sum(3) - sum(5);
        lines.push_back(
            { text::Format("%d日净流入额", days), pastNet, amount > tiny ? pastNet * 100 / amount : 0, HasFlowHistory(*extra) });
        lines.push_back(
            { text::Format("%d日大宗流入", days), pastLarge, amount > tiny ? pastLarge * 100 / amount : 0, HasFlowHistory(*extra) });
    } else {
        const double whole = GetFloatMarketValue(Code, *extra, m_quote);
        lines.insert(lines.begin() + 1, { "净买率%", whole > 1 ? net * 100 / whole : 0, 0 });
    }
    if (std::all_of(lines.begin(), lines.end(), [](const Line& line) { return std::fabs(line.value) <= tiny; }))
        return listTop;

    const int width = LocalRect.Width(), margin = GetPanelMargin(width), font = GetPanelFont(width);
    int y = listTop;
    for (const Line& line : lines) {
        const COLORREF color = g_scheme[line.value > tiny ? SchemeRise : SchemeFall];
        const int from = sheet.Put(margin, y, g_scheme[SchemeAxisText], line.label, font).right + margin;
        std::string shown = FormatBigNumber(line.value, true);
        if (line.share != 0)
            shown += " " + FormatDecimals(line.share, 0) + "%";
        sheet.PutRight(from, width - margin, y, line.isKnown ? color : g_scheme[SchemeAxisText], line.isKnown ? shown : "--", font);
        y += flowStep;
    }
    if (g_HostOptions.secondCodeSetPush)
        m_tipArea = { 0, listTop, width, y };
    sheet.Line(0, width, y - 1);
    return y + 1;
}
