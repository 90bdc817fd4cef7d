/*
 * Paints a few lines of net money flow above a unit's list and tells the unit where its list may
 * begin. Paint builds the lines anew from the stored statistics each time, while ProcessMsg asks
 * for the records and takes in their replies. Paint also leaves the area it covered in m_tipArea,
 * against which later mouse moves are tested to show the tip.
 */
#include "data/panels/FlowHeader.h"

#include "data/controls/PriceText.h"
#include "data/ids/Messages.h"
#include "data/panels/UnitQuotes.h"
#include "data/quote/QuoteProtocol.h"
#include "data/store/history/OrderFlow.h"
#include "data/store/LinkState.h"
#include "data/store/NumberText.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/SessionMinute.h"
#include "data/store/table/StockTable.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Text.h"

namespace
{

constexpr double tiny = 0.0001;
constexpr const char* tipText =
    "资金流向:\r\n当日和最近几日的资金净流入额和大宗资金的净流入额,\r\n后面的百分比是相对流量,即净流入占总成交金额的比例.\r\n提供的信息仅供参考.\r\n";

// The amounts of a period follow each other in the statistics.
enum FlowAmount { Bought, Sold, HugeBought, HugeSold, LargeBought, LargeSold, AmountsOfPeriod };
constexpr int firstOfPeriods = 60;

struct NetFlow
{
    double all, large;
};

// The amounts come from a callable, so that one formula serves today and the past periods. With 50
// huge and 30 large bought against 20 and 10 sold, the large net flow is 50.
template <typename Amount>
NetFlow GetNetFlow(const Amount& amount)
{
    return { amount(Bought) - amount(Sold), amount(HugeBought) + amount(LargeBought) - amount(HugeSold) - amount(LargeSold) };
}

struct FlowLine
{
    std::string label;
    double value;
    std::string text; // empty while nothing was traded
    bool isKnown = true;
};

COLORREF GetFlowColor(double value) { return g_scheme[value > tiny ? SchemeRise : SchemeFall]; }

FlowLine WithShare(std::string label, double value, double traded, bool isKnown = true)
{
    // Without a traded amount there is nothing to divide by. isKnown keeps its default of true
    // here, so Paint leaves the value blank instead of drawing dashes.
    if (!IsGiven(traded))
        return { std::move(label), value, {} };
    // A net 30 of 200 traded is shown as 15%, padded to three places.
    return { std::move(label), value,
        FormatBigNumber(value, true) + text::Format(" %3s%%", FormatDecimals(value * 100 / traded, 0).c_str()), isKnown };
}

std::vector<FlowLine> GetFlowLines(const CodeRecord* code)
{
    FlowStatRecord flow {};
    const CodeExtraRecord* extra = g_stockTable->GetCodeExtra(code->market, code->index);
    // An empty list makes Paint skip the header, since its test for zeros holds for no lines at
    // all.
    if (!extra || !g_stockTable->GetFlowStats(code, nullptr, &flow))
        return {};
    QuoteRecord quote {};
    g_stockTable->GetQuote(code, &quote);
    const NetFlow today = GetNetFlow([&](int place) -> double { return GetFlowStatValue(flow, ActiveMoney + place); });
    // Without this option just today's flow is listed, and the ratio is taken of the float's
    // market value instead of the traded amount. The test against 1 guards the division.
    if (!g_HostOptions.secondCodeSetPush) {
        const double whole = GetFloatMarketValue(code, *extra, quote);
        const double ratio = whole > 1 ? today.all * 100 / whole : 0;
        return { { "净流入额", today.all, FormatBigNumber(today.all, true) }, { "净买率%", ratio, FormatBigNumber(ratio, true) },
            { "大宗流入", today.large, FormatBigNumber(today.large, true) } };
    }

    const int days = g_state.dayChoice;
    // Choices other than 3 and 5 use the third period, though the label prints the number as it
    // is.
    const int period = days == 3 ? 0 : days == 5 ? 1 : 2;
    const NetFlow past = GetNetFlow([&](int place) -> double {
        // Periods follow each other in blocks of six: HugeBought of the second period is at 60 + 1
        // * 6 + 2 = 68.
        return SumFlowStatValue(flow, extra->flow, static_cast<char>(firstOfPeriods + period * AmountsOfPeriod + place));
    });
    // Today's amount belongs in the divisor because the sums above are made from today's
    // statistics together with the history.
    const double traded = extra->flow.history[period].factor + static_cast<double>(quote.amount);
    // The history alone isn't enough: without today's record the sums over several days are
    // unknown too.
    const bool isTodayKnown = code->flowRecordTime != 0, arePastKnown = isTodayKnown && HasFlowHistory(*extra);
    return { WithShare("净流入额", today.all, quote.amount, isTodayKnown), WithShare("大宗流入", today.large, quote.amount, isTodayKnown),
        WithShare(text::Format("%d日净流入额", days), past.all, traded, arePastKnown),
        WithShare(text::Format("%d日大宗流入", days), past.large, traded, arePastKnown) };
}

} // namespace

