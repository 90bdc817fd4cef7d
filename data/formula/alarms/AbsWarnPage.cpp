/*
 * Shows the watched instruments and formulas in two list pages and edits g_alarms directly,
 * without a copy of its own. The base page handles the buttons, the double click and the Delete
 * key, and calls the derived page for columns, rows and changes. Rows carry the index of their
 * alarm, so the list is filled anew after a change that moves or replaces alarms. The ticks of the
 * formulas live in the list control until TakeChecks copies them. RunSheet puts the earlier alarms
 * back when the user cancels.
 */
#include "data/formula/alarms/AbsWarnPage.h"

#include "data/formula/alarms/AlarmEditDlgs.h"
#include "data/formula/indicators/FormulaTree.h"
#include "data/pages/PageServices.h"
#include "data/pages/TradeMenu.h"
#include "data/store/ShellServices.h"
#include "data/store/table/Instruments.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Text.h"

namespace
{

constexpr int OrderIcon = 9104;

// Shows at least three decimals, even for an instrument quoted with two: 10.5 becomes " 10.500".
std::string PriceText(float price, const CodeRecord* code)
{
    return IsGiven(price) ? text::Format("%7.*f", std::max(GetPriceDecimals(code), 3), price) : "-";
}
// Takes hundredths of a percent, so 350 becomes "   3.50". Zero means that no limit is set and
// shows as a dash.
std::string PercentText(int hundredths) { return hundredths > 0 ? text::Format("%7.2f", hundredths / 100.0) : "-"; }

} // namespace

BEGIN_MESSAGE_MAP(CAbsWarnPage, CPropertyPage)
    ON_BN_CLICKED(AddButton, OnAdd)
    ON_BN_CLICKED(EditButton, OnEdit)
    ON_BN_CLICKED(RemoveButton, OnRemove)
    ON_BN_CLICKED(ClearButton, OnClear)
    ON_NOTIFY(NM_DBLCLK, AlarmList, OnDoubleClick)
END_MESSAGE_MAP()

bool CAbsWarnPage::OnInitDialog()
{
    CPropertyPage::OnInitDialog();
    m_list.SubclassDlgItem(AlarmList, this);
    m_images = MakeListIcons({ InstrumentIcon, FormulaIcon, OrderIcon }); // in the order of Image
    m_list.SetImageList(&m_images, LVSIL_SMALL);
    // The columns must exist before Fill sets the texts of the cells.
    Prepare();
    // Selects the alarm at place 0. If that place has no row, as with an empty formula slot,
    // nothing is selected.
    Fill(0);
    return true;
}

bool CAbsWarnPage::PreTranslateMessage(MSG* message)
{
    // Caught before the focused control gets the key, so Delete removes the selected rows wherever
    // the focus is on this page.
    if (message->message != WM_KEYDOWN || message->wParam != VK_DELETE)
        return CPropertyPage::PreTranslateMessage(message);
    OnRemove();
    return true;
}

