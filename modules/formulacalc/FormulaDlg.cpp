#include "modules/formulacalc/FormulaDlg.h"

#include "modules/formulacalc/Keywords.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/ui/Theme.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace
{

enum Control {
    CodeEdit = 101,
    NameEdit,
    GroupBox,
    OverlayCheck,
    ReferenceEdit,
    ParameterTabs = 110,
    CurrentLabel,
    TextTabs = 120,
    TextEdit,
    UsageEdit,
    StatusLabel = 130,
    FunctionTree = 140,
    FunctionUsage,
    CheckButton = 150,
    StandardButton,
    CopyButton,
    NewButton,
    DeleteButton,
    FirstParameter = 200,
};
enum Column { ParameterName, Standard, Minimum, Maximum, Step, Current, Columns };

constexpr int Template = 62001;
constexpr const char* slotNames[FormulaSlots] = { "1分钟", "5分钟", "15分钟", "30分钟", "60分钟", "日线", "周线", "月线", "多分钟",
    "多日线", "季线", "年线" };
constexpr const char* kindNames[FormulaKinds] = { "技术指标公式", "条件选股公式", "交易系统公式", "五彩K线公式" };

int EditOf(int row, int column) { return FirstParameter + row * 10 + column; }

float ReadNumber(const std::string& typed, float missing)
{
    const double value = text::ToDouble(text::Trim(typed));
    return text::Trim(typed).empty() || std::fabs(value) > 1e9 ? missing : static_cast<float>(value);
}

// One byte for a line's end, as the controls count.
std::string PlainLines(const std::string& typed) { return text::Replace(typed, "\r", ""); }

} // namespace

BEGIN_MESSAGE_MAP(CFormulaDlg, CDialog)
    ON_BN_CLICKED(CheckButton, OnCheck)
    ON_BN_CLICKED(StandardButton, OnStandardValues)
    ON_BN_CLICKED(CopyButton, OnCopyFormula)
    ON_BN_CLICKED(NewButton, OnNewFormula)
    ON_BN_CLICKED(DeleteButton, OnDeleteFormula)
    ON_NOTIFY(TCN_SELCHANGE, ParameterTabs, OnParameterPage)
    ON_NOTIFY(TCN_SELCHANGE, TextTabs, OnTextPage)
    ON_NOTIFY(TVN_SELCHANGED, FunctionTree, OnFunctionChosen)
    ON_NOTIFY(NM_DBLCLK, FunctionTree, OnFunctionTaken)
    ON_NOTIFY(NM_RETURN, FunctionTree, OnFunctionTaken)
END_MESSAGE_MAP()

CFormulaDlg::CFormulaDlg(CFormulaBook& book, int kind, int number, int slot, CWnd* parent)
    : CDialog(Template, parent), m_book(book), m_slot(std::clamp(slot, 0, FormulaSlots - 1)), m_formula(book.GetText(kind, number))
{
    m_formula.info.kind = static_cast<std::uint8_t>(kind);
}

void CFormulaDlg::DoDataExchange(CDataExchange* exchange)
{
    DDX_Control(exchange, GroupBox, m_groups);
    DDX_Control(exchange, ParameterTabs, m_parameterTabs);
    DDX_Control(exchange, TextTabs, m_textTabs);
    DDX_Control(exchange, TextEdit, m_text);
    DDX_Control(exchange, UsageEdit, m_usage);
    DDX_Control(exchange, FunctionTree, m_functions);
}

