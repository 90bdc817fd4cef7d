/*
 * Runs the quote panel from messages to pixels: ProcessMsg dispatches, CopyQuote and LoadQuote
 * fill the unit's own records, RecalcFigures derives the figures from them, and Paint draws the
 * result. A host request is answered later by WM_QUOTE_REPLY, whose sub-code tells OnReply what
 * has come. Figures follow the records and the replay state only when RecalcFigures runs, so it
 * belongs before Paint. m_isTold holds back comparisons until a reply or push has come for the
 * present instrument. Painting also rebuilds the regions that can be pointed at.
 */
#include "data/panels/HqUnit.h"

#include "data/controls/CodeMark.h"
#include "data/ids/Messages.h"
#include "data/pages/PageServices.h"
#include "data/pages/unit/UnitPaint.h"
#include "data/pages/unit/UnitTypes.h"
#include "data/pages/UnitView.h"
#include "data/panels/HqServices.h"
#include "data/panels/UnitQuotes.h"
#include "data/quote/QuoteProtocol.h"
#include "data/store/table/Instruments.h"
#include "data/store/LinkState.h"
#include "data/store/NumberText.h"
#include "data/store/ShellServices.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/history/OrderFlow.h"
#include "data/store/table/TradingTime.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Text.h"

#include <utility>

HqServices g_hqServices;

namespace
{

// Sub-codes of the panel's requests
constexpr int quoteReply = 0;
// The two order flow answers need different numbers, since OnReply derives the record type from
// them.
constexpr int orderFlowReply = 4;
constexpr int flowHistoryReply = 5;

// The registered function receives the block alone, so the variant is fixed at compile time and
// each variant gets a function of its own.
template <int Variant>
std::unique_ptr<CUnit> MakeHqUnit(const UnitCreateBlock& block)
{
    return std::make_unique<CHqUnit>(&block, Variant);
}

// The value is of no use in itself; initialising it makes the registration run before any page is
// built.
const bool isRegistered = [] {
    RegisterUnitClass(HQ_UNIT, MakeHqUnit<FullPanel>);
    RegisterUnitClass(LOWHQ_UNIT, MakeHqUnit<CompactPanel>);
    return true;
}();

// The indexes whose quotes hold the sums of a market.
bool IsMarketSum(int index, int market)
{
    const CodeRecord* code = g_stockTable->GetCodeRecord(index);
    if (!code || code->market != market)
        return false;
    const std::string_view id = text::Field(code->code);
    // A market other than Shanghai is held against the 399001 to 399003 ids.
    return market == Shanghai ? id == "999999" || id == "999998" || id == "999997" : id == "399001" || id == "399002" || id == "399003";
}

} // namespace

CHqUnit::CHqUnit(const UnitCreateBlock* block, int variant) : CUnit(block), m_variant(variant)
{
    if (Host && Host->m_hWnd)
        m_tip.CreateFor(Host, CMyToolTipCtrl::TwoParts);
}

CHqUnit::~CHqUnit() = default;

