// The panel of the extended markets: Hong Kong, futures, currencies, funds, figures of economies.

#include "data/panels/HqUnit.h"

#include "data/panels/FieldRows.h"
#include "data/panels/HqIcons.h"
#include "data/records/ExtendedMarkets.h"
#include "data/store/reference/ConfigTables.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/reference/HqCacheStore.h"
#include "data/store/table/FinanceMeanings.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/InstrumentValues.h"
#include "data/store/NumberText.h"
#include "data/store/table/StockTable.h"
#include "modules/api/IsGiven.h"
#include "platform/base/SinglePrecision.h"
#include "platform/base/Text.h"

#include <cstring>

namespace
{

// Issued shares are held in units of ten thousand, so the market value and the turnover both
// multiply by this: 250000 units are 2.5 billion shares, worth 10 billion at a price of 4.00.
constexpr double sharesPerUnit = 10000;

// These labels are drawn and also looked for: PaintExtendedRows knows a level by comparing the
// drawn text with them. Index 0 is the best price on each side, as in the arrays of the quote, and
// there must be one label for each of the BookLevels.
constexpr const char* askLabels[] = { "卖①", "卖②", "卖③", "卖④", "卖⑤" };
constexpr const char* bidLabels[] = { "买①", "买②", "买③", "买④", "买⑤" };
// The two wordings under which the last price is drawn. A row with another label, such as the net
// value of a fund, gets no region for clicks on the last price.
constexpr const char* lastLabels[] = { "最新", "现价" };

// A change of zero is a real result, so a change that can't be computed is told apart by being not
// a number. AddFund tests for exactly that.
constexpr double unknown = std::numeric_limits<double>::quiet_NaN();

// What the rows are made from: the two records as they came, and the figures derived from them
// once, so that the functions adding rows only choose and order them.
struct Figures
{
    // Both records are held by reference, not copied. A Figures must not outlive the records given
    // to Calculate; the panels keep theirs on the stack for one painting.
    const QuoteRecord& quote;
    const DsQuoteExtraRecord& extra;
    double change = unknown, changePercent = unknown, amplitude = 0;
    double volume = 0;
    double average = 0;
    double volumeRatio = 0;
    double marketValue = 0;
    OrderBalance balance;
};

// One that lies outside the day's prices is wrong, whoever has computed it.
double GetAverage(const Figures& now)
{
    // The tolerance is relative. With high and low both at 100, averages from 99.9999 to 100.0001
    // pass; without it a rounding error would make the average of such a day jump to the previous
    // close.
    constexpr double noise = 1e-6; // of single precision: on some days there is one price alone
    // The factor 0.01 takes a unit of volume as a hundred pieces: an amount of 1234000 over a
    // volume of 1000 gives 12.34. Where a unit stands for another number the quotient misses the
    // day's range, and the test below replaces it.
    const double computed = now.volume > 0 ? now.quote.amount / now.volume * 0.01 : 0;
    // The average the host sends is preferred to the computed one, but both must pass the same
    // test.
    const double average = IsGiven(now.extra.averagePrice) ? now.extra.averagePrice : computed;
    const bool isOutside = average > now.quote.high * (1 + noise) || average < now.quote.low * (1 - noise);
    // A day without volume or a sent average gives zero, which lies below a positive low, so the
    // previous close is returned. If high and low are zero as well, zero counts as inside and
    // stays.
    return isOutside ? now.quote.prevClose : average;
}

// Both panels begin here. The steps build on each other within the one object: the volume is
// needed by the average and by the volume ratio, so it must be filled in before them. The result
// refers to the quote and extra records passed in.
Figures Calculate(const CHqUnit& unit, const QuoteRecord& quote, const DsQuoteExtraRecord& extra)
{
    Figures now { quote, extra };
    const double last = quote.last;
    // Without a last price the base is zero, which keeps the change and the percentage unknown and
    // the amplitude at zero. An instrument without a previous close is measured from its opening
    // price instead.
    const double base = !IsGiven(last) ? 0 : IsGiven(quote.prevClose) ? quote.prevClose : quote.open;
    // With a last price of 10.50 and a base of 10.00 the change is 0.50. The amplitude is handed
    // the same base as the change, and needs a high and a low besides.
    if (IsGiven(base)) {
        now.change = last - base;
        now.changePercent = PercentBetween(base, last);
        if (IsGiven(quote.high) && IsGiven(quote.low))
            now.amplitude = PercentBetween(quote.low, quote.high, base);
    }
    // GetAverage reads the volume out of the same object, so these two lines can't change places.
    now.volume = GetCodeVolume(unit.Code, quote);
    now.average = GetAverage(now);
    // The ratio compares today's volume per minute with the instrument's usual one: 24000 in 120
    // minutes is 200 a minute, which against a minuteVolume of 160 gives 1.25. If either divisor
    // is zero, as before the opening, the ratio stays zero.
    const int minutes = GetCodeElapsedMinutes(unit.Code, &extra);
    if (minutes > 0 && unit.Code->minuteVolume > 0)
        now.volumeRatio = now.volume / minutes / unit.Code->minuteVolume;
    // Futures outside these two groups of markets are painted by AddFuture with a single level.
    // Counting one level here makes the balance agree with the orders that stand on the panel.
    const bool hasOneLevel = unit.Code->kind == FuturesClass && !unit.IsDsMarket23To26 && !unit.IsDsMarket50To53;
    now.balance = GetOrderBalance(quote, hasOneLevel ? 1 : BookLevels);
    // Before the first trade the previous close stands in for the price, so the market value
    // doesn't fall to zero overnight.
    now.marketValue = (IsGiven(last) ? last : quote.prevClose) * GetHongKongFigures(*unit.Code).issuedShares * sharesPerUnit;
    return now;
}

// The balance stands above the book. Both branches add the same two labels, so the rows that
// follow keep their places whether or not there are orders.
void AddBalance(CFieldRows& rows, const Figures& now)
{
    // One side alone is enough for a ratio. With both sides empty there is nothing to divide by,
    // and zero would look like an even balance, so empty texts are added.
    if (now.balance.bids + now.balance.asks > 0)
        rows.Add("委比", QuoteField::Percent, now.balance.Ratio()).Add("委差", QuoteField::Count, now.balance.Difference());
    else
        rows.Add("委比", QuoteField::Text, std::string()).Add("委差", QuoteField::Text, std::string()); // nobody waits
    rows.Separator();
}

// Orders waiting at a level are counted in brackets where the host tells.
void AddBook(CFieldRows& rows, const Figures& now, int levels, int counted)
{
    // Puts one level into two rows: the labelled price with its count of orders, then the volume
    // without a label. The label belongs to the price because PaintExtendedRows finds the place to
    // click by it.
    const auto add = [&](const char* label, float price, int volume, int orders, int level) {
        // A level without volume is given the price zero, whatever price its record still carries.
        rows.Add(label, QuoteField::PriceAndCount, volume ? price : 0.0);
        // This looks at the price row just added, so it must come before the volume row is added.
        // A price row marked as having nothing to draw keeps that mark and gets no count.
        if (rows.rows.back().integer != NothingToDraw)
            rows.Count(level < counted ? static_cast<std::uint16_t>(orders) : 0);
        // The volume is passed on even when it is zero; the price above was blanked by the same
        // zero.
        rows.Add("", QuoteField::Volume, volume);
    };
    // Asks run from the farthest level down to the best and bids from the best outwards, so the
    // two best prices meet at the line between them. With one level each loop runs once, for index
    // 0.
    for (int i = levels - 1; i >= 0; --i)
        add(askLabels[i], now.quote.ask[i], now.quote.askVolume[i], now.extra.askOrders[i], i);
    rows.Separator();
    for (int i = 0; i < levels; ++i)
        add(bidLabels[i], now.quote.bid[i], now.quote.bidVolume[i], now.extra.bidOrders[i], i);
    rows.Separator();
}

// Each line pairs a price with one of the day's marks. The label must be one of lastLabels, or a
// click on the last price won't be recognized.
void AddPrices(CFieldRows& rows, const char* lastLabel, const Figures& now)
{
    using enum QuoteField;
    rows.Add(lastLabel, Price, now.quote.last).Add("今开", Price, now.quote.open);
    rows.Add("涨跌", Change, now.change).Add("最高", Price, now.quote.high);
    rows.Add("涨幅", Percent, now.changePercent).Add("最低", Price, now.quote.low);
}

void AddSides(CFieldRows& rows, const Figures& now)
{
    rows.Add("外盘", QuoteField::BoughtVolume, now.quote.outerVolume).Add("内盘", QuoteField::SoldVolume, now.quote.innerVolume);
}

using enum QuoteField;

// The second figure is today's open interest less that of the day before: 120500 after 118000
// shows 2500, and a shrinking interest shows a negative number.
void AddInterest(CFieldRows& rows, const char* label, const Figures& now)
{
    const double interest = now.quote.openInterest;
    rows.Add(label, Integer, interest).Add("仓差", Integer, interest - now.extra.prevOpenInterest);
}

// Buyer and seller each open or close; not every market counts both in its volume.
void AddOpened(CFieldRows& rows, const Figures& now, bool countsOneSide = false)
{
    // Every contract traded has a buyer and a seller, so openings and closings together make two
    // sides for each. Where the volume counts a contract once it is doubled: 1000 traded are 2000
    // sides, and with 1200 of them opened, 800 were closed.
    const double sides = now.volume * (countsOneSide ? 2 : 1);
    rows.Add("开仓", Integer, now.quote.openedVolume).Add("平仓", Integer, sides - now.quote.openedVolume);
}

// Serves index futures and the order markets, whose flag comes from IsDsMarket50To53. The order
// markets lose the row with current volume and average price, and their open interest has a label
// of its own. No balance is added for either.
void AddIndexFuture(CFieldRows& rows, const Figures& now, bool isOrderMarket)
{
    // With zero levels counted, no level shows a number of orders.
    AddBook(rows, now, BookLevels, 0);
    AddPrices(rows, "最新", now);
    rows.Add("结算", Price, now.quote.settlement).Add("昨结", Price, now.extra.prevSettlement);
    if (!isOrderMarket)
        rows.Add("现量", Volume, now.quote.currentVolume).Add("均价", Price, now.average);
    rows.Add("总量", Money, now.volume).Add("金额", Amount, now.quote.amount);
    AddInterest(rows, isOrderMarket ? "订货" : "持仓", now);
    // The flag is turned round: index futures count a contract once in their volume, the order
    // markets count both sides.
    AddOpened(rows, now, !isOrderMarket);
    AddSides(rows, now);
}

// Differs from AddFuture in showing the full book, which agrees with the balance Calculate makes
// for these markets, and in leaving out opened and closed positions.
void AddMetal(CFieldRows& rows, const Figures& now)
{
    AddBalance(rows, now);
    AddBook(rows, now, BookLevels, 0);
    AddPrices(rows, "最新", now);
    rows.Add("现量", Volume, now.quote.currentVolume).Add("振幅", PlainPercent, now.amplitude);
    rows.Add("总量", Money, now.volume).Add("金额", Amount, now.quote.amount);
    AddInterest(rows, "持仓", now);
    AddSides(rows, now);
}

void AddFuture(CFieldRows& rows, const Figures& now, const std::string& market)
{
    AddBalance(rows, now);
    // One level, the same depth from which Calculate took the balance for these futures.
    AddBook(rows, now, 1, 0);
    AddPrices(rows, "最新", now);
    rows.Add("现量", Volume, now.quote.currentVolume).Add("昨结", Price, now.extra.prevSettlement);
    rows.Add("总量", Money, now.volume).Add("均价", Price, now.average);
    AddInterest(rows, "持仓", now);
    rows.Add("振幅", PlainPercent, now.amplitude).Add("增仓", Integer, now.quote.interestChange);
    // The volume of these markets already counts both sides, so it isn't doubled: of a volume of
    // 2000 with 1200 opened, 800 were closed.
    AddOpened(rows, now);
    // The four figures by direction come ready from the extra record and aren't checked against
    // the sums in the row above.
    rows.Add("多开", Integer, now.extra.longsOpened).Add("多平", Integer, now.extra.longsClosed);
    rows.Add("空开", Integer, now.extra.shortsOpened).Add("空平", Integer, now.extra.shortsClosed);
    AddSides(rows, now);
    rows.Line("市场", Text, market);
}

// For indexes, foreign shares and currencies, which are shown without a book. A currency has its
// best ask and bid in the place where the others have volume and amount.
void AddLines(CFieldRows& rows, const Figures& now, const std::string& market, bool isCurrency)
{
    rows.Line("现价", Price, now.quote.last).Line("涨跌", Change, now.change).Line("涨幅", Percent, now.changePercent);
    rows.Line("振幅", PlainPercent, now.amplitude).Line("前收", Price, now.quote.prevClose).Line("今开", Price, now.quote.open);
    rows.Line("最高", Price, now.quote.high).Line("最低", Price, now.quote.low);
    if (isCurrency)
        rows.Line("卖出", Price, now.quote.ask[0]).Line("买入", Price, now.quote.bid[0]);
    else
        rows.Line("总量", Money, now.volume).Line("成交额", Amount, now.quote.amount);
    rows.Line("市场", Text, market);
}

// Used by the full panel and the compact one. The compact panel has no book, and gets one more row
// with the current volume and the average price.
void AddHongKong(CFieldRows& rows, const Figures& now, bool isCompact)
{
    constexpr int hongKongDollar = 24;
    // Zero means that the record names no currency, and the Hong Kong dollar is shown then.
    const int currency = now.extra.currency;
    AddPrices(rows, "现价", now);
    if (isCompact)
        rows.Add("现量", Volume, now.quote.currentVolume).Add("均价", Price, now.average);
    rows.Add("总量", Money, now.volume).Add("金额", Amount, now.quote.amount);
    rows.Add("市值", DimAmount, now.marketValue).Add("量比", Ratio, now.volumeRatio);
    AddSides(rows, now);
    rows.Add("币种", Text, GetCurrencyCode(currency ? currency : hongKongDollar)).Add("每手", Count, now.extra.lotSize);
}

// Takes the kinds for which PaintPanel has no better choice. It lists the prices itself instead of
// calling AddPrices, because the previous close stands beside the last price here and the opening
// price moves down to the amplitude.
void AddOther(CFieldRows& rows, const Figures& now, const std::string& market)
{
    AddBalance(rows, now);
    AddBook(rows, now, BookLevels, 0);
    rows.Add("现价", Price, now.quote.last).Add("前收", Price, now.quote.prevClose);
    rows.Add("涨跌", Change, now.change).Add("最高", Price, now.quote.high);
    rows.Add("涨幅", Percent, now.changePercent).Add("最低", Price, now.quote.low);
    rows.Add("振幅", PlainPercent, now.amplitude).Add("今开", Price, now.quote.open);
    rows.Add("总量", Money, now.volume).Add("现量", Volume, now.quote.currentVolume);
    rows.Line("市场", Text, market);
}

// ---- Funds

std::string GetClassText(const char* table, const char* code)
{
    // The name stays empty if the tables aren't loaded. Callers rely on that: GetTypeText turns to
    // its second source, the others show an empty text.
    std::string name;
    if (g_configTables)
        g_configTables->GetFundClassText(table, code, name);
    return name;
}

// The region of a fund's code is its place in the fund table counted from one, so region 1 is
// info[0]. The pointer leads into that table and holds only as long as the table isn't changed.
const FundInfoRecord* FindFundInfo(const CodeRecord& code)
{
    // For region 0 the cast wraps round to the largest size_t; the next line tests the region
    // itself before using the position.
    const size_t position = static_cast<size_t>(code.region - 1);
    return code.region > 0 && position < g_funds.info.size() ? &g_funds.info[position] : nullptr;
}

// The configured name comes first; the built-in name for the first letter of the type is the
// fallback.
std::string GetTypeText(const FundInfoRecord& info)
{
    // The field is copied into a string because the lookup wants text that ends with a zero
    // character.
    const std::string type(text::Field(info.type));
    const std::string name = GetClassText("FUND_LB", type.c_str());
    // The test for an empty type must stay in front of front(), which has no meaning on an empty
    // string.
    return name.empty() && !type.empty() ? GetFundTypeName(type.front()) : name;
}

void AddFundDetails(CFieldRows& rows, const CodeRecord& code)
{
    const FundInfoRecord* found = FindFundInfo(code);
    // A fund without a record gets a blank one, so the same rows appear with nothing in them and
    // the panel keeps its shape.
    const FundInfoRecord info = found ? *found : FundInfoRecord {};
    const std::string company(text::Field(info.company));
    const auto single = [&](const char* label, QuoteField type, std::string text) {
        rows.rows.push_back({ .label = label, .type = type, .text = std::move(text) });
    };
    const auto number = [&](const char* label, QuoteField type, float value) {
        // The integer carries the mark for a missing value, and otherwise the whole part of the
        // number beside it.
        const int integer = IsGiven(value) ? static_cast<int>(value) : NothingToDraw;
        rows.rows.push_back({ .label = label, .type = type, .integer = integer, .number = value });
    };
    single("基金类型", Text, GetTypeText(info));
    single("产品类型", Text, GetClassText("FUND_TZLB", std::string(text::Field(info.product)).c_str()));
    single("基金风格", Text, GetClassText("FUND_TZStyle", std::string(text::Field(info.style)).c_str()));
    // The phase is looked up by region and not from the record, so it is asked for only when the
    // region has led to a record.
    single("基金状态", NumberText, found ? GetFundPhaseName(code.region) : "");
    number("最近份额", Amount, info.latestUnits);
    number("认购户数", Integer, static_cast<float>(info.households));
    // The date goes straight into the integer, past the helper above, which would take it through
    // a float.
    rows.rows.push_back({ .label = "成立日期", .type = Date, .integer = info.inceptionDate > 0 ? info.inceptionDate : NothingToDraw });
    single("基金经理", WrappedText, std::string(text::Field(info.manager)));
    single("基金公司", Text, GetClassText("FUND_Company", company.c_str()));
}

void AddFundClasses(CFieldRows& rows, const CodeRecord& code)
{
    QsFundRecord fund;
    // The record isn't initialized, so its fields may be read only after this call has succeeded;
    // both texts below are guarded by the result.
    const bool isKnown = g_stockTable->GetQsFundRecord(&code, fund);
    const std::string product = isKnown ? GetFundTypeName(fund.firstClass) : "";
    const std::string risk(isKnown ? text::Field(fund.name) : "");
    rows.rows.push_back({ .label = "产品类型", .type = Text, .text = product });
    rows.rows.push_back({ .label = "风险等级", .type = Text, .text = risk });
}

// One function for three layouts: money funds, funds with a net value, and below them the details,
// which depend on the market. The same two fields of the quote mean different things for money
// funds and for the others.
void AddFund(CFieldRows& rows, const Figures& now, const CodeRecord& code, bool isMoneyFund)
{
    const auto single = [&](const char* label, QuoteField type, double value) {
        // Zero is a proper change or percentage, so these two count as missing only when they
        // aren't a number. For the other types a zero means that no value came.
        const bool isDrawn = type == Change || type == Percent ? !std::isnan(value) : IsGiven(value);
        // A float holds whole numbers exactly up to 16777216, so 20150331 would become 20150332.
        // The date is therefore carried in the integer, converted from the double.
        rows.rows.push_back({ .label = label,
            .type = type,
            .integer = isDrawn ? static_cast<int>(type == Date ? value : 0) : NothingToDraw,
            .number = static_cast<float>(value) });
    };
    single("最新日期", Date, now.extra.date);
    if (isMoneyFund) {
        single("万份收益", Number, now.quote.netValue);
        single("7日年化收益率%", Price, now.quote.last);
    } else {
        // Here the last price is the value of one unit and netValue the cumulative value. Their
        // difference is what has been paid out: 1.85 less 1.25 makes 0.60.
        single("最新净值", Price, now.quote.last);
        single("累计净值", Number, now.quote.netValue);
        single("累计分红", Number, now.quote.netValue - now.quote.last);
    }
    single("涨跌", Change, now.change);
    single("涨幅", Percent, now.changePercent);
    constexpr int openFundMarket = 33, moneyFundMarket = 34; // the others hold brokers' products
    if (code.market == openFundMarket || code.market == moneyFundMarket)
        AddFundDetails(rows, code);
    else
        AddFundClasses(rows, code);
}

// A figure of an economy has no trades, so the quote's last price holds the newest value and its
// previous close the value of the period before.
void AddEconomy(CFieldRows& rows, const Figures& now, const std::string& market)
{
    rows.Line("最新日期", Date, now.extra.date).Line("最新数值", Price, now.quote.last).Line("上期数值", Number, now.quote.prevClose);
    rows.Line("涨跌", Change, now.change).Line("涨幅", Percent, now.changePercent).Line("市场", Text, market);
}

} // namespace

