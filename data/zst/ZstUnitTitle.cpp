// The line above the chart: whose day it is, and in which colours its lines are drawn.

#include "data/charts/ChartRows.h"
#include "data/controls/GdiKit.h"
#include "data/controls/PaintHelper.h"
#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/GridCommands.h"
#include "data/pages/ChartStates.h"
#include "data/controls/PriceText.h"
#include "data/pages/PageServices.h"
#include "data/records/ExtendedMarkets.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/table/InstrumentValues.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/QuoteAge.h"
#include "data/store/table/Turnover.h"
#include "data/store/NumberText.h"
#include "data/store/settings/UserSettings.h"
#include "data/zst/ZstIcons.h"
#include "data/zst/ZstOptions.h"
#include "data/zst/ZstUnit.h"
#include "modules/api/IsGiven.h"
#include "platform/base/SinglePrecision.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <cmath>

namespace
{

// Fills the line above the chart from both ends. DrawButtons runs first and works leftwards from
// the right edge, moving m_titleRight with each button; DrawTitle then writes texts from the left
// through a CTitleLine that ends there. Space is handed out in order of writing, so what is
// written earlier survives on a narrow chart and later items drop out whole. Whatever can be
// clicked is entered in m_hotAreas as it is drawn, with its action and perhaps a tip.
constexpr int gap = 10, labelGap = 2, iconGap = 6;
constexpr const char* forShares[] = { "", "指标", "量比", "买卖力道", "竞价图", "资金驱动力", "资金搏弈", "大单动向", "涨跌动因",
    "大单差分", "总买总卖", "净挂净撤", "撤单累计" };

int GetTitleTop(const CDC& dc) { return GetTextTop(dc, 0, ZstTitleHeight, 3); }

} // namespace

// Writes one text after the other; what doesn't fit any more is left out whole.
class CTitleLine
{
public:
    CTitleLine(CDC* dc, int x, int right) : m_dc(dc), m_x(x), m_right(right), m_top(GetTitleTop(*dc)) {}

    // Returns false if nothing was written. With the pen at 100 and the edge at 140, a text 50
    // wide is refused and the pen moves to 140, so that a shorter text later can't slip in out of
    // its order.
    bool Write(COLORREF color, std::string_view text, int space = gap)
    {
        const int width = m_dc->GetTextExtent(text).cx;
        if (m_x + width > m_right)
            m_x = m_right; // nothing after it either
        if (m_x >= m_right)
            return false;
        m_dc->SetTextColor(color);
        m_dc->TextOut(m_x, m_top, text);
        // Without the space behind it. This is the end that DrawTitle keeps for the axes.
        m_end = m_x + width;
        m_x = m_end + space;
        return true;
    }
    // A label and its value are written only if there is room for both.
    void WriteValue(std::string_view label, COLORREF color, std::string_view value)
    {
        // Moving to the edge makes both calls below fail, so a label never stands without its
        // value.
        if (Measure(label) + labelGap + Measure(value) > Room())
            m_x = m_right;
        Write(g_scheme[SchemeAxisText], label, labelGap);
        Write(color, value, iconGap);
    }
    // The place for an icon; empty if there is no room left.
    CRect Take(int width)
    {
        // Unlike Write, a refusal here leaves the line open, so a shorter item may still follow.
        // Icons also don't count towards End.
        if (Room() < width)
            return {};
        const CRect box(CPoint { m_x, 2 }, CSize { width, ZstIconSize });
        m_x += width + iconGap;
        return box;
    }
    int Measure(std::string_view text) const { return m_dc->GetTextExtent(text).cx; }
    int End() const { return m_end; }
    int Room() const { return m_right - m_x; }

private:
    CDC* m_dc;
    int m_x, m_right;
    const int m_top;
    int m_end = 0; // of what was written
};

// Differences up to 0.0001 count as unchanged, so rounding in the floats doesn't show as a rise or
// fall.
static const char* MarkOf(float last, float before) { return last > before + 0.0001f ? "▲" : last < before - 0.0001f ? "▼" : "◆"; }

