#include "data/shell/StatusMarquee.h"

#include "data/controls/GdiKit.h"
#include "data/pages/PageServices.h"
#include "data/controls/PriceText.h"
#include "data/store/LinkRules.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/StockTable.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Text.h"
#include "platform/ui/Theme.h"

BEGIN_MESSAGE_MAP(CStatusMarquee, CWnd)
    ON_WM_PAINT()
    ON_WM_LBUTTONDOWN()
    ON_WM_SETCURSOR()
END_MESSAGE_MAP()

namespace
{

constexpr int margin = 8;
constexpr int gap = 6;
constexpr int instrumentGap = 14;

struct Word
{
    std::string text;
    COLORREF color;
};

const CodeRecord* FindStatusRecord(int place)
{
    const StatusCode& status = g_state.statusCodes[place];
    return status.code.empty() ? nullptr : g_stockTable->FindCodeRecord(status.code, status.market);
}

std::vector<Word> Describe(const CodeRecord* code)
{
    std::vector<Word> words { { std::string(text::Field(code->name)), GetTheme().text } };
    QuoteRecord quote {};
    g_stockTable->GetQuote(code, &quote);
    if (!IsGiven(quote.last))
        return words;
    const CPriceColors colors(!IsFed(g_stockTable->GetGlobalIndex(code)));
    const COLORREF color = GetPriceColor(quote.last, quote.prevClose);
    const int decimals = GetPriceDecimals(code);
    words.push_back({ text::Format("%.*f", decimals, quote.last), color });
    if (IsGiven(quote.prevClose))
        words.push_back({ text::Format("%+.*f", decimals, quote.last - quote.prevClose), color });
    constexpr double yi = 1e8;
    if (quote.amount > yi / 100)
        words.push_back({ text::Format("%.2f亿", quote.amount / yi), g_scheme[SchemeVolume] });
    return words;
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
    int x = margin;
    const int y = (area.Height() - dc.GetTextExtent("涨").cy) / 2;
    for (int i = 0; i < static_cast<int>(std::size(g_state.statusCodes)); ++i) {
        const CodeRecord* code = FindStatusRecord(i);
        if (!code)
            continue;
        const std::vector<Word> words = Describe(code);
        int right = x;
        for (const Word& word : words)
            right += dc.GetTextExtent(word.text).cx + gap;
        if (right > area.right)
            break; // a figure that is cut would read as a smaller one
        for (const Word& word : words)
            x += g_GdiKit.TextOutFormatted(&dc, x, y, word.color, "%s", word.text.c_str()).cx + gap;
        m_places.push_back({ x, i });
        x += instrumentGap;
    }
    g_GdiKit.RestoreFont(&dc, font);
}

const CodeRecord* CStatusMarquee::InstrumentAt(int x) const
{
    for (const Place& place : m_places) {
        if (x < place.right)
            return FindStatusRecord(place.status);
    }
    return nullptr;
}

void CStatusMarquee::OnLButtonDown(unsigned, CPoint at) { OpenCodeInComView(InstrumentAt(at.x)); }

bool CStatusMarquee::OnSetCursor(CWnd*, unsigned, unsigned)
{
    CPoint at;
    GetCursorPos(&at);
    ScreenToClient(&at);
    SetCursor(InstrumentAt(at.x) ? IDC_HAND : IDC_ARROW);
    return true;
}
