/*
 * Runs the dialog in which the user picks instruments and wraps it in functions that return the
 * choice. A tab fills m_ranges, a row of the range list fills the instrument list, and OK copies
 * the selected instruments to m_chosen. The public fields must be set before DoModal, because
 * OnInitDialog builds the tabs and the selection style from them. m_chosen counts after IDOK, and
 * then it holds at least one index. Two static objects at the end register the dialog with the
 * page services and the tour.
 */
#include "data/manage/SelectInstrumentDlg.h"

#include "data/frame/TourStop.h"
#include "data/ids/FrameCommands.h"
#include "data/manage/CategoryNames.h"
#include "data/pages/PageServices.h"
#include "data/records/ExtendedMarkets.h"
#include "data/store/LifeStep.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/ListedFunds.h"
#include "platform/base/Text.h"

#include <utility>

namespace
{

enum Control { RangeList = 1219, InstrumentList = 1220, Tabs = 1221, HintLabel = 1222, SelectAllButton = 1408 };
constexpr size_t HongKongCodeLength = 5;

// In the order of RangeKind.
constexpr const char* tabNames[] = { "分类", "地区板块", "行业板块", "概念板块", "风格板块", "指数板块", "组合板块", "用户板块" };

struct Code
{
    const char* code;
    int market;
};
// The order matters: when these rows open the related list, row 1 is 399001, which OnInitDialog
// preselects for a Shenzhen base.
constexpr Code mainIndexes[] = {
    { "999999", Shanghai }, { "399001", Shenzhen }, { "399005", Shenzhen }, { "399006", Shenzhen }, { "399300", Shenzhen }, { "880002", Shanghai },
};
constexpr const char* hongKongIndexes[] = { "HSI", "GEM", "HZ5014", "HZ5015" };

// A code of five characters is tried on the Hong Kong main board and, if the index is negative, on
// the growth board; the market in the relation is ignored for it. Other lengths use that market.
// The result is negative when nothing is found.
int FindRelated(const RelationRecord& relation)
{
    const std::string_view code = text::Field(relation.code);
    if (code.size() != HongKongCodeLength)
        return g_stockTable->GetCodeIndex(code, relation.market);
    const int index = g_stockTable->GetCodeIndex(code, HongKongMainBoard);
    return index >= 0 ? index : g_stockTable->GetCodeIndex(code, HongKongGrowthBoard);
}

} // namespace

BEGIN_MESSAGE_MAP(CSelectInstrumentDlg, CDialog)
    ON_NOTIFY(TCN_SELCHANGE, Tabs, OnTabChange)
    ON_NOTIFY(LVN_ITEMCHANGED, RangeList, OnRangeChange)
    ON_NOTIFY(NM_DBLCLK, InstrumentList, OnDoubleClick)
    ON_COMMAND(SelectAllButton, OnSelectAll)
END_MESSAGE_MAP()

bool CSelectInstrumentDlg::HasExtendedTab() const { return m_offersExtended && g_state.hasExtendedMarkets; }

bool CSelectInstrumentDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    m_tabs.SubclassDlgItem(Tabs, this);
    m_rangeList.TakeOver(RangeList, this);
    m_instruments.TakeOver(InstrumentList, this);
    if (m_mode != Plain)
        SetWindowText(m_mode == BaseInstrument ? "选择基准品种" : m_mode == Compare ? "选择对照品种" : "选择叠加的品种");
    if (m_isSingle) {
        SetDlgItemText(HintLabel, "仅单选，可直接使用键盘精灵查找品种");
        ShowDlgItem(SelectAllButton, false);
        m_instruments.ModifyStyle(0, LVS_SINGLESEL);
    }

    const auto addTab = [this](std::string_view name) { return m_tabs.InsertItem(m_tabs.GetItemCount(), name); };
    for (const char* name : tabNames)
        addTab(name);
    if (HasExtendedTab())
        addTab(g_dsOptions.name);
    // The related tab has to be added last, after the extended one, since OnTabChange recognises
    // it by its position. Setting the selection in code sends no TCN_SELCHANGE, so the handler is
    // called by hand.
    m_tabs.SetCurSel(HasRelatedTab() ? addTab("其它") : 0);
    OnTabChange(nullptr, nullptr);
    if (!HasRelatedTab())
        return true;

    m_rangeList.SelectRow(0);
    OnRangeChange(nullptr, nullptr);
    m_instruments.SelectRow(m_preselectsFirst ? 0 : 1);
    m_instruments.SetFocus();
    // False tells the dialog manager to leave the focus on the instrument list, where it was just
    // set.
    return false;
}

