// The panel of shares, funds, bonds and warrants.

#include "data/panels/HqUnit.h"

#include "data/panels/HqIcons.h"
#include "data/store/table/Instruments.h"
#include "data/store/NumberText.h"
#include "data/store/settings/UserSettings.h"
#include "modules/api/IsGiven.h"
#include "platform/base/SinglePrecision.h"
#include "platform/base/Text.h"

namespace
{

constexpr int rowStep = 19;

// Where things stand without big figures. The rows after the book begin at one place, whatever the book shows.
constexpr int titleY = 6;
constexpr int titleLine = 27;
constexpr int contentY = 29;
constexpr int bookLine = 47;
constexpr int bookY = 48;
// Where PaintBook ends with the balance shown: from 48, five asks of 19 reach 143, two pixels for
// the line make 145, five bids reach 240, and two more make 242. A change of rowStep or bookY must
// be carried over to this number.
constexpr int rowsY = 242;
// Bars start higher because no balance stands above them. Ten levels and the gap of 7 reach 232,
// which leaves room for the line at 240.
constexpr int pillarY = 35;

constexpr const char* askLabels[] = { "卖①", "卖②", "卖③", "卖④", "卖⑤" };
constexpr const char* bidLabels[] = { "买①", "买②", "买③", "买④", "买⑤" };

std::string Number(double value, int decimals, const char* unit = "") { return FormatDecimals(value, decimals) + unit; }

} // namespace

// Draws the icons at the head of the panel and records where each one can be clicked. Indexes pass
// through here too, before their own panel is painted.
void CHqUnit::PaintIcons(CTextSheet& sheet)
{
    if (m_isReplay)
        return;
    // Fills the region and draws the icon from one rectangle, so they agree. The icon is as large
    // as the shorter side and centred across: in a place 16 by 10 it is 10 pixels large and moved
    // 3 to the right.
    const auto place = [&](CRect& region, const CRect& rect, int icon, COLORREF color) {
        region = rect;
        const int size = std::min(rect.Width(), rect.Height());
        sheet.Icon(rect.left + (rect.Width() - size) / 2, rect.top, icon, color, size);
    };
    const COLORREF quiet = g_scheme[SchemeAxisText];
    // Rating and contribution share one corner. An instrument with a rating shows that, even if it
    // belongs to an index as well.
    if (m_hasRating)
        place(m_regions.rating, { 2, 4, 18, 20 }, RatingIcon, quiet);
    else if (MainIndexId >= 0)
        place(m_regions.contribution, { 2, 4, 18, 20 }, ContributionIcon, quiet);
    if (!m_related.empty())
        place(m_regions.related, { 18, 4, 34, 20 }, RelatedIcon, quiet);
    // The two small marks stand one above the other beside the title and are left out for indexes
    // and under the big title.
    if (IsIndex || g_settings.bigPanel)
        return;
    if (IsMarginMember)
        place(m_regions.margin, { 36, 1, 52, 11 }, MarginIcon, quiet);
    if (IsCsi300Member)
        place(m_regions.csi300, { 36, 11, 52, 21 }, Csi300Icon, quiet);
}

