#include "modules/reportkit/CardsWnd.h"

#include "platform/ui/Theme.h"

#include <algorithm>

namespace
{

constexpr int Left = 28, Top = 20, TitleHeight = 40; // as on the pages of the web
constexpr int CardWidth = 330, CardHeight = 44, Gap = 4, Padding = 14, TextGap = 12;

class CCard : public CButton
{
public:
    CCard(std::string text, const CFont& smallFont) : m_text(std::move(text)), m_smallFont(smallFont) {}

    void DrawItem(DRAWITEMSTRUCT* item) override
    {
        const Theme& theme = GetTheme();
        const bool isHot = item->itemState & ODS_HOTLIGHT, isFocused = item->itemState & ODS_FOCUS;
        CDC& dc = *item->dc;
        const CBrush frame(isHot || isFocused ? theme.accent : theme.line);
        dc.FillSolidRect(item->rcItem, isHot ? theme.hover : theme.panel);
        dc.FrameRect(item->rcItem, &frame);

        constexpr unsigned flags = DT_VCENTER | DT_SINGLELINE | DT_END_ELLIPSIS;
        CRect text(item->rcItem.left + Padding, item->rcItem.top, item->rcItem.right - Padding, item->rcItem.bottom);
        const CFont* before = dc.SelectObject(GetFont());
        dc.SetBkMode(TRANSPARENT);
        dc.SetTextColor(theme.text);
        dc.DrawText(GetWindowText(), text, flags);
        text.left += dc.GetTextExtent(GetWindowText()).cx + TextGap;
        dc.SelectObject(&m_smallFont);
        dc.SetTextColor(theme.dimText);
        dc.DrawText(m_text, text, flags);
        dc.SelectObject(before);
    }

private:
    std::string m_text;
    const CFont& m_smallFont;
};

} // namespace

BEGIN_MESSAGE_MAP(CCardsWnd, CWnd)
    ON_WM_SIZE()
    ON_WM_PAINT()
    ON_COMMAND_RANGE(FirstCard, LastCard, OnCard)
END_MESSAGE_MAP()

bool CCardsWnd::Open(const CRect& rect, CWnd* parent, int id)
{
    constexpr int titleSize = -18, textSize = -14, smallSize = -12, bold = 700, plain = 400;
    m_titleFont.CreateFont(titleSize, bold, "宋体");
    m_font.CreateFont(textSize, plain, "宋体");
    m_smallFont.CreateFont(smallSize, plain, "宋体");
    return Create("CardsWnd", "", WS_CHILD, rect, parent, id);
}

void CCardsWnd::Show(const XmlElement& cards)
{
    m_definition = cards;
    m_cards.clear();
    for (const XmlElement& card : cards.children) {
        const int id = FirstCard + static_cast<int>(m_cards.size());
        CButton& button = *m_cards.emplace_back(std::make_unique<CCard>(Attribute(card, "text"), m_smallFont));
        button.Create(Attribute(card, "title"), WS_CHILD | WS_VISIBLE | WS_TABSTOP | BS_OWNERDRAW, CRect(), this, id);
        button.SetFont(&m_font);
    }
    Arrange();
    Invalidate();
}

void CCardsWnd::Arrange()
{
    const int inRow = std::max((GetClientRect().Width() - 2 * Left + Gap) / (CardWidth + Gap), 1);
    for (int i = 0; i < std::ssize(m_cards); ++i) {
        const CPoint corner(Left + i % inRow * (CardWidth + Gap), Top + TitleHeight + i / inRow * (CardHeight + Gap));
        m_cards[static_cast<size_t>(i)]->MoveWindow({ corner, CSize(CardWidth, CardHeight) });
    }
}

void CCardsWnd::OnPaint()
{
    CPaintDC dc(this);
    const CRect whole = GetClientRect();
    dc.FillSolidRect(whole, GetTheme().window);
    dc.SetBkMode(TRANSPARENT);
    const CFont* before = dc.SelectObject(&m_titleFont);
    dc.SetTextColor(GetTheme().text);
    dc.DrawText(Attribute(m_definition, "title"), { Left, Top, whole.right - Left, Top + TitleHeight }, DT_SINGLELINE | DT_END_ELLIPSIS);
    dc.SelectObject(before);
}