// Title and rows; then the regions of what can be traded at, by its labels.
int CHqUnit::PaintExtendedRows(CTextSheet& sheet, std::span<QuoteFieldRow> rows, bool isNarrow)
{
    // The rows begin three pixels below the line under the title.
    constexpr int titleY = 6, titleLine = 28, firstRow = 31;
    const COLORREF quiet = g_scheme[SchemeAxisText];
    // Marking each row this way keeps the labels and drops the values. The rows are changed in
    // place, so the caller's list is spent afterwards.
    if (m_isReplay) { // the past minute's own quote isn't known
        for (QuoteFieldRow& row : rows)
            row.integer = NothingToDraw;
    } else if (!m_related.empty()) {
        // The region is the square the icon covers, sixteen pixels from the same corner;
        // OnLButtonDown and GetTipAt use it.
        m_regions.related = { 2, 4, 18, 20 };
        sheet.Icon(2, 4, RelatedIcon, quiet);
    }
    PaintTitle(sheet, titleY);
    sheet.Line(0, LocalRect.Width(), titleLine);
    // Remembers how many texts the title has put down, so that the search below starts with the
    // first text of the rows.
    const size_t before = sheet.Texts().size();
    const int end = DrawQuoteFieldRows(sheet,
        { .width = LocalRect.Width(),
            .bottom = LocalRect.bottom,
            .top = firstRow,
            .decimals = PriceDecimals,
            .reference = m_quote.prevClose,
            .isNarrow = isNarrow },
        rows);
    // A replay shows no prices, so no level is marked as a place to trade at.
    if (m_isReplay)
        return end;

    const int half = LocalRect.Width() / 2;
    for (const SheetText& shown : sheet.Texts().subspan(before)) {
        // The region runs from the label to the middle of the panel and so covers the price but
        // not the volume beside it. On a panel 180 wide, a label at 4, 50 gives the region 4, 52,
        // 90, 66.
        const CRect region(shown.rect.left, shown.rect.top + 2, half, shown.rect.top + 16);
        for (size_t i = 0; i < BookLevels; ++i) {
            if (shown.text == askLabels[i])
                m_regions.asks[i] = region;
            if (shown.text == bidLabels[i])
                m_regions.bids[i] = region;
        }
        if (shown.text == lastLabels[0] || shown.text == lastLabels[1])
            m_regions.last = region;
    }
    return end;
}

