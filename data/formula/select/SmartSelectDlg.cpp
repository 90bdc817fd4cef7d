/*
 * Shows what screening found: the tab picks a group of conditions, the condition picks a list of
 * instruments, and quotes are written beside them. SetResults hands in the finished selector;
 * FillConditions then asks it for the hits of the open tab and keeps them in m_hits, row for row
 * with the condition list. ShowResults copies the chosen entry to m_results, row for row with the
 * result list, so neither list may be sorted on its own. ShowQuotes rewrites the cells of the rows
 * that exist, while AskForQuotes queues a refresh whose end comes back as WM_QUOTES_REFRESHED; a
 * timer repeats both. The window has to exist before SetResults, which writes to its controls.
 */
#include "data/formula/select/SmartSelectDlg.h"

#include "data/bridge/ModuleServices.h"
#include "data/controls/ColorScheme.h"
#include "data/formula/indicators/FormulaTree.h"
#include "data/formula/select/CustomFields.h"
#include "data/formula/select/Patterns.h"
#include "data/ids/Messages.h"
#include "data/manage/AddToBlockDlg.h"
#include "data/pages/PageServices.h"
#include "data/pages/UnitView.h"
#include "data/pages/unit/UnitMessages.h"
#include "data/quote/RefreshQueue.h"
#include "data/store/LinkRules.h"
#include "data/store/LinkState.h"
#include "data/store/NumberText.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/SettingsTable.h"
#include "data/store/table/HostClock.h"
#include "data/store/table/Instruments.h"
#include "platform/base/Text.h"
#include "platform/ui/Theme.h"

namespace
{

// The position of a tab is the number given to GetPatterns, so the order here is part of the
// logic. The last two names must stand at CompanyTab and SignalTab.
constexpr const char* tabNames[] = { "低进模式", "高进模式", "高出模式", "低出模式", "基本指标", "技术指标" };
constexpr int CompanyTab = PatternGroups, SignalTab = PatternGroups + 1;

// Positions in m_images; they must keep the order in which OnInitDialog passes the icons to
// MakeListIcons.
enum Image { ShareImage, MetImage, UnmetImage, ExtendedImage };
enum Icon { MetIcon = 595, UnmetIcon = 326, ExtendedIcon = 621 };

enum Column { CodeColumn, NameColumn, PriceColumn, ChangeColumn, TurnoverColumn, EarningsColumn };
constexpr struct
{
    const char* title;
    int format;
    int width;
} columns[] = {
    { " 代码", LVCFMT_LEFT, 76 },
    { " 名称", LVCFMT_LEFT, 84 },
    { " 现价", LVCFMT_RIGHT, 60 },
    { "涨幅%", LVCFMT_RIGHT, 56 },
    { "换手%", LVCFMT_RIGHT, 56 },
    { "市盈(动)", LVCFMT_RIGHT, 70 },
};

constexpr int QuoteTimer = 17;

// The corner of the client area, not of the window; OnCancel writes it and RestorePosition reads
// it.
int g_top = 0, g_left = 0; // where the dialog was closed
const bool isPlaceKept = AddSettings({ { "ZNTOP", &g_top }, { "ZNLEFT", &g_left } });

// A missing value gives an empty cell, so that it can't be taken for 0.00.
std::string FormatColumn(std::optional<float> value) { return value ? FormatDecimals(*value, 2) : ""; }

} // namespace

BEGIN_MESSAGE_MAP(CSmartSelectDlg, CDialog)
    ON_NOTIFY(TCN_SELCHANGE, Tabs, OnTabChanged)
    ON_NOTIFY(LVN_ITEMCHANGED, ConditionList, OnConditionChanged)
    ON_NOTIFY(NM_DBLCLK, ResultList, OnResultDoubleClick)
    ON_BN_CLICKED(AnalyseButton, OnAnalyse)
    ON_BN_CLICKED(BlockButton, OnSaveAsBlock)
    ON_WM_TIMER()
    ON_WM_SYSCOLORCHANGE()
    ON_MESSAGE(WM_QUOTES_REFRESHED, OnQuotesRefreshed)
END_MESSAGE_MAP()

