/*
 * Lists a day minute by minute with price, change, average and volume. Load clears the old day and
 * takes today's minutes from the cache or asks a host; cached and decoded minutes both end in
 * TakeMinutes, which cuts them to the elapsed time and fills the gaps. Afterwards pushes, the
 * timer and ticks lead to Refresh, which lengthens the list and works out the newest minute from
 * the quote. The quote's previous close must be set before the minutes are taken, because it fills
 * the gaps before the first trade.
 */
#include "data/panels/FsbUnit.h"

#include "data/controls/PriceText.h"
#include "data/pages/unit/UnitTypes.h"
#include "data/quote/QuoteProtocol.h"
#include "data/records/ExtendedMarkets.h"
#include "data/store/history/IntradayCache.h"
#include "data/store/LinkState.h"
#include "data/store/NumberText.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/table/Instruments.h"
#include "modules/api/IsGiven.h"
#include "platform/base/SinglePrecision.h"

namespace
{

enum SubCode { MainHost = 0, SecondHost = 1 };
constexpr int mostMinutes = IntradayBlockSize / sizeof(ZstMinuteRecord);
constexpr double indexUnit = 10000;           // of an index's money in the table
constexpr std::uint32_t hostUnitsInOne = 100; // hosts count it in hundreds

const UnitClass<CFsbUnit> isRegistered(FSB_UNIT);

// Where the columns behind the time end, in parts of a block's width.
constexpr int blockParts = 380;
enum Column { TimeColumn, PriceColumn, ChangeColumn, PercentColumn, AverageColumn, VolumeColumn };
constexpr int columnEnds[] = { 52, 116, 176, 236, 302, 372 };

// Multiplies before dividing, since the integer ratio alone would be 0. In a block 760 wide the
// price column ends at 760 * 116 / 380 = 232 from its left edge.
int ColumnEnd(const CRect& place, int column) { return place.left + place.Width() * columnEnds[column] / blockParts; }

} // namespace

// A place of a layout may be too narrow for all columns.
bool CFsbUnit::IsSmall() const
{
    constexpr int narrowestTable = 330;
    return Style == FSB_SMALL || (IsInLayout() && LocalRect.Width() < narrowestTable);
}

int CFsbUnit::ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    // A tick is handled here alone and doesn't reach the base class, unless the unit has no
    // instrument.
    if (message != WM_UNIT_TICK || !Code)
        return CListUnit::ProcessMsg(message, wParam, lParam);
    Refresh();
    return 1;
}

// ---- Loading

void CFsbUnit::Forget()
{
    m_minutes.clear();
    m_quote = {};
    m_extra = {};
    m_isPending = m_hasData = false;
    ShowEnd();
}

void CFsbUnit::ReadQuote()
{
    g_stockTable->GetQuote(Code, &m_quote, nullptr, &m_extra);
    // Where no previous close is given, the day's open serves as the base for changes and for
    // filling gaps.
    if (!IsGiven(m_quote.prevClose))
        m_quote.prevClose = m_quote.open;
}

int CFsbUnit::GetElapsedMinutes() const
{
    if (Code->kind == OpenFundClass || Code->kind == MoneyFundClass)
        return 0; // it has one value a day
    // The upper limit is the size of the minute buffers, which the callers index and cut by this
    // count.
    return std::clamp(
        IsExtended ? GetDsElapsedMinutes(DsTime, IsBarClosed(&m_extra), m_extra.date) : GetElapsedTradeMinutes(Sessions), 0, mostMinutes);
}

void CFsbUnit::Load(bool mayRequest)
{
    // This also clears m_hasData, so Refresh does nothing until minutes have been taken.
    Forget();
    if (Value == 0)
        return LoadToday(mayRequest);
    if (!mayRequest || !CanRequest())
        return;
    m_isPending = true;
    const auto host = Ask(MainHost);
    IsExtended ? host->RequestExtHistoryMinuteData(Code, Value) : host->RequestHistoryMinuteData(Code, Value);
}

void CFsbUnit::LoadToday(bool mayRequest)
{
    ReadQuote();
    Minutes minutes(mostMinutes);
    int count = GetElapsedMinutes();
    if (!CanRequest()) {
        std::int32_t stamp = IsExtended ? m_extra.date : 0;
        const size_t size = IsExtended ? IntradayBlockSize : IntradayTodayBlockSize;
        if (!ReadIntradayCache(Code, 0, &stamp, { reinterpret_cast<char*>(minutes.data()), size }))
            return;
        // With 120 minutes elapsed and the last price at index 89, the count falls to 90. Gaps
        // before that one stay in and are filled later.
        while (count > 0 && !IsGiven(minutes[static_cast<size_t>(count - 1)].price))
            --count; // minutes since the link broke are unknown, and left out
        return TakeMinutes(std::move(minutes), count);
    }
    if (!mayRequest)
        return;
    // Set before the request; if the cache supplies the minutes at once, TakeMinutes clears it
    // again.
    m_isPending = true;
    IsExtended ? Ask(SecondHost)->RequestExtMinuteData(Code, &count, minutes.data(), &Sessions, m_extra.date)
               : Ask(MainHost)->RequestMinuteData(Code, &count, minutes.data(), &Sessions);
    if (count > 0) // all minutes were in the cache, and no reply will come
        TakeMinutes(std::move(minutes), count);
}

