/*
 * Keeps a table of the volume traded at each price and draws it with a bar per row. Load takes the
 * stored quote as the base for later differences and asks a host for the table, which OnReply
 * decodes and sorts. After that, a push adds what was traded since the last quote to the row of
 * its price, and the table is requested again when that booking may be inexact. The rows have to
 * stay sorted by falling price, since AddTrade searches them in that order.
 */
#include "data/panels/FjbUnit.h"

#include "data/controls/PriceText.h"
#include "data/pages/unit/UnitTypes.h"
#include "data/quote/QuoteProtocol.h"
#include "data/store/table/Instruments.h"
#include "data/store/NumberText.h"
#include "data/store/table/StockTable.h"
#include "data/store/settings/UserSettings.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Text.h"

namespace
{

enum SubCode { MainHost = 0, SecondHost = 1 };
enum Side { Bought = 0, Sold = 1, NeitherSide = 2 };
constexpr double hundred = 100; // an index's money is counted in hundreds

const UnitClass<CFjbUnit> isRegistered(FJB_UNIT);

} // namespace

bool CFjbUnit::IsSmall() const { return Style == FJB_SMALL; }

// ---- Data

void CFjbUnit::Forget()
{
    m_rows.clear();
    m_quote = {};
    m_isPending = m_isAnswered = false;
    ShowEnd();
}

void CFjbUnit::Load(bool mayRequest)
{
    Forget();
    if (!CanRequest() || !HasTable())
        return;
    if (Value == 0)
        g_stockTable->GetQuote(Code, &m_quote);
    // The factor brings an index's total to the unit of the table's rows; without it the
    // differences in OnPush and the comparison with the listed sum would mix two units.
    m_volumeBefore = GetTradedToday(m_quote) * (IsIndex ? hundred : 1);
    m_priceBefore = m_quote.last;
    if (mayRequest)
        RequestTable();
}

void CFjbUnit::RequestTable()
{
    m_isPending = true;
    if (IsExtended)
        Ask(SecondHost)->RequestExt9217(Code);
    else if (Value != 0)
        Ask(MainHost)->RequestCode4024(Code, Value);
    else
        Ask(MainHost)->RequestIntradayAux1306(Code);
}

void CFjbUnit::OnReply(int sub)
{
    if (!HasTable() || sub != (IsExtended ? SecondHost : MainHost))
        return;
    // The position is read before Load, which clears the rows and scrolls to the end. mostRows
    // lies behind the last possible row index and stands for the end.
    const int first = IsAtEnd() ? mostRows : GetFirstShown();
    // Clears the old table and the pending mark and takes a fresh base from the stored quote,
    // without another request. m_isAnswered is cleared too and so must be set afterwards.
    Load(false);
    m_isAnswered = true;
    std::vector<PriceVolumeRow> rows(mostRows);
    int count;
    if (IsExtended) {
        count = g_quoteProtocol->DecodeExt9217(rows);
    } else if (Value == 0) {
        count = g_quoteProtocol->DecodeIntradayAux1306(Code, rows);
    } else {
        float close = 0;
        count = g_quoteProtocol->DecodeCode4024(Code, rows, &close);
        // For a past day Load reads no quote, so the close that colours the prices comes with the
        // reply.
        m_quote.prevClose = close;
    }
    // A negative count leaves an empty table, and a count above the buffer's size can't add
    // made-up rows.
    rows.resize(static_cast<size_t>(std::clamp(count, 0, static_cast<int>(mostRows))));
    std::sort(rows.begin(), rows.end(), [](const PriceVolumeRow& a, const PriceVolumeRow& b) { return a.price > b.price; });
    m_rows = std::move(rows);

    // The stored quote may be much older than the table: what the table holds is not added again with the next quote.
    double listed = 0;
    for (const PriceVolumeRow& row : m_rows)
        listed += row.volume;
    // With 500 in the stored quote and 800 in the rows the base becomes 800, so a next quote of
    // 820 adds 20 and not 320.
    m_volumeBefore = std::max(m_volumeBefore, listed);
    ShowFrom(first);
}

void CFjbUnit::OnPush()
{
    constexpr double tiny = 0.0001, largest = 2e9;
    constexpr int sideMask = 3;
    // Before the first reply there is no table to add to, and a past day doesn't grow.
    if (Value != 0 || !m_isAnswered)
        return;
    const float closeBefore = m_quote.prevClose;
    g_stockTable->GetQuote(Code, &m_quote);
    if (m_quote.prevClose != closeBefore)
        Paint(); // the prices get their colours
    const double volume = GetTradedToday(m_quote) * (IsIndex ? hundred : 1);
    const double traded = volume - m_volumeBefore;
    // An index can move while its money stands still. Its new price then still goes to AddTrade,
    // with an increment of 0.
    const bool hasMoved = IsIndex && std::fabs(m_quote.last - m_priceBefore) >= tiny;
    m_volumeBefore = std::max(m_volumeBefore, volume); // after a late quote nothing counts twice
    m_priceBefore = m_quote.last;
    if ((!IsGiven(traded) && !hasMoved) || !IsGiven(m_quote.last))
        return;
    // The two lowest bits of the flags tell the side. A value other than Bought or Sold raises the
    // volume alone.
    const int side = IsIndex ? NeitherSide : m_quote.flags & sideMask;
    const int increment = static_cast<int>(std::clamp(traded, 0.0, largest));
    const bool isListed = AddTrade(PriceToInt(Code, m_quote.last), increment, side);

    // Where an instrument has more prices than the table has rows, as indexes have, neighbours share one: only the host knows which.
    // Nor does a quote tell at which prices several trades were made.
    const bool isExact = isListed && !IsIndex && increment <= m_quote.currentVolume;
    // While a request is under way no second one is sent, and the provisional rows are painted
    // instead.
    if (!isExact && !m_isPending && CanRequest())
        RequestTable(); // and paint with the reply
    else
        Paint();
}