// Picks the rows by the kind of the instrument, then hands them to PaintExtendedRows. The order of
// the tests counts: futures are split by market first, and records of indexes are caught before
// currencies and Hong Kong shares.
void CHqUnit::PaintPanel(CTextSheet& sheet)
{
    const Figures now = Calculate(*this, m_quote, m_extra);
    const std::string market = g_stockTable->GetKindCaption(Code);
    const int kind = Code->kind;
    CFieldRows rows;
    bool isNarrow = false;
    // The first test uses the unit's own flag. The next one needs the two colons, because inside
    // the class the member of the same name hides the function.
    if (kind == FuturesClass && (Market == IndexFuturesMarket || IsDsMarket50To53)) {
        AddIndexFuture(rows, now, IsDsMarket50To53);
    } else if (kind == FuturesClass && ::IsDsMarket23To26(Market)) {
        AddMetal(rows, now);
    } else if (kind == FuturesClass) {
        AddFuture(rows, now, market);
    } else if (kind == IndexClass || kind == ForeignShareClass || kind == OtherShareClass || IsIndexRecord(Code)) {
        AddLines(rows, now, market, false);
    } else if (kind == CurrencyClass) {
        AddLines(rows, now, market, true);
    } else if (kind == HongKongClass) {
        AddBalance(rows, now);
        // With LinkOnline set each level shows its number of orders, otherwise the best level
        // alone.
        AddBook(rows, now, BookLevels, LinkOnline ? BookLevels : 1);
        AddHongKong(rows, now, false);
    } else if (kind == OpenFundClass || kind == MoneyFundClass) {
        isNarrow = true;
        AddFund(rows, now, *Code, kind == MoneyFundClass);
    } else if (kind == EconomyClass) {
        AddEconomy(rows, now, market);
    } else {
        AddOther(rows, now, market);
    }
    if (!IsGiven(m_quote.prevClose) && !IsGiven(m_quote.last))
        rows.DropZeros(); // no quote has come yet
    PaintExtendedRows(sheet, rows.rows, isNarrow);
}

