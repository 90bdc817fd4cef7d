/*
 * Shows an order book and turns clicks on its marks into orders. A derived dialog calls StartFeed
 * once and Follow for each instrument; the feed then posts WM_FEED_DATA, on which the dialog's
 * TakeBook fetches the book and a repaint is asked for. Painting calls the dialog's FillSheet, and
 * PaintBook in it rebuilds m_marks, so the last painting decides what a click hits. While an order
 * is open, m_isOrdering holds back further clicks and closing.
 */
#include "data/panels/warrants/BookWindow.h"

#include "data/bridge/ModuleEntries.h"
#include "data/bridge/OutsideModules.h"
#include "data/controls/PriceText.h"
#include "data/controls/WindowIcon.h"
#include "data/ids/Messages.h"
#include "data/pages/PageServices.h"
#include "data/panels/HqIcons.h"
#include "data/quote/HostLists.h"
#include "data/quote/QuoteProtocol.h"
#include "data/store/LinkState.h"
#include "data/store/NumberText.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/MainSettings.h"
#include "data/store/table/Instruments.h"
#include "modules/api/IsGiven.h"
#include "modules/api/TradeRecords.h"
#include "modules/usersync/UserSync.h"
#include "modules/utilkit/Keys.h"
#include "platform/base/Text.h"

#include <utility>

namespace
{

constexpr int margin = 8;
constexpr const char* levelNumbers[] = { "①", "②", "③", "④", "⑤", "⑥", "⑦", "⑧", "⑨", "⑩" };

} // namespace

BEGIN_MESSAGE_MAP(CBookWindow, CDialog)
    ON_MESSAGE(WM_FEED_DATA, OnFeedData)
    ON_WM_PAINT()
    ON_WM_ERASEBKGND()
    ON_WM_MOUSEMOVE()
    ON_WM_LBUTTONDOWN()
    ON_WM_DESTROY()
END_MESSAGE_MAP()

CBookWindow::CBookWindow(int templateId, const char* section, CSize client, CWnd* parent) : CDialog(templateId, parent), m_client(client)
{
    m_settings.SetFile(UserFile());
    m_settings.SetSection(section);
}

// ---- The window

bool CBookWindow::OnInitDialog()
{
    CDialog::OnInitDialog();
    SetWindowIcon(*this, BookWindowIcon);
    RestorePlace();
    return true;
}

void CBookWindow::RestorePlace()
{
    constexpr int leastInside = 30;
    CRect window;
    GetWindowRect(&window);
    // The frame's size is the window's less its client area's, so a window 306 wide with 300
    // inside becomes 286 for a wanted 280.
    const int width = window.Width() + m_client.cx - GetClientRect().Width();
    const int height = window.Height() + m_client.cy - GetClientRect().Height();
    const auto place = [this](const char* key, int from, int to, int size) {
        const int centred = (from + to - size) / 2;
        const int kept = m_settings.GetInt(key, centred);
        // At least some 30 pixels must stay within the work area, or the window is centred. With
        // an area from 0 to 1920 and a width of 286, places from -255 to 1889 are kept.
        return kept > from - size + leastInside && kept < to - leastInside ? kept : centred;
    };
    const CRect area = GetWorkArea(m_pParentWnd);
    // The top has a stricter limit than the other sides: above the work area the title bar
    // couldn't be reached to drag the window back.
    MoveWindow(
        place("left", area.left, area.right, width), std::max<int>(area.top, place("top", area.top, area.bottom, height)), width, height);
}

bool CBookWindow::RefusesWhileOrdering() const
{
    if (m_isOrdering)
        ShowMessageBox(m_hWnd, "请先关闭闪电下单对话框", MB_OK | MB_ICONINFORMATION);
    return m_isOrdering;
}

void CBookWindow::OnCancel()
{
    // OnLButtonDown is still running in this object while the order dialog is open, so the window
    // must not go away under it. The inner cast matters because the class has two bases: the
    // message carries the address of the CWnd part.
    if (!RefusesWhileOrdering())
        PostToFrame(WM_CLOSE_MODELESS, reinterpret_cast<WPARAM>(static_cast<CWnd*>(this)));
}

