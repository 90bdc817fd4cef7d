#include "data/panels/FjbUnit.h"

#include "data/controls/PriceText.h"
#include "data/ids/ChartCommands.h"
#include "data/ids/Messages.h"
#include "data/pages/unit/UnitPaint.h"
#include "data/pages/unit/UnitTypes.h"
#include "data/quote/QuoteProtocol.h"
#include "data/store/table/Instruments.h"
#include "data/store/NumberText.h"
#include "data/store/table/StockTable.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/Text.h"

namespace
{

enum SubCode { MainHost = 0, SecondHost = 1 };
constexpr int rowHeight = 18;
constexpr double indexUnit = 0.01; // amounts of indexes are counted in hundreds

const UnitClass<CFjbUnit> isRegistered(FJB_UNIT);

} // namespace

bool CFjbUnit::IsSmall() const { return Style == FJB_SMALL; }

int CFjbUnit::ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    if (message == WM_PAINT) {
        if (wParam == 1 && Code)
            Load(lParam == 0);
        Paint();
        return 1;
    }
    if (message == WM_UNIT_SETCODE)
        m_rows.clear(); // they are another instrument's
    if (!Code)
        return CUnit::ProcessMsg(message, wParam, lParam);
    switch (message) {
    case WM_KEYDOWN: return OnKey(static_cast<int>(wParam)) ? 1 : CUnit::ProcessMsg(message, wParam, lParam);
    case WM_HQ_PUSH: OnPush(static_cast<int>(wParam)); return 1;
    case WM_QUOTE_REPLY:
        OnReply(static_cast<int>(wParam));
        Paint();
        return 1;
    case WM_UNIT_RELOAD: Load(wParam == 0); return 1;
    case WM_UNIT_TICK: return 1;
    default: return CUnit::ProcessMsg(message, wParam, lParam);
    }
}

// ---- Data

void CFjbUnit::Load(bool mayRequest)
{
    m_rows.clear();
    m_quote = {};
    m_first = m_pageSize = 0;
    m_last = -1;
    if (!g_stockTable || !g_quoteProtocol || !IsHqConnected())
        return;
    if (Value == 0)
        g_stockTable->GetQuote(Code, &m_quote);
    m_volumeBefore = IsIndex ? m_quote.amount * indexUnit : GetCodeVolume(Code, m_quote);
    m_priceBefore = m_quote.last;
    if (!mayRequest || !Host)
        return;
    BeginRequest(IsExtended ? SecondHost : MainHost);
    if (IsExtended)
        g_quoteProtocol->RequestExt9217(Code);
    else if (Value != 0)
        g_quoteProtocol->RequestCode4024(Code, Value);
    else
        g_quoteProtocol->RequestIntradayAux1306(Code);
}

void CFjbUnit::OnReply(int sub)
{
    const bool isOurs = IsExtended ? sub == SecondHost && Value == 0 : sub == MainHost;
    if (!isOurs || !g_quoteProtocol)
        return;
    Load(false);
    std::vector<PriceVolumeRow> rows(mostRows);
    int count;
    if (IsExtended) {
        count = g_quoteProtocol->DecodeExt9217(rows);
    } else if (Value == 0) {
        count = g_quoteProtocol->DecodeIntradayAux1306(Code, rows);
    } else {
        float close = 0;
        count = g_quoteProtocol->DecodeCode4024(Code, rows, &close);
        m_quote.prevClose = close;
    }
    rows.resize(static_cast<size_t>(std::clamp(count, 0, static_cast<int>(mostRows))));
    std::sort(rows.begin(), rows.end(), [](const PriceVolumeRow& a, const PriceVolumeRow& b) { return a.price > b.price; });
    m_rows = std::move(rows);
    ShowEnd();
}