void CHqUnit::PaintStockPanel(CTextSheet& sheet)
{
    PaintIcons(sheet);
    if (IsIndex)
        return PaintIndexPanel(sheet);
    // Must be set before anything of the book is painted, as PaintLevel and the bars read it.
    m_hasNoData = m_isReplay || GetFigures().IsEmpty();
    if (g_settings.bigPanel)
        return PaintBigStockPanel(sheet);

    const int width = LocalRect.Width();
    PaintTitle(sheet, titleY);
    sheet.Line(0, width, titleLine);

    // PaintBook returns the height at which the rows go on. The compact panel has no book and
    // begins right under the title.
    int y = m_variant == CompactPanel ? contentY : PaintBook(sheet);
    const StockFigures& now = GetFigures();
    const COLORREF volume = g_scheme[SchemeVolume];
    const bool hasPrice = IsGiven(now.price);
    // Paints a pair of values and moves y on by a row. It returns the rectangle of the left one,
    // which the first call below keeps as the place of the last price.
    const auto row = [&](const char* left, const Shown& leftValue, const char* right, const Shown& rightValue) {
        const CRect place = Row(sheet, y, Half::Left, left, leftValue);
        Row(sheet, y, Half::Right, right, rightValue);
        y += rowStep;
        return place;
    };
    m_regions.last = row("现价", PriceOf(now.last), "今开", PriceOf(now.open));
    // The change is shown on the strength of the price, since a change of zero is a valid value
    // and can't be tested by itself.
    row("涨跌", hasPrice ? ChangeOf(now.change, PriceDecimals) : Shown {}, "最高", PriceOf(now.high));
    row("涨幅", hasPrice ? PercentOf(now.changePercent) : Shown {}, "最低", PriceOf(now.low));
    // With averageKind above zero the book has no balance and begins one row higher, ending at
    // 223. This row adds 19, so the total volume stands at the same height as with the balance.
    if (m_variant == CompactPanel || (g_settings.averageKind > 0 && !g_settings.pillarLevels)) {
        PaintMiddleRow(sheet, y);
        y += rowStep;
    }
    row("总量", CountOf(now.volume, volume), "量比",
        IsGiven(now.volumeRatio) ? Shown { Number(now.volumeRatio, PriceDecimals), GetRatioColor(now.volumeRatio) } : Shown {});
    if (m_variant == CompactPanel) {
        const Shown amplitude = IsGiven(now.amplitude) ? Shown { Number(now.amplitude, 2, "%"), g_scheme[SchemeLevel] } : Shown {};
        // Warrants have their price limits among their own rows further down, so amplitude and
        // amount take this place.
        if (IsWarrant())
            row("振幅", amplitude, "金额", { FormatAmount(now.amount), volume });
        else
            row("涨停", PriceOf(now.limitUp), "跌停", PriceOf(now.limitDown));
        PaintTradesRow(sheet, y);
        y += rowStep;
    }
    row("外盘", CountOf(now.outerVolume, g_scheme[SchemeRise]), "内盘", CountOf(now.innerVolume, g_scheme[SchemeFall]));
    sheet.Line(0, width, y - 1);
    // y is the height below the shared rows. Each of the painters for the kinds lays out its own
    // rows from there.
    PaintKindRows(sheet, y + 2);
    sheet.Line(0, width, LocalRect.bottom - 1);
}

// How many trades there were, and how much changed hands in each.
void CHqUnit::PaintTradesRow(CTextSheet& sheet, int y)
{
    const StockFigures& now = GetFigures();
    // Keeps the average from dividing by zero; dashes stand for both values then.
    const bool hasTrades = now.trades > 0;
    const COLORREF color = g_scheme[SchemeVolume];
    Row(sheet, y, Half::Left, "总笔", { hasTrades ? FormatVolume(static_cast<unsigned>(now.trades)) : "--", color });
    // The volume is made a double first, so the fraction isn't lost: 48200 in 1600 trades shows
    // 30.1.
    Row(sheet, y, Half::Right, "每笔", { hasTrades ? Number(static_cast<double>(now.volume) / now.trades, 1) : "--", color });
}

// Between the prices and the volumes, where there is room for it.
void CHqUnit::PaintMiddleRow(CTextSheet& sheet, int y)
{
    constexpr int withAmplitude = 2;
    const StockFigures& now = GetFigures();
    // The value 2 puts amplitude and amount here; with another value, and in the compact panel
    // too, current volume and average price are shown.
    if (g_settings.averageKind == withAmplitude) {
        Row(sheet, y, Half::Left, "振幅",
            IsGiven(now.amplitude) ? Shown { Number(now.amplitude, 2, "%"), g_scheme[SchemeLevel] } : Shown {});
        Row(sheet, y, Half::Right, "金额", IsGiven(now.amount) ? Shown { FormatAmount(now.amount), g_scheme[SchemeVolume] } : Shown {});
        return;
    }
    Row(sheet, y, Half::Left, "现量", CountOf(now.currentVolume, GetTradeColor()));
    Row(sheet, y, Half::Right, "均价", PriceOf(now.average));
}

COLORREF CHqUnit::GetTradeColor() const
{
    // A volume worth highlighting overrides the colour of the side.
    if (IsHighlightVolume(GetFigures().currentVolume, Code))
        return GetHighlightVolumeColor();
    // The two lowest bits tell the side: 0 is painted as a rise, 1 as a fall, 2 and 3 in the
    // neutral colour. Flags of 5 leave 1, a fall.
    const int side = m_quote.flags & 3;
    return g_scheme[side == 0 ? SchemeRise : side == 1 ? SchemeFall : SchemeVolume];
}

// ---- The order book

