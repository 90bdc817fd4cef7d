/*
 * Paints a fixed table of lines as an endless band that rises through the dialog. The timer
 * advances one counter, m_scrolled, and invalidates the window; painting derives every position
 * from that counter and the client height, and keeps nothing else between frames. The tables of
 * heights, fonts and colours are indexed by the kind of a line, so their order must follow the
 * enum.
 */
#include "data/controls/CreditsScrollDlg.h"

#include "data/store/settings/GlobalState.h"
#include "platform/ui/Theme.h"

static constexpr std::uintptr_t scrollTimer = 150;
static constexpr int scrollArea = 1342;
static constexpr int logoIcon = 495;

BEGIN_MESSAGE_MAP(CCreditsScrollDlg, CDialog)
    ON_WM_TIMER()
    ON_WM_PAINT()
    ON_WM_ERASEBKGND()
END_MESSAGE_MAP()

namespace
{

enum Kind { Product, Maker, Slogan, Logo, Blank };
struct Line
{
    Kind kind;
    const char* text;
};
// Only Maker and Slogan lines are painted from the text here; the product's name comes from
// g_state.
constexpr Line lines[] = { { Product, "" /* the product's name */ }, { Blank, "" }, { Maker, "行情 · 分析 · 资讯" }, { Blank, "" },
    { Blank, "" }, { Logo, "" }, { Blank, "" }, { Slogan, "让每一个价格都看得清楚" }, { Blank, "" }, { Blank, "" } };

// By kind.
constexpr int heights[] = { 24, 18, 20, 40, 14 };
// Logo and Blank return before a font is made, hence their zeros.
constexpr int fontHeights[] = { 16, 12, 14, 0, 0 };

// The length of one round: 24 + 18 + 20 + 40 and six blanks of 14 make 186 pixels.
int WholeHeight()
{
    int height = 0;
    for (const Line& line : lines)
        height += heights[line.kind];
    return height;
}

void PaintLine(CDC* dc, const Line& line, const CRect& rect)
{
    const Theme& theme = GetTheme();
    const COLORREF colors[] = { theme.warning, theme.accent, theme.dimText, theme.accent, 0 };
    dc->SetTextColor(colors[line.kind]);
    // An icon of 32 pixels in a line of 40 leaves 4 above and below.
    if (line.kind == Logo)
        return dc->DrawIcon(rect.CenterPoint().x - 16, rect.top + 4, logoIcon, 32);
    if (line.kind == Blank)
        return;
    CFont font;
    font.CreateFont(fontHeights[line.kind], line.kind == Product ? 700 : 400, "宋体");
    const CFont* before = dc->SelectObject(&font);
    dc->DrawText(line.kind == Product ? std::string_view(g_state.productFullName) : line.text, rect,
        DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
    // The font is destroyed at the end of this function, so it must leave the DC first.
    dc->SelectObject(before);
}

} // namespace

bool CCreditsScrollDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    ShowDlgItem(scrollArea, false); // the dialog paints it
    m_scrolled = 0;
    // One pixel every 40 ms, about 25 a second.
    SetTimer(scrollTimer, 40);
    return true;
}

void CCreditsScrollDlg::OnTimer(std::uintptr_t)
{
    // The jump waits until a whole round has left at the top. With a client height of 100 it comes
    // at 286 and goes back to 100, where the first line again stands at the top edge.
    if (++m_scrolled >= WholeHeight() + GetClientRect().Height())
        m_scrolled -= WholeHeight(); // the same picture, a round earlier
    // No erasing is needed, since OnPaint fills the whole client area.
    Invalidate(false);
}

void CCreditsScrollDlg::OnPaint()
{
    CPaintDC window(this);
    const CRect all = GetClientRect();
    CMemDC dc(&window, all);
    dc.FillSolidRect(all, GetTheme().window);
    dc.SetBkMode(TRANSPARENT);
    int y = all.bottom - m_scrolled;
    // The index runs on past the table and the remainder starts it anew, so the next round follows
    // without a gap. The loop ends because each height is positive.
    for (size_t i = 0; y < all.bottom; ++i) {
        const Line& line = lines[i % std::size(lines)];
        const int height = heights[line.kind];
        // Lines wholly above the window are only counted, not drawn.
        if (y + height > all.top)
            PaintLine(&dc, line, { all.left, y, all.right, y + height });
        y += height;
    }
}