void CFjbUnit::OnPush(int index)
{
    constexpr double tiny = 0.0001;
    if (Value != 0 || index != StockIndex || !g_stockTable || m_rows.empty())
        return;
    g_stockTable->GetQuote(Code, &m_quote);
    const double volume = IsIndex ? m_quote.amount * indexUnit : GetCodeVolume(Code, m_quote);
    const double traded = volume - m_volumeBefore;
    const bool hasMoved = IsIndex && std::fabs(m_quote.last - m_priceBefore) >= tiny;
    m_volumeBefore = volume;
    m_priceBefore = m_quote.last;
    if ((traded <= tiny && !hasMoved) || m_quote.last <= tiny)
        return;
    AddTrade(PriceToInt(Code, m_quote.last), static_cast<int>(std::clamp(traded, 0.0, 2e9)), IsIndex ? 2 : m_quote.flags & 3);
    ShowEnd();
    Paint();
}

void CFjbUnit::AddTrade(int price, int volume, int side)
{
    auto row = std::find_if(m_rows.begin(), m_rows.end(), [price](const PriceVolumeRow& each) { return each.price <= price; });
    if (row == m_rows.end() || row->price != price) {
        if (m_rows.size() >= mostRows)
            return;
        row = m_rows.insert(row, { .price = price });
    }
    row->volume += volume;
    if (side == 0)
        row->activeBuys += volume;
    else if (side == 1)
        row->activeSells += volume;
}

void CFjbUnit::ShowEnd()
{
    m_last = static_cast<int>(m_rows.size()) - 1;
    m_first = m_pageSize = 0;
}

// ---- Keys

bool CFjbUnit::OnKey(int key)
{
    const int count = static_cast<int>(m_rows.size());
    const bool isPage = key == VK_PRIOR || key == VK_NEXT;
    if (isPage && IsSmall())
        return true;
    switch (key) {
    case VK_ESCAPE:
        if (IsSmall() || !Host)
            return false;
        Host->PostMessage(WM_COMMAND, CommandShrink);
        return true;
    case VK_UP:
    case VK_PRIOR:
        if (m_first > 0)
            ScrollTo(std::max({ m_first, m_pageSize, 1 }) - 1);
        return true;
    case VK_DOWN:
    case VK_NEXT:
        if (m_last < count - 1)
            ScrollTo(std::min(count - 1, m_last + m_pageSize));
        return true;
    default: return false;
    }
}

void CFjbUnit::ScrollTo(int last)
{
    m_last = last;
    Paint();
}

// ---- Painting

void CFjbUnit::Paint()
{
    if (!Host || !Host->m_hWnd || IsRectEmpty())
        return;
    CUnitDC dc(*this);
    if (!Code)
        return;
    CTextSheet sheet(&dc);
    sheet.Fill({ 0, 0, 1, LocalRect.bottom }, g_scheme[SchemeAxes]);
    if (g_settings.sidePanelLeft && HostOption == 0)
        sheet.Fill({ LocalRect.right - 1, 0, LocalRect.right, LocalRect.bottom }, g_scheme[SchemeAxes]);
    PaintTable(sheet);
    sheet.Draw();
}

void CFjbUnit::PaintTable(CTextSheet& sheet)
{
    constexpr int lowest = 20, top = 2;
    if (!Code || LocalRect.Height() < lowest)
        return;
    if (!IsSmall())
        return PaintBlocks(sheet);
    m_pageSize = std::max(1, (LocalRect.Height() - top) / rowHeight);
    m_first = std::max(0, m_last - m_pageSize + 1);
    int largest = 1;
    for (const PriceVolumeRow& row : m_rows)
        largest = std::max(largest, row.volume);
    for (int i = m_first; i <= m_last && i < static_cast<int>(m_rows.size()); ++i)
        PaintRow(sheet, 0, top + (i - m_first) * rowHeight, LocalRect.Width(), m_rows[static_cast<size_t>(i)], largest);
}