// The underlying share's price and the strike, as in "[name:10.50▲ 认购价:9.80]". Returns an empty
// text for anything that isn't a warrant, and also if the share, its quote or the strike is
// missing.
static std::string FormatWarrantText(const CodeRecord* code)
{
    const int kind = GetWarrantKind(code);
    const CodeRecord* share = kind != 0 ? FindWarrantUnderlying(code) : nullptr;
    const float strike = code->finance.adjustedNetAssetsPerShare; // where warrants have it
    QuoteRecord quote {};
    if (!share || !IsGiven(strike) || !g_stockTable->GetQuote(share, &quote))
        return {};
    // Without a price the arrow is left out, as there is nothing to compare with the previous
    // close.
    const float price = GetCurrentPrice(quote);
    return text::Format("[%s:%.2f%s %s:%.2f]", std::string(text::Field(share->name)).c_str(), static_cast<double>(price),
        IsGiven(price) ? MarkOf(price, quote.prevClose) : "", kind == 1 ? "认购价" : "认沽价", static_cast<double>(strike));
}

// ---- Buttons, from the right

void CZstUnit::DrawButtons(CDC* dc)
{
    const COLORREF color = g_scheme[SchemeAxisText];
    if (!m_rcCorner.IsRectEmpty()) {
        // The same corner serves two menus, and the caption follows the kind of page.
        const char* corner = Value > 0 || IsPastDay() ? "操作" : "布局";
        dc->SetTextColor(color);
        dc->TextOut(m_rcCorner.CenterPoint().x - dc->GetTextExtent(corner).cx / 2,
            GetTextTop(*dc, m_layout.m_chartBottom, ZstTimeHeight, 2), corner);
        m_hotAreas.Add({ .rect = m_rcCorner, .onClick = [this] { ShowCornerMenu(); } });
    }
    constexpr int narrow = 260; // the title then needs the room above the right axis too
    // Where the chart is narrower than 260 and has no panel button, the title may run on over the
    // right axis. Every button added below moves this edge further left.
    m_titleRight =
        m_rcTenLevel.IsRectEmpty() && m_layout.m_chartRight - m_layout.m_axisLeft < narrow ? LocalRect.right - 2 : m_layout.m_chartRight;
    // Small charts, layouts and past-day pages have an empty box here and get none of the buttons
    // that follow.
    if (m_rcTenLevel.IsRectEmpty())
        return;

    // The button shows a small page, with a line for the panel while that is open.
    const int left = m_rcTenLevel.left + 3, top = m_rcTenLevel.top + 4;
    g_GdiKit.FrameBoxWithPen(dc, left, top, left + 10, top + 9, color);
    if (g_settings.sidePanelShown)
        dc->FillSolidRect(left + 7, top, 1, 9, color);
    // Posted rather than sent, so the click is finished before the page changes.
    m_hotAreas.Add({ .rect = m_rcTenLevel, .onClick = [this] { Host->PostMessage(WM_COMMAND, CommandToggleSidePanel); } });
    m_titleRight = m_rcTenLevel.left - labelGap;

    // Kinds are compared only for extended instruments; 0 stands for the others, which are judged
    // by their flags.
    const int kind = IsExtended ? Code->kind : 0;
    const bool isAnyIndex = IsIndex || kind == IndexClass;
    if (isAnyIndex && g_zstOptions.offersWorldIndexes && g_state.hasExtendedMarkets && FindDsMarket(WorldIndexMarket) >= 0)
        AddTitleButton(dc, "外盘", SchemeText, "点击查看国际指数报价", [] { PostFrameCommand(CommandFirstMarket + WorldIndexMarket); });
    else if (!isAnyIndex && kind != CurrencyClass && kind != OtherShareClass && !IsHkOrHg && !IsBondKind)
        AddTitleButton(dc, "统计", SchemeText, "点击进行分时区间统计", [this] { OnRangeStatistics(true); });
    if (!IsSpreadFuture())
        return;
    AddTitleButton(dc, "套利设置", SchemeText, "点击设置套利参数", [] { PostFrameCommand(CommandSpreadSettings); });
    // Trading the spread takes two instruments, so an overlay must be there.
    if (m_minutes.m_overlayCount > 0 && IsArbitrageCode(StockIndex))
        AddTitleButton(dc, "开始套利", SchemeVolume, "点击开始当前两品种间的套利", [this] { m_trading.PlaceSpreadOrder(); });
}

