#include "data/shell/StatusMarquee.h"

#include "data/controls/GdiKit.h"
#include "data/pages/PageServices.h"
#include "data/pages/PriceText.h"
#include "data/store/GlobalState.h"
#include "data/store/Instruments.h"
#include "data/store/StockTable.h"
#include "platform/ui/Theme.h"

BEGIN_MESSAGE_MAP(CStatusMarquee, CWnd)
    ON_WM_PAINT()
    ON_WM_LBUTTONDOWN()
    ON_WM_SETCURSOR()
END_MESSAGE_MAP()

namespace
{

constexpr int gap = 6;
constexpr int instrumentGap = 20;

struct Shown
{
    std::string name;
    float last = 0, previous = 0;
    int decimals = 2;
    double amount = 0;
};

bool ReadStatus(const StatusCode& status, Shown& shown)
{
    const CodeRecord* code = status.code.empty() || !g_stockTable ? nullptr : g_stockTable->FindCodeRecord(status.code, status.market);
    if (!code)
        return false;
    QuoteRecord quote {};
    g_stockTable->GetQuote(code, &quote);
    shown = { code->name, quote.last, quote.prevClose, GetPriceDecimals(code), quote.amount };
    return true;
}

} // namespace

bool CStatusMarquee::Create(CWnd* bar) { return CWnd::Create("VRLN_StatusWnd", "", WS_CHILD | WS_VISIBLE, {}, bar, 90); }

void CStatusMarquee::OnPaint()
{
    CPaintDC dc(this);
    const CRect area = GetClientRect();
    dc.FillSolidRect(area, GetTheme().bar);
    dc.SetBkMode(TRANSPARENT);
    const CFont* font = g_GdiKit.SelectFont(&dc, SmallFont);
    m_places.clear();
    int x = gap;
    const int y = (area.Height() - dc.GetTextExtent("涨").cy) / 2;
    for (int i = 0; i < static_cast<int>(std::size(g_state.statusCodes)); ++i) {
        Shown shown;
        if (!ReadStatus(g_state.statusCodes[i], shown))
            continue;
        x += g_GdiKit.TextOutFormatted(&dc, x, y, GetTheme().text, "%s", shown.name.c_str()).cx + gap;
        if (shown.last > 0.0001f) {
            const COLORREF color = GetPriceColor(shown.last, shown.previous);
            x += g_GdiKit.TextOutFormatted(&dc, x, y, color, "%.*f", shown.decimals, shown.last).cx + gap;
            x += g_GdiKit.TextOutFormatted(&dc, x, y, color, "%+.*f", shown.decimals, shown.last - shown.previous).cx + gap;
            constexpr double yi = 1e8;
            if (shown.amount > yi / 100)
                x += g_GdiKit.TextOutFormatted(&dc, x, y, g_scheme[SchemeVolume], "%.2f亿", shown.amount / yi).cx + gap;
        }
        m_places.push_back({ x, i });
        x += instrumentGap - gap;
    }
    g_GdiKit.RestoreFont(&dc, font);
}

void CStatusMarquee::OnLButtonDown(unsigned, CPoint at)
{
    for (const Place& place : m_places) {
        if (at.x >= place.right)
            continue;
        const StatusCode& status = g_state.statusCodes[place.status];
        OpenCodeInComView(g_stockTable->FindCodeRecord(status.code, status.market));
        return;
    }
}

bool CStatusMarquee::OnSetCursor(CWnd*, unsigned, unsigned)
{
    SetCursor(IDC_HAND);
    return true;
}
