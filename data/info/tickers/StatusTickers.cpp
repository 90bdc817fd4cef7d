/*
 * Stacks up to two marquees above the status bar's panes and paints a logo to their left. Create
 * makes the tickers the edition has, ApplySettings colours and places them, and Fill gives them
 * their content. m_tickers is filled from the front, so loops stop at the first empty entry.
 * IsShown decides both the height reported to the bar and the layout, which keeps the two in
 * agreement.
 */
#include "data/info/tickers/StatusTickers.h"

#include "data/bridge/ModuleCallbacks.h"
#include "data/controls/ColorScheme.h"
#include "data/frame/Links.h"
#include "data/ids/Messages.h"
#include "data/store/LinkRules.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/MainSettings.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/Text.h"
#include "platform/ui/DC.h"
#include "platform/ui/Theme.h"

namespace
{

constexpr int rowHeight = 21;
constexpr int firstTimer = 4660;

void SetColors(CMarquee& ticker)
{
    if (GetTheme().isDark) {
        const CPriceColors colors(!IsFed());
        ticker.SetBackColor(GetTheme().panel);
        ticker.SetTextColor(GetTheme().dimText);
        ticker.SetQuoteColors(GetTheme().text, g_scheme[SchemeGridLevel], g_scheme[SchemeGridRise], g_scheme[SchemeGridFall],
            g_scheme[SchemeGridVolume], GetTheme().dimText);
        return;
    }
    // COLORREF holds blue in the high byte and red in the low one: 0xC85000 is red 0, green 80,
    // blue 200.
    constexpr COLORREF ground = 0xFAFAFA, blue = 0xC85000, black = 0, red = 0xFF, green = 0x8000, brown = 0x3C78DC, teal = 0x808000;
    ticker.SetBackColor(ground);
    ticker.SetTextColor(blue);
    ticker.SetQuoteColors(black, black, red, green, brown, teal);
}

} // namespace

BEGIN_MESSAGE_MAP(CStatusTickers, CWnd)
    ON_WM_SIZE()
    ON_WM_PAINT()
    ON_WM_MOUSEMOVE()
    ON_WM_LBUTTONDOWN()
END_MESSAGE_MAP()

bool CStatusTickers::Create(CWnd* bar)
{
    constexpr int modeWithoutClosing = 4;
    if (!CWnd::Create("StatusTickers", "", WS_CHILD | WS_VISIBLE, CRect(), bar, WindowId))
        return false;
    // With a count of 0 the window is still created and Create succeeds; the height is then 0.
    const int count = !HasStatusTickers() ? 0 : HasSecondTicker() ? TickerCount : 1;
    const HWND frame = bar->GetTopLevelParent()->m_hWnd;
    for (int i = 0; i < count; ++i) {
        m_tickers[i].reset(NewMarquee(this, FirstTickerId + i));
        if (!m_tickers[i])
            return false;
        // The top-level window gets the clicks directly, with a message of its own for each ticker
        // so that it can tell them apart.
        m_tickers[i]->SetClickNotify(frame, i == 0 ? WM_ROLL_ITEM_CLICK : WM_ROLL_ITEM_CLICK2, 0);
        if (count == TickerCount && g_state.programMode != modeWithoutClosing)
            m_tickers[i]->SetCloseNotify(frame, i == 0 ? WM_ROLL_TICKER_CLOSED : WM_ROLL_TICKER_CLOSED2, 1);
        m_tickers[i]->SetQuoteCallback(GetMarqueeQuote);
    }
    LoadLogos();
    return true;
}

void CStatusTickers::LoadLogos()
{
    constexpr int narrow = 44, wide = 82;
    constexpr size_t longestLink = 198;
    // The second bitmap is needed only when there is a second ticker. If a needed one fails to
    // load, the width stays 0, which turns off both the logo and its link.
    if (m_tickers[0] && m_logos[0].LoadFile(g_strHomePath + "roll_logo.bmp")
        && (!m_tickers[1] || m_logos[1].LoadFile(g_strHomePath + "roll_logo2.bmp")))
        m_logoWidth = GetEditionNumber("Version", "WideRollLogo") ? wide : narrow;
    m_logoLink = text::Cut(GetEditionText("HomePage", "StatusRollLeftURL"), longestLink);
}

bool CStatusTickers::IsShown(int ticker) const
{
    const RollInfoSettings& settings = g_settings.rollInfo;
    return m_tickers[ticker] && settings.isShown && !settings.isFloating && settings.tickers[ticker].isOn;
}

// Adds the two bools as 0 or 1, giving 0, 21 or 42 pixels.
int CStatusTickers::GetHeight() const { return rowHeight * (IsShown(0) + IsShown(1)); }

void CStatusTickers::ApplySettings()
{
    for (int i = 0; i < TickerCount && m_tickers[i]; ++i) {
        m_tickers[i]->Freeze(1);
        SetColors(*m_tickers[i]);
        // Each ticker gets its own timer id, 4660 or 4661.
        ApplyRollSettings(*m_tickers[i], i, firstTimer + i);
        m_tickers[i]->Freeze(0);
    }
    Arrange();
}

void CStatusTickers::Fill(int content)
{
    for (int i = 0; i < TickerCount && m_tickers[i]; ++i)
        FillMarquee(*m_tickers[i], content, i, false);
}

// The fixed columns roll above the information.
void CStatusTickers::Arrange()
{
    for (int i = 0; i < TickerCount && m_tickers[i]; ++i) {
        // With both shown, ticker 1 lies at y = 1 and ticker 0 at y = 22, each 20 high, so a line
        // of the background stays visible above each. A hidden ticker is shrunk to nothing.
        if (IsShown(i))
            m_tickers[i]->MoveTo(m_logoWidth, i == 0 && IsShown(1) ? rowHeight + 1 : 1, GetClientRect().right - m_logoWidth, rowHeight - 1);
        else
            m_tickers[i]->MoveTo(0, 0, 0, 0);
    }
    Invalidate();
}

void CStatusTickers::OnPaint()
{
    CPaintDC dc(this);
    dc.FillSolidRect(GetClientRect(), GetTheme().line);
    if (m_logoWidth == 0)
        return;
    CDC logo;
    logo.CreateCompatibleDC(&dc);
    // The condition serves as index: the bitmap for two rows is taken only when both tickers are
    // shown.
    logo.SelectObject(&m_logos[IsShown(0) && IsShown(1)]);
    dc.BitBlt(0, 1, m_logoWidth, GetHeight() - 1, &logo, 0, 0, SRCCOPY);
}

void CStatusTickers::OnLButtonDown(unsigned, CPoint at)
{
    if (IsOverLink(at))
        OpenLink(m_logoLink);
}