void CZstUnit::DrawPresetButtons(CDC* dc)
{
    constexpr int side = 15; // both above the axis: below them the highest price has no room to spare
    AddIconButton(dc, { 1, 0, 1 + side, side }, ZstPresetIcon, "设置预埋单", [this] { m_trading.Run(CommandEditPresetOrder); });
    // The click only flips the setting. Act repaints afterwards, and that picture shows the other
    // icon.
    AddIconButton(dc, { 1 + side, 0, 1 + 2 * side, side }, g_settings.tradeMarks ? ZstMarksShownIcon : ZstMarksHiddenIcon,
        "显示/隐藏委托图标", [] { g_settings.tradeMarks = !g_settings.tradeMarks; });
}

// Puts a button at the right end of the free space. With the edge at 500 and a caption 30 wide,
// the box spans 458 to 500 and the next button ends at 454.
void CZstUnit::AddTitleButton(CDC* dc, const char* caption, int colorWord, const char* tip, std::function<void()> action)
{
    constexpr int margin = 6, apart = 4;
    // Chosen before measuring, since the width of the box depends on it, and restored at the end
    // for the title's own texts.
    const CFont* before = g_GdiKit.SelectFont(dc, SmallAxisFont); // that of the boxes
    const CRect box(m_titleRight - dc->GetTextExtent(caption).cx - 2 * margin, 2, m_titleRight, m_layout.m_priceTop - 2);
    // A button that would cross the chart's left edge is dropped together with its hot area, and
    // m_titleRight stays, so a shorter one may still fit.
    if (box.left > m_layout.m_chartLeft) {
        const COLORREF ground = g_scheme[SchemeHighlight];
        CPaintHelper::DrawGradientTextBox(dc, box.left, box.top, box.right, box.bottom, caption, ground, ground, g_scheme[colorWord]);
        // Only the pointer is kept for the tip, so the text must outlive the picture; the callers
        // pass literals.
        m_hotAreas.Add({ .rect = box, .tip = [tip] { return tip; }, .onClick = std::move(action) });
        m_titleRight = box.left - apart;
    }
    g_GdiKit.RestoreFont(dc, before);
}

// An empty box is what CTitleLine::Take gives when there is no room; then neither the icon nor its
// hot area appears. The tip is taken as a string because callers may compose it, and the hot area
// keeps it after they return.
void CZstUnit::AddIconButton(CDC* dc, const CRect& box, int icon, std::string tip, std::function<void()> action)
{
    if (box.IsRectEmpty())
        return;
    dc->SetTextColor(g_scheme[SchemeAxisText]);
    dc->DrawIcon(box.left, box.top, icon);
    m_hotAreas.Add({ .rect = box, .tip = [tip = std::move(tip)] { return tip; }, .onClick = std::move(action) });
}

// ---- Texts, from the left