// Returns whether the price had a row.
bool CFjbUnit::AddTrade(int price, int volume, int side)
{
    // Finds the first row not above the price, which is also where a new row belongs: with 1050,
    // 1040 and 1020 in the table, 1030 goes in before 1020.
    auto row = std::find_if(m_rows.begin(), m_rows.end(), [price](const PriceVolumeRow& each) { return each.price <= price; });
    const bool isListed = row != m_rows.end() && row->price == price;
    if (!isListed) {
        // A full table drops the trade, and the false returned makes OnPush ask the host.
        if (m_rows.size() >= mostRows)
            return false;
        row = m_rows.insert(row, { .price = price });
    }
    row->volume += volume;
    if (side == Bought)
        row->activeBuys += volume;
    else if (side == Sold)
        row->activeSells += volume;
    return isListed;
}

// ---- Painting

void CFjbUnit::PaintSheet(CTextSheet& sheet)
{
    constexpr int top = 2;
    if (!HasTable())
        return DrawUnitNotice(sheet, "该品种无历史分价数据");
    // Starting at 1 keeps PaintRow from dividing by zero when no row has a volume.
    int largest = 1;
    for (const PriceVolumeRow& row : m_rows)
        largest = std::max(largest, row.volume);
    ForShownRows(IsSmall() ? OneColumn(top) : PaintHeadings(sheet), [&](int index, const CRect& place) {
        PaintRow(sheet, place.left, place.top, place.Width(), m_rows[static_cast<size_t>(index)], largest);
    });
}

CListUnit::Blocks CFjbUnit::PaintHeadings(CTextSheet& sheet) const
{
    constexpr int shareWidth = 58;
    const Blocks blocks = PaintPageFrame(sheet, "分价表", g_settings.sidePanelWidth + shareWidth);
    const int blockWidth = blocks.width, margin = GetPanelMargin(blockWidth), font = GetPanelFont(blockWidth);
    for (int block = 0; block < blocks.count; ++block) {
        const int x = block * blockWidth;
        const COLORREF color = g_scheme[SchemeAxisText];
        const int price = sheet.PutRight(x + margin, x + blockWidth / 4, headingY, color, "价格", font).right;
        const int volume = sheet.PutRight(price, x + blockWidth / 2, headingY, color, IsIndex ? "成交额" : "成交量", font).right;
        const int share = sheet.Put(volume + margin, headingY, color, "比例", font).right;
        if (!IsIndex)
            sheet.PutRight(share, x + blockWidth - margin, headingY, color, "竞买率%", font);
    }
    return blocks;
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
        : IsIndex                             ? FormatAmount(row.volume * hundred)
                                              : FormatVolume(static_cast<unsigned>(row.volume));
    sheet.PutRight(end + gap, x + volumeRight, y, g_scheme[SchemeVolume], volume, font);
    // Rows without a volume, or with N/A, end here: they have no bar, and the share below divides
    // by the volume.
    if (row.volume <= 0)
        return;

    int right = width - margin;
    if (!IsSmall() && !IsIndex) {
        // 30 bought out of 120 gives 25.00. The bar's right limit then moves to the left edge of
        // this text, so that the two don't overlap.
        const double share = std::clamp(row.activeBuys * 100.0 / row.volume, 0.0, 100.0);
        right = sheet.PutRight(x + volumeRight + gap, x + right, y, GetFigureColor(), text::Format("%.2f", share), font).left - x - gap;
    }
    const int left = volumeRight + margin;
    // The largest row fills the room, which is at most a third of the width. With 120 pixels of
    // room, a volume of 50 against a largest of 200 gets 30. The maximum with 0 covers a place too
    // narrow for a bar.
    const int length = static_cast<int>(static_cast<double>(row.volume) / largest * std::max(0, std::min(right, left + width / 3) - left));
    const int color = price > m_quote.prevClose + tiny ? SchemeRise : price < m_quote.prevClose - tiny ? SchemeFallBar : SchemeLevel;
    // Even the smallest trade gets one pixel.
    sheet.Fill({ x + left, y + barTop, x + left + std::max(1, length), y + barBottom }, g_scheme[color]);
}