// Asks for the whole day again. The table keeps its minutes until the reply has come.
void CFsbUnit::RequestMissedMinutes()
{
    if (!CanRequest())
        return;
    // The null pointers leave the request no place to write minutes to, so they come through
    // OnReply, which replaces the table.
    m_isPending = true;
    IsExtended ? Ask(SecondHost)->RequestExtMinuteData(Code, nullptr, nullptr, nullptr, m_extra.date)
               : Ask(MainHost)->RequestMinuteData(Code, nullptr, nullptr, nullptr);
}

void CFsbUnit::OnReply(int)
{
    CQuoteProtocol& host = *g_quoteProtocol;
    Minutes minutes(mostMinutes);
    if (Value == 0) {
        // Reads the quote first, as TakeMinutes needs its previous close and its last price.
        ReadQuote();
        IsExtended ? host.DecodeExtMinuteData(Code, minutes, &Sessions, GetElapsedMinutes(), m_extra.date)
                   : host.DecodeMinuteData(Code, minutes);
        return TakeMinutes(std::move(minutes), GetElapsedMinutes());
    }
    float close = 0;
    IsExtended ? host.DecodeExtHistoryMinuteData(Code, minutes, &close, Value, &Sessions, SessionMinutes)
               : host.DecodeHistoryMinuteData(Code, minutes, &close, Value);
    // A past day has no stored quote after Forget, so the close from the reply becomes the base
    // for changes and gaps.
    m_quote.prevClose = close;
    // A day without a single price gives an empty table. Otherwise FillGaps would turn it into a
    // full day of rows at the previous close.
    const bool wasTraded = std::ranges::any_of(minutes, [](const ZstMinuteRecord& minute) { return IsGiven(minute.price); });
    TakeMinutes(std::move(minutes), wasTraded ? std::clamp(SessionMinutes, 0, mostMinutes) : 0);
}

void CFsbUnit::TakeMinutes(Minutes minutes, int count)
{
    m_minutes = std::move(minutes);
    m_minutes.resize(static_cast<size_t>(count));
    m_isPending = false;
    m_hasData = true;
    // An index's 250000 becomes 2500, the unit of the quote's total that UpdateLastMinute compares
    // with. This must happen once per reply and not in FillGaps, which runs again at every
    // refresh.
    for (ZstMinuteRecord& minute : m_minutes)
        minute.volume /= IsIndex ? hostUnitsInOne : 1;
    FillGaps();
    UpdateLastMinute();
}

// A minute without a trade keeps the prices before it.
void CFsbUnit::FillGaps()
{
    // The previous close stands in for a minute before the first, so the rows before the first
    // trade show it as price and average.
    ZstMinuteRecord before { .price = m_quote.prevClose, .average = m_quote.prevClose };
    for (int index = 0; ZstMinuteRecord & minute : m_minutes) {
        // The new record has a volume of 0. Once filled, a minute counts as given and is kept by
        // later runs, so FillGaps can be repeated after the list has grown.
        if (!IsGiven(minute.price))
            minute = { .price = before.price, .average = before.average };
        minute.minute = static_cast<std::int16_t>(BarIndexToMinute(index++ - 1, 1, Sessions)); // it begins where the one before ends
        before = minute;
    }
}

// ---- Live

void CFsbUnit::OnPush()
{
    QuoteRecord quote {};
    g_stockTable->GetQuote(Code, &quote);
    // m_quote is still the one read last, so the comparison shows whether something was traded
    // since. Quotes without new volume wait for the timer or a tick.
    if (GetQuoteVolume(IsExtended, quote) > GetQuoteVolume(IsExtended, m_quote))
        Refresh();
}

void CFsbUnit::OnTimer(int)
{
    // Adds rows for minutes in which nothing is traded and no push brings a refresh.
    if (GetElapsedMinutes() > RowCount())
        Refresh();
}

void CFsbUnit::Refresh()
{
    if (Value != 0 || !m_hasData || !IsHqConnected())
        return;
    ReadQuote();
    const int elapsed = GetElapsedMinutes();
    // With 100 rows, 101 elapsed minutes need no request, as the quote yields the one new volume.
    // At 103 the two minutes between are filled with a volume of 0, and the last row holds the
    // trades of all three until the reply comes.
    if (elapsed > RowCount() + 1) // what was traded in minutes that the table has not seen, only the host can tell
        RequestMissedMinutes();
    // The list doesn't shrink when the elapsed time falls behind the rows already there. New rows
    // are empty until FillGaps runs, which must come before the last minute is worked out.
    m_minutes.resize(static_cast<size_t>(std::max(RowCount(), elapsed)));
    FillGaps();
    UpdateLastMinute();
    Paint();
}

