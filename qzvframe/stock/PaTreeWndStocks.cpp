// The list of shares, which is kept from one opening of the window to the next.

#include "qzvframe/common/IniProfile.h"
#include "qzvframe/stock/BoardSelDlg.h"
#include "qzvframe/stock/PaTreeWnd.h"

namespace
{

// Saved in place of the selected share when the whole list counts.
constexpr char NothingSelected[] = "str";

// The file is read by position.
enum SelectionSection { MainSection, StocksSection };
// The order of these values is that of the entries SaveStockSelection writes; a new key has to be
// added in both places.
enum MainKey { MultiKey, SelectedKey, MainKeyCount };

CIniProfile SelectionFileBeside(std::string_view path) { return CIniProfile::Beside(path, "SelGPInfo.ini", "[MAIN]\r\n[PARAM]"); }

} // namespace

// They may bring new shares and new names.
void CPaTreeWnd::TakeNewTables()
{
    // The new codes must be loaded first, since the texts below are taken from them.
    m_codes.Load();
    std::vector<std::string> entries = m_stockList.GetEntries();
    for (std::string& entry : entries)
        entry = m_codes.TextOfToday(entry);
    if (entries == m_stockList.GetEntries())
        return;
    const int chosen = m_stockList.GetCurSel();
    m_stockList.SetEntries(entries);
    m_stockList.SetCurSel(chosen);
}

// With the box checked this gives the list up to MostStocks, otherwise just the selected share.
// Without a selection the result is empty, which ExtractData answers with a notice.
std::vector<StockEntry> CPaTreeWnd::CollectStockRows()
{
    if (IsMultiStock())
        m_stockList.SetCurSel(-1);
    std::vector<StockEntry> stocks;
    for (int index = 0; index < m_stockList.GetCount() && stocks.size() < MostStocks; ++index) {
        if (IsMultiStock() || index == m_stockList.GetCurSel())
            stocks.push_back(m_codes.EntryOf(m_stockList.GetText(index)));
    }
    return stocks;
}

bool CPaTreeWnd::AddStock(const std::string& entry)
{
    // A share that is already in a full list is not refused: AddOnce adds no second entry, and the
    // share is merely selected.
    if (m_stockList.GetCount() >= MostStocks && !m_stockList.Holds(entry)) {
        ShowNotice(this, "最多可以选取20种股票!");
        return false;
    }
    m_stockList.SetCurSel(m_stockList.AddOnce(entry));
    return true;
}

void CPaTreeWnd::OnStockCodeChanged()
{
    if (const std::string entry = m_codes.PickTyped(m_codeEdit); !entry.empty())
        AddStock(entry);
}

void CPaTreeWnd::OnChooseStocks()
{
    CBoardSelDlg picker(GetParent(), m_codes);
    if (picker.DoModal() != IDOK)
        return;
    for (const auto& [code, entry] : picker.m_picked) {
        // Stops at the first share refused, so that the notice appears once and not again for each
        // one that is left.
        if (!AddStock(entry))
            return;
    }
}

void CPaTreeWnd::OnDeleteStock()
{
    if (m_stockList.GetCurSel() < 0)
        return ShowNotice(this, "未选择要删除的股票，删除失败!");
    m_stockList.DeleteString(m_stockList.GetCurSel());
    m_stockList.SetCurSel(0);
}

void CPaTreeWnd::OnClearStocks()
{
    if (m_stockList.GetCount() == 0)
        return;
    m_stockList.ResetContent();
    m_stockList.SetFocus();
}

// With several shares no single one is marked; going back to one selects the first, so that there
// is something to extract.
void CPaTreeWnd::OnMultiStock() { m_stockList.SetCurSel(IsMultiStock() ? -1 : 0); }

void CPaTreeWnd::LoadStockSelection()
{
    const std::vector<CIniProfile::Section> sections = SelectionFileBeside(m_selectionBeside).GetSections();
    // Both sections must be there, or the list stays empty and the box unchecked.
    if (sections.size() <= StocksSection)
        return;
    for (const ini::Entry& stock : sections[StocksSection].entries) {
        // The first empty value ends the list, whatever follows it.
        if (stock.value.empty())
            break;
        m_stockList.AddOnce(m_codes.TextOfToday(stock.value));
    }

    // The shares are already in the list by now: they are kept even if this section is malformed,
    // and the selected one can only be found among them.
    const std::vector<ini::Entry>& main = sections[MainSection].entries;
    if (main.size() != MainKeyCount)
        return;
    // Setting the check does not send a click, so OnMultiStock does not run and the selection is
    // set separately.
    m_multiBox.SetCheck(main[MultiKey].value == "1");
    m_stockList.SetCurSel(m_stockList.FindStringExact(-1, m_codes.TextOfToday(main[SelectedKey].value)));
}

void CPaTreeWnd::SaveStockSelection() const
{
    const int selected = m_stockList.GetCurSel();
    // With an empty list, or with no share selected while the box is unchecked, nothing is written
    // and the file keeps what it had.
    if (m_stockList.GetCount() == 0 || (!IsMultiStock() && selected < 0))
        return;
    const std::string selectedText = IsMultiStock() ? NothingSelected : m_stockList.GetText(selected);
    // The names are for the reader of the file; loading goes by position, so sections and entries
    // must keep this order.
    const CIniProfile::Section sections[] = {
        { "MAIN", { { "多股列表", std::to_string(IsMultiStock()) }, { "选中股票", selectedText } } },
        { "PARAM", CIniProfile::Numbered("股票", m_stockList.GetEntries()) },
    };
    SelectionFileBeside(m_selectionBeside).WriteSections(sections);
}