// Changing the code and painting are handled even without an instrument; the other messages then
// go to the base class, so the handlers below can rely on Code.
int CHqUnit::ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    if (message == WM_UNIT_SETCODE) {
        CUnit::ProcessMsg(message, wParam, lParam);
        // Both flags speak of one instrument. Clearing them keeps the new book from being compared
        // with that of the previous code.
        m_isAnswered = m_isTold = false;
        m_oldQuote.Begin(*this);
        m_tip.RemoveTool(Host);
        return 1;
    }
    if (message == WM_PAINT) {
        // With wParam 1 the data is loaded before drawing, and lParam becomes the source: 0 asks
        // the host, anything else reads the table alone.
        if (wParam == 1 && Code)
            ProcessMsg(WM_UNIT_RELOAD, static_cast<WPARAM>(lParam), 0);
        Paint();
        return 1;
    }
    if (!Code)
        return CUnit::ProcessMsg(message, wParam, lParam);

    // Positions are made relative to the unit's corner: with Rect.left at 300, x 320 becomes 20.
    const CPoint at(GET_X_LPARAM(lParam) - Rect.left, GET_Y_LPARAM(lParam) - Rect.top);
    switch (message) {
    case WM_MOUSEMOVE: OnMouseMove(at); return 1;
    case WM_LBUTTONDOWN: OnLButtonDown(at); return 1;
    case WM_LBUTTONDBLCLK: OnLButtonDblClk(at); return 1;
    case WM_RBUTTONUP: OnRButtonUp(at); return 1;
    case WM_HQ_PUSH: OnPush(static_cast<int>(wParam)); return 1;
    case WM_QUOTE_REPLY: return OnReply(static_cast<int>(wParam));
    case WM_TIMER:
        if (m_oldQuote.IsDim(*this))
            Paint();
        return 1;
    case WM_ZST_REPLAY: OnReplay(wParam == 1); return 1;
    case WM_ZST_ISREPLAY: return m_isReplay;
    case WM_UNIT_NEXTRELATED: ShowNextRelated(); return 1;
    case WM_UNIT_RELOAD: LoadQuote(wParam == 0 ? QuoteFrom::Host : QuoteFrom::Store); return 1;
    case WM_UNIT_TICK:
        // A tick takes the short way, without a request to the host; the rating and the related
        // codes stay as LoadQuote left them.
        CopyQuote();
        RecalcFigures();
        Paint();
        return 1;
    case WM_UNIT_REPLAYMINUTE:
        // The flag has to be set before RecalcFigures, which otherwise would show today's figures
        // for the past minute.
        OnReplay(true);
        m_replayMinute = static_cast<std::uint16_t>(wParam);
        RecalcFigures();
        Paint();
        return 1;
    case WM_UNIT_INFONOTIFY:
        RecalcFigures();
        Paint();
        return CUnit::ProcessMsg(message, wParam, lParam);
    default: return CUnit::ProcessMsg(message, wParam, lParam);
    }
}

// ---- Data

void CHqUnit::CopyQuote()
{
    // The depth is checked against the quote just copied, so the two calls belong together in this
    // order.
    g_stockTable->GetQuote(Code, &m_quote, &m_depth, &m_extra);
    DropOldDepth(m_quote, m_depth);
}

// The table's records are taken first whatever the source. When the host is asked, these are shown
// until its answer comes.
void CHqUnit::LoadQuote(QuoteFrom source)
{
    if (!Code)
        return;
    CopyQuote();
    if (IsIndex)
        m_statistics = CalcMarketStatistics(IsCrossMarket() ? StatisticsOfBoth : Market);

    // The page itself asks for the quotes of extended markets.
    const bool hasHost = !IsExtended && !IsLocalCustomCode(Code) && IsHqConnected() && g_quoteProtocol;
    // Decoding has to follow CopyQuote, since it writes the answer over the table's quote and
    // depth. A load of this kind doesn't ask the host again, so an answer can't lead to another
    // quote request from here.
    if (source == QuoteFrom::Reply && !IsExtended && g_quoteProtocol) {
        g_quoteProtocol->DecodeSingleQuote(Code, &m_quote, &m_depth);
    } else if (source == QuoteFrom::Host && hasHost && Host) {
        Ask(quoteReply)->RequestSingleQuote(Code);
    } else if (source == QuoteFrom::Host && IsExtended && IsHqConnected()) {
        PostToFrame(WM_PANEL_TO_COMVIEW, 1);
    }
    RecalcFigures();
    m_hasRating = !IsIndex && g_hqServices.hasRating && g_hqServices.hasRating(Code);
    m_related = g_stockTable->GetRelatedCodes(Code);
}

// Extended markets leave here at once, with both sets of figures untouched.
void CHqUnit::RecalcFigures()
{
    if (!Code || IsExtended)
        return;
    QuoteRecord quote = m_quote;
    if (m_isReplay) { // the past minute's own quote isn't known
        // The previous close holds for the whole day and is what prices are coloured against. All
        // other fields become 0 in this copy, while m_quote stays whole for the end of the replay.
        quote = {};
        quote.prevClose = m_quote.prevClose;
    }
    m_orders = GetOwnOrders(Code);
    if (IsIndex) {
        const IndexFigures before = std::exchange(m_index, CalcIndexFigures(*this, quote, m_statistics));
        // Several indexes of its market may tell the same totals one after the other.
        const auto follow = [this](int& trend, double now, double then) {
            const int change = CompareFloat(now, then);
            // Equal totals keep the last trend: bids of 500, 520, 520 and 510 give 1, 1 and then
            // -1. Before m_isTold is set the earlier totals may be stale, so the trend is 0.
            trend = !m_isTold ? 0 : change != 0 ? change : trend;
        };
        follow(m_bidTrend, m_index.bids, before.bids);
        follow(m_askTrend, m_index.asks, before.asks);
        return;
    }
    m_figures = CalcStockFigures(*this, quote, m_depth);
    // Until then both books are the same and no level counts as changed. Later the older book
    // moves on only when the new one differs: after A, B, B the shown one is B and the one before
    // still A, so repeated quotes don't wipe out the difference.
    if (!m_isTold)
        m_shownBook = m_bookBefore = m_figures.book;
    else if (m_figures.book != m_shownBook)
        m_bookBefore = std::exchange(m_shownBook, m_figures.book);
}