bool CFormulaDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    for (int page = 0; page < static_cast<int>(std::size(m_formula.info.parameters)) / RowsShown; ++page)
        m_parameterTabs.InsertItem(page, text::Format("参数%d-%d", page * RowsShown + 1, (page + 1) * RowsShown));
    m_textTabs.InsertItem(0, "公式");
    m_textTabs.InsertItem(1, "用法注释");
    m_groups.LimitText(30);
    for (const std::string& group : m_book.GetGroups(m_formula.info.kind))
        m_groups.AddString(group);
    m_text.LimitText(static_cast<int>(MaximumFormulaText / 2));
    m_usage.LimitText(static_cast<int>(MaximumFormulaText / 2));
    static_cast<CEdit*>(GetDlgItem(CodeEdit))->SetLimitText(MaximumCode);
    static_cast<CEdit*>(GetDlgItem(NameEdit))->SetLimitText(MaximumName);
    for (int row = 0; row < RowsShown; ++row)
        static_cast<CEdit*>(GetDlgItem(EditOf(row, ParameterName)))->SetLimitText(MaximumParameterName);
    SetDlgItemText(CurrentLabel, std::string("当前(") + slotNames[m_slot] + ")");
    FillFunctions();
    Show();
    const int ownFirst = m_formula.info.code.empty() ? CodeEdit : TextEdit;
    GotoDlgCtrl(GetDlgItem(IsOwn() ? ownFirst : EditOf(0, Current)));
    return false;
}

// Parameters may be negative and have decimals: an edit for digits alone would refuse those, too.
bool CFormulaDlg::PreTranslateMessage(MSG* message)
{
    const CWnd* focus = GetFocus();
    const int field = focus ? focus->GetDlgCtrlID() - FirstParameter : -1;
    const bool isNumber = field >= 0 && field < RowsShown * 10 && field % 10 != ParameterName;
    const auto character = static_cast<unsigned char>(message->wParam);
    if (message->message == WM_CHAR && isNumber && character >= ' ' && !std::strchr("0123456789.-", character)) {
        MessageBeep();
        return true;
    }
    return CDialog::PreTranslateMessage(message);
}

// ---- The list of functions

void CFormulaDlg::AddFunction(HTREEITEM group, std::string_view name, std::string_view usage, bool hasArguments)
{
    m_listed.push_back({ std::string(name) + (hasArguments ? "(" : ""), std::string(usage) });
    m_functions.SetItemData(m_functions.InsertItem(name, group), m_listed.size());
}

void CFormulaDlg::FillFunctions()
{
    const HTREEITEM series = m_functions.InsertItem("行情数据");
    for (const formula::SeriesName& one : formula::AllSeries()) {
        if (!one.usage.empty())
            AddFunction(series, one.name, std::string(one.name) + "：" + std::string(one.usage), false);
    }
    std::map<std::string_view, HTREEITEM> groups;
    for (const formula::Function& function : formula::AllFunctions()) {
        if (function.group.empty() || !IsFormulaCode(function.name) || function.name == "NEGATE")
            continue; // signs are known to everybody
        HTREEITEM& group = groups[function.group];
        if (!group)
            group = m_functions.InsertItem(function.group);
        AddFunction(group, function.name, function.usage, function.name != "AND" && function.name != "OR");
    }
    const HTREEITEM commands = m_functions.InsertItem("画图函数");
    for (const formula::Command& command : formula::AllCommands())
        AddFunction(commands, command.name, command.usage, true);
    const HTREEITEM styles = m_functions.InsertItem("画线方式");
    for (const formula::StyleName& style : formula::AllStyles())
        AddFunction(styles, style.name,
            std::string(style.name) + "：" + std::string(style.usage) + "\r\n写在输出线之后，如 X:C," + std::string(style.name), false);
}

void CFormulaDlg::OnFunctionChosen(NMHDR*, LRESULT*)
{
    const std::uintptr_t chosen = m_functions.GetItemData(m_functions.GetSelectedItem());
    SetDlgItemText(FunctionUsage, chosen > 0 && chosen <= m_listed.size() ? m_listed[chosen - 1].usage : "");
}

void CFormulaDlg::OnFunctionTaken(NMHDR*, LRESULT* answer)
{
    const std::uintptr_t chosen = m_functions.GetItemData(m_functions.GetSelectedItem());
    if (chosen == 0 || chosen > m_listed.size() || !IsOwn())
        return;
    ShowTextPage(0);
    m_text.ReplaceSel(m_listed[chosen - 1].inserted);
    m_text.SetFocus();
    *answer = 1;
}

// ---- The formula and its controls

