#include "modules/flow/table/FlowWnd.h"

#include "platform/base/Decimals.h"
#include "platform/base/Text.h"

#include <cmath>
#include <utility>

namespace
{

constexpr int Border = 8, RowHeight = 23, LeastRowHeight = 16, LabelWidth = 76, FigureWidth = 84, LeastBarWidth = 60;

constexpr int LooksBeforeNotice = 3; // the host's answer takes a moment

enum Column { Bought, Sold, Balance, ShareOfTraded, ColumnCount };
constexpr const char* headings[ColumnCount] = { "流入额", "流出额", "净流入额", "占成交%" };

double BalanceOf(const FlowRow& row) { return row.traded > 0 ? row.amounts.bought - row.amounts.sold : 0; }

std::string FormatMoney(double yuan)
{
    constexpr double wan = 1e4, yi = 1e8;
    return std::fabs(yuan) >= yi ? text::Fixed(yuan / yi, 2) + "亿" : text::Fixed(yuan / wan, 1) + "万";
}

std::string FormatCell(const FlowRow& row, int column)
{
    if (row.traded <= 0)
        return "--";
    if (column == ShareOfTraded)
        return text::Fixed(BalanceOf(row) * 100 / row.traded, 2);
    return FormatMoney(column == Bought ? row.amounts.bought : column == Sold ? row.amounts.sold : BalanceOf(row));
}

} // namespace

BEGIN_MESSAGE_MAP(CFlowWnd, CWnd)
    ON_WM_TIMER()
    ON_WM_PAINT()
    ON_WM_ERASEBKGND()
END_MESSAGE_MAP()

CFlowWnd::CFlowWnd(const FlowPlugIn& plugIn, const CMarketReader& market, const SchemeColorRecord& colors)
    : m_plugIn(plugIn), m_market(market), m_colors(colors)
{
    constexpr int height = -14, weight = 400;
    m_font.CreateFont(height, weight, "宋体");
}

bool CFlowWnd::Open(CWnd& parent)
{
    constexpr unsigned everySecond = 1000;
    if (!Create("FlowPlugIn", m_plugIn.title, WS_CHILD | WS_VISIBLE, parent.GetClientRect(), &parent, 0))
        return false;
    SetTimer(1, everySecond);
    return true;
}

bool CFlowWnd::Show(std::string_view code, short market)
{
    const MarketInstrument before = std::exchange(m_instrument, {});
    const bool isKnown = m_market.FindInstrument(code, market, m_instrument);
    if (m_instrument.code != before.code || m_instrument.market != before.market)
        m_looks = 0;
    Refresh();
    Invalidate();
    return isKnown;
}

void CFlowWnd::OnTimer(std::uintptr_t)
{
    Refresh();
    if (m_looks < LooksBeforeNotice && ++m_looks == LooksBeforeNotice && m_rows.empty())
        Invalidate();
}

void CFlowWnd::Refresh()
{
    const std::optional<MarketFlow> flow = m_market.GetOrderFlow(m_instrument);
    std::vector<FlowRow> rows = flow ? m_plugIn.makeRows(*flow) : std::vector<FlowRow>();
    if (rows == m_rows)
        return;
    m_rows = std::move(rows);
    Invalidate();
}

void CFlowWnd::Put(CDC& dc, std::string_view text, const CRect& rect, Word color, std::uint32_t side) const
{
    dc.SetTextColor(m_colors.words[color]);
    dc.DrawText(text, rect, side | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX | DT_END_ELLIPSIS);
}

void CFlowWnd::OnPaint()
{
    CPaintDC dc(this);
    const CRect all = GetClientRect();
    dc.FillSolidRect(all, m_colors.words[Background]);
    dc.SetBkMode(TRANSPARENT);
    dc.SelectObject(&m_font);
    Put(dc, m_instrument.name + " " + m_plugIn.title, { Border, 0, all.right - Border, RowHeight }, Title, DT_LEFT);
    const CRect room(Border, RowHeight, all.right - Border, all.bottom);
    if (!m_rows.empty())
        DrawTable(dc, room);
    else if (m_looks >= LooksBeforeNotice)
        Put(dc, "该品种暂无资金流向数据", room, Label, DT_CENTER);
}

// Where the room is narrow the bars go first, then all but the balance.
void CFlowWnd::DrawTable(CDC& dc, const CRect& room) const
{
    const int fitting = (room.Width() - LabelWidth) / FigureWidth;
    const int first = fitting >= ColumnCount ? Bought : Balance;
    const int end = fitting >= ColumnCount - Balance ? ColumnCount : ShareOfTraded;
    const int height = std::clamp<int>(room.Height() / (std::ssize(m_rows) + 1), LeastRowHeight, RowHeight);
    const auto cell = [&](int column, int top) {
        return CRect(CPoint(room.left + LabelWidth + (column - first) * FigureWidth, top), CSize(FigureWidth, height));
    };

    for (int column = first; column < end; ++column)
        Put(dc, headings[column], cell(column, room.top), Label, DT_RIGHT);
    double largest = 1;
    for (const FlowRow& row : m_rows)
        largest = std::max(largest, std::fabs(BalanceOf(row)));

    for (int top = room.top; const FlowRow& row : m_rows) {
        top += height;
        dc.FillSolidRect(room.left, top, room.Width(), 1, m_colors.words[Lines]);
        Put(dc, row.label, { room.left, top, room.left + LabelWidth, top + height }, Level, DT_LEFT);
        const double balance = BalanceOf(row);
        const Word signColor = balance > 0 ? Rise : balance < 0 ? Fall : Level;
        for (int column = first; column < end; ++column)
            Put(dc, FormatCell(row, column), cell(column, top), column < Balance ? Level : signColor, DT_RIGHT);
        if (const CRect bar(cell(end, top).left + 2 * Border, top, room.right, top + height); bar.Width() >= LeastBarWidth)
            DrawBalance(dc, bar, balance / largest);
    }
}

// From the middle: to the right what came in, to the left what went out.
void CFlowWnd::DrawBalance(CDC& dc, const CRect& room, double part) const
{
    constexpr int air = 5;
    const int zero = room.CenterPoint().x, length = static_cast<int>(std::fabs(part) * (room.Width() / 2 - 1));
    dc.FillSolidRect(
        part > 0 ? zero + 1 : zero - length, room.top + air, length, room.Height() - 2 * air + 1, m_colors.words[part > 0 ? Rise : Fall]);
    dc.FillSolidRect(zero, room.top, 1, room.Height(), m_colors.words[Frame]);
}