void CBookWindow::OnDestroy()
{
    // Clearing the flag first makes OnFeedData ignore messages that still arrive. The client has
    // to be ended before its module is unloaded.
    if (std::exchange(m_isFeedStarted, false) && FClient_End) {
        FClient_End();
        UnloadFeedClientModule();
    }
    CPoint corner; // inside the window manager's frame, which a window doesn't have yet when it is put back
    ClientToScreen(&corner);
    m_settings.WriteInt(corner.x, "left");
    m_settings.WriteInt(corner.y, "top");
}

// ---- The feed

void CBookWindow::StartFeed()
{
    if (!LoadFeedClientModule()) {
        // The flag stays false on this way out, so Follow gives false and OnDestroy leaves the
        // module alone.
        UnloadFeedClientModule();
        ShowMessageBox(m_hWnd, "初始化高速盘口模块失败!", MB_OK | MB_ICONERROR);
        return;
    }
    LoadHostLists(WarrantFeedList, 0, GetQzvIniPassPhrase());
    FeedHostRecord host { .port = g_warrantFeedHost.port };
    text::SetField(host.address, g_warrantFeedHost.address);
    FClient_Start(&host, &g_ProxySettings, m_hWnd, WM_FEED_DATA);
    m_isFeedStarted = true;
}

const CodeRecord* CBookWindow::Code() const { return g_stockTable->GetCodeRecord(m_index); }

bool CBookWindow::Follow(int index, bool hasTenLevels)
{
    // The index changes even when no data will come, so that Code and the painting already speak
    // of the new instrument.
    m_index = index;
    m_marks.clear(); // their prices are another instrument's
    Invalidate();
    const CodeRecord* code = Code();
    if (!code || !m_isFeedStarted || !g_UserRights.warrantBook)
        return false;
    std::int32_t user = 0, identity = 0;
    if (g_userSync)
        g_userSync->GetIdentity(&user, &identity);
    FeedSubscribeRecord subscription {};
    text::SetField(subscription.user, g_quoteProtocol ? g_quoteProtocol->advancedUser.name : "");
    FClient_SubScribleHQ(code->market, code->code, identity, &subscription, hasTenLevels, 0);
    return true;
}

LRESULT CBookWindow::OnFeedData(WPARAM, LPARAM)
{
    // The message itself carries no data; it only says that there is some to fetch. The instrument
    // may be gone by the time it arrives, hence the check before Code is dereferenced.
    if (m_isFeedStarted && g_UserRights.warrantBook && Code()) {
        TakeBook(*Code());
        Invalidate();
    }
    return 0;
}

// ---- Painting

void CBookWindow::OnPaint()
{
    CPaintDC window(this);
    // All is drawn in memory and shown at once. OnEraseBkgnd skips the erasing for the same
    // reason: it would flicker.
    CMemDC dc(&window, GetClientRect());
    dc.FillSolidRect(GetClientRect(), g_scheme[SchemeBackground]);
    CTextSheet sheet(&dc);
    FillSheet(sheet);
    sheet.Draw();
}