void CFormulaDlg::Show()
{
    const tag_INDEXINFO& info = m_formula.info;
    SetWindowText(std::string("公式编辑器 - ") + kindNames[info.kind] + (info.code.empty() ? "" : " " + info.code));
    SetDlgItemText(CodeEdit, info.code);
    SetDlgItemText(NameEdit, info.name);
    m_groups.SetWindowText(m_formula.groupName);
    CheckDlgButton(OverlayCheck, info.flags & OverPriceBars ? BST_CHECKED : BST_UNCHECKED);
    std::string references;
    for (int i = 0; i < info.referenceCount; ++i)
        references += (i ? "," : "") + NumberText(info.references[i]);
    SetDlgItemText(ReferenceEdit, references);
    m_text.SetWindowText(m_formula.text);
    m_usage.SetWindowText(info.usageNote);
    m_parameterPage = 0;
    m_parameterTabs.SetCurSel(0);
    ShowParameters();
    ShowTextPage(0);
    EnableFor(IsOwn());
    Say(IsOwn() ? "" : "系统公式：可调整参数的当前值；要修改公式，请先复制。", false);
    Take();
    m_before = WriteFormulas({ m_formula });
}

void CFormulaDlg::ShowParameters()
{
    const tag_INDEXINFO& info = m_formula.info;
    for (int row = 0; row < RowsShown; ++row) {
        const int at = m_parameterPage * RowsShown + row;
        const FormulaParameter& parameter = info.parameters[at];
        const bool isThere = !parameter.name.empty();
        SetDlgItemText(EditOf(row, ParameterName), parameter.name);
        const float numbers[] = { parameter.standard, parameter.minimum, parameter.maximum, parameter.step, parameter.values[m_slot] };
        for (int column = Standard; column < Columns; ++column)
            SetDlgItemText(EditOf(row, column), isThere ? NumberText(numbers[column - Standard]) : "");
        EnableDlgItem(EditOf(row, Current), IsOwn() || isThere);
    }
}

void CFormulaDlg::TakeParameters()
{
    for (int row = 0; row < RowsShown; ++row) {
        FormulaParameter& parameter = m_formula.info.parameters[m_parameterPage * RowsShown + row];
        const auto typed = [&](int column, float missing) { return ReadNumber(GetDlgItemText(EditOf(row, column)), missing); };
        const float shown = parameter.values[m_slot];
        bool isNew = false;
        if (IsOwn()) {
            const std::string name = text::Upper(text::Trim(GetDlgItemText(EditOf(row, ParameterName))));
            isNew = name != parameter.name;
            const FormulaParameter before = parameter;
            parameter.name = name;
            parameter.minimum = typed(Minimum, 0);
            parameter.maximum = std::max(typed(Maximum, 1000), parameter.minimum);
            parameter.step = std::max(typed(Step, 1), 0.0f);
            parameter.standard = std::clamp(typed(Standard, parameter.minimum), parameter.minimum, parameter.maximum);
            if (isNew)
                std::ranges::fill(parameter.values, parameter.standard);
            else
                parameter.TakeValues(before);
        }
        const float current = typed(Current, parameter.standard);
        if (isNew || current != shown)
            parameter.values[m_slot] = std::clamp(current, parameter.minimum, parameter.maximum);
    }
}

// Parameters stand side by side, without the rows that were left empty.
void CFormulaDlg::CloseUpParameters()
{
    tag_INDEXINFO& info = m_formula.info;
    const auto end = std::stable_partition(
        std::begin(info.parameters), std::end(info.parameters), [](const FormulaParameter& one) { return !one.name.empty(); });
    info.parameterCount = static_cast<int>(end - info.parameters);
}