void CFjbUnit::PaintBlocks(CTextSheet& sheet)
{
    constexpr int titleX = 18, titleY = 3, hintGap = 42, headingLine = 26, headingY = 28, firstLine = 48, firstRow = 52, shareWidth = 58;
    const int width = LocalRect.Width(), height = LocalRect.Height();
    const std::string title =
        text::Format("%s %s 分价表", std::string(text::Field(Code->code)).c_str(), std::string(text::Field(Code->name)).c_str());
    const CRect shown = sheet.Put(titleX, titleY, g_scheme[SchemeTitle], title, ListFont, width);
    sheet.Put(shown.right + hintGap, titleY, g_scheme[SchemeAxisText], "Up/PageUp:上翻 Down/PageDown:下翻", TextFont, width);

    const int blocks = std::max(1, width / (g_settings.sidePanelWidth + shareWidth));
    const int blockWidth = (width - 1) / blocks, margin = GetPanelMargin(blockWidth), font = GetPanelFont(blockWidth);
    sheet.Line(0, blocks * blockWidth, headingLine);
    sheet.Line(0, blocks * blockWidth, firstLine);
    for (int block = 0; block < blocks; ++block) {
        const int x = block * blockWidth;
        const COLORREF color = g_scheme[SchemeAxisText];
        const int price = sheet.PutRight(x + margin, x + blockWidth / 4, headingY, color, "价格", font).right;
        const int volume = sheet.PutRight(price, x + blockWidth / 2, headingY, color, IsIndex ? "成交额" : "成交量", font).right;
        const int share = sheet.Put(volume + margin, headingY, color, "比例", font).right;
        if (!IsIndex)
            sheet.PutRight(share, x + blockWidth - margin, headingY, color, "竞买率%", font);
        sheet.Fill({ x + blockWidth, headingLine, x + blockWidth + 1, height }, g_scheme[SchemeAxes]);
    }
    const int rows = std::max(1, (height - firstRow) / rowHeight);
    m_pageSize = rows * blocks;
    m_first = std::max(0, m_last - m_pageSize + 1);
    int largest = 1;
    for (const PriceVolumeRow& row : m_rows)
        largest = std::max(largest, row.volume);
    for (int i = m_first; i <= m_last && i < static_cast<int>(m_rows.size()); ++i) {
        const int place = i - m_first;
        PaintRow(
            sheet, place / rows * blockWidth, firstRow + place % rows * rowHeight, blockWidth, m_rows[static_cast<size_t>(i)], largest);
    }
}

// The price, what was traded at it, a bar as long as its share, and how much of it was bought at the ask.
void CFjbUnit::PaintRow(CTextSheet& sheet, int x, int y, int width, const PriceVolumeRow& row, int largest) const
{
    constexpr int barTop = 4, barBottom = 14, gap = 4;
    constexpr double tiny = 0.0001;
    const int margin = GetPanelMargin(width), font = GetPanelFont(width);
    const double price = IntToPrice(Code, row.price, PriceDecimals);
    const int priceRight = IsSmall() ? width / 3 : width / 4;
    const int volumeRight = IsSmall() ? 2 * width / 3 - gap : width / 2;
    const int end = sheet
                        .PutRight(x + margin, x + priceRight, y, GetPriceColor(price, m_quote.prevClose),
                            text::Format("%.*f", PriceDecimals, price), font)
                        .right;
    const std::string volume = row.volume < 0 ? "N/A"
        : IsIndex                             ? FormatAmount(row.volume / indexUnit)
                                              : FormatVolume(static_cast<unsigned>(row.volume));
    sheet.PutRight(end + gap, x + volumeRight, y, g_scheme[SchemeVolume], volume, font);
    if (row.volume <= 0)
        return;

    int right = width - margin;
    if (!IsSmall() && !IsIndex) {
        const double share = std::clamp(row.activeBuys * 100.0 / row.volume, 0.0, 100.0);
        right = sheet.PutRight(x + volumeRight + gap, x + right, y, g_scheme[SchemeText], text::Format("%.2f", share), font).left - x - gap;
    }
    const int left = volumeRight + margin;
    const int length = static_cast<int>(static_cast<double>(row.volume) / largest * std::max(0, std::min(right, left + width / 3) - left));
    const int color = price > m_quote.prevClose + tiny ? SchemeRise : price < m_quote.prevClose - tiny ? SchemeFallBar : SchemeLevel;
    sheet.Fill({ x + left, y + barTop, x + left + std::max(1, length), y + barBottom }, g_scheme[color]);
}