void CSmartSelectDlg::DoDataExchange(CDataExchange* exchange)
{
    DDX_Control(exchange, Tabs, m_tabs);
    DDX_Control(exchange, ConditionList, m_conditionList);
    DDX_Control(exchange, ResultList, m_resultList);
    DDX_Control(exchange, CountLabel, m_count);
}

bool CSmartSelectDlg::OnInitDialog()
{
    constexpr int conditionWidth = 146;
    CDialog::OnInitDialog();
    RestorePosition();
    m_count.FollowTextColor(&GetTheme().accent);
    for (const char* name : tabNames)
        m_tabs.InsertItem(m_tabs.GetItemCount(), name);
    // Setting the tab from code sends no TCN_SELCHANGE, so both lists stay empty until SetResults
    // fills them.
    m_tabs.SetCurSel(0);
    m_images = MakeListIcons({ InstrumentIcon, MetIcon, UnmetIcon, ExtendedIcon });
    for (CListCtrl* list : { &m_conditionList, &m_resultList }) {
        list->SetImageList(&m_images, LVSIL_SMALL);
        list->SetExtendedStyle(LVS_EX_FULLROWSELECT);
    }
    m_conditionList.InsertColumn(0, "", LVCFMT_LEFT, conditionWidth);
    for (const auto& column : columns)
        m_resultList.InsertColumn(m_resultList.GetColumnCount(), column.title, column.format, column.width);
    SetTimer(QuoteTimer, GetRefreshPeriod(false));
    return true;
}

// Moves the window to the kept corner if that is still on the screen, and leaves it where it is
// otherwise. With a work area from 0 to 1040 in height, a top of 11 to 1029 is accepted. The
// initial 0, 0 fails there, so a dialog without a kept place isn't moved.
void CSmartSelectDlg::RestorePosition()
{
    constexpr int leastInside = 10, mostOutside = 20;
    const CRect screen = GetWorkArea(this);
    const bool isOnScreen = g_top > screen.top + leastInside && g_top < screen.bottom - leastInside && g_left > screen.left - mostOutside
        && g_left < screen.right + mostOutside;
    CRect rect;
    GetWindowRect(&rect);
    if (isOnScreen)
        MoveWindow(g_left, g_top, rect.Width(), rect.Height());
}

void CSmartSelectDlg::OnCancel()
{
    // The next dialog is placed before it has a title bar: by the outer corner it would creep upwards.
    CPoint corner;
    ClientToScreen(&corner);
    // A minimized or maximized window has no place worth keeping; the former values stay.
    if (!IsIconic() && !IsZoomed()) {
        g_top = corner.y;
        g_left = corner.x;
    }
    // Posted, not sent: the dialog is still inside its own handler here. The pointer becomes a
    // CWnd before it becomes a number, because the class has two bases and a WPARAM carries no
    // type.
    PostToFrame(WM_CLOSE_MODELESS, reinterpret_cast<WPARAM>(static_cast<CWnd*>(this)));
}

void CSmartSelectDlg::SetResults(CPatternSelector selector, int date)
{
    m_selector = std::move(selector);
    m_date = date;
    // Decided once, on arrival. ShowTitle compares m_date with the current day again at each call,
    // so results left open overnight gain a date in the title and still show the time of their
    // calculation.
    m_isOfToday = date == g_nHostToday;
    ShowTitle();
    // On the first call m_condition is -1 and row 0 is chosen; later results keep the row that the
    // user was on.
    FillConditions(std::max(m_condition, 0));
}

void CSmartSelectDlg::ShowTitle()
{
    std::string title = "智能选股";
    if (m_date != g_nHostToday)
        title += " " + FormatDateSep(m_date, '-');
    if (m_isOfToday) {
        const SYSTEMTIME time = ToHostTime(m_selector.GetTime());
        title += text::Format(" (计算于%02d:%02d)", time.wHour, time.wMinute);
    }
    SetWindowText(title + (m_selector.IsComplete() ? "" : " (未算完)"));
}