CFlowHeader::CFlowHeader(const CUnit& unit, std::uintptr_t tipId) : m_unit(unit), m_tipId(tipId)
{
    if (unit.Host && unit.Host->m_hWnd)
        m_tip.CreateFor(unit.Host, CMyToolTipCtrl::TwoParts);
}

bool CFlowHeader::IsWanted() const { return g_HostOptions.secondCodeSet && !m_unit.IsPastDay() && m_unit.Value == 0 && !m_unit.IsExtended; }

bool CFlowHeader::ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    constexpr int recordReply = 100, historyReply = 101; // the units count theirs from 0
    const int number = static_cast<int>(wParam);
    // When FindQuotePanel finds a panel, nothing is requested here. The message still falls
    // through to false, so the unit goes on to load itself.
    if (message == WM_UNIT_RELOAD && number == 0 && IsWanted() && !FindQuotePanel(m_unit))
        RequestOrderFlow(m_unit, recordReply, historyReply);
    // The two reply numbers lie apart from the unit's own; replies with other numbers are left to
    // the unit.
    if (message == WM_QUOTE_REPLY && (number == recordReply || number == historyReply))
        TakeOrderFlow(m_unit, number == recordReply ? wire::TypeFlowRecords : wire::TypeFlowHistory);
    else if (message == WM_MOUSEMOVE)
        TrackTip(CPoint(GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)) - m_unit.Rect.TopLeft());
    else
        return false;
    return true;
}

int CFlowHeader::Paint(CTextSheet& sheet, bool isReplay)
{
    constexpr int top = 1, lineStep = 19;
    // Cleared first, so that the early returns below leave no area for the tip.
    m_tipArea = {};
    if (!IsWanted())
        return top;
    const std::vector<FlowLine> lines = GetFlowLines(m_unit.Code);
    if (std::ranges::all_of(lines, [](const FlowLine& line) { return std::fabs(line.value) <= tiny; }))
        return top;

    constexpr int longestRound = 60; // seconds; what is older is of an earlier visit
    // Old figures are painted grey instead of red or green. Without a link or outside trading
    // their age says nothing, and they keep their colours.
    const bool isOld = m_unit.IsHqConnected() && IsTradedNow(m_unit.Code) && IsFlowStampOlder(m_unit.Code->flowRecordTime, longestRound);
    const int width = m_unit.LocalRect.Width(), margin = GetPanelMargin(width), font = GetPanelFont(width);
    int y = top;
    for (const FlowLine& line : lines) {
        // With a bottom of 40, lines at 1 and 20 fit, and the one at 39 would end at 58 and is
        // left out.
        if (y + lineStep > m_unit.LocalRect.bottom) // half a figure could be taken for another
            break;
        const int from = sheet.Put(margin, y, g_scheme[SchemeAxisText], line.label, font).right + margin;
        if (!line.isKnown || isReplay) // a past minute's own flow isn't known
            sheet.PutRight(from, width - margin, y, g_scheme[SchemeAxisText], "--", font);
        else if (!line.text.empty())
            sheet.PutRight(from, width - margin, y, isOld ? g_scheme[SchemeAxisText] : GetFlowColor(line.value), line.text, font);
        y += lineStep;
    }
    // The tip explains several days and percentages, which are painted just with this option.
    if (g_HostOptions.secondCodeSetPush)
        m_tipArea = { 0, top, width, y };
    // Four lines bring y to 77: the rule is drawn at 76 and the list begins at 78.
    sheet.Line(0, width, y - 1);
    return y + 1;
}

void CFlowHeader::TrackTip(CPoint at)
{
    // m_tipArea is relative to the unit, while the tool is registered with the host window and
    // needs its coordinates.
    CRect area = m_tipArea;
    area.OffsetRect(m_unit.Rect.left, m_unit.Rect.top);
    m_tip.AddToolText(m_unit.Host, m_tipArea.PtInRect(at) ? tipText : "", area, m_tipId);
}

void CFlowHeader::Forget()
{
    m_tip.RemoveTool(m_unit.Host);
    m_tipArea = {};
}