void CFormulaDlg::Take()
{
    TakeParameters();
    CloseUpParameters();
    ShowParameters(); // the rows stand for the same parameters when they are read again
    if (!IsOwn())
        return;
    tag_INDEXINFO& info = m_formula.info;
    info.code = text::Upper(text::Trim(GetDlgItemText(CodeEdit)));
    info.name = text::Trim(GetDlgItemText(NameEdit));
    m_formula.groupName = text::Trim(m_groups.GetWindowText());
    info.flags = IsDlgButtonChecked(OverlayCheck) == BST_CHECKED ? info.flags | OverPriceBars
                                                                 : info.flags & ~static_cast<std::uint32_t>(OverPriceBars);
    const std::string references = GetDlgItemText(ReferenceEdit);
    info.referenceCount = 0;
    for (std::string_view number : text::Split(references, ',')) {
        if (!text::Trim(number).empty() && info.referenceCount < static_cast<int>(std::size(info.references)))
            info.references[info.referenceCount++] = static_cast<float>(text::ToDouble(text::Trim(number)));
    }
    m_formula.text = PlainLines(m_text.GetWindowText());
    info.usageNote = PlainLines(m_usage.GetWindowText());
}

void CFormulaDlg::EnableFor(bool isOwn)
{
    // What can't be changed can still be read; Tab leads past it.
    const auto open = [&](int id) {
        auto* edit = static_cast<CEdit*>(GetDlgItem(id));
        edit->SetReadOnly(!isOwn);
        isOwn ? edit->ModifyStyle(0, WS_TABSTOP) : edit->ModifyStyle(WS_TABSTOP, 0);
    };
    for (int id : { CodeEdit, NameEdit, ReferenceEdit })
        open(id);
    EnableDlgItem(GroupBox, isOwn);
    EnableDlgItem(CheckButton, isOwn);
    EnableDlgItem(OverlayCheck, isOwn && m_formula.info.kind == IndicatorFormula);
    EnableDlgItem(DeleteButton, isOwn && m_formula.info.number >= 0);
    for (int row = 0; row < RowsShown; ++row) {
        for (int column = ParameterName; column < Current; ++column)
            open(EditOf(row, column));
    }
    m_text.SetReadOnly(!isOwn);
    m_usage.SetReadOnly(!isOwn);
}

void CFormulaDlg::OnParameterPage(NMHDR*, LRESULT*)
{
    TakeParameters();
    m_parameterPage = std::max(m_parameterTabs.GetCurSel(), 0);
    ShowParameters();
}

void CFormulaDlg::OnTextPage(NMHDR*, LRESULT*) { ShowTextPage(m_textTabs.GetCurSel()); }

void CFormulaDlg::ShowTextPage(int page)
{
    m_textTabs.SetCurSel(page);
    m_text.ShowWindow(page == 0 ? SW_SHOW : SW_HIDE);
    m_usage.ShowWindow(page == 1 ? SW_SHOW : SW_HIDE);
}

void CFormulaDlg::Say(std::string_view text, bool isFault) { SetDlgItemText(StatusLabel, (isFault ? "× " : "") + std::string(text)); }

// ---- Checking

std::unique_ptr<formula::CFormula> CFormulaDlg::Check()
{
    Take();
    formula::Error error;
    auto compiled = CFormulaBook::Check(m_formula, error);
    Mark(compiled ? nullptr : &error);
    return compiled;
}

// The place of the fault, up to the end of its word, stands out and has the caret.
void CFormulaDlg::Mark(const formula::Error* error)
{
    if (!error)
        return m_text.Mark(0, 0, {});
    const std::string& text = m_formula.text;
    size_t first = std::min(error->at, text.size());
    size_t last = first;
    while (last < text.size() && (text::CharBytes(text, last) == 2 || std::isalnum(static_cast<unsigned char>(text[last]))))
        last += text::CharBytes(text, last);
    last = std::min(std::max(last, first + 1), text.size());
    if (first == last && first > 0) // at the end of the text: the last character
        first = text::PreviousChar(text, first);
    m_text.Mark(static_cast<int>(first), static_cast<int>(last), { .color = GetTheme().window, .ground = GetTheme().warning });
    ShowTextPage(0);
    m_text.SetSel(static_cast<int>(first), static_cast<int>(first));
    m_text.SetFocus();
    Say(text::Format("第%d行第%d列：%s", error->line, error->column, error->text.c_str()), true);
}

void CFormulaDlg::OnCheck()
{
    const auto compiled = Check();
    if (!compiled)
        return;
    const std::string signals = compiled->DescribeSignals(static_cast<FormulaKind>(m_formula.info.kind));
    const char* warning = compiled->usesFuture ? "注意：用到未来数据，历史信号在当时并不存在！" : "";
    Say("测试通过！" + signals + (signals.empty() ? "" : "。") + warning, false);
}