void CSelectInstrumentDlg::OnTabChange(NMHDR*, LRESULT*)
{
    const int tab = m_tabs.GetCurSel();
    const bool isRelated = HasRelatedTab() && tab == m_tabs.GetItemCount() - 1;
    // The tab number is used as the RangeKind, so the tabs must stand in the order of that enum;
    // the related tab is the exception and gets a single range of its own.
    m_ranges = isRelated ? std::vector { MakeRange(NoRange, 0, "相关品种") } : ListRanges(static_cast<RangeKind>(tab));
    if (tab == CategoryRange && HasExtendedTab())
        std::ranges::copy(ListRanges(ExtendedMarketRange), std::back_inserter(m_ranges));
    if (tab == UserBlockRange) {
        // Each insertion goes to the front, so the last one ends up on top: favorites first, then
        // the condition category, then the user's blocks.
        for (const int category : { CategoryCondition, CategoryFavorites })
            m_ranges.insert(m_ranges.begin(), MakeRange(CategoryRange, category, GetCategoryName(category, -1)));
    }

    // Without this reset, choosing row 0 in the new tab after row 0 in the old one would pass for
    // no change, and the instrument list would stay empty.
    m_shownRange = -1;
    m_instruments.DeleteAllItems();
    m_rangeList.DeleteAllItems();
    for (const BlockRef& range : m_ranges)
        m_rangeList.AddRow(range.kind == ExtendedMarketRange ? CIconListCtrl::MarketIcon : CIconListCtrl::BlockIcon, { range.owner });
}

void CSelectInstrumentDlg::OnRangeChange(NMHDR*, LRESULT*)
{
    const int row = m_rangeList.GetSelectedRow();
    // List views send LVN_ITEMCHANGED several times for one selection. The exchange notes the new
    // row and lets the codes be loaded once per change; with no row selected the shown instruments
    // stay.
    if (row < 0 || std::exchange(m_shownRange, row) == row)
        return;
    if (m_ranges[row].kind == NoRange)
        ShowRelated();
    else
        m_instruments.Show(GetBlockRefCodes(m_ranges[row]));
}

// Fills the list by mode: index futures get 000300 and the other contracts, Hong Kong overlays the
// Hong Kong indexes, overlays and comparisons the main indexes. The index behind a fund and the
// related codes of the base come after these, so the preselected rows 0 and 1 fall on the indexes
// where there are some.
void CSelectInstrumentDlg::ShowRelated()
{
    m_instruments.DeleteAllItems();
    const auto add = [this](std::string_view code, int market) { m_instruments.AddInstrument(g_stockTable->GetCodeIndex(code, market)); };
    const bool isOrdinary = m_mode == Overlay || m_mode == Compare;
    if (m_mode == FuturesOverlay) {
        add("000300", Shanghai);
        for (const int contract : g_stockTable->GetIndexFuturesCodes()) {
            if (g_stockTable->GetCodeRecord(contract) != m_base)
                m_instruments.AddInstrument(contract);
        }
    }
    if (m_mode == HongKongOverlay || (isOrdinary && g_state.isHongKongEdition)) {
        for (const char* code : hongKongIndexes)
            add(code, HongKongIndexMarket);
    }
    if (isOrdinary) {
        for (const auto& [code, market] : mainIndexes)
            add(code, market);
    }

    if (!m_base || IsIndexRecord(m_base))
        return;
    if (const EtfEntry* fund = FindEtf(m_base))
        add(fund->indexCode, fund->market);
    for (const RelationRecord& relation : g_stockTable->GetRelatedCodes(m_base)) {
        // The relation type is put before the text of column 1, and just for a row that was really
        // added.
        if (const int row = m_instruments.AddInstrument(FindRelated(relation)); row >= 0)
            m_instruments.SetItemText(row, 1, std::string(text::Field(relation.type)) + " " + m_instruments.GetItemText(row, 1));
    }
}

