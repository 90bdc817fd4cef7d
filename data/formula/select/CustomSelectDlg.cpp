/*
 * Lets the user put together a list of conditions, keep it as a scheme and run it over the chosen
 * candidates. The tab picks a group of fields, a field opens the small dialog, and the record that
 * comes back goes into m_scheme. After each change the visible list is filled again from m_scheme,
 * so a row number is also a position in its conditions; changing and deleting rely on that.
 * Whether any or all conditions must hold lives in the controls and is copied into the scheme
 * before saving or running.
 */
#include "data/formula/select/CustomSelectDlg.h"

#include "data/formula/indicators/FormulaTree.h"
#include "data/formula/select/SchemeFileDlg.h"
#include "platform/base/Text.h"
#include "platform/ui/Theme.h"

// ---- One condition

CCustomCondDlg::CCustomCondDlg(CWnd* parent, const CustomCondRecord& condition, bool isNew)
    : CDialog(IDD, parent), m_field(*FindCustomField(condition.field)), m_comparison(condition.comparison), m_value(condition.value),
      m_isNew(isNew)
{}

void CCustomCondDlg::DoDataExchange(CDataExchange* exchange)
{
    DDX_Control(exchange, FieldLabel, m_name);
    DDX_Control(exchange, ComparisonCombo, m_comparisons);
    DDX_CBIndex(exchange, ComparisonCombo, m_comparison);
    DDX_Text(exchange, ValueEdit, m_value);
}

bool CCustomCondDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    SetWindowText(m_isNew ? "添加定制条件" : "修改定制条件");
    SetDlgItemText(IDOK, m_isNew ? "加入条件" : "确定修改");
    m_name.SetTextColor(GetTheme().accent).SetText(m_field.name);
    SetDlgItemText(UnitLabel, m_field.unit);
    // In the order of CustomComparison, since the index chosen here becomes the comparison.
    for (const char* comparison : { "大于", "等于", "小于" })
        m_comparisons.AddString(comparison);
    // The exchange in CDialog::OnInitDialog ran before these strings were added, so the choice is
    // set again.
    m_comparisons.SetCurSel(m_comparison);
    GotoDlgCtrl(GetDlgItem(ValueEdit));
    // False tells the dialog manager that the focus has already been placed.
    return false;
}

// ---- The list

BEGIN_MESSAGE_MAP(CCustomSelectDlg, CScreeningDlg)
    ON_NOTIFY(TCN_SELCHANGE, GroupTabs, OnTabChanged)
    ON_NOTIFY(NM_DBLCLK, FieldList, OnFieldDoubleClick)
    ON_BN_CLICKED(AddButton, OnAddCondition)
    ON_BN_CLICKED(ModifyButton, OnModifyCondition)
    ON_LBN_DBLCLK(ConditionList, OnModifyCondition)
    ON_BN_CLICKED(DeleteButton, OnDeleteCondition)
    ON_BN_CLICKED(LoadButton, OnLoadScheme)
    ON_BN_CLICKED(SaveButton, OnSaveScheme)
END_MESSAGE_MAP()

void CCustomSelectDlg::DoDataExchange(CDataExchange* exchange)
{
    CScreeningDlg::DoDataExchange(exchange);
    DDX_Control(exchange, GroupTabs, m_tabs);
    DDX_Control(exchange, FieldList, m_fields);
}

bool CCustomSelectDlg::OnInitDialog()
{
    constexpr int nameWidth = 180;
    CScreeningDlg::OnInitDialog();
    // In the order of CustomFieldGroup: FillFieldList compares the tab's index with a field's
    // group.
    for (const char* group : { "基本资料", " 行情", "其它条件" })
        m_tabs.InsertItem(m_tabs.GetItemCount(), group);
    m_tabs.SetCurSel(FinanceFields);
    m_images = MakeListIcons({ FolderIcon });
    m_fields.SetImageList(&m_images, LVSIL_SMALL);
    m_fields.InsertColumn(0, "", LVCFMT_LEFT, nameWidth);
    FillFieldList();
    SetCombineMode(false);
    RefillConditionList(0);
    return true;
}