void CSmartSelectDlg::Renumber(const InstrumentHolder::Numbering& numberOf)
{
    const int markedRow = GetSelectedRow(m_resultList);
    // The marked instrument has to be translated before FillConditions, which replaces m_results.
    // Its row may differ afterwards, so it is looked up by its new number; if it is no longer
    // among the hits, no row is selected.
    const int marked = markedRow < 0 ? -1 : numberOf(m_results[markedRow]);
    m_selector.Renumber(numberOf);
    FillConditions(m_condition);
    const auto place = std::ranges::find(m_results, marked);
    if (place != m_results.end())
        SelectRow(m_resultList, static_cast<int>(place - m_results.begin()));
}

// ---- Conditions

void CSmartSelectDlg::FillConditions(int chosen)
{
    const int tab = m_tabs.GetCurSel();
    m_conditionList.DeleteAllItems();
    // Emptied together with the list, since a row number serves as the index into m_hits.
    m_hits.clear();
    for (const Pattern& pattern : GetPatterns(tab))
        AddCondition(pattern.name, m_selector.GetPatternHits(pattern.id));
    if (tab == SignalTab || (tab == CompanyTab && !g_state.isHongKongEdition)) {
        for (const SmartKind& kind : tab == SignalTab ? GetBuySignalKinds() : GetCompanyKinds())
            AddCondition(kind.name, m_selector.GetKindHits(kind));
    }
    // Set before the row is selected: the selection raises LVN_ITEMCHANGED, and OnConditionChanged
    // ignores a row that equals m_condition. Otherwise the results would be filled twice. A tab
    // without conditions gets -1, which ShowResults turns into an empty list.
    m_condition = m_hits.empty() ? -1 : chosen;
    SelectRow(m_conditionList, m_condition);
    ShowResults();
}

void CSmartSelectDlg::AddCondition(const char* name, IndexList hits)
{
    // The image is chosen while "hits" still holds its content; the next line moves it away.
    // ColorCondition comes last because it reads m_hits at this row.
    const int row = m_conditionList.InsertItem(m_conditionList.GetItemCount(), name, hits.empty() ? UnmetImage : MetImage);
    m_hits.push_back(std::move(hits));
    ColorCondition(row);
}

void CSmartSelectDlg::ColorCondition(int row)
{
    if (m_hits[row].empty())
        m_conditionList.SetItemColors(row, -1, GetTheme().dimText);
}

// Colours are stored with the items, so a new theme has to be written into them again. Conditions
// without hits are dimmed here, and ShowQuotes redoes the price and change columns.
void CSmartSelectDlg::OnSysColorChange()
{
    for (int row = 0; row < std::ssize(m_hits); ++row)
        ColorCondition(row);
    ShowQuotes();
}

void CSmartSelectDlg::OnConditionChanged(NMHDR*, LRESULT*)
{
    // One move of the selection sends several notifications, for the row left as well as for the
    // row entered. Those without a selected row, or with the row already shown, are dropped.
    const int row = GetSelectedRow(m_conditionList);
    if (row < 0 || row == m_condition)
        return;
    m_condition = row;
    ShowResults();
}

// ---- Instruments

void CSmartSelectDlg::ShowResults()
{
    m_results = m_condition < 0 ? IndexList() : m_hits[m_condition];
    // Drawing is held back until the rows have their quotes as well, so a long list doesn't
    // flicker while it grows.
    m_resultList.SetRedraw(false);
    m_resultList.DeleteAllItems();
    for (const std::int16_t index : m_results) {
        const CodeRecord* code = g_stockTable->GetCodeRecord(index);
        const int row = m_resultList.GetItemCount();
        m_resultList.InsertItem(row, text::Field(code->code), code->market > Shanghai ? ExtendedImage : ShareImage);
        m_resultList.SetItemText(row, NameColumn, text::Field(code->name));
    }
    ShowQuotes();
    m_resultList.SetRedraw(true);
    m_count.SetText(text::Format("选出%zu支", m_results.size()));
    EnableDlgItem(BlockButton, !m_results.empty());
    // Comes after the filling, since RowsInSight asks the list for its scroll position and page
    // size.
    AskForQuotes();
}