int CHqUnit::PaintBook(CTextSheet& sheet)
{
    if (g_settings.pillarLevels)
        return PaintPillarBook(sheet);
    const int width = LocalRect.Width();
    constexpr int askAir = 2, bidAir = 1; // so that each five stand in the middle between their lines
    int y = bookY;
    // The balance has a row of its own above the book. Without it the whole book moves up by that
    // row, and PaintStockPanel fills the space below.
    if (g_settings.averageKind == 0) {
        const OrderBalance& balance = GetFigures().balance;
        const int difference = balance.Difference();
        Row(sheet, contentY, Half::Left, "委比", PercentOf(balance.Ratio()));
        Row(sheet, contentY, Half::Right, "委差", { FormatIntUnit(difference), g_scheme[difference >= 0 ? SchemeRise : SchemeFall] });
        sheet.Line(0, width, bookLine);
    } else {
        y = contentY;
    }
    // The fifth ask comes first and the best one last, next to the best bid. Each call also stores
    // the region in which that level can be clicked.
    for (int i = BookLevels - 1; i >= 0; --i, y += rowStep)
        PaintLevel(sheet, y + askAir, askLabels[i], GetFigures().book.asks[i], false, m_regions.asks[i]);
    sheet.Line(0, width, y);
    y += 2;
    for (int i = 0; i < BookLevels; ++i, y += rowStep)
        PaintLevel(sheet, y + bidAir, bidLabels[i], GetFigures().book.bids[i], true, m_regions.bids[i]);
    sheet.Line(0, width, y);
    return y + 2;
}

void CHqUnit::PaintLevel(CTextSheet& sheet, int y, const char* label, const BookLevel& level, bool isBid, CRect& region)
{
    const int margin = GetPanelMargin(LocalRect.Width());
    const CRect price = Row(sheet, y, Half::Left, label, PriceOf(level.price));
    // The row returns the rectangle of the price; moving its left edge to the margin takes in the
    // label. This is done before the early return, so a price without orders behind it still has
    // its region.
    region = price;
    region.left = margin;
    if (price.IsRectEmpty() || m_hasNoData || level.volume <= 0)
        return;
    const int right = RightEdge();
    const std::string volume = std::to_string(level.volume);
    // Without changes the volume goes to the right edge, and the marks of one's own orders fit
    // between the price and the volume.
    if (!g_settings.levelChanges) {
        const CRect shown = sheet.PutRight(price.right + margin, right, y, g_scheme[SchemeVolume], volume, Font());
        if (g_settings.tradeMarks)
            PutOwnOrders(sheet, m_orders, Code, level.price, { price.right + 2, y, shown.left - 2, y + rowStep });
        return;
    }
    // Room for the widest expected change is kept free at each level, so the volumes stay in one
    // column whether or not a change is shown.
    const int changeLeft = right - sheet.Measure("+999999", SmallFont).cx;
    sheet.PutRight(price.right + 2, changeLeft - 2, y, g_scheme[SchemeVolume], volume, Font());
    // While the earlier book is locked the volume stands without a change.
    if (m_bookBefore.IsLocked())
        return;
    // The level is compared with the same side of the earlier book. If that gives no result, the
    // change counts as zero.
    const auto change = GetVolumeChange(level, isBid ? m_bookBefore.bids : m_bookBefore.asks);
    PutVolumeChange(sheet, changeLeft, right, y, change.value_or(0));
}

// Each level as a bar as long as its volume is large.
int CHqUnit::PaintPillarBook(CTextSheet& sheet)
{
    constexpr int thickness = 3, gap = 4, shortestLeft = 50;
    const OrderBook& book = GetFigures().book;
    const int width = LocalRect.Width(), margin = GetPanelMargin(width);
    // The largest volume starts at 1, so an empty book doesn't lead to a division by zero. The
    // bars start behind the widest price, but not before 50 pixels.
    int largest = 1, left = shortestLeft, textWidth = 0;
    for (const auto& side : { book.asks, book.bids }) {
        for (const BookLevel& level : side) {
            largest = std::max(largest, level.volume);
            left = std::max(left, margin + static_cast<int>(sheet.Measure(PriceOf(level.price).text, Font()).cx) + gap);
        }
    }
    textWidth = sheet.Measure(std::to_string(largest), Font()).cx;
    // Room is kept for the widest number behind a full bar. On a very narrow panel this would go
    // below zero, and the bars get no length.
    const int longest = std::max(0, RightEdge() - textWidth - gap - left);
    const auto paint = [&](int y, const BookLevel& level, CRect& region) {
        // A level that would reach beyond the bottom is neither painted nor given a new region.
        if (y + rowStep > LocalRect.bottom)
            return;
        // The region is set even without data, and ends where the bars begin, so a click must be
        // on the price.
        region = { margin, y + 2, left - gap, y + 16 };
        if (m_hasNoData || !IsGiven(level.price))
            return;
        const Shown price = PriceOf(level.price);
        sheet.Put(margin, y, price.color, price.text, Font());
        // Lengths are in proportion to the largest volume of both sides: 2000 against 5000 with 60
        // pixels of room gives 24.
        const int end = left + static_cast<int>(static_cast<double>(std::max(0, level.volume)) * longest / largest);
        const int middle = y + rowStep / 2 - 1;
        // The colour compares the price with the previous close and not the side of the book, so
        // one side may show both colours. A price equal to the close is painted as a fall.
        sheet.Fill({ left, middle - 1, end, middle - 1 + thickness }, g_scheme[level.price > m_quote.prevClose ? SchemeRise : SchemeFall]);
        sheet.Put(end + gap, y, g_scheme[SchemeVolume], std::to_string(level.volume), Font());
    };
    int y = pillarY;
    for (int i = BookLevels - 1; i >= 0; --i, y += rowStep)
        paint(y, book.asks[i], m_regions.asks[i]);
    sheet.Line(0, width, y + 3);
    y += 7;
    for (int i = 0; i < BookLevels; ++i, y += rowStep)
        paint(y, book.bids[i], m_regions.bids[i]);
    sheet.Line(0, width, rowsY - 2);
    return rowsY;
}

