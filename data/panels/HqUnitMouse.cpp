// Tips, clicks and menus of the quote panel.

#include "data/ids/FrameCommands.h"
#include "data/ids/Messages.h"
#include "data/pages/InstrumentMenu.h"
#include "data/pages/PageServices.h"
#include "data/pages/TradeMenu.h"
#include "data/panels/HqUnit.h"
#include "data/panels/RelatedCodeDlg.h"
#include "data/store/table/Instruments.h"
#include "data/store/ShellServices.h"
#include "data/store/table/StockTable.h"
#include "platform/base/NoticeFlags.h"
#include "platform/base/Text.h"

namespace
{

constexpr std::uintptr_t regionTip = 206;

constexpr const char* balanceTip =
    "大盘多空阵线:\r\n绿线表示当前市场的挂五档卖盘总金额,\r\n绿线前面小条表示市场的挂卖一的总金额.\r\n"
    "红线表示当时市场的挂五档买盘总金额,\r\n红线前面小条表示市场的挂买一的总金额.\r\n提供的信息仅供参考.\r\n";
constexpr const char* disclaimerTip = "免责条款:\r\n本程序力求但不保证数据的完全准确,\r\n所提供的信息仅供参考";

} // namespace

bool CHqUnit::CanTrade() const { return CanOrder(Code); }

// The last price is tried before the levels. Points here are relative to the panel, like the
// regions that painting has left behind.
BookHit CHqUnit::FindLevel(CPoint at) const
{
    return GetRegions().last.PtInRect(at) ? BookHit { .last = 0 } : FindBookLevel(GetRegions().asks, GetRegions().bids, at);
}

// Below the prices stand figures of companies, which may be old.
bool CHqUnit::HasDisclaimer(CPoint at) const
{
    if (IsIndex || IsExtended)
        return false;
    return GetDisclaimerBand().PtInRect(at);
}

// The single source for the band, so the test for the mouse and the rectangle of the tip can't
// drift apart. Its place depends on the layout: the compact panel has no book and its figures
// begin higher.
CRect CHqUnit::GetDisclaimerBand() const
{
    return m_variant == CompactPanel ? CRect(0, 180, LocalRect.right, 240) : CRect(0, 339, LocalRect.right, 399);
}

bool CHqUnit::HasAdjustments() const { return !IsWarrant() && !IsKind13Or2 && !IsKind3Or14 && !IsInLayout(); }

// Tries the icons first, then the index's bars, then the band of the disclaimer. The region is set
// only together with a text; with an empty result it stays as the caller made it.
std::string CHqUnit::GetTipAt(CPoint at, CRect& region) const
{
    const struct
    {
        const CRect& rect;
        const char* text;
    } tips[] = {
        { GetRegions().related, "点击查看关联证券品种" },
        { GetRegions().contribution, "点击查看个股对该指数的贡献度" },
        { GetRegions().rating, "点击查看个股的机构评级和诊断" },
        { GetRegions().margin, "此品种可融资融券" },
        { GetRegions().csi300, "此品种是沪深300的成份股" },
    };
    for (const auto& tip : tips) {
        if (tip.rect.PtInRect(at)) {
            region = tip.rect;
            return tip.text;
        }
    }
    // The bars' rectangle counts only while the last painting has really shown them.
    if (IsIndex && m_areLinesShown && GetRegions().balanceLines.PtInRect(at)) {
        region = GetRegions().balanceLines;
        return std::string(balanceTip) + (IsCrossMarket() ? "对于深沪跨市场指数,统计的是深沪两个市场" : "");
    }
    if (!HasDisclaimer(at))
        return {};
    region = GetDisclaimerBand();
    return std::string(disclaimerTip) + (HasAdjustments() ? "\r\n双击查看权息资料内容" : "");
}