void CZstUnit::DrawTitle(CDC* dc)
{
    constexpr int roomForCaptions = 200, roomForPrices = 280, roomForQuote = 170;
    // Relies on DrawButtons having set m_titleRight for this same picture.
    CTitleLine line(dc, std::max(m_layout.m_axisLeft, 2) + 4, m_titleRight);
    if (m_unitFlag)
        dc->FillSolidRect({ m_layout.m_axisLeft + 1, 1, m_titleRight, m_layout.m_priceTop }, g_scheme[SchemeHighlight]);

    if (Style != ZST_SIDE) // the panel above has the name, and the change needs the room
        line.Write(g_scheme[SchemeTitle], text::Field(Code->name));
    // Shown only when the chart is cut down to a session, to tell which part of the day it covers.
    if (!m_fullDay && !IsExtended && m_layout.m_extraDays == 0)
        line.Write(g_scheme[SchemeText],
            "区段 " + MinuteToHHMM(m_layout.m_sessions.front().open) + "--" + MinuteToHHMM(m_layout.m_sessions.back().close));
    if (m_layout.m_isFlipped)
        line.Write(g_scheme[SchemeAxisText], "翻转");
    if (!IsSmallChart(Style)) {
        // The count includes the day itself: four earlier days read as "最近5日分时".
        if (m_layout.m_extraDays > 0)
            line.Write(g_scheme[SchemeOutput1],
                (Value ? FormatMonthDay(Value) : "") + text::Format("最近%d日分时", m_layout.m_extraDays + 1)
                    + m_minutes.m_days[0].adjusted.GetName());
        else if (!IsInLayout())
            line.Write(g_scheme[SchemeOutput1], Value ? FormatDateSep(Value, '-') + " 分时" : "分时");
        // In a layout the price follows the captions and must still find room.
        if (m_layout.m_chartRight - m_layout.m_axisLeft > roomForCaptions + (IsInLayout() ? roomForQuote : 0))
            DrawCaptions(line);
        if (Value == 0) {
            // Without their names nobody knows what the other lines are: the limits give way to them.
            const std::vector<std::string> overlays = GetOverlayTitles(line);
            int roomForOverlays = 0;
            for (const std::string& title : overlays)
                roomForOverlays += line.Measure(title) + gap;
            // The overlays are measured beforehand, so the limits appear only if 280 plus the
            // width of all overlay names is still free.
            if (line.Room() > roomForPrices + roomForOverlays)
                DrawLimits(line);
            for (size_t i = 0; i < overlays.size(); ++i) {
                // Overlays without an instrument have an empty entry, which keeps the index in
                // step with the colours.
                if (!overlays[i].empty())
                    line.Write(m_picture.GetOverlayColor(static_cast<int>(i)), overlays[i]);
            }
        }
        DrawTitleIcons(dc, line);
        if (m_trading.IsTradeChart() && UnitId == 0 && line.Room() > roomForCaptions) {
            DrawAccount(line);
            DrawNoticeButton(dc, line);
        }
    }
    // Comes last, so on a crowded line the price gives way to the captions.
    if (IsSmallChart(Style) || IsInLayout())
        DrawQuoteTitle(line);
    // DrawContent hands this to the axes, so the title has to be drawn before them.
    m_titleEnd = line.End();
}

void CZstUnit::DrawCaptions(CTitleLine& line) const
{
    // The name of a main indicator takes the place of the average's caption.
    if (m_indicators.m_showsMain)
        line.Write(g_scheme[SchemeOutput1], m_indicators.m_main.GetName());
    else if (!IsInLayout() && m_layout.m_avgLineInRange && (!IsIndex || g_settings.indexAverage))
        line.Write(g_scheme[SchemeOutput1 + 1], "均线");
    if (!IsInLayout() && m_minutes.HasIopv())
        line.Write(g_scheme[SchemeOutput1 + 2], IsEtf ? "IOPV" : "时净值");
    if (m_minutes.IsVolumeShown())
        DrawVolumeCaption(line);
    // The pane's name. An index has its own words for two panes whose numbers mean something else
    // for shares; the rest come from the table, which is indexed by Style. The plain pane needs
    // none, as the volume caption speaks for it.
    if (IsIndex && (Style == RatioPane || Style == ForcePane))
        line.Write(g_scheme[SchemeLevel], Style == RatioPane ? "多空" : "涨跌率");
    else if (Style > PlainPane && Style <= WithdrawnPane && !(IsSpreadFuture() && Style == RatioPane)
        && (!IsExtended || Style < AuctionPane))
        line.Write(g_scheme[SchemeLevel], forShares[Style]);
    if (m_layout.m_absoluteOverlay && m_minutes.m_overlayCount > 0)
        line.Write(g_scheme[SchemeText], "绝对叠加");
    // On another day, axis, delay and quote date don't apply; there the first overlay is named as
    // the market.
    if (Value == 0)
        DrawStateOfDay(line);
    else if (m_minutes.m_overlayCount > 0)
        line.Write(m_picture.GetOverlayColor(0), "叠加大盘");
}