void CHqUnit::OnPush(int index)
{
    // A warrant's premium follows its stock.
    const bool isOurs = index == StockIndex || IsWarrant() || (IsIndex && IsMarketSum(index, Market));
    // A warrant is refreshed by a push for any instrument, an index also by the sum indexes of its
    // market.
    if (isOurs)
        ProcessMsg(WM_UNIT_TICK, 0, 0);
    // Set after the tick, so that the first push becomes the base of later comparisons and isn't
    // itself compared with leftovers. Pushes for other instruments don't count.
    m_isTold |= index == StockIndex;
}

int CHqUnit::OnReply(int sub)
{
    if (sub == quoteReply) {
        // Kept before LoadQuote overwrites m_quote; the stamps are compared below.
        const QuoteRecord before = m_quote;
        m_isAnswered = true;
        m_oldQuote.End();
        LoadQuote(QuoteFrom::Reply);
        // Not earlier: the book of this answer has to become the base of comparison, as in OnPush.
        m_isTold = true;
        if (m_quote.stamp != before.stamp) // the host tells a change only once
            PostToUnitViews(WM_HQ_PUSH, static_cast<WPARAM>(StockIndex));
        RequestOrderFlow(*this, orderFlowReply, flowHistoryReply);
        if (IsIndex)
            PostToFrame(WM_PANEL_TO_COMVIEW); // for the sums of its market, also after the close
    } else if (sub == orderFlowReply || sub == flowHistoryReply) {
        TakeOrderFlow(*this, sub == orderFlowReply ? wire::TypeFlowRecords : wire::TypeFlowHistory);
    }
    Paint();
    return 1;
}

// Switching on sets the flag alone; the minute and the figures are the caller's task. Switching
// off goes through WM_PAINT with wParam 1, which loads anew, asks the host if connected, and
// draws.
void CHqUnit::OnReplay(bool isOn)
{
    if (isOn) {
        m_isReplay = true;
        return;
    }
    m_isReplay = false;
    m_replayMinute = 0;
    ProcessMsg(WM_PAINT, 1, 0);
}

// ---- Painting

void CHqUnit::Paint()
{
    if (!Host || !Host->m_hWnd || IsRectEmpty())
        return;
    const bool isInOwnPage = !IsInLayout();
    CUnitDC dc(*this);
    const int width = LocalRect.Width(), height = LocalRect.Height();
    if (!Code)
        return;
    dc.FillSolidRect(0, 0, 1, height, g_scheme[SchemeAxes]);
    if (g_settings.sidePanelLeft && isInOwnPage)
        dc.FillSolidRect(width - 1, 0, 1, height, g_scheme[SchemeAxes]);
    // PaintInstrument collects the texts and sets m_markAt, so the mark can be drawn only after
    // it. An x of 0 means that no title with a mark position was laid out.
    CTextSheet sheet(&dc);
    PaintInstrument(sheet);
    sheet.Draw();
    if (m_markAt.x > 0)
        DrawCodeMark(&dc, Code, m_markAt.x, m_markAt.y, Host, Rect.TopLeft());
}

void CHqUnit::PaintInstrument(CTextSheet& sheet)
{
    constexpr int lowest = 20;
    // Emptied before the height is tested, so that a panel too low to be drawn keeps no old
    // regions.
    m_regions = {};
    m_markAt = {};
    if (!Code || LocalRect.Height() < lowest)
        return;
    const auto colors = m_oldQuote.UseColors(*this);
    if (!IsExtended)
        PaintStockPanel(sheet);
    else if (m_variant == CompactPanel && LinkOnline)
        PaintHkCompactPanel(sheet);
    else
        PaintPanel(sheet);
}