void CCustomSelectDlg::FillFieldList()
{
    m_fields.DeleteAllItems();
    for (const CustomField& field : CustomFieldTable) {
        // The row carries the field's id, because its position in the list differs from that in
        // the table. OnAddCondition reads it back.
        if (field.group == m_tabs.GetCurSel())
            m_fields.SetItemData(m_fields.InsertItem(m_fields.GetItemCount(), field.name, 0), static_cast<std::uintptr_t>(field.id));
    }
    SelectRow(m_fields, 0);
}

void CCustomSelectDlg::RefillConditionList(int chosen)
{
    std::vector<std::string> texts;
    // Shows the text stored in the record, which for a loaded scheme is the one from the file.
    for (const CustomCondRecord& condition : m_scheme.conditions)
        texts.emplace_back(text::Field(condition.text));
    ListConditions(texts, chosen);
}

void CCustomSelectDlg::OnAddCondition()
{
    const int row = GetSelectedRow(m_fields);
    if (row < 0)
        return;
    // The same limit as in CustomScheme::Read, which would refuse a saved scheme with 51
    // conditions.
    if (m_scheme.conditions.size() >= CustomScheme::MostConditions)
        return Tell("条件太多，不能再加入!");
    // The members left out are zero, so a new condition starts as "above 0".
    CCustomCondDlg dialog(this, { .field = static_cast<std::int16_t>(m_fields.GetItemData(row)) }, true);
    if (dialog.DoModal() != IDOK)
        return;
    m_scheme.conditions.push_back(dialog.GetCondition());
    RefillConditionList(static_cast<int>(m_scheme.conditions.size()) - 1);
}

void CCustomSelectDlg::OnModifyCondition()
{
    const int row = GetChosenCondition();
    if (row < 0)
        return;
    CCustomCondDlg dialog(this, m_scheme.conditions[row], false);
    if (dialog.DoModal() != IDOK)
        return;
    m_scheme.conditions[row] = dialog.GetCondition();
    RefillConditionList(row);
}

void CCustomSelectDlg::OnDeleteCondition()
{
    const int row = GetChosenCondition();
    if (row < 0)
        return;
    m_scheme.conditions.erase(m_scheme.conditions.begin() + row);
    // Moves the choice to the row before: after row 2 comes row 1, and after row 0 again row 0.
    RefillConditionList(std::max(row - 1, 0));
}

void CCustomSelectDlg::OnLoadScheme()
{
    std::optional<CustomScheme> scheme;
    // Read into a variable of its own, so a damaged or cancelled choice leaves the present
    // conditions as they are.
    if (!LoadChosenScheme(this, CustomSchemes, [&](std::string_view bytes) { return (scheme = CustomScheme::Read(bytes)).has_value(); }))
        return;
    m_scheme = *scheme;
    SetCombineMode(m_scheme.isAnyEnough);
    RefillConditionList(0);
}

void CCustomSelectDlg::OnSaveScheme()
{
    if (m_scheme.conditions.empty())
        return;
    // Until here the mode is known to the controls alone, and Write takes it from the scheme.
    m_scheme.isAnyEnough = IsAnyEnough();
    if (const std::string name = AskSchemeName(this, "保存组合条件"); !name.empty())
        SaveScheme(this, CustomSchemes, text::Lower(name), m_scheme.Write());
}

void CCustomSelectDlg::RunScreening()
{
    if (m_scheme.conditions.empty())
        return Tell("请设定选股条件!");
    const IndexList candidates = GatherCandidates();
    // Local bars are checked just for schemes with an indicator; financial figures and quotes do
    // without them.
    if (candidates.empty() || (m_scheme.NeedsBars() && !CheckLocalData(candidates, false)))
        return;
    m_scheme.isAnyEnough = IsAnyEnough();
    // The selector gets its own copy of the scheme, taken after the mode was set.
    CCustomSelector selector(m_scheme, IsDlgButtonChecked(AdjustCheck) != 0);
    const auto isHit = [&](const CodeRecord& code) { return selector.IsHit(code); };
    // Without a list from Screen nothing is stored.
    if (const std::optional<IndexList> hits = Screen(candidates, isHit, "正在进行选股..."))
        StoreHits(*hits);
}
