/*
 * The panel turns prices into heights between the two price limits and draws one curve for each
 * side of the order book. Load asks for a single quote, and the reply goes through the stock
 * table, from which painting reads it. Painting has two steps that share m_shown: PaintSheet
 * computes the distribution and writes line and text, then PaintGround takes the result and draws
 * the shapes. PaintGround empties m_shown, so each drawing needs a PaintSheet before it.
 */
#include "data/panels/WtfbUnit.h"

#include "data/pages/unit/UnitTypes.h"
#include "data/panels/HqFigures.h"
#include "data/panels/UnitQuotes.h"
#include "data/quote/QuoteProtocol.h"
#include "data/store/table/InstrumentValues.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Text.h"

#include <cmath>
#include <utility>

namespace
{

constexpr int quoteReply = 0;
constexpr float tiny = 0.0001f;

const UnitClass<CWtfbUnit> isRegistered(WTFB_UNIT);

// The bulge grows from about 0.77 with the average in the middle to 1 with it at an end. For top
// 0, bottom 100 and average 80, the nearer end is 20 away, and 0.8 to the power of 0.382 is about
// 0.92. The caller must pass top no greater than bottom, as std::clamp requires. A shape without
// height keeps bulge 0.
OrderDistribution::Shape MakeShape(int top, int bottom, int average)
{
    constexpr double flattening = 0.382;
    OrderDistribution::Shape shape { top, bottom, std::clamp(average, top, bottom) };
    if (bottom > top)
        shape.bulge = std::pow(1 - static_cast<double>(std::min(shape.average - top, bottom - shape.average)) / (bottom - top), flattening);
    return shape;
}

double DensityOf(const OrderDistribution::Shape& shape, int volume)
{
    // A side without height has density 0, which avoids the division and later leaves its reach at
    // 0.
    return shape.bottom > shape.top ? static_cast<double>(std::max(volume, 0)) / (shape.bottom - shape.top) : 0;
}

void DrawShape(CDC& dc, const OrderDistribution::Shape& shape, KitBrush brush)
{
    constexpr int dotX = 2, dotRadius = 3;
    if (shape.reach <= 0)
        return;
    // Both handles are pulled towards the average. With top 0, bottom 100, average 50 and bulge
    // 0.77 they lie at 38 and 62; with the average at an end they meet there and the curve gets
    // its sharpest tip. The curve itself gets only three quarters of the way to the handles' x.
    const auto towardsAverage = [&shape](int from) { return from + static_cast<int>((shape.average - from) * shape.bulge); };
    const CPoint curve[] = { { 0, shape.top }, { shape.reach, towardsAverage(shape.top) }, { shape.reach, towardsAverage(shape.bottom) },
        { 0, shape.bottom } };
    const CBrush* before = g_GdiKit.SelectBrush(&dc, brush);
    dc.BeginPath();
    dc.PolyBezier(curve, std::size(curve));
    dc.CloseFigure();
    dc.EndPath();
    dc.StrokeAndFillPath();
    g_GdiKit.RestoreBrush(&dc, before);
    g_GdiKit.DrawCircle(&dc, dotX, shape.average, RGB(255, 255, 0), dotRadius);
}

} // namespace

