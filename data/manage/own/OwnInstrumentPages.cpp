/*
 * Runs the property sheet in which the user's own instruments are added, changed, removed, viewed
 * and computed again. The base page handles buttons and list; each derived page turns its store
 * records into rows and opens its dialog. A change goes to the store first, then Apply reloads the
 * store, renumbers the instrument table, loads the user blocks and fills the list, and after a
 * successful save the bars are made. Rows stand in the order of the store's records, so a row
 * number serves as a position in both. When the sheet closes, composite tables and the bars on
 * show are brought up to date.
 */
#include "data/manage/own/OwnInstrumentPages.h"

#include "data/frame/FrameCommand.h"
#include "data/frame/FrameEvents.h"
#include "data/frame/TourStop.h"
#include "data/ids/FrameCommands.h"
#include "data/manage/LocalBars.h"
#include "data/manage/own/OwnInstrumentDlgs.h"
#include "data/pages/ChartStates.h"
#include "data/pages/PageServices.h"
#include "data/pages/ViewList.h"
#include "data/store/LinkState.h"
#include "data/store/ShellServices.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/blocks/Marks.h"
#include "data/store/blocks/SystemBlocks.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/history/DataChecks.h"
#include "platform/base/Text.h"
#include "platform/ui/ModalDialogs.h"
#include "platform/ui/Theme.h"

namespace
{

constexpr int ColumnWidth = 100;
constexpr int compositeTimer = 623; // of the main frame

// Takes the array by reference, so its size isn't lost as it would be with a pointer. The result
// is a copy of its own, which a row can keep when the store reloads its records.
template <size_t Size>
std::string TextOf(const char (&field)[Size])
{
    return std::string(text::Field(field));
}

// The next one with this code begins without what the user has given the old one.
void ForgetInstrument(const std::string& code)
{
    // Own instruments are filed under Shenzhen, whatever market a delisted one came from.
    const InstrumentId id { Shenzhen, code };
    std::erase(OverlayMemory.codes, id);
    std::erase(g_charts.intradayOverlays, id);
    // OnRemove calls this before Apply, so the table has yet to be renumbered. The index is good
    // for the mark and the blocks below, but must not be kept beyond that.
    const int index = g_stockTable->GetCodeIndex(code, Shenzhen);
    WriteCodeMark(g_stockTable->GetCodeRecord(index), 0);
    // Block numbers are passed counted from the first own block: with three user blocks the last
    // one passed is 2, while the loop starts at FavoritesBlock - FirstOwnBlock.
    for (int block = FavoritesBlock; block < FirstOwnBlock + std::ssize(g_userBlocks); ++block)
        RemoveCodeFromBlock(CategoryBlocks, block - FirstOwnBlock, index, false);
}

} // namespace

bool COwnInstrumentPage::OnInitDialog()
{
    CPropertyPage::OnInitDialog();
    // The list needs its columns before Fill adds rows to it.
    m_list.TakeOver(m_kind.list, this, m_kind.columns);
    // The note is optional: a page whose template has no such label goes without it.
    if (GetDlgItem(NoteLabel)) {
        m_note.SubclassDlgItem(NoteLabel, this);
        m_note.SetTextColor(GetTheme().warning);
    }
    Fill(0);
    return true;
}

// The buttons have other numbers on each page.
bool COwnInstrumentPage::OnCommand(WPARAM wParam, LPARAM lParam)
{
    // OnAgain is virtual, so the pointer to the base's member still calls what the derived page
    // has made of it.
    const std::pair<int, void (COwnInstrumentPage::*)()> buttons[] = {
        { m_kind.addButton, &COwnInstrumentPage::OnAdd },
        { m_kind.editButton, &COwnInstrumentPage::OnEdit },
        { m_kind.removeButton, &COwnInstrumentPage::OnRemove },
        { AgainButton, &COwnInstrumentPage::OnAgain },
        { ViewButton, &COwnInstrumentPage::OnView },
    };
    for (const auto& [id, handler] : buttons) {
        // The whole wParam is compared, so other notifications of the same button don't match.
        // BN_CLICKED is 0, hence a plain WM_COMMAND with just the button number, as the tour sends
        // it, counts as a click.
        if (wParam == MAKEWPARAM(id, BN_CLICKED)) {
            (this->*handler)();
            return true;
        }
    }
    return CPropertyPage::OnCommand(wParam, lParam);
}