// If volumes are coloured by rise and fall, the first two characters of the caption have these colours as a legend.
void CZstUnit::DrawVolumeCaption(CTitleLine& line) const
{
    // Counted in bytes: a character of these captions takes two, so the six bytes split into three
    // pieces of two.
    constexpr size_t character = 2;
    const std::string_view caption = m_minutes.CountsMoney() ? "成交额" : "成交量";
    // Without room for the whole caption it goes through a single Write, which drops it entirely
    // instead of leaving one or two coloured characters.
    if (!g_settings.colorVolumes || line.Room() < line.Measure(caption)) {
        line.Write(g_scheme[SchemeVolume], caption);
        return;
    }
    line.Write(g_scheme[SchemeRise], caption.substr(0, character), 0);
    line.Write(g_scheme[SchemeFall], caption.substr(character, character), 0);
    line.Write(g_scheme[SchemeLevel], caption.substr(2 * character));
}

void CZstUnit::DrawStateOfDay(CTitleLine& line) const
{
    const COLORREF dim = g_scheme[SchemeAxisText];
    // The ordinary axis isn't mentioned; only a different one needs a word.
    if (g_charts.intradayAxis != OrdinaryAxis)
        line.Write(dim, g_charts.intradayAxis == LimitAxis ? "10%坐标" : "满占坐标");
    if (!IsExtended)
        return;
    if (m_minutes.m_dayClosed && m_minutes.m_quoteExtra.date > 0 && IsGiven(m_minutes.m_quote.prevClose))
        line.Write(g_scheme[SchemeText], text::Format("行情日期:%08d", m_minutes.m_quoteExtra.date));
    if (IsInLayout())
        return;
    const int position = FindDsMarket(Market);
    // A market that isn't in the list counts as not delayed.
    const int delay = position < 0 ? 0 : g_dsMarkets[static_cast<size_t>(position)].clockOffset;
    // At most one of these notices is written, and the one about missing minutes comes before any
    // delay.
    if (Code->kind == OtherShareClass || ((IsHkOrHg || m_minutes.IsOpenFund()) && m_minutes.m_minuteCount == 0))
        line.Write(dim, "无分时 按F5键进入分析图");
    else if (delay > 0 && Code->kind == HongKongClass && g_zstOptions.hasDelayNotice)
        line.Write(dim, text::Format("所有股票报价及认股证报价均延迟最少%d分钟", delay));
    else if (delay > 0)
        line.Write(dim, text::Format("延时至少%d分钟", delay));
}

void CZstUnit::DrawLimits(CTitleLine& line) const
{
    if (IsExtended || IsIndex || IsPastDay())
        return;
    // Written ahead of the setting's check, so a warrant keeps its text even when limit prices are
    // switched off.
    if (const std::string warrant = IsWarrant() && !IsInLayout() ? FormatWarrantText(Code) : ""; !warrant.empty())
        line.Write(g_scheme[SchemeText], warrant);
    // This setting hides the industry as well as the two limits.
    if (!g_settings.limitPrices)
        return;
    for (const bool up : { true, false }) {
        const auto limit = static_cast<double>(CalcLimitPrice(Code, m_minutes.m_quote.prevClose, up));
        if (!IsGiven(limit))
            continue;
        // Coloured by comparison with the previous close, so the upper and the lower limit differ.
        line.WriteValue(up ? "涨停:" : "跌停:", GetPriceColor(limit, static_cast<double>(m_minutes.m_quote.prevClose)),
            FormatPrice(limit, PriceDecimals));
    }
    if (const std::string industry = GetIndustryText(Code); !industry.empty()) {
        line.WriteValue("行业:", g_scheme[SchemeVolume], industry);
    }
}