// ---- What is done with the formula

void CFormulaDlg::OnStandardValues()
{
    TakeParameters();
    for (FormulaParameter& parameter : m_formula.info.parameters)
        parameter.values[m_slot] = parameter.standard;
    ShowParameters();
}

bool CFormulaDlg::LosesNothing()
{
    Take();
    return !IsOwn() || WriteFormulas({ m_formula }) == m_before
        || MessageBox("公式已经修改，要放弃修改吗？", "提示", MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2) == IDYES;
}

void CFormulaDlg::OnCopyFormula()
{
    Take();
    tag_INDEXINFO& info = m_formula.info;
    info.status &= NeedsStatistics;
    info.number = -1;
    info.code = m_book.FreeCode(info.kind, info.code);
    Show();
    m_before.clear(); // not kept yet
}

void CFormulaDlg::OnNewFormula()
{
    if (!LosesNothing())
        return;
    const std::uint8_t kind = m_formula.info.kind;
    m_formula = {};
    m_formula.info.kind = kind;
    Show();
    GetDlgItem(CodeEdit)->SetFocus();
}

void CFormulaDlg::OnDeleteFormula()
{
    const std::string question = "确定要删除公式\"" + m_formula.info.code + "\"吗？";
    if (MessageBox(question, "提示", MB_YESNO | MB_ICONQUESTION) != IDYES)
        return;
    if (!m_book.Delete(m_formula.info.kind, m_formula.info.number)) {
        MessageBox("公式删除失败！\n" + files::LastErrorText(), "提示", MB_OK | MB_ICONWARNING);
        return;
    }
    m_isChanged = true;
    EndDialog(IDOK);
}

bool CFormulaDlg::Keep()
{
    tag_INDEXINFO& info = m_formula.info;
    if (!IsFormulaCode(info.code)) {
        Say("名称由字母、数字、汉字、\"-\"和\"_\"组成，不能为空。", true);
        GetDlgItem(CodeEdit)->SetFocus();
        return false;
    }
    const int same = m_book.Find(info.kind, info.code);
    if (same >= 0 && same != info.number) {
        Say("名称\"" + info.code + "\"已经有了，请换一个。", true);
        GetDlgItem(CodeEdit)->SetFocus();
        return false;
    }
    if (!Check() && MessageBox("公式有错误，不能计算。仍要保存吗？", "提示", MB_YESNO | MB_ICONQUESTION) != IDYES)
        return false;
    const int number = m_book.Put(m_formula);
    if (number < 0) {
        const std::string reason = number == CFormulaBook::NotWritten ? files::LastErrorText()
            : m_book.Find(info.kind, info.code) >= 0 ? "另一个程序刚刚保存了同名的公式，请换一个名称。"
                                                     : "公式太多，请先删除不用的公式。";
        MessageBox("公式保存失败！\n" + reason, "提示", MB_OK | MB_ICONWARNING);
        return false;
    }
    info.number = static_cast<std::int16_t>(number);
    return true;
}

void CFormulaDlg::OnOK()
{
    Take();
    if (IsOwn()) {
        const bool isEdited = WriteFormulas({ m_formula }) != m_before;
        if (isEdited && !Keep())
            return;
        m_isChanged |= isEdited;
    }
    tag_INDEXINFO* info = m_book.Get(m_formula.info.kind, m_formula.info.number);
    for (int i = 0; info && i < std::min(info->parameterCount, m_formula.info.parameterCount); ++i) {
        const float value = m_formula.info.parameters[i].values[m_slot];
        m_isChanged |= info->parameters[i].values[m_slot] != value;
        info->parameters[i].values[m_slot] = value;
    }
    m_book.KeepParameters(m_formula.info.kind, m_formula.info.number);
    if (m_isChanged)
        m_book.SaveParameters();
    EndDialog(IDOK);
}

void CFormulaDlg::OnCancel()
{
    if (LosesNothing())
        EndDialog(IDCANCEL);
}
