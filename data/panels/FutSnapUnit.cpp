/*
 * Builds a column of labelled texts from one day's bar and draws it in a single pass. Load settles
 * the share capital that was valid on the bar's day, and PaintSheet later combines it with the bar
 * that UnitTable recalls. The choice of rows depends on the kind of instrument: futures show open
 * interest and settlement, others money and shares, and indexes add the counts of rising and
 * falling stocks.
 */
#include "data/panels/FutSnapUnit.h"

#include "data/pages/unit/UnitTypes.h"
#include "data/panels/FieldRows.h"
#include "data/records/ExtendedMarkets.h"
#include "data/store/NumberText.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/FinanceMeanings.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/StockTable.h"
#include "modules/api/IsGiven.h"
#include "platform/base/SinglePrecision.h"

#include <bit>

static const UnitClass<CFutSnapUnit> isRegistered(HISK_UNIT);

void CFutSnapUnit::Load(bool)
{
    // The day is Value when it is set; otherwise an extended market uses the date in its own quote
    // and the rest use the common trading date.
    DsQuoteExtraRecord extra {};
    g_stockTable->GetDsQuote(Code, nullptr, nullptr, &extra);
    m_capital = g_stockTable->GetShareCapitalAt(Code, Value ? Value : IsExtended ? extra.date : g_state.tradingDate);
    // A floating capital of 1 or less counts as unknown. The issued shares then stand for both
    // figures, so that PaintSheet can still show a turnover.
    if (IsExtended && Code->kind == HongKongClass && m_capital.floating <= 1) {
        const float issued = GetHongKongFigures(*Code).issuedShares;
        m_capital = { issued, issued };
    }
}

void CFutSnapUnit::PaintSheet(CTextSheet& sheet)
{
    constexpr int top = 5, rowStep = 20, separatorStep = 4;
    const RecalledBar day = UnitTable ? UnitTable->recalledBar : RecalledBar();
    const DayRecord& bar = day.bar;
    const double before = day.previousClose, volume = GetScaledCount(bar);
    const bool isFutures = IsExtended && Code->kind == FuturesClass;

    CFieldRows rows;
    const auto add = [&](const char* label, std::string value) { rows.Line(label, QuoteField::Text, std::move(value)); };
    const auto price = [this](double value) { return FormatPrice(value, PriceDecimals); };
    const auto percent = [](double value) { return FormatDecimals(value, 2) + "%"; };
    add("开盘价", price(bar.open));
    add("最高价", price(bar.high));
    add("最低价", price(bar.low));
    add("收盘价", price(bar.close));
    const bool isTraded = IsExtended ? !IsOnlyQuoted(Code->kind) : !IsIndex;
    add("成交量", isTraded ? FormatDecimals(volume / GetBarUnitsPerLot(Code), 0) : "");
    // In a futures bar the four bytes of amount hold an unsigned count, so the bits are
    // reinterpreted; converting the number would give nonsense.
    if (isFutures)
        add("持仓量", FormatVolume(std::bit_cast<std::uint32_t>(float { bar.amount })));
    else
        add("成交额", FormatAmount(bar.amount));
    rows.Separator();

    // Without a previous close the three rows keep their labels but stay blank, which keeps the
    // rows below in place.
    const bool hasBefore = IsGiven(before);
    add("涨跌", hasBefore ? price(bar.close - before) : "");
    add("涨幅", hasBefore ? percent(PercentBetween(before, bar.close)) : "");
    add("振幅", hasBefore ? percent(PercentBetween(bar.low, bar.high, before)) : "");
    rows.Separator();

    if (isFutures) {
        // The settlement price is read from the bits of the tail word, the reverse of the cast
        // above.
        const float settlement = std::bit_cast<float>(std::uint32_t { bar.tailWord });
        add("结算价", IsGiven(settlement) ? price(settlement) : "");
    } else {
        const bool hasShares = m_capital.floating > 1;
        const double shares = volume * GetSharesPerBarUnit(Code);
        // Capital is in units of 10,000 shares, so a factor of 100 already gives percent:
        // 5,000,000 shares traded of a floating 20,000 are 5,000,000 / 2,000,000 = 2.5%.
        add("换手率", hasShares && !IsIndex ? percent(shares / (m_capital.floating * 100.0)) : "");
        add("总股本", m_capital.total * 10 > 1 ? FormatWanValue(static_cast<int>(m_capital.total)) : "");
        add("流通股", hasShares ? FormatWanValue(static_cast<int>(m_capital.floating)) : "");
    }
    if (IsIndex) {
        rows.Separator();
        add("涨家数", std::to_string(bar.tail.advancing));
        add("跌家数", std::to_string(bar.tail.declining));
    }
    DrawQuoteFieldRows(sheet,
        { .width = LocalRect.Width(), .bottom = LocalRect.bottom, .top = top, .rowStep = rowStep, .separatorStep = separatorStep },
        rows.rows);
}