// With their prices if there is room for all of them.
std::vector<std::string> CZstUnit::GetOverlayTitles(const CTitleLine& line) const
{
    // Both lists are filled in step, one entry for each overlay, because the caller uses the index
    // to find the colour.
    std::vector<std::string> names, prices;
    int width = 0;
    for (int i = 0; i < m_minutes.m_overlayCount; ++i) {
        const ZstOverlay& overlay = m_minutes.m_overlays[static_cast<size_t>(i)];
        if (!overlay.code) {
            names.emplace_back();
            prices.emplace_back();
            continue;
        }
        const std::string name(text::Field(overlay.code->name));
        // Shown with one to three decimals, whatever the instrument itself uses.
        const int decimals = std::clamp(GetPriceDecimals(overlay.code), 1, 3), shown = m_minutes.GetMinutesShown();
        // In a replay the price is that of the last minute shown, since the latest quote would
        // reveal the rest of the day. Before any minute is shown it is 0, and the name stands
        // alone.
        const float last = !m_minutes.m_replayOn ? overlay.quote.last
            : shown > 0                          ? (*overlay.aligned)[static_cast<size_t>(shown - 1)].price
                                                 : 0;
        const bool hasPrice = IsGiven(last) && IsGiven(overlay.quote.prevClose);
        names.push_back("[" + name + "]");
        prices.push_back(hasPrice
                ? text::Format("[%s %.*f%s]", name.c_str(), decimals, static_cast<double>(last), MarkOf(last, overlay.quote.prevClose))
                : names.back());
        width += line.Measure(prices.back()) + gap;
    }
    // All with prices or none. Two titles of 80 and 90 need 180, as the gap after the last one is
    // taken off again.
    return width - gap <= line.Room() ? prices : names;
}

void CZstUnit::DrawTitleIcons(CDC* dc, CTitleLine& line)
{
    if (Value == 0 && NoPriceLimit && g_charts.intradayAxis != FullAxis) {
        // The icon shows the centre now in use; the click switches to the other.
        AddIconButton(dc, line.Take(ZstIconSize), g_charts.isCentredOnOpen ? ZstOpenCentreIcon : ZstCloseCentreIcon,
            "点击切换分时图中轴方式(昨收盘/今开盘)", [this] {
                // Shared state, read by IsCentredOnOpen whenever the scales are prepared.
                g_charts.isCentredOnOpen = !g_charts.isCentredOnOpen;
                ProcessMsg(WM_UNIT_REPAINTALL, 0, 0);
            });
    }
    // One bound is enough for the icon; the missing one appears as "--" in the tip.
    if (!IsGiven(m_alarm.above) && !IsGiven(m_alarm.below))
        return;
    // At least three decimals, even where the instrument is priced with fewer.
    const int decimals = std::max(GetPriceDecimals(Code), 3);
    const auto bound = [decimals](float price) { return IsGiven(price) ? FormatPrice(static_cast<double>(price), decimals) : "--"; };
    const std::string tip = std::string(text::Field(Code->name)) + " 价格预警区间\r\n下破价:" + bound(m_alarm.below)
        + " 上破价:" + bound(m_alarm.above) + "\r\n\r\n点击可以重新设置此股的条件预警";
    AddIconButton(dc, line.Take(ZstIconSize), ZstAlarmIcon, tip, [] { PostFrameCommand(CommandSetPriceAlarm); });
}

void CZstUnit::DrawAccount(CTitleLine& line) const
{
    constexpr size_t manyOrders = 500;
    if (!CanTradeFromChart(Code))
        return;
    if (g_settings.tradeMarks && !m_trading.GetTrades().account.empty())
        line.WriteValue("当前帐户:", g_scheme[SchemeVolume], m_trading.GetTrades().account);
    if (g_settings.tradeMarks && !IsIndex)
        line.WriteValue("库存:", g_scheme[SchemeVolume], std::to_string(m_trading.GetTrades().position));
    // From ZstMostOrders on, the warning appears whether or not marks are switched on. Between 501
    // and that number it is only advice, given while marks are shown.
    if (m_trading.GetTrades().orders.size() >= ZstMostOrders)
        line.Write(g_scheme[SchemeRise], "委托数太多,自动关闭图标");
    else if (g_settings.tradeMarks && m_trading.GetTrades().orders.size() > manyOrders)
        line.Write(g_scheme[SchemeRise], "委托数过多,建议关闭图标");
}

bool CZstUnit::ShowsNotices() const
{
    const int when = g_zstOptions.notices;
    // Depending on the option, notices appear always or only while m_mines has entries, and in
    // either case only on the trade chart of unit 0.
    return m_trading.IsTradeChart() && UnitId == 0
        && (when == ZstOptions::AlwaysNotices || (when == ZstOptions::NoticesWithNews && !m_mines.empty()));
}

