/*
 * Follows the instrument of the active page and lists its last trades below a book of ten levels.
 * A timer compares the page's index with m_index and, on a change, empties the book and the trades
 * before it subscribes anew. TakeBook derives the trades from the growth of the total volume
 * between two books.
 */
#include "data/panels/warrants/KQS2Dlg.h"

#include "data/bridge/ModuleEntries.h"
#include "data/pages/ViewList.h"
#include "data/store/LinkState.h"
#include "data/store/ShellServices.h"
#include "data/store/table/TradingTime.h"
#include "platform/base/Text.h"
#include "platform/ui/Theme.h"

namespace
{

constexpr int followTimer = 256;
constexpr unsigned followPeriod = 500;
constexpr size_t mostTrades = 5;
// The book ends at 407, and five trades of 16 from 409 on reach 489, just within this height.
constexpr int clientWidth = 280, clientHeight = 492;
constexpr const char* plainTitle = "权证盘口王 点击BS图标下单";

} // namespace

BEGIN_MESSAGE_MAP(CKQS2Dlg, CBookWindow)
    ON_WM_TIMER()
END_MESSAGE_MAP()

CKQS2Dlg::CKQS2Dlg(CWnd* parent) : CBookWindow(IDD, "KQS2Dlg", { clientWidth, clientHeight }, parent) {}

bool CKQS2Dlg::OnInitDialog()
{
    CBookWindow::OnInitDialog();
    if (!g_bHqConnected) {
        ShowMessageBox(m_hWnd, "本地行情没有连接,初始化失败!", MB_OK | MB_ICONINFORMATION);
        return true;
    }
    StartFeed();
    SetWindowText(plainTitle);
    SetTimer(followTimer, followPeriod);
    // Called at once to spare the first wait. The feed must have been started before: Follow sets
    // m_index even when it fails, and the same index isn't tried again.
    OnTimer(followTimer);
    return true;
}

void CKQS2Dlg::OnTimer(std::uintptr_t)
{
    const int index = GetActiveViewCodeIndex();
    if (index < 0 || index == m_index)
        return;
    // A volume of 0 tells TakeBook that there is nothing to compare with yet.
    m_book = {};
    m_trades.clear();
    SetWindowText(Follow(index, true) ? "权证盘口王 " + std::string(text::Field(Code()->name)) : plainTitle);
}

void CKQS2Dlg::TakeBook(const CodeRecord& code)
{
    const int before = m_book.volume;
    // The first book after a change only sets the base. From 1200 to 1250 a trade of 50 is added
    // at the last price; several trades between two books show as one.
    if (!FClient_10_DataACK(code.market, code.code, &m_book) || before <= 0 || m_book.volume <= before)
        return;
    if (m_trades.size() == mostTrades)
        m_trades.pop_front();
    m_trades.push_back({ GetMinuteOfDay(), m_book.last, m_book.volume - before });
}

void CKQS2Dlg::FillSheet(CTextSheet& sheet)
{
    constexpr int rowStep = 20, tradeStep = 16, margin = 8;
    constexpr const char* hint = "请用键盘精灵选择支持Level2的权证品种";
    const CRect client = GetClientRect();
    if (!Code()) {
        const CSize size = sheet.Measure(hint, AxisFont);
        sheet.Put((client.right - size.cx) / 2, (client.bottom - size.cy) / 2, g_scheme[SchemeAxisText], hint, AxisFont);
        return;
    }
    int y = PaintBook(sheet, m_book, 1, rowStep, TitleFont);
    sheet.Fill({ 0, y, client.right, client.bottom }, GetTheme().panel);
    // Each column starts where the text before it ended, so the volume has the room that the price
    // leaves.
    for (y += 2; const Trade& trade : m_trades) {
        const int timeEnd = sheet.Put(margin, y, g_scheme[SchemeAxisText], MinuteToHHMM(trade.minute), TextFont).right;
        const int priceEnd = PutPrice(sheet, timeEnd, client.right / 2, y, trade.price, TextFont);
        sheet.PutRight(priceEnd, client.right - margin, y, g_scheme[SchemeVolume], std::to_string(trade.volume), TextFont);
        y += tradeStep;
    }
}