template <int Levels>
int CBookWindow::PaintBook(CTextSheet& sheet, const FeedBookRecord<Levels>& book, int y, int rowStep, int font)
{
    constexpr int lineRoom = 4;
    const int width = GetClientRect().Width();
    const FeedBookRecord<Levels> shown = book.IsEmpty() ? FeedBookRecord<Levels> {} : book;
    m_marks.clear();
    // The highest ask level comes first, so that the best ask and the best bid meet at the middle
    // line. Ten levels with a step of 20 from y = 1 put the asks down to 201, the bids from 205 to
    // 405, and the result is 407.
    for (int i = Levels - 1; i >= 0; --i, y += rowStep)
        PaintLevel(sheet, { 0, y, width, y + rowStep }, std::string("卖") + levelNumbers[i], shown.ask[i], shown.askVolume[i], font);
    sheet.Line(0, width, y + 1);
    y += lineRoom;
    for (int i = 0; i < Levels; ++i, y += rowStep)
        PaintLevel(sheet, { 0, y, width, y + rowStep }, std::string("买") + levelNumbers[i], shown.bid[i], shown.bidVolume[i], font);
    sheet.Line(0, width, y + 1);
    return y + 2;
}
// The body is in this source only, so each depth that a dialog uses must be named here or linking
// fails. levelNumbers allows for ten at most.
template int CBookWindow::PaintBook(CTextSheet&, const FeedBookRecord<5>&, int, int, int);
template int CBookWindow::PaintBook(CTextSheet&, const FeedBookRecord<10>&, int, int, int);

int CBookWindow::PutPrice(CTextSheet& sheet, int left, int right, int y, double price, int font) const
{
    const COLORREF color = GetPriceColor(price, g_stockTable->GetPrevClose(Code()));
    return sheet.PutRight(left, right, y, color, FormatPrice(price, GetPriceDecimals(Code())), font).right;
}

void CBookWindow::PaintLevel(CTextSheet& sheet, const CRect& row, const std::string& label, float price, int volume, int font)
{
    constexpr int markSize = 18, markStep = 20;
    const int y = row.top + (row.Height() - sheet.Measure(label, font).cy) / 2;
    const int labelEnd = sheet.Put(margin, y, g_scheme[SchemeAxisText], label, font).right;
    // In a width of 280 the price ends at 140, the marks start at 148 and 168, and the volume has
    // the room from 188 to 272.
    const int marksLeft = row.Width() / 2 + margin;
    if (volume > 0)
        sheet.PutRight(marksLeft + 2 * markStep, row.right - margin, y, g_scheme[SchemeVolume], std::to_string(volume), font);
    // A level without a price gets no marks, so no order can be started from it.
    if (!IsGiven(price))
        return;
    PutPrice(sheet, labelEnd, marksLeft - margin, y, price, font);
    for (const bool isSell : { false, true }) {
        const CRect mark(CPoint(marksLeft + isSell * markStep, row.top + (row.Height() - markSize) / 2), CSize(markSize, markSize));
        sheet.Icon(mark.left, mark.top, isSell ? SellMarkIcon : BuyMarkIcon, g_scheme[SchemeText], markSize);
        m_marks.push_back({ mark, isSell, price });
    }
}

// ---- Orders

const CBookWindow::OrderMark* CBookWindow::FindMark(CPoint at) const
{
    const auto found = std::ranges::find_if(m_marks, [at](const OrderMark& mark) { return mark.rect.PtInRect(at); });
    // The pointer goes into m_marks and holds only until the next painting or Follow, which clear
    // them.
    return found == m_marks.end() ? nullptr : &*found;
}

void CBookWindow::OnMouseMove(unsigned, CPoint at) { ::SetCursor(FindMark(at) ? IDC_HAND : IDC_ARROW); }

void CBookWindow::OnLButtonDown(unsigned, CPoint at)
{
    constexpr int noLevel = -1;
    const OrderMark* found = FindMark(at);
    if (!found || !Code() || m_isOrdering)
        return;
    const OrderMark mark = *found; // the book moves on while a dialog is open
    const CodeRecord code = *Code();
    const HWND window = m_hWnd;
    if (!CheckTradeLogin(window) || !TC_DoPellamJy)
        return;
    m_isOrdering = true;
    const std::string price = FloatToPriceStr(mark.price, GetPriceDecimals(&code));
    TC_DoPellamJy(mark.isSell ? SellAction : BuyAction, noLevel, code.market, code.code, code.name, price.c_str(), "", 0);
    // The window may have been destroyed while the dialog was open, and this object with it. The
    // check therefore uses the handle copied beforehand and comes before any member is touched.
    if (IsWindow(window))
        m_isOrdering = false;
}