// ---- What only some kinds have

void CHqUnit::PaintKindRows(CTextSheet& sheet, int y)
{
    // Each kind has up to three rows here. The tests go from special to general, and what none of
    // them claims, other funds included, gets the rows of a company.
    if (IsKind13Or2 || IsKind3Or14)
        PaintBondRows(sheet, y);
    else if (IsEtf)
        PaintEtfRows(sheet, y);
    else if (IsSzListedFund)
        PaintListedFundRows(sheet, y);
    else if (IsWarrant())
        PaintWarrantRows(sheet, y);
    else
        PaintCompanyRows(sheet, y);
}

void CHqUnit::PaintBondRows(CTextSheet& sheet, int y)
{
    const StockFigures& now = GetFigures();
    // Before the first trade the full price is reckoned from the previous close.
    const double price = IsGiven(now.last) ? now.last : now.prevClose;
    const auto number = [](double value, int decimals) {
        return IsGiven(value) ? Shown { Number(value, decimals), GetFigureColor() } : Shown {};
    };
    Row(sheet, y, Half::Whole, "应计利息", number(now.accruedInterest, 3));
    // The price plus the interest gathered so far: 101.25 and 1.236 make 102.486, shown in full in
    // Shenzhen and as 102.49 elsewhere.
    Row(sheet, y + rowStep, Half::Whole, "结算价全价", number(price + now.accruedInterest, Market == Shenzhen ? 3 : 2));
    if (Market == Shenzhen)
        Row(sheet, y + 2 * rowStep, Half::Whole, "到期收益率", number(now.yield, 2));
}

void CHqUnit::PaintEtfRows(CTextSheet& sheet, int y)
{
    const StockFigures& now = GetFigures();
    const double value = now.netValue, before = now.prevNetValue;
    // A change of net value needs both values; the premium further down needs the net value and a
    // last price. They are tested apart, so one pair can be shown without the other.
    const bool hasBoth = IsGiven(value) && IsGiven(before);
    const bool canCompare = IsGiven(value) && IsGiven(now.last);
    // The previous net value is passed as the second argument, in place of the closing price by
    // which other prices are judged.
    Row(sheet, y, Half::Left, "IOPV", PriceOf(value, before));
    Row(sheet, y, Half::Right, "昨PV", IsGiven(before) ? Shown { Number(before, 3), GetFigureColor() } : Shown {});
    y += rowStep;
    Row(sheet, y, Half::Left, "PV涨", hasBoth ? ChangeOf(value - before, 3) : Shown {});
    Row(sheet, y, Half::Right, "PV幅", hasBoth ? PercentOf(PercentBetween(before, value)) : Shown {});
    y += rowStep;
    // The premium is the price less the net value: 2.530 over 2.500 gives 0.030, and a price below
    // the net value gives a negative number.
    Row(sheet, y, Half::Left, "溢价", canCompare ? ChangeOf(now.last - value, 3) : Shown {});
    Row(sheet, y, Half::Right, "溢率", canCompare ? PercentOf(PercentBetween(value, now.last)) : Shown {});
}