void CAbsWarnPage::Fill(int chosenPlace)
{
    // Painting is off while the rows are replaced, so that the list does not flicker.
    m_list.SetRedraw(false);
    m_list.DeleteAllItems();
    AddRows();
    m_list.SetRedraw(true);
    // The default of -1 turns into the largest unsigned value, which no row carries, so the
    // selection stays empty.
    if (const int row = m_list.FindItemData(static_cast<std::uintptr_t>(chosenPlace)); row >= 0) {
        m_list.SetItemState(row, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
        m_list.EnsureVisible(row);
    }
}

// Needs at least one cell, since the first one creates the row. Columns beyond the given cells
// stay blank.
int CAbsWarnPage::AddRow(Image image, int place, const std::vector<std::string>& cells)
{
    const int row = m_list.InsertItem(m_list.GetItemCount(), cells.front(), image);
    for (int column = 1; column < std::ssize(cells); ++column)
        m_list.SetItemText(row, column, cells[column]);
    m_list.SetItemData(row, static_cast<std::uintptr_t>(place));
    return row;
}

void CAbsWarnPage::OnEdit()
{
    if (const int row = m_list.GetNextItem(-1, LVNI_SELECTED); row >= 0)
        Edit(PlaceOf(row));
}

void CAbsWarnPage::OnRemove()
{
    // From the bottom up, because erasing a price alarm moves the later ones down while the rows
    // still hold their old places. With rows 1 and 3 selected, 3 goes first and 1 is still right;
    // the other way round, the old 3 would already be at 2.
    for (int row = m_list.GetItemCount() - 1; row >= 0; --row) {
        if (m_list.GetItemState(row, LVIS_SELECTED))
            Remove(PlaceOf(row));
    }
    Fill();
}

void CAbsWarnPage::OnClear()
{
    if (m_list.GetItemCount() == 0 || ShowMessageBox(m_hWnd, GetClearQuestion(), MB_OKCANCEL | MB_ICONQUESTION) != IDOK)
        return;
    // Index -1 addresses all rows at once, so OnRemove then does the whole work.
    m_list.SetItemState(-1, LVIS_SELECTED, LVIS_SELECTED);
    OnRemove();
}

// ---- Instruments

void CPriceWarnPage::Prepare()
{
    // The order must match that of the cells in AddRows.
    constexpr std::pair<const char*, int> columns[] = {
        { "品种代码", 80 }, { "品种名称", 104 }, { "昨收价", 66 }, { "上破价", 66 }, { "下破价", 66 }, { "均线", 42 }, { "换手(%)", 62 },
        { "折溢(%)", 62 },
    };
    SetDlgItemText(HintLabel, "可修改上破下破价等");
    m_list.SetExtendedStyle(LVS_EX_FULLROWSELECT);
    for (const auto& [title, width] : columns)
        m_list.InsertColumn(m_list.GetColumnCount(), title, LVCFMT_LEFT, width);
}

void CPriceWarnPage::AddRows()
{
    for (int place = 0; place < std::ssize(g_alarms.prices); ++place) {
        const WarnStockItem& item = g_alarms.prices[place];
        std::vector<std::string> cells { std::string(text::Field(item.code)) };
        // An alarm whose instrument is not in the table still gets a row with its code, so that
        // the user can remove it.
        if (const CodeRecord* code = item.FindRecord()) {
            cells.insert(cells.end(),
                { std::string(text::Field(code->name)), PriceText(g_stockTable->GetPrevClose(code), code), PriceText(item.upPrice, code),
                    PriceText(item.downPrice, code), item.crossesAverage ? "开" : "", PercentText(item.turnover),
                    PercentText(item.premium) });
        }
        // An action counts only together with its price. One left beside an empty price does not
        // change the icon.
        const bool orders = (IsGiven(item.upPrice) && item.upAction) || (IsGiven(item.downPrice) && item.downAction);
        AddRow(orders ? OrderImage : InstrumentImage, place, cells);
    }
}

void CPriceWarnPage::Add()
{
    if (g_alarms.prices.size() >= MostPriceAlarms) {
        ShowMessageBox(m_hWnd, "预警品种数太多，不能再添加!", MB_ICONINFORMATION);
        return;
    }

    const IndexList chosen = ChooseAlarmInstruments(*this);
    // Points into the vector, which may move its items when it grows. Each round sets it again, so
    // after the loop it fits the final storage.
    const WarnStockItem* last = nullptr;
    for (const int index : chosen) {
        const CodeRecord& code = *g_stockTable->GetCodeRecord(index);
        // An instrument that already has an alarm is not added twice; its row just gets selected.
        last = FindWarnStockItem(code);
        if (!last)
            last = &g_alarms.prices.emplace_back(WarnStockItem::Of(code));
        // Equality is enough: the size was below the limit at the start and grows by one at a
        // time.
        if (g_alarms.prices.size() == MostPriceAlarms) {
            ShowMessageBox(m_hWnd, text::Format("仅加入了前面%zu只品种.", MostPriceAlarms), MB_ICONINFORMATION);
            break;
        }
    }
    if (!last)
        return;

    const int place = static_cast<int>(last - g_alarms.prices.data());
    Fill(place);
    // A single choice leads straight on to its prices and actions. After several, the user picks
    // the row to edit.
    if (g_tradeAbilities.canTrade && chosen.size() == 1)
        Edit(place);
}

void CPriceWarnPage::Edit(int place)
{
    const CodeRecord* code = g_alarms.prices[place].FindRecord();
    if (!code)
        return;

    // The dialog edits its own copy, so cancelling leaves the alarm as it was.
    CPriceWarnEditDlg dialog(*code, g_alarms.prices[place], this);
    OpenCodeInCurrentComView(code);
    if (dialog.DoModal() != IDOK)
        return;
    g_alarms.prices[place] = dialog.m_item;
    Fill(place);
}

// ---- Formulas

void CFormulaWarnPage::Prepare()
{
    constexpr int formulaWidth = 250, valuesWidth = 150;
    SetDlgItemText(HintLabel, "在公式前打勾启用");
    SetDlgItemText(AddButton, "添加公式");
    SetDlgItemText(RemoveButton, "删除公式");
    m_list.SetExtendedStyle(LVS_EX_FULLROWSELECT | LVS_EX_CHECKBOXES);
    m_list.InsertColumn(0, "预警公式", LVCFMT_LEFT, formulaWidth);
    m_list.InsertColumn(1, "公式参数", LVCFMT_LEFT, valuesWidth);
}

void CFormulaWarnPage::AddRows()
{
    for (int place = 0; place < std::ssize(g_alarms.formulas); ++place) {
        FormulaAlarmRecord& slot = g_alarms.formulas[place];
        const tag_INDEXINFO* formula = slot.FindFormula();
        // An empty slot, or one whose formula is not found, gets no row. Row numbers and places
        // therefore differ, and the row's data must be used to get from one to the other.
        if (!formula)
            continue;
        const ParameterValues values = slot.GetValues(*formula);
        const std::string valueText = text::Replace(FormatParameters(std::span(values).first(formula->parameterCount)), ",", ", ");
        m_list.SetCheck(AddRow(FormulaImage, place, { formula->code + " " + formula->name, valueText }), slot.isEnabled != 0);
    }
}

// Also before the list is filled anew, which would lose the ticks.
void CFormulaWarnPage::TakeChecks()
{
    for (int row = 0; row < m_list.GetItemCount(); ++row) {
        FormulaAlarmRecord& slot = g_alarms.formulas[m_list.GetItemData(row)];
        // Remove clears a slot while its row, perhaps ticked, is still in the list. The test of
        // the number keeps such a slot off.
        slot.isEnabled = slot.number >= 0 && m_list.GetCheck(row);
    }
}

void CFormulaWarnPage::Add()
{
    // Takes the free slot with the highest place. Nothing is stored before the user confirms, so a
    // cancelled dialog leaves it free.
    for (int place = FormulaAlarmCount - 1; place >= 0; --place) {
        if (g_alarms.formulas[place].number < 0)
            return Edit(place);
    }
    ShowMessageBox(m_hWnd, "预警公式条件太多，不能再添加!", MB_ICONINFORMATION);
}

void CFormulaWarnPage::Edit(int place)
{
    TakeChecks();
    FormulaAlarmRecord& slot = g_alarms.formulas[place];
    // A new alarm starts switched on, and an old one keeps its tick. This must be read after
    // TakeChecks and before the slot is overwritten.
    const bool isEnabled = slot.number < 0 || slot.isEnabled;
    CFormulaWarnDlg dialog(slot, this);
    if (dialog.DoModal() != IDOK)
        return;
    slot = dialog.m_record;
    slot.isEnabled = isEnabled;
    Fill(place);
}

void CFormulaWarnPage::Remove(int place)
{
    // The slot is emptied and not erased, so the places of the other rows stay valid.
    g_alarms.formulas[place] = {};
    // OnRemove fills the list again afterwards, so the ticks of the remaining rows are saved here.
    TakeChecks();
}