bool COwnInstrumentPage::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* answer)
{
    // Notices of other controls become 0 and match neither case. An item change also comes when a
    // row loses its selection; with no row selected then, OnSelected isn't called and the page
    // keeps what it shows.
    const int notice = static_cast<int>(wParam) == m_kind.list ? reinterpret_cast<const NMHDR*>(lParam)->code : 0;
    if (notice == NM_DBLCLK)
        OnEdit();
    else if (notice == LVN_ITEMCHANGED && m_list.GetSelectedRow() >= 0)
        OnSelected(m_list.GetSelectedRow());
    return CPropertyPage::OnNotify(wParam, lParam, answer);
}

void COwnInstrumentPage::Fill(int selected)
{
    m_list.DeleteAllItems();
    for (const Row& row : ListRows())
        m_list.AddRow(CIconListCtrl::InstrumentIcon, row);
    // The wanted row may be gone. With 4 rows left and row 4 wanted, row 3 is selected; with an
    // empty list the result is -1.
    m_list.SelectRow(std::min(selected, m_list.GetItemCount() - 1));
    // Called directly because OnNotify passes on no row below 0: after the last entry is removed,
    // the page must still learn that nothing is selected.
    OnSelected(m_list.GetSelectedRow());
}

int COwnInstrumentPage::DemandRow()
{
    const int row = m_list.GetSelectedRow();
    if (row < 0)
        ShowMessageBox(m_hWnd, "请选择列表中的品种!", MB_ICONERROR);
    return row;
}

// Own instruments lie between those of Shenzhen and of Shanghai: with one more or less, all of Shanghai have other numbers.
bool COwnInstrumentPage::Apply(Change change, int selected)
{
    // A cancelled dialog ends here. A refused write goes on through the reload and the
    // renumbering, so the list shows what the store holds, and the user is told after that.
    if (change == Change::None)
        return false;
    g_pageServices.renumberInstruments([] {
        g_localCodes->Reload(false);
        g_stockTable->AppendLocalCodes(Shenzhen, true);
    });
    // Comes after the renumbering, so that the blocks are read against the new table.
    LoadUserBlocks();
    Fill(selected);
    if (change == Change::Refused)
        ShowMessageBox(m_hWnd, "写文件失败,请确定目录是否可写,硬盘空间是否足够!", MB_ICONWARNING);
    // Callers make bars on true, so a refused write must not return it.
    return change == Change::Saved;
}

void COwnInstrumentPage::OnAdd()
{
    // A new entry is expected behind the others: with 5 rows, numbered 0 to 4, it gets position 5,
    // which is then both selected and given its bars.
    const int position = m_list.GetItemCount();
    if (position >= MostLocalCodes)
        ShowMessageBox(m_hWnd, m_kind.limitText, m_kind.limitIcon);
    else if (Apply(Edit(-1), position))
        MakeBars(position);
}

void COwnInstrumentPage::OnEdit()
{
    // With an empty list the button does nothing. The request to select a row appears when there
    // are rows to choose from.
    const int position = m_list.GetItemCount() > 0 ? DemandRow() : -1;
    if (position >= 0 && Apply(Edit(position), position))
        MakeBars(position);
}

void COwnInstrumentPage::OnRemove()
{
    const int position = m_list.GetItemCount() > 0 ? DemandRow() : -1;
    if (position < 0)
        return;
    const std::string question = "您确定移去品种\"" + m_list.GetItemText(position, 1) + "\"吗？";
    if (ShowMessageBox(m_hWnd, question, MB_OKCANCEL | MB_ICONQUESTION) != IDOK)
        return;
    // The store goes first: if it refuses, the marks, overlays and block entries of the instrument
    // must stay.
    const bool isRemoved = Remove(position);
    // The list still shows the removed row, because Apply has yet to fill it again. That is why
    // the code can be read from it here, and why this can't move below Apply.
    if (isRemoved)
        ForgetInstrument(m_list.GetItemText(position, 0));
    // The same position now selects the entry that followed the removed one, or the new last one
    // if there was none.
    Apply(SavedIf(isRemoved), position);
}

void COwnInstrumentPage::OnView()
{
    const int row = m_list.GetSelectedRow();
    const CodeRecord* code = row < 0 ? nullptr : g_stockTable->FindCodeRecord(m_list.GetItemText(row, 0), Shenzhen);
    // The active view gets the first chance to show the instrument. If there is none, or it
    // declines, the instrument opens in the current view.
    auto* page = GetActiveInstrumentView();
    if (code && !(page && page->ShowInstrument(g_stockTable->GetGlobalIndex(code))))
        OpenCodeInCurrentComView(code);
}

