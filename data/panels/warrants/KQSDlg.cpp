/*
 * Shows the book of a warrant chosen from a menu, with its last price and an arrow for the latest
 * change. CreateMenuBar collects the warrants and gives each a command, OnWarrant turns the
 * command back into an index and follows it, and TakeBook compares each new price with the one
 * before. The link between menu and instruments is the position in m_warrants, which must not be
 * reordered once the menu stands.
 */
#include "data/panels/warrants/KQSDlg.h"

#include "data/bridge/ModuleEntries.h"
#include "data/pages/PageServices.h"
#include "data/panels/HqIcons.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/table/StockTable.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Text.h"

namespace
{

constexpr int clientWidth = 340, clientHeight = 348;
constexpr float tiny = 0.0001f;

std::string NameOf(const CodeRecord& code) { return std::string(text::Field(code.code)) + " " + std::string(text::Field(code.name)); }

} // namespace

BEGIN_MESSAGE_MAP(CKQSDlg, CBookWindow)
    ON_COMMAND_RANGE(CommandFirstWarrant, CommandLastWarrant, OnWarrant)
END_MESSAGE_MAP()

CKQSDlg::CKQSDlg(CWnd* parent) : CBookWindow(IDD, "KQSDlg", { clientWidth, clientHeight }, parent) {}

bool CKQSDlg::OnInitDialog()
{
    CBookWindow::OnInitDialog();
    CreateMenuBar();
    StartFeed();
    SetWindowText("权证盘口王(点击BS标记闪电下单)");
    return true;
}

void CKQSDlg::CreateMenuBar()
{
    constexpr int bothMarkets = 3;
    CMenu warrants;
    warrants.CreatePopupMenu();
    for (const int index : g_stockTable->CollectIndexes(bothMarkets, 0)) {
        const CodeRecord& code = *g_stockTable->GetCodeRecord(index);
        // Numbered by what was taken so far, so skipped codes leave no gap: the third warrant has
        // CommandFirstWarrant + 2 and lies at position 2. Those beyond the last command are left
        // out.
        const int command = CommandFirstWarrant + static_cast<int>(m_warrants.size());
        if (!text::Field(code.code).starts_with("580") || command > CommandLastWarrant)
            continue;
        warrants.AppendMenu(MF_STRING, command, NameOf(code));
        m_warrants.push_back(index);
    }
    CMenu titles;
    titles.CreateMenu();
    titles.AppendMenu(MF_POPUP, std::move(warrants), "选择权证");
    m_bar.Create(this);
    m_bar.SetMenu(std::move(titles));
    m_bar.MoveWindow(0, 0, clientWidth, m_bar.GetBarHeight());
}

void CKQSDlg::Renumber(const InstrumentHolder::Numbering& numberOf)
{
    // Replaced in place, so the menu's commands still fit. The book goes on without a new
    // subscription, since only the index has changed.
    for (int& index : m_warrants)
        index = numberOf(index);
    m_index = numberOf(m_index);
    Invalidate();
}

void CKQSDlg::OnWarrant(int command)
{
    const auto chosen = static_cast<size_t>(command - CommandFirstWarrant);
    // A command below the first would wrap to a huge number and be refused here as well. The user
    // is told of an open order only if the choice is a valid one.
    if (chosen >= m_warrants.size() || RefusesWhileOrdering())
        return;
    // Emptied before Follow, or TakeBook would measure the new warrant's first price against the
    // old one's.
    m_book = {};
    m_trend = 0;
    Follow(m_warrants[chosen], false);
    if (g_settings.panelFollows && Code())
        OpenCodeInCurrentComView(Code());
}

void CKQSDlg::TakeBook(const CodeRecord& code)
{
    const float before = m_book.last;
    m_book = {};
    if (!FClient_DataACK(code.market, code.code, &m_book) || !IsGiven(before))
        m_trend = 0;
    else if (std::fabs(m_book.last - before) > tiny)
        m_trend = m_book.last > before ? 1 : -1;
}

void CKQSDlg::FillSheet(CTextSheet& sheet)
{
    constexpr int rowStep = 27, air = 8, markSize = 14;
    if (!Code())
        return;
    const int y = PaintBook(sheet, m_book, m_bar.GetBarHeight() + air / 2, rowStep, HugeFont) + air;
    // Room for the arrow is kept even without a trend, so the price doesn't jump when one appears.
    // In a width of 340 the arrow starts at 318 and the price ends at 310.
    const int right = GetClientRect().right - air - markSize;
    const int labelEnd = sheet.Put(air, y, g_scheme[SchemeTitle], NameOf(*Code()) + "   最新价:", ListFont).right;
    if (IsGiven(m_book.last))
        PutPrice(sheet, labelEnd, right - air, y, m_book.last, ListFont);
    if (m_trend != 0)
        sheet.Icon(right, y + 2, m_trend > 0 ? UpTickIcon : DownTickIcon, g_scheme[SchemeText], markSize);
}