void CZstUnit::DrawNoticeButton(CDC* dc, CTitleLine& line)
{
    constexpr char caption[] = "即时播报";
    constexpr int newestNews = 975; // a function of the information client
    // Space is taken only if notices are wanted, so the empty box below covers both reasons for
    // not drawing.
    const CRect box = ShowsNotices() ? line.Take(ZstIconSize + labelGap + line.Measure(caption)) : CRect();
    if (box.IsRectEmpty())
        return;
    // Only the icon changes colour with m_infoBlink; the caption keeps its own.
    dc->SetTextColor(g_scheme[m_infoBlink ? SchemeAxisText : SchemeRise]);
    dc->DrawIcon(box.left, box.top, ZstNoticeIcon);
    dc->SetTextColor(g_scheme[SchemeRise]);
    dc->TextOut(box.left + ZstIconSize + labelGap, GetTitleTop(*dc), caption);
    m_hotAreas.Add({ .rect = box, .onClick = [] { INFO_ShowFunc(0, NewsPane, 0, newestNews, 0, nullptr, 0, nullptr, nullptr, -1, 0); } });
}

// On pages without a quote panel beside the chart, the line tells the price.
void CZstUnit::DrawQuoteTitle(CTitleLine& line) const
{
    if (!IsGiven(m_layout.m_axisCentre))
        return;
    float last = m_minutes.m_quote.last;
    const float close = m_minutes.m_quote.prevClose;
    // Tells a quote that hasn't arrived yet from a day without a trade. In the first case nothing
    // is written, in the second the previous close serves as the price.
    const bool isQuoteMissing = Value == 0 && IsHqConnected() && !IsQuoteFresh(Code);
    if (!IsGiven(last) && (m_minutes.IsLoading() || isQuoteMissing))
        return; // the close before would look like today's price
    // Before the first trade, the price at which the auction would end.
    if (!IsGiven(last) && !IsExtended && IsGiven(m_minutes.m_quote.bid[0])
        && std::abs(m_minutes.m_quote.bid[0] - m_minutes.m_quote.ask[0]) < 0.0001f)
        last = m_minutes.m_quote.bid[0];
    // Without a last price the change is 0: the previous close appears in the neutral colour with
    // 0.00%, and the line ends there.
    const double change = IsGiven(last) ? static_cast<double>(last) - static_cast<double>(close) : 0;
    const COLORREF color = GetPriceColor(change, 0);
    line.Write(color, FormatPrice(static_cast<double>(IsGiven(last) ? last : close), PriceDecimals), 6);
    if (IsGiven(close)) {
        const auto before = static_cast<double>(close);
        line.Write(color, FormatDecimals(IsGiven(last) ? PercentBetween(before, static_cast<double>(last)) : 0, 2) + "%", 6);
    }
    if (!IsGiven(last))
        return;
    // The sign is carried by the arrow, so the amount is written without it: a last price of 9.50
    // after 10.00 reads "▼0.50" with two decimals.
    line.Write(color, (change > 0.0001 ? "▲" : change < -0.0001 ? "▼" : "") + FormatPrice(std::abs(change), PriceDecimals), 6);
    if (Style == ZST_SIDE)
        return;
    // For these indexes the first bid and ask volumes hold the numbers of rising and falling
    // shares, not order sizes.
    if (MainIndexId >= 0) {
        line.WriteValue("涨家数", g_scheme[SchemeRise], text::Format("%d", m_minutes.m_quote.bidVolume[0]));
        line.WriteValue("跌家数", g_scheme[SchemeFall], text::Format("%d", m_minutes.m_quote.askVolume[0]));
    } else if (!IsIndex && m_minutes.m_quote.currentVolume > 0) {
        line.WriteValue("现量", g_scheme[SchemeVolume], text::Format("%d", m_minutes.m_quote.currentVolume));
        // The turnover is a share of the floating stock, so it is left out where that isn't known.
        if (!IsExtended && Code->floatShares > 1)
            line.WriteValue("换手", GetFigureColor(), FormatDecimals(GetTurnoverOfLots(*Code, m_minutes.m_quote.volume), 2) + "%");
    }
}