// ---- Composites

CLocalIndexMngDlg::CLocalIndexMngDlg()
    : COwnInstrumentPage({ IDD, List, AddButton, EditButton, RemoveButton, "组合品种个数超过限制.", MB_OK,
        { { "品种代码", ColumnWidth }, { "品种名称", ColumnWidth }, { "样本个数", ColumnWidth }, { "作者" } } })
{}

std::vector<COwnInstrumentPage::Row> CLocalIndexMngDlg::ListRows() const
{
    std::vector<Row> rows;
    for (const CompositeCodeRecord& record : g_localCodes->GetCompositeCodes())
        rows.push_back({ TextOf(record.code), TextOf(record.name), std::to_string(record.memberCount), TextOf(record.author) });
    return rows;
}

COwnInstrumentPage::Change CLocalIndexMngDlg::Edit(int position)
{
    CLocalIndexSetDlg dialog(this);
    if (position >= 0)
        dialog.SetRecord(g_localCodes->GetCompositeCodes()[position], position);
    // The dialog object lives on after DoModal has closed its window, so its record and members
    // can be read below.
    if (dialog.DoModal() != IDOK)
        return Change::None;
    return SavedIf(position < 0 ? g_localCodes->AddComposite(dialog.m_record, dialog.m_members)
                                : g_localCodes->ReplaceComposite(dialog.m_record, position, dialog.m_members));
}

bool CLocalIndexMngDlg::Remove(int position) { return g_localCodes->RemoveComposite(position); }

// MakeBars leads here too, so after one composite is added or changed all of them are computed
// again, whatever its position.
void CLocalIndexMngDlg::OnAgain()
{
    // If the user first downloads what is missing, nothing is computed here. The next chart that shows a composite then does it.
    g_localCodes->InvalidateComposites();
    g_localCodes->ComputeAllComposites();
}

void CLocalIndexMngDlg::OnSelected(int position)
{
    // The position comes from the list, whose rows are copies, so it is tested against the records
    // as they are now. Without a valid one the description is emptied.
    const auto composites = g_localCodes->GetCompositeCodes();
    SetDlgItemText(DescriptionBox, position >= 0 && position < std::ssize(composites) ? TextOf(composites[position].description) : "");
}

// ---- External instruments

CLocalExternMngDlg::CLocalExternMngDlg()
    : COwnInstrumentPage(
        { IDD, List, AddButton, EditButton, RemoveButton, "外部品种个数超过限制.", MB_OK, { { "品种代码", ColumnWidth }, { "品种名称" } } })
{}

std::vector<COwnInstrumentPage::Row> CLocalExternMngDlg::ListRows() const
{
    std::vector<Row> rows;
    for (const ExternCodeRecord& record : g_localCodes->GetExternCodes())
        rows.push_back({ TextOf(record.code), TextOf(record.name) });
    return rows;
}

COwnInstrumentPage::Change CLocalExternMngDlg::Edit(int position)
{
    CLocalExternSetDlg dialog(this);
    if (position >= 0)
        dialog.SetRecord(g_localCodes->GetExternCodes()[position], position);
    if (dialog.DoModal() != IDOK)
        return Change::None;
    return SavedIf(position < 0 ? g_localCodes->AddExtern(dialog.m_record) : g_localCodes->ReplaceExtern(dialog.m_record, position));
}

bool CLocalExternMngDlg::Remove(int position) { return g_localCodes->RemoveExtern(position); }

// Unlike composites, external instruments are imported one by one, so the position matters here
// and after an add or change.
void CLocalExternMngDlg::MakeBars(int position) { g_localCodes->ImportExtern(position); }

void CLocalExternMngDlg::OnAgain()
{
    if (const int position = DemandRow(); position >= 0)
        MakeBars(position);
}

// ---- Delisted instruments

CLocalPtStkMngDlg::CLocalPtStkMngDlg()
    : COwnInstrumentPage({ IDD, List, AddButton, EditButton, RemoveButton, "退市品种个数超过限制.", MB_ICONERROR,
        { { "品种代码", ColumnWidth }, { "品种名称", ColumnWidth }, { "原始市场", ColumnWidth }, { "原始代码" } } })
{}