// Where the icons end
int CHqUnit::GetTitleX() const
{
    // Icons must be placed before this is asked. One that wasn't drawn ends at 0 and doesn't push
    // the title; if the last ends at 38, the title starts at 40.
    int x = GetPanelMargin(LocalRect.Width());
    for (const CRect& icon : { m_regions.rating, m_regions.contribution, m_regions.related, m_regions.margin, m_regions.csi300 })
        x = std::max(x, static_cast<int>(icon.right) + 2);
    return x;
}

// Code and name; the name is cut where there is no room, the mark stands behind it.
void CHqUnit::PaintTitle(CTextSheet& sheet, int y)
{
    constexpr int font = ListFont;
    constexpr int markWidth = 16;
    const int right = RightEdge() - (Code->mark ? markWidth : 0);
    const std::string code(text::Field(Code->code));
    // In a replay the title starts at the margin, without regard to icons, and m_markAt stays
    // zero.
    if (m_isReplay) {
        const std::string minute = m_replayMinute ? "[" + MinuteToHHMM(m_replayMinute) + "]" : ""; // not told before the first step
        sheet.Put(GetPanelMargin(LocalRect.Width()), y, g_scheme[SchemeTitle],
            code + " " + std::string(text::Field(Code->name)) + " " + minute, font, RightEdge());
        return;
    }
    const CRect shown = sheet.Put(GetTitleX(), y, g_scheme[SchemeTitle], code + " ", font);
    const COLORREF color = GetCodeBlockColor(Code, g_scheme[SchemeTitle]);
    const CRect name = sheet.Put(shown.right, y, color, text::Field(Code->name), font, right);
    m_markAt = { name.right + 2, y };
}

CRect CHqUnit::Row(CTextSheet& sheet, int y, Half half, const char* label, const Shown& shown) const
{
    constexpr int textHeight = 16, labelGap = 3;
    const int width = LocalRect.Width(), margin = GetPanelMargin(width);
    // A row that would be cut off is left out whole, and its empty rectangle can't be hit. With
    // the bottom at 200, y 184 is still drawn and 185 isn't.
    if (y + textHeight > LocalRect.bottom)
        return {};
    const int left = half == Half::Right ? width / 2 + margin : margin;
    // At width 200 and margin 4 the left half runs from 4 to 96 and the right one from 104 to 196.
    const int right = half == Half::Left ? width / 2 - margin : width - margin;
    // In a large font the label gives way to a long value.
    const int labelEnd = right - labelGap - sheet.Measure(text::Trim(shown.text, " "), SmallFont).cx;
    const int from = *label ? sheet.Put(left, y, g_scheme[SchemeAxisText], label, Font(), labelEnd).right + labelGap : left;
    if (!shown.text.empty() && !m_hasNoData)
        sheet.PutRight(from, right, y, shown.color, shown.text, Font());
    return { from, y + 2, right, y + textHeight };
}

CHqUnit::Shown CHqUnit::PriceOf(double value) const { return PriceOf(value, m_quote.prevClose); }

CHqUnit::Shown CHqUnit::PriceOf(double value, double reference) const
{
    // The empty text makes Row draw the label alone.
    if (!IsGiven(value))
        return {};
    return { text::Format("%.*f", PriceDecimals, value), GetPriceColor(value, reference) };
}

// Values that may be below zero are coloured by their sign.
CHqUnit::Shown CHqUnit::ChangeOf(double value, int decimals) { return { FormatDecimals(value, decimals), GetPriceColor(value, 0) }; }

CHqUnit::Shown CHqUnit::PercentOf(double value)
{
    // Large values give up a decimal to save room: 100 still has two, 123.4 has one.
    return { FormatDecimals(value, std::fabs(value) > 100 ? 1 : 2) + "%", GetPriceColor(value, 0) };
}

// Zero stands for unknown, so it yields no text.
CHqUnit::Shown CHqUnit::CountOf(std::uint32_t value, COLORREF color) { return value ? Shown { FormatVolume(value), color } : Shown {}; }