void CHqUnit::OnMouseMove(CPoint at)
{
    // The hand and the order menu are offered under the same condition, and a level that can be
    // traded at gets no tip, so nothing covers the prices.
    const bool isLevel = CanTrade() && FindLevel(at).IsHit();
    SetCursor(isLevel ? IDC_HAND : IDC_ARROW);

    CRect region;
    const std::string tip = isLevel ? std::string() : GetTipAt(at, region);
    // The regions count from the panel's corner, but the tip belongs to the host window. For a
    // panel at 600, 40 the icon at 2, 4 gets its tip at 602, 44.
    region.OffsetRect(Rect.left, Rect.top);
    m_tip.AddToolText(Host, tip, region, regionTip);
}

void CHqUnit::OnLButtonDown(CPoint at)
{
    const BookHit level = FindLevel(at);
    // The last price opens the menu under either setting. A level does so only if double clicks
    // don't place orders; otherwise the first press of a double click would bring up the menu and
    // get in its way.
    const bool opensMenu = level.last >= 0 || (level.IsHit() && !g_bDblClickOrder);
    if (opensMenu && CanTrade())
        return TrackTradeMenu(*this, level, at);
    if (GetRegions().related.PtInRect(at))
        CRelatedCodeDlg(Code, Host).DoModal();
    else if (GetRegions().contribution.PtInRect(at))
        PostToFrame(WM_SHOW_INDEX_CONTRIBUTION, static_cast<WPARAM>(MainIndexId));
    else if (GetRegions().rating.PtInRect(at))
        PostToFrame(WM_SHOW_RATING_DIALOG, static_cast<WPARAM>(StockIndex));
}

void CHqUnit::OnLButtonDblClk(CPoint at)
{
    const BookHit level = FindLevel(at);
    // The counterpart of the test in OnLButtonDown: with this setting on, a level waits for the
    // second click.
    if (level.IsHit() && CanTrade() && g_bDblClickOrder)
        return PostLightningOrder(level);
    if (HasAdjustments() && HasDisclaimer(at))
        SendToFrame(WM_COMMAND, CommandCapitalChanges);
}

void CHqUnit::OnRButtonUp(CPoint at)
{
    CMenu menu;
    menu.CreatePopupMenu();
    AppendInstrumentMenuItems(menu, Code);
    if (CanTrade()) {
        const BookHit level = FindLevel(at);
        // The instrument's own items are in the menu already, so the separator goes in at the top,
        // above them.
        menu.InsertMenu(0, MF_BYPOSITION | MF_SEPARATOR);
        // The items for a level are added only if the first call has put in none of its own and
        // the mouse is on a price.
        if (!InsertOrdersWithoutBook(menu, Code) && level.IsHit())
            AddTradeMenuItems(menu, level.ask, level.bid, level.last, IsExtended, true);
    }
    TrackBookMenu(*this, menu, at);
}

void CHqUnit::ShowNextRelated()
{
    constexpr const char* nothing = "无关联品种或关联品种没有行情";
    // A list of one holds nothing to move on to.
    if (m_related.size() < 2) {
        ShowMessageBox(Host ? Host->m_hWnd : 0, nothing, MB_PASSING | MB_ICONINFORMATION);
        return;
    }
    const std::string_view code = text::Field(Code->code);
    const auto own =
        std::find_if(m_related.begin(), m_related.end(), [code](const RelationRecord& each) { return text::Field(each.code) == code; });
    // The walk starts from the instrument's own entry, so without one nothing is opened.
    if (own == m_related.end())
        return;
    const size_t start = static_cast<size_t>(own - m_related.begin());
    // Walks round the list once and stops before reaching its own entry again: from place 2 of
    // four it tries 3, 0 and 1. Entries for which no code is found are passed over.
    for (size_t step = 1; step < m_related.size(); ++step) {
        if (const CodeRecord* next = FindRelatedCode(m_related[(start + step) % m_related.size()])) {
            OpenCodeInCurrentComView(next);
            return;
        }
    }
}