std::vector<COwnInstrumentPage::Row> CLocalPtStkMngDlg::ListRows() const
{
    std::vector<Row> rows;
    for (const DelistedCodeRecord& record : g_localCodes->GetDelistedCodes()) {
        // A record of another market gets a row as well. Leaving it out would shift the rows
        // below, and Edit and Remove would then reach the wrong record.
        const char* market = record.formerMarket == Shenzhen ? "深圳" : record.formerMarket == Shanghai ? "上海" : "未知";
        rows.push_back({ TextOf(record.code), TextOf(record.name), market, TextOf(record.formerCode) });
    }
    return rows;
}

COwnInstrumentPage::Change CLocalPtStkMngDlg::Edit(int position)
{
    CLocalPtStkSetDlg dialog(this);
    if (position >= 0)
        dialog.SetRecord(g_localCodes->GetDelistedCodes()[position], position);
    if (dialog.DoModal() != IDOK)
        return Change::None;
    return SavedIf(position < 0 ? g_localCodes->AddDelisted(dialog.m_record) : g_localCodes->ReplaceDelisted(dialog.m_record, position));
}

bool CLocalPtStkMngDlg::Remove(int position) { return g_localCodes->RemoveDelisted(position); }

// ---- The sheet

namespace
{

// The values serve as page numbers of the sheet, so they must keep the order of the AddPage calls
// below.
enum Page { CompositePage, ExternalPage, DelistedPage };

void ManageOwnInstruments(CWnd& frame, Page first)
{
    // The pages use the store without asking whether it exists, so the sheet doesn't open before
    // there is one.
    if (!g_localCodes)
        return;
    // The sheet refers to these pages while it runs. Declared before it, they are also destroyed
    // after it.
    CLocalIndexMngDlg composites;
    CLocalExternMngDlg externals;
    CLocalPtStkMngDlg delisted;
    CPropertySheet sheet("定制品种管理", &frame, first);
    sheet.m_psh.dwFlags |= PSH_NOAPPLYNOW;
    sheet.AddPage(&composites);
    sheet.AddPage(&externals);
    sheet.AddPage(&delisted);
    // The result isn't asked for: changes are saved while the sheet is open, so closing it by
    // Cancel takes nothing back, and the steps below are due in either case.
    sheet.DoModal();

    if (!g_bHqConnected)
        g_localCodes->ComputeQuotesIfNeeded(); // else the quotes of new members come first
    BuildCompositeIndexTables();
    ShowLocalBarsAgain();
}

const FrameCommand managesComposites(CommandManageComposites, [](CWnd& frame) { ManageOwnInstruments(frame, CompositePage); });
const FrameCommand managesExternals(CommandManageExternals, [](CWnd& frame) { ManageOwnInstruments(frame, ExternalPage); });
const FrameCommand managesDelisted(CommandManageDelisted, [](CWnd& frame) { ManageOwnInstruments(frame, DelistedPage); });

// Catches up on composites whose computing was put off, but not while a dialog waits or a menu is
// open. A tick that returns early changes nothing, so the next one simply tries again.
const FrameTimer asksWhoReturns(compositeTimer, 1000, [] {
    if (!g_localCodes || !g_localCodes->AreCompositesPutOff() || MustCheckWaitForUser() || GetWaitingDialog() || CMenu::IsTracking())
        return;
    g_localCodes->ComputeCompositesIfNeeded();
    ShowLocalBarsAgain();
});

const TourStop ownStop(604, "own-instruments", [](CTour& tour) {
    return tour.InDialog<CPropertySheet>(CommandManageComposites, [&](CPropertySheet& sheet) {
        // The page has to be active before the button number is sent, since the message goes to
        // whichever page is active. OnAdd then opens the dialog from within SendMessage, which
        // returns once that dialog is closed.
        const auto adds = [&](Page page, int button) {
            sheet.SetActivePage(page);
            return tour.InDialog<COwnInstrumentDlg>([&] { sheet.GetActivePage()->SendMessage(WM_COMMAND, button); });
        };
        // The first page that fails ends the stop, as the later ones aren't tried.
        return adds(DelistedPage, CLocalPtStkMngDlg::AddButton) && adds(ExternalPage, CLocalExternMngDlg::AddButton)
            && adds(CompositePage, CLocalIndexMngDlg::AddButton);
    });
});

} // namespace