// The last minute's volume is the quote's volume of the day less that of all minutes before.
void CFsbUnit::UpdateLastMinute()
{
    constexpr double largest = 4e9;
    // After the close the last row keeps the volume that came from the host or the cache.
    const bool isDayOver = IsExtended ? IsBarClosed(&m_extra) : g_HostOptions.closedDay != 0;
    if (Value != 0 || m_minutes.empty() || isDayOver || !IsHqConnected() || !IsGiven(m_quote.last))
        return;
    double earlier = 0;
    for (const ZstMinuteRecord& minute : std::span(m_minutes).first(m_minutes.size() - 1))
        earlier += minute.volume;
    // A day's volume of 5000 with 4800 in the earlier rows leaves 200 for the last minute.
    const double whole = GetTradedToday(m_quote);
    if (whole < earlier)
        return; // a quote from before the list was opened knows less than the host's minutes

    ZstMinuteRecord& last = m_minutes.back();
    last.price = m_quote.last;
    last.average = GetAverageLine(Code, m_quote, &m_extra);
    // The limit of 4e9 lies below the largest 32-bit unsigned value, so the cast can't overflow.
    last.volume = static_cast<std::uint32_t>(std::clamp(whole - earlier, 0.0, largest));
}

// ---- Painting

void CFsbUnit::PaintSheet(CTextSheet& sheet)
{
    constexpr int top = 2;
    ForShownRows(IsSmall() ? OneColumn(top) : PaintHeadings(sheet),
        [&](int index, const CRect& place) { PaintMinute(sheet, GetMinutes()[static_cast<size_t>(index)], place); });
}

CListUnit::Blocks CFsbUnit::PaintHeadings(CTextSheet& sheet) const
{
    const char* const headings[] = { "时间", "价格", "涨跌", "涨幅(%)", "均价", IsIndex ? "成交额" : "成交量" };
    // At a font scale of 1 the block asked for is 380 wide, one pixel for each part of the column
    // table.
    const Blocks blocks = PaintPageFrame(sheet, "每分钟成交", static_cast<int>(blockParts * GetPanelFontScale()));
    const int font = GetPanelFont(blocks.width);
    for (int left = 0; left < blocks.count * blocks.width; left += blocks.width) {
        const CRect place(left, 0, left + blocks.width, 0);
        sheet.Put(left + GetPanelMargin(blocks.width), headingY, g_scheme[SchemeAxisText], headings[TimeColumn], font);
        for (int column = PriceColumn; column <= VolumeColumn; ++column)
            sheet.PutRight(
                ColumnEnd(place, column - 1), ColumnEnd(place, column), headingY, g_scheme[SchemeAxisText], headings[column], font);
    }
    return blocks;
}

void CFsbUnit::PaintMinute(CTextSheet& sheet, const ZstMinuteRecord& minute, const CRect& place) const
{
    constexpr int minutesOfDay = 24 * 60;
    const int y = place.top, font = GetPanelFont(place.Width()), margin = GetPanelMargin(place.Width());
    // A session may run past midnight: minute 1500 is shown as minute 60 of the next day.
    const int shownMinute = minute.minute % minutesOfDay;
    const int timeEnd = sheet.Put(place.left + margin, y, g_scheme[SchemeAxisText], MinuteToHHMM(shownMinute), font).right;

    const double before = m_quote.prevClose, change = minute.price - before;
    const COLORREF color = GetPriceColor(minute.price, before);
    const std::string price = FormatPrice(minute.price, PriceDecimals);
    // An index's volume is money in units of 10000 and is multiplied back before it is formatted.
    const std::string volume = IsIndex ? FormatAmount(minute.volume * indexUnit) : FormatIntUnit(static_cast<int>(minute.volume));
    if (IsSmall()) {
        const int priceEnd = place.Width() * 3 / 5;
        sheet.PutRight(timeEnd, priceEnd, y, color, price, font);
        sheet.PutRight(priceEnd, place.right - margin, y, g_scheme[SchemeVolume], volume, font);
        return;
    }
    const auto put = [&](int column, COLORREF textColor, const std::string& value) {
        sheet.PutRight(ColumnEnd(place, column - 1), ColumnEnd(place, column), y, textColor, value, font);
    };
    put(PriceColumn, color, price);
    // Without a base the change and the percentage stay blank, since they would be measured
    // against zero.
    if (IsGiven(before)) {
        put(ChangeColumn, color, FormatPrice(change, PriceDecimals));
        put(PercentColumn, color, FormatDecimals(PercentBetween(before, minute.price), 2));
    }
    put(AverageColumn, GetPriceColor(minute.average, before), FormatPrice(minute.average, PriceDecimals));
    put(VolumeColumn, g_scheme[SchemeVolume], volume);
}