std::optional<OrderDistribution> CalcOrderDistribution(
    const QuoteRecord& quote, const QuoteDepthRecord& depth, float limitDown, float limitUp, CSize size)
{
    const double span = limitUp - limitDown;
    // Written as a negation so that a limit that is not a number is turned away as well.
    if (!(span > tiny))
        return {};
    // Higher prices lie further up: with limits 9 and 11 and a height of 200, a price of 10.5
    // gives y 50. Prices beyond the limits stick to the edge.
    const auto yOf = [&](double price) { return static_cast<int>(size.cy * std::clamp((limitUp - price) / span, 0.0, 1.0)); };
    OrderDistribution shown;
    auto& [sells, buys, bookTop, bookBottom, previousClose] = shown;
    // The sells reach from the upper limit down to the best ask, the buys from the best bid down
    // to the lower limit. A side without a best price collapses to its edge and is not drawn.
    sells = MakeShape(0, IsGiven(quote.ask[0]) ? yOf(quote.ask[0]) : 0, yOf(depth.averageAsk));
    buys = MakeShape(IsGiven(quote.bid[0]) ? yOf(quote.bid[0]) : size.cy, size.cy, yOf(depth.averageBid));
    const double sellDensity = DensityOf(sells, depth.totalAskVolume), buyDensity = DensityOf(buys, depth.totalBidVolume);
    if (const double densest = std::max(sellDensity, buyDensity); densest > 0) {
        // A density above 0 needs a shape with height, whose bulge is above 0, so this does not
        // divide by zero. With width 100, bulges 1 and 0.8 and equal densities, the reaches are
        // 100 and 80; neither exceeds the width.
        const double fullWidth = size.cx / std::max(sells.bulge, buys.bulge);
        sells.reach = static_cast<int>(fullWidth * sellDensity / densest * sells.bulge);
        buys.reach = static_cast<int>(fullWidth * buyDensity / densest * buys.bulge);
    }

    // Starting values for a side without given levels: with no asks, the band begins at the best
    // bid.
    bookTop = buys.top;
    bookBottom = sells.bottom;
    const auto widen = [&](const auto& levels) {
        for (size_t i = 0; i < std::extent_v<decltype(QuoteRecord::ask)>; ++i) {
            bookTop = IsGiven(levels.ask[i]) ? yOf(levels.ask[i]) : bookTop;
            bookBottom = IsGiven(levels.bid[i]) ? yOf(levels.bid[i]) : bookBottom;
        }
    };
    // Each given level replaces the one before it, so the last one wins. The depth must follow the
    // quote, or the quote's levels would have the last word.
    widen(quote);
    widen(depth);
    previousClose = yOf(quote.prevClose);
    return shown;
}

void CWtfbUnit::Load(bool mayRequest)
{
    if (!mayRequest || !LinkOnline || IsExtended || !CanRequest())
        return;
    Ask(quoteReply)->RequestSingleQuote(Code);
}

void CWtfbUnit::OnReply(int sub)
{
    if (sub == quoteReply)
        TakeQuoteReply(*this);
}

void CWtfbUnit::PaintSheet(CTextSheet& sheet)
{
    constexpr int narrowest = 80, textRise = 15, margin = 2;
    if (IsExtended || !LinkOnline)
        return DrawUnitNotice(sheet, "该品种无委托分布功能");
    if (LocalRect.Width() < narrowest)
        return;
    QuoteRecord quote {};
    QuoteDepthRecord depth {};
    g_stockTable->GetQuote(Code, &quote, &depth);
    DropOldDepth(quote, depth);
    m_shown = CalcOrderDistribution(
        quote, depth, CalcLimitPrice(Code, quote.prevClose, false), CalcLimitPrice(Code, quote.prevClose, true), LocalRect.Size());
    // Without limits there is no distribution, but the share of the bids can still be told, at
    // half height.
    const int line = m_shown ? m_shown->previousClose : LocalRect.Height() / 2;
    if (m_shown)
        sheet.Fill({ 0, line, LocalRect.right, line + 1 }, g_scheme[SchemeText]);
    // Added as doubles, so two large totals cannot overflow. Bids of 300 and asks of 100 give
    // 75.0%.
    const double bids = depth.totalBidVolume, all = bids + depth.totalAskVolume;
    if (all <= 0)
        return;
    const std::string share = text::Format("%s 买比:%.1f%%", std::string(text::Field(Code->name)).c_str(), bids * 100 / all);
    const int top = std::max(0, line - textRise), right = LocalRect.right;
    sheet.Fill({ right - sheet.Measure(share, SmallFont).cx - 2 * margin, top, right, top + textRise }, g_scheme[SchemeBackground]);
    sheet.PutRight(margin, right - margin, top, g_scheme[SchemeText], share, SmallFont);
}

void CWtfbUnit::PaintGround(CDC& dc)
{
    constexpr int bandStrength = 30; // per cent
    // Taken out, not just read: when a later PaintSheet returns early, no shape of the earlier
    // instrument or size is left to draw.
    const std::optional<OrderDistribution> shown = std::exchange(m_shown, std::nullopt);
    if (!shown)
        return;
    // Restoring the saved state at the end also puts back the pen selected next.
    const int saved = dc.SaveDC();
    g_GdiKit.SelectPen(&dc, AxisPen);
    DrawShape(dc, shown->sells, FallBrush);
    DrawShape(dc, shown->buys, RiseBrush);
    if (shown->bookBottom > shown->bookTop) {
        dc.FillTranslucent({ 0, shown->bookTop, LocalRect.Width() / 3, shown->bookBottom }, g_scheme[SchemeGridSelection], bandStrength);
        for (const int y : { shown->bookTop, shown->bookBottom })
            g_GdiKit.DrawCircle(&dc, 1, y, g_scheme[SchemeAxisText], 1);
    }
    dc.RestoreDC(saved);
}
