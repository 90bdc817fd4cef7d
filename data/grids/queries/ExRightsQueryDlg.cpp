/*
 * Lists dividends, rights and capital changes for the span of dates that a tab selects. FillList
 * is the centre: the opening of the dialog, a change of tab and both check boxes lead to it. It
 * saves the state of the controls in g_kept, fetches and sorts the events, filters them and hands
 * the rows to m_list. Each row carries the global index of its instrument, from which the double
 * click and the buttons find what to open. As g_kept outlives the window, the next one starts with
 * the same choices.
 */
#include "data/grids/queries/ExRightsQueryDlg.h"

#include "data/frame/FrameCommand.h"
#include "data/frame/ModelessDialogs.h"
#include "data/ids/FrameCommands.h"
#include "data/pages/PageServices.h"
#include "data/pages/UnitView.h"
#include "data/store/NumberText.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/table/TradingTime.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Text.h"

#include <algorithm>

namespace
{

// The order must match the titles inserted in OnInitDialog, and the same number selects the span
// in GetCapitalChangesByDate.
enum Tab { ComingTab, TodayTab, PastYearTab };
constexpr int exRightsCategory = 1;

// The user's last choices, with which the next window opens.
struct
{
    int tab = ComingTab;
    bool withCapital = false;
    bool onlyFavorites = false;
} g_kept;

const FrameCommand showsRights(CommandRightsQuery, [](CWnd& frame) { g_modelessDialogs.Show<CExRightsQueryDlg>(&frame); });
const MenuEntry rightsEntry(CommandRightsQuery, "深沪权息查询", CommandHostNotice);

// Both branches add five cells to the first three, to match the eight columns set in OnInitDialog.
// A float that goes from 1000 to 1200 fills the last two with 200 and 1200.
std::vector<std::string> MakeCells(const GbbqRecord& event, const CodeRecord& code)
{
    const auto figure = [](float value) { return IsGiven(value) ? FloatToPriceStr(value, 2) : std::string(); };
    std::vector<std::string> cells { std::string(text::Field(code.code)), std::string(text::Field(code.name)),
        FormatDateSep(event.date, '-') };
    if (event.category == exRightsCategory) {
        // Rights are shown only with both figures, as the shares say little without their price.
        const bool hasRights = IsGiven(event.rightsShares) && IsGiven(event.rightsPrice);
        const std::string rights = hasRights ? text::Format("%.2f %.2f", event.rightsShares, event.rightsPrice) : "";
        cells.insert(cells.end(), { figure(event.bonusShares), figure(event.dividend), rights, "", "" });
    } else {
        cells.insert(
            cells.end(), { "", "", "", FormatDecimals(event.floatAfter - event.floatBefore, 1), FormatDecimals(event.floatAfter, 1) });
    }
    return cells;
}

} // namespace

BEGIN_MESSAGE_MAP(CExRightsQueryDlg, CDialog)
    ON_NOTIFY(TCN_SELCHANGE, Tabs, OnTabChanged)
    ON_NOTIFY(NM_DBLCLK, List, OnDoubleClick)
    ON_BN_CLICKED(AnalyseButton, OnAnalyse)
    ON_BN_CLICKED(CapitalCheck, FillList)
    ON_BN_CLICKED(FavoritesCheck, FillList)
END_MESSAGE_MAP()

bool CExRightsQueryDlg::OnInitDialog()
{
    using enum CFigureListCtrl::Content;
    CDialog::OnInitDialog();
    m_tabs.SubclassDlgItem(Tabs, this);
    for (const char* tab : { "未来数天的权息变动", "当日权息变动", "一年来的权息变动" })
        m_tabs.InsertItem(m_tabs.GetItemCount(), tab);
    // The controls must be set from g_kept before FillList runs, because FillList reads them back
    // into it.
    m_tabs.SetCurSel(g_kept.tab);
    CheckDlgButton(CapitalCheck, g_kept.withCapital);
    CheckDlgButton(FavoritesCheck, g_kept.onlyFavorites);
    // The order of the icons matters: FillList uses isFavorite as the index, so 0 is the plain
    // icon and 1 the favourite's.
    m_list.TakeOver(List, this,
        { { "品种代码", 84, Text }, { "品种名称", 80, Text }, { "变动日期", 76 }, { "送转股", 60 }, { "分红", 56 }, { "配股", 86 },
            { "流通盘变动", 88 }, { "后流通盘", 88 } },
        { InstrumentIcon, CFigureListCtrl::FavoriteIcon });
    FillList();
    return true;
}

void CExRightsQueryDlg::FillList()
{
    // GetCurSel gives -1 when no tab is selected, which is taken as the first.
    g_kept = { std::max(m_tabs.GetCurSel(), 0), IsDlgButtonChecked(CapitalCheck) != 0, IsDlgButtonChecked(FavoritesCheck) != 0 };
    std::vector<GbbqRecord> events = g_stockTable->GetCapitalChangesByDate(g_kept.tab);
    // Negated dates put the newest first for the past year; the other tabs run forward in time.
    // The sort is stable, so events of one day keep the order they came in.
    std::ranges::stable_sort(events, {}, [](const GbbqRecord& event) { return g_kept.tab == PastYearTab ? -event.date : event.date; });
    std::vector<CFigureListCtrl::Row> rows;
    for (const GbbqRecord& event : events) {
        const bool changesCapital = g_kept.withCapital && ChangesCapital(event) && IsGiven(event.floatBefore) && IsGiven(event.floatAfter);
        const CodeRecord* code = g_stockTable->FindCodeRecord(text::Field(event.code), event.market);
        // Events of the ex-rights category pass regardless of the capital check box. Others need
        // the box ticked and both float figures.
        if (!code || (event.category != exRightsCategory && !changesCapital))
            continue;
        if (const bool isFavorite = IsCodeInFavorites(code); isFavorite || !g_kept.onlyFavorites)
            rows.push_back({ MakeCells(event, *code), g_stockTable->GetGlobalIndex(code), isFavorite });
    }
    m_list.Show(std::move(rows));
}

// Does not call the base class, so the window stays open. Code and source are set before the page
// is activated and told, so that it finds the new values when the message arrives.
void CExRightsQueryDlg::OnOK()
{
    constexpr int capitalChanges = -1;
    const CodeRecord* code = RecordOf(m_list.GetSelectedData());
    if (!code)
        return;
    TxtViewCode = { std::string(text::Field(code->code)), code->market };
    TxtViewSource = capitalChanges;
    if (CView* page = ActivateViewByName("Txt"))
        page->SendMessage(WM_INFO_CODE_CHANGED);
}

// Leaves the closing to the frame. The pointer is cast to CWnd* before it becomes a number, so the
// receiver can cast it back to that type even if the base lies at another address.
void CExRightsQueryDlg::OnCancel() { PostToFrame(WM_CLOSE_MODELESS, reinterpret_cast<WPARAM>(static_cast<CWnd*>(this))); }