void CSmartSelectDlg::ShowQuotes()
{
    for (int row = 0; row < std::ssize(m_results); ++row) {
        const CodeRecord* code = g_stockTable->GetCodeRecord(m_results[row]);
        if (!code)
            continue;
        FieldPrices prices = GetLivePrices(*code);
        // Replaced before any field is computed, so that change, turnover and earnings rest on the
        // same price as the one displayed.
        prices.last = prices.GetLatestPrice();
        const std::optional<float> change = GetFieldValue(FieldChange, *code, prices);
        // Three decimals where the instrument has three, two for all others.
        m_resultList.SetItemText(row, PriceColumn, FormatDecimals(prices.last, GetPriceDecimals(code) == 3 ? 3 : 2));
        m_resultList.SetItemText(row, ChangeColumn, FormatColumn(change));
        m_resultList.SetItemText(row, TurnoverColumn, FormatColumn(GetFieldValue(FieldTurnover, *code, prices)));
        m_resultList.SetItemText(row, EarningsColumn, FormatColumn(GetFieldValue(FieldPriceEarnings, *code, prices)));

        // Without a change the row counts as unmoved and takes the plain text colour.
        const int move = CompareFloat(change.value_or(0), 0);
        for (const int column : { PriceColumn, ChangeColumn })
            m_resultList.SetItemColors(row, column, move == 0 ? GetTheme().text : g_scheme[move > 0 ? SchemeRise : SchemeFall]);
    }
}

// Returns instrument numbers, not row numbers. One more than a full page is taken for the row cut
// off at the bottom. With 100 results, top row 40 and 20 rows per page, 40 entries are erased and
// 21 of the remaining 60 kept: m_results[40] to m_results[60]. The clamp and the minimum keep both
// steps inside a short or empty list.
IndexList CSmartSelectDlg::RowsInSight() const
{
    IndexList rows = m_results;
    const int first = std::clamp<int>(m_resultList.GetTopIndex(), 0, std::ssize(rows));
    rows.erase(rows.begin(), rows.begin() + first);
    rows.resize(std::min<size_t>(rows.size(), m_resultList.GetCountPerPage() + 1));
    return rows;
}

// No page need show these instruments, so nobody else keeps their quotes fresh.
void CSmartSelectDlg::AskForQuotes()
{
    const IndexList rows = RowsInSight();
    // Nothing is queued while the window is minimized or a download runs; the next timer tick
    // tries again. The window and message given to the job are what lead back to
    // OnQuotesRefreshed.
    if (g_moduleServices.refreshQueue && !IsIconic() && !g_state.isDownloading && MayRefresh(rows))
        g_moduleServices.refreshQueue->AddJob(m_hWnd, WM_QUOTES_REFRESHED, 0, 0, RefreshQuotes, rows, GivesWay);
}

void CSmartSelectDlg::OnTimer(std::uintptr_t)
{
    ShowTitle(); // the window may stay open into the next day
    ShowQuotes();
    AskForQuotes();
}

// The host sends each change of a quote only once. What was fetched here is therefore passed on to the pages.
LRESULT CSmartSelectDlg::OnQuotesRefreshed(WPARAM, LPARAM)
{
    ShowQuotes();
    for (const std::int16_t index : RowsInSight())
        PostToUnitViews(WM_HQ_PUSH, static_cast<WPARAM>(index));
    return 0;
}

// Button, double click and Enter all end here, as OnOK is overridden to call this and so doesn't
// close the dialog. The focus goes back to the list, where the arrow keys can pick the next
// instrument.
void CSmartSelectDlg::OnAnalyse()
{
    const int row = GetSelectedRow(m_resultList);
    if (row < 0)
        return;
    OpenCodeInComView(g_stockTable->GetCodeRecord(m_results[row]));
    m_resultList.SetFocus();
}

void CSmartSelectDlg::OnSaveAsBlock()
{
    CAddToBlockDlg dialog(this);
    if (dialog.DoModal() != IDOK)
        return;
    bool clearFirst = true;
    AddCodesToBlockAsk(dialog.Picked, clearFirst);
    // Takes the whole list of the condition, whichever row is selected. ShowResults disables the
    // button while that list is empty.
    AddCodesToBlock(m_results, dialog.Picked, { .showsInGrid = true, .clearsFirst = clearFirst });
}