void CSelectInstrumentDlg::OnSelectAll()
{
    m_instruments.SetFocus();
    m_instruments.SetItemState(-1, LVIS_SELECTED, LVIS_SELECTED);
}

void CSelectInstrumentDlg::OnOK()
{
    m_chosen = m_instruments.GetSelected();
    // With nothing selected the dialog stays open. ChooseOne relies on this when it takes the
    // front of m_chosen after IDOK.
    if (!m_chosen.empty())
        CDialog::OnOK();
}

bool CSelectInstrumentDlg::PreTranslateMessage(MSG* message)
{
    const auto typed = GetWizardCharacter(*message);
    // The key wizard runs its own message loop while it is open; the flag keeps characters typed
    // meanwhile from opening a second one.
    if (!typed || m_isWizardOpen)
        return CDialog::PreTranslateMessage(message);

    m_isWizardOpen = true;
    const CodeRecord* code = RunKeyGuyDlg({ .typed = *typed, .over = this });
    m_isWizardOpen = false;
    if (code) {
        // A code from the wizard replaces whatever is selected in the list and ends the dialog at
        // once, even where many could be chosen.
        m_chosen = { static_cast<std::int16_t>(g_stockTable->GetGlobalIndex(code)) };
        EndDialog(IDOK);
    }
    return true;
}

IndexList ChooseInstruments(CWnd* owner, bool withExtended)
{
    CSelectInstrumentDlg dialog(owner);
    dialog.m_offersExtended = withExtended;
    return dialog.DoModal() == IDOK ? dialog.m_chosen : IndexList();
}

static int ChooseOne(CWnd* owner, CSelectInstrumentDlg::Mode mode, const CodeRecord* base)
{
    CSelectInstrumentDlg dialog(owner);
    dialog.m_mode = mode;
    dialog.m_isSingle = true;
    dialog.m_base = base;
    // False for a Shenzhen base alone; without a base the first row is taken.
    dialog.m_preselectsFirst = !base || base->market != Shenzhen;
    return dialog.DoModal() == IDOK ? dialog.m_chosen.front() : -1;
}

// Comparison is settled first, whatever the base. The futures and Hong Kong lists are offered just
// for an intraday overlay on a record that IsDsRecord accepts; everything else gets the ordinary
// overlay list.
static int ChooseCompanion(CWnd* owner, const CodeRecord* base, CompanionUse use)
{
    if (use == CompanionUse::Comparison)
        return ChooseOne(owner, CSelectInstrumentDlg::Compare, base);
    if (use == CompanionUse::IntradayOverlay && g_stockTable->IsDsRecord(base)) {
        if (base->market == IndexFuturesMarket)
            return ChooseOne(owner, CSelectInstrumentDlg::FuturesOverlay, base);
        if (base->kind == HongKongClass)
            return ChooseOne(owner, CSelectInstrumentDlg::HongKongOverlay, base);
    }
    return ChooseOne(owner, CSelectInstrumentDlg::Overlay, base);
}

static const LifeStep servesChoice(LifeStep::AfterSettings, 0, [] {
    g_pageServices.chooseInstrument = [](CWnd* owner) { return ChooseOne(owner, CSelectInstrumentDlg::Plain, nullptr); };
    g_pageServices.chooseCompanion = ChooseCompanion;
});

static const TourStop choiceStop(599, "choose-instrument", [](CTour& tour) {
    return tour.InDialog<CSelectInstrumentDlg>(CommandChooseInstrument, [&](CSelectInstrumentDlg& dialog) {
        auto& ranges = dynamic_cast<CListCtrl&>(*dialog.GetDlgItem(RangeList));
        CRect first;
        ranges.GetItemRect(0, &first);
        tour.robot.Click(ranges, first.CenterPoint());
        // The stop succeeds if a click on the first range has put at least one instrument in the
        // list.
        return dynamic_cast<CListCtrl&>(*dialog.GetDlgItem(InstrumentList)).GetItemCount() > 0;
    });
});