void CHqUnit::PaintListedFundRows(CTextSheet& sheet, int y)
{
    const StockFigures& now = GetFigures();
    const auto number = [](double value, int decimals, const char* unit = "") {
        return IsGiven(value) ? Shown { Number(value, decimals, unit), GetFigureColor() } : Shown {};
    };
    Row(sheet, y, Half::Left, "份额",
        IsGiven(now.floatShares) ? Shown { FormatWanValue(static_cast<int>(now.floatShares)), g_scheme[SchemeText] } : Shown {});
    Row(sheet, y, Half::Right, "换手", number(now.turnover, 2, "%"));
    // Net values take the whole width because their labels are too long for half of it.
    Row(sheet, y + rowStep, Half::Whole, "时点单位净值", number(now.netValue, 4));
    Row(sheet, y + 2 * rowStep, Half::Whole, "昨日单位净值", number(now.prevNetValue, 4));
}

void CHqUnit::PaintWarrantRows(CTextSheet& sheet, int y)
{
    const StockFigures& now = GetFigures();
    const COLORREF plain = GetFigureColor();
    Row(sheet, y, Half::Left, "涨停", PriceOf(now.limitUp));
    Row(sheet, y, Half::Right, "跌停", PriceOf(now.limitDown));
    y += rowStep;
    Row(sheet, y, Half::Left, "换手", IsGiven(now.turnover) ? Shown { Number(now.turnover, 2, "%"), plain } : Shown {});
    Row(sheet, y, Half::Right, "杠杆", IsGiven(now.leverage) ? Shown { Number(now.leverage, 2), plain } : Shown {});
    y += rowStep;
    Row(sheet, y, Half::Left, "价值", IsGiven(now.intrinsic) ? Shown { Number(now.intrinsic, 3), plain } : Shown {});
    // The absolute value is tested, so the sign has no say in whether the premium is shown; a
    // discount appears with its minus.
    Row(sheet, y, Half::Right, "溢价", IsGiven(std::fabs(now.premium)) ? Shown { Number(now.premium, 2, "%"), plain } : Shown {});
}

void CHqUnit::PaintCompanyRows(CTextSheet& sheet, int y)
{
    const StockFigures& now = GetFigures();
    const COLORREF plain = g_scheme[SchemeText];
    const auto shares = [plain](float value) {
        return IsGiven(value) ? Shown { FormatWanValue(static_cast<int>(value)), plain } : Shown {};
    };
    const auto number = [](double value, int decimals, COLORREF color, const char* unit = "") {
        // Net assets and earnings may be negative, so the test ignores the sign, and a loss is
        // printed as it is.
        return IsGiven(std::fabs(value)) ? Shown { Number(value, decimals, unit), color } : Shown {};
    };
    const Shown nothing { "--", plain };
    const COLORREF moving = GetFigureColor();

    // Other funds share these rows with companies but read some of them differently: the net
    // assets are labelled as net value, the earnings are dashes and the last field holds the
    // premium.
    const bool isFund = IsOtherFund();
    Row(sheet, y, Half::Left, "换手", number(now.turnover, 2, moving, "%"));
    Row(sheet, y, Half::Right, "股本", shares(now.totalShares));
    y += rowStep;
    Row(sheet, y, Half::Left, isFund ? "净值" : "净资", number(now.netAssets, 2, plain));
    Row(sheet, y, Half::Right, "流通", shares(now.floatShares));
    y += rowStep;

    if (isFund || IsShListedFund)
        Row(sheet, y, Half::Left, "收益", nothing);
    else
        Row(sheet, y, Half::Left, GetEarningsLabel(Code->reportMonths), number(now.earnings, 3, plain));
    // For a fund the price is set against its net value: 1.05 over 1.00 is a premium of 5.0
    // percent. Testing the net value first also keeps the division from meeting zero.
    if (isFund)
        Row(sheet, y, Half::Right, "溢价",
            IsGiven(now.netAssets) && IsGiven(now.price) ? number((now.price - now.netAssets) * 100 / now.netAssets, 1, moving, "%")
                                                         : nothing);
    else
        Row(sheet, y, Half::Right, "PE(动)", IsGiven(now.priceEarnings) ? number(now.priceEarnings, 1, moving) : nothing);
}

// The label of the earnings names the quarter of the last report.
const char* CHqUnit::GetEarningsLabel(float reportMonths)
{
    // One label for each quarter, so twelve months reach the last entry.
    constexpr const char* labels[] = { "收益㈠", "收益㈡", "收益㈢", "收益㈣" };
    constexpr int quarter = 3;
    const int months = static_cast<int>(reportMonths);
    // Nine months give index 2, the third label. Zero, a number that isn't a whole quarter such as
    // 5, and one above twelve get the plain label, which also keeps the index within the array.
    return months > 0 && months % quarter == 0 && months <= 12 ? labels[months / quarter - 1] : "收益";
}