void CHqUnit::PaintHkCompactPanel(CTextSheet& sheet)
{
    const Figures now = Calculate(*this, m_quote, m_extra);
    const HongKongFigures company = GetHongKongFigures(*Code);
    const double issued = company.issuedShares;
    CFieldRows rows;
    AddHongKong(rows, now, true);
    rows.Separator();
    // Both sides are in shares: a volume of 5 million against 250000 units, 2.5 billion shares, is
    // 0.20 percent. Without issued shares the division is skipped.
    rows.Add("换手", PlainPercent, IsGiven(issued) ? now.volume * 100.0 / (issued * sharesPerUnit) : 0);
    if (Market == HongKongWarrantMarket) {
        rows.Add("份额", Wan, issued);
        const WarrantTerms terms = GetWarrantTerms(*Code);
        // For warrants the industry field of the code holds a letter for the type.
        const std::string type = GetWarrantTypeName(static_cast<char>(Code->industry));
        // The strike has three decimals, so 12.5 is written as 12.500, with the ratio behind the
        // slash.
        rows.Line("行权", QuoteField::Text,
            text::Format("%s %.3f/%s", type.c_str(), static_cast<double>(terms.strike), FormatFloatTrim(terms.ratio, 3).c_str()));
    } else {
        rows.Add("股本", Wan, issued);
        rows.Add("净资", Number, company.netAssets).Add("股息", Number, company.dividend);
    }
    PaintExtendedRows(sheet, rows.rows, false);
}
