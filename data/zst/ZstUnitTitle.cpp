// The line above the chart: whose day it is, and in which colours its lines are drawn.

#include "data/controls/GdiKit.h"
#include "data/ids/ChartCommands.h"
#include "data/pages/ChartStates.h"
#include "data/controls/PriceText.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/table/InstrumentValues.h"
#include "data/store/table/Instruments.h"
#include "data/store/NumberText.h"
#include "data/store/settings/UserSettings.h"
#include "data/zst/ZstUnit.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <cmath>

namespace
{

constexpr int top = 3;
constexpr int gap = 10;
constexpr const char* forShares[] = { "", "指标", "量比", "买卖力道", "竞价图", "资金驱动力", "资金搏弈", "大单动向", "涨跌动因",
    "大单差分", "总买总卖", "净挂净撤", "撤单累计" };

} // namespace

// Writes one text after the other; what doesn't fit any more is left out whole.
class CTitleLine
{
public:
    CTitleLine(CDC* dc, int x, int right) : m_dc(dc), m_x(x), m_right(right) {}

    bool Write(COLORREF color, std::string_view text, int space = gap)
    {
        const int width = m_dc->GetTextExtent(text).cx;
        if (m_x + width > m_right)
            m_x = m_right; // nothing after it either
        if (m_x >= m_right)
            return false;
        m_dc->SetTextColor(color);
        m_dc->TextOut(m_x, top, text);
        m_x += width + space;
        return true;
    }
    int X() const { return m_x; }
    int Room() const { return m_right - m_x; }

private:
    CDC* m_dc;
    int m_x, m_right;
};

static const char* MarkOf(float last, float before) { return last > before + 0.0001f ? "▲" : last < before - 0.0001f ? "▼" : "◆"; }

// A page with a panel at its side, or one without; and the corner below the right axis.
void CZstUnit::DrawButtons(CDC* dc)
{
    if (m_rcTenLevel.IsRectEmpty())
        return;
    const COLORREF color = g_scheme[SchemeAxisText];
    const int left = m_rcTenLevel.left + 3, top = m_rcTenLevel.top + 4;
    g_GdiKit.FrameBoxWithPen(dc, left, top, left + 10, top + 9, color);
    if (g_settings.sidePanelShown)
        dc->FillSolidRect(left + 7, top, 1, 9, color);
    const char* corner = Value > 0 ? "操作" : "布局";
    dc->SetTextColor(color);
    dc->TextOut(m_rcCorner.CenterPoint().x - dc->GetTextExtent(corner).cx / 2, m_chartBottom + 2, corner);
    m_hotAreas.Add({ .rect = m_rcTenLevel, .onClick = [this] { Host->PostMessage(WM_COMMAND, CommandToggleSidePanel); } });
    m_hotAreas.Add({ .rect = m_rcCorner, .onClick = [this] { ShowCornerMenu(); } });
}

void CZstUnit::DrawTitle(CDC* dc)
{
    const int right = IsSmallChart(Style) ? LocalRect.right - 2 : GetTitleEnd();
    const int left = std::max(m_axisLeft, 2) + 4;
    CTitleLine line(dc, left, right);
    if (m_unitFlag && Style == ZST_CELL)
        dc->FillSolidRect({ 1, 1, LocalRect.right - 1, m_priceTop }, g_scheme[SchemeHighlight]);
    const auto word = [](int number) { return g_scheme[number]; };

    line.Write(word(SchemeTitle), text::Field(Code->name));
    if (!m_fullDay && !IsExtended && m_extraDays == 0)
        line.Write(word(SchemeText), "区段 " + MinuteToHHMM(m_sessions.front().open) + "--" + MinuteToHHMM(m_sessions.back().close));
    if (m_isFlipped)
        line.Write(word(SchemeAxisText), "翻转");
    if (IsSmallChart(Style) || IsEmbedded())
        return DrawQuoteTitle(dc, line.X());

    if (m_multiDay)
        line.Write(word(SchemeOutput1), (Value ? FormatMonthDay(Value) : "") + text::Format("最近%d日分时", m_extraDays + 1));
    else
        line.Write(word(SchemeOutput1), Value ? FormatDateSep(Value, '-') + " 分时" : "分时");
    DrawCaptions(dc, line.X());
}

int CZstUnit::DrawCaptions(CDC* dc, int x)
{
    CTitleLine line(dc, x, GetTitleEnd());
    const auto word = [](int number) { return g_scheme[number]; };
    if (m_showMainIndex)
        line.Write(word(SchemeOutput1), m_mainIndex.GetName());
    else if (m_avgLineInRange && (!IsIndex || g_settings.indexAverage))
        line.Write(word(SchemeOutput1 + 1), "均线");
    if (HasIopv())
        line.Write(word(SchemeOutput1 + 2), IsEtf ? "IOPV" : "时净值");
    if (IsVolumeShown())
        line.Write(word(SchemeVolume), GetVolumeCaption());
    if (IsIndex && (Style == RatioPane || Style == ForcePane))
        line.Write(word(SchemeLevel), Style == RatioPane ? "多空" : "涨跌率");
    else if (Style > PlainPane && Style <= WithdrawnPane && !(IsDsClass3Tl && Style == RatioPane) && (!IsExtended || Style < AuctionPane))
        line.Write(word(SchemeLevel), forShares[Style]);
    if (m_absoluteOverlay && m_overlayCount > 0)
        line.Write(word(SchemeText), "绝对叠加");
    if (Value > 0)
        return DrawOverlayTitles(dc, line.X());

    if (g_charts.intradayAxis != OrdinaryAxis)
        line.Write(word(SchemeAxisText), g_charts.intradayAxis == LimitAxis ? "10%坐标" : "满占坐标");
    if (IsExtended && m_dayClosed && m_quoteExtra.date > 0 && m_quote.prevClose > 0.0001f)
        line.Write(word(SchemeText), text::Format("行情日期:%08d", m_quoteExtra.date));
    if (const int position = IsExtended ? FindDsMarket(Market) : -1; (IsHkOrHg || IsOpenFund()) && m_minuteCount == 0)
        line.Write(word(SchemeAxisText), "无分时 按F5键进入分析图");
    else if (position >= 0 && g_dsMarkets[static_cast<size_t>(position)].clockOffset > 0)
        line.Write(word(SchemeAxisText), text::Format("延时至少%d分钟", g_dsMarkets[static_cast<size_t>(position)].clockOffset));
    if (g_settings.limitPrices && !IsExtended && !IsIndex)
        DrawLimits(line);
    x = DrawOverlayTitles(dc, line.X());

    if (NoPriceLimit && g_charts.intradayAxis != FullAxis && x + 24 < m_chartRight) {
        m_hotAreas.Add({ .rect = { x, 2, x + 20, 18 },
            .tip = [] { return "点击切换分时图中轴方式(昨收盘/今开盘)"; },
            .onClick =
                [this] {
                    g_charts.isCentredOnOpen = !g_charts.isCentredOnOpen;
                    ProcessMsg(WM_UNIT_REPAINTALL, 0, 0);
                } });
        CTitleLine(dc, x, m_chartRight).Write(word(SchemeAxisText), g_charts.isCentredOnOpen ? "开" : "收");
    }
    return x;
}

void CZstUnit::DrawLimits(CTitleLine& line) const
{
    for (const bool up : { true, false }) {
        const auto limit = static_cast<double>(CalcLimitPrice(Code, m_quote.prevClose, up));
        if (limit < 0.0001)
            continue;
        line.Write(g_scheme[SchemeAxisText], up ? "涨停" : "跌停", 3);
        line.Write(GetPriceColor(limit, static_cast<double>(m_quote.prevClose)), FormatPrice(limit, PriceDecimals));
    }
    if (const std::string industry = GetIndustryText(Code); !industry.empty())
        line.Write(g_scheme[SchemeVolume], industry);
}

int CZstUnit::DrawOverlayTitles(CDC* dc, int x)
{
    CTitleLine line(dc, x, GetTitleEnd());
    for (int i = 0; i < m_overlayCount; ++i) {
        const ZstOverlay& overlay = m_overlays[static_cast<size_t>(i)];
        if (!overlay.code)
            continue;
        const std::string name(text::Field(overlay.code->name));
        const int decimals = std::clamp(GetPriceDecimals(overlay.code), 1, 3);
        const bool hasPrice = overlay.quote.last > 0.0001f && overlay.quote.prevClose > 0.0001f;
        line.Write(GetOverlayColor(i),
            hasPrice ? text::Format("[%s %.*f%s]", name.c_str(), decimals, static_cast<double>(overlay.quote.last),
                MarkOf(overlay.quote.last, overlay.quote.prevClose))
                     : "[" + name + "]");
    }
    return line.X();
}

// On pages without a quote panel beside the chart, the line tells the price.
void CZstUnit::DrawQuoteTitle(CDC* dc, int x)
{
    if (m_axisCentre < 0.0001)
        return;
    CTitleLine line(dc, x, LocalRect.right - 2);
    float last = m_quote.last;
    const float close = m_quote.prevClose;
    // Before the first trade, the price at which the auction would end.
    if (last < 0.0001f && !IsExtended && m_quote.bid[0] > 0.0001f && std::abs(m_quote.bid[0] - m_quote.ask[0]) < 0.0001f)
        last = m_quote.bid[0];
    const double change = last > 0.0001f ? static_cast<double>(last) - static_cast<double>(close) : 0;
    const COLORREF color = GetPriceColor(change, 0);
    line.Write(color, FormatPrice(static_cast<double>(last > 0.0001f ? last : close), PriceDecimals), 6);
    if (close > 0.0001f)
        line.Write(color, FormatDecimals(change * 100 / static_cast<double>(close), 2) + "%", 6);
    if (last <= 0.0001f)
        return;
    line.Write(color, (change > 0.0001 ? "▲" : change < -0.0001 ? "▼" : "") + FormatPrice(std::abs(change), PriceDecimals));
    if (line.Room() < 110)
        return;
    if (MainIndexId >= 0) {
        line.Write(g_scheme[SchemeAxisText], "涨家数", 3);
        line.Write(g_scheme[SchemeRise], text::Format("%d", m_quote.bidVolume[0]));
        line.Write(g_scheme[SchemeAxisText], "跌家数", 3);
        line.Write(g_scheme[SchemeFall], text::Format("%d", m_quote.askVolume[0]));
    } else if (!IsIndex && m_quote.currentVolume > 0) {
        line.Write(g_scheme[SchemeAxisText], "现量", 3);
        line.Write(g_scheme[SchemeVolume], text::Format("%d", m_quote.currentVolume));
        if (!IsExtended && Code->floatShares > 1) {
            line.Write(g_scheme[SchemeAxisText], "换手", 3);
            line.Write(g_scheme[SchemeText],
                text::Format("%.2f%%",
                    GetQuoteVolume(IsExtended, m_quote) * static_cast<double>(Code->lotSize)
                        / (static_cast<double>(Code->floatShares) * 100)));
        }
    }
}
