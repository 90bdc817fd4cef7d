#include "qzvframe/fund/MultiIndexCal.h"

#include "modules/qzvctrl/ScriptErrors.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "qzvframe/common/ReportQuery.h"
#include "qzvframe/fund/ErrMsgDlg.h"
#include "qzvframe/fund/FundIds.h"

namespace
{

constexpr int CalculatorDialog = 2728;
constexpr int UserTreePlace = 3090;
constexpr int SystemTreePlace = 3091;

constexpr unsigned WM_SYSTEM_ITEM_ACTIVATED = 3034;
constexpr unsigned WM_SYSTEM_ITEM_SELECTED = 3035;
constexpr unsigned WM_SEARCH_PICKED = 3036;
constexpr unsigned WM_USER_ITEM_ACTIVATED = 3037;
constexpr unsigned WM_USER_ITEM_SELECTED = 3038;

constexpr int UsualDataType = 3;
constexpr int EditorMargin = 10;
constexpr int GroupTitleHeight = 20;

} // namespace

BEGIN_MESSAGE_MAP(CMultiIndexCal, CDialog)
    ON_MESSAGE(WM_SYSTEM_ITEM_ACTIVATED, OnSystemItemActivated)
    ON_MESSAGE(WM_USER_ITEM_ACTIVATED, OnUserItemActivated)
    ON_MESSAGE(WM_SEARCH_PICKED, OnSearchPicked)
    ON_EN_CHANGE(PinyinEditId, OnPinyinChanged)
    ON_NOTIFY(SCN_CHARADDED, FormulaEditorId, OnCharacterAdded)
    ON_NOTIFY(SCN_UPDATEUI, FormulaEditorId, OnCaretMoved)
    ON_COMMAND(CommandNewIndicator, OnNew)
    ON_COMMAND(CommandDeleteIndicator, OnDelete)
    ON_COMMAND(CommandSaveIndicator, OnOK)
    ON_COMMAND(CommandCheckSyntax, OnCheckSyntax)
END_MESSAGE_MAP()

CMultiIndexCal::CMultiIndexCal(CIndexWnd& pane)
    : CDialog(CalculatorDialog, &pane), m_pane(pane), m_index(pane.GetIndicators()), m_userIndicators(pane.GetUserIndicators())
{}

bool CMultiIndexCal::OnInitDialog()
{
    CDialog::OnInitDialog();
    CenterWindow(m_pParentWnd->GetTopLevelParent());
    m_searchBox.reset(CreateSearchBox(this, &SearchBoxSize, WM_SEARCH_PICKED, 1));
    m_typedSearch.emplace(m_editor, *m_searchBox);
    CreateTrees();
    CreateEditor();
    m_dataTypes.SubclassDlgItem(DataTypeListId, this);
    for (const UserDataType& type : UserDataTypes)
        m_dataTypes.AddString(type.name);
    OnNew();
    return false;
}

CRect CMultiIndexCal::PlaceOf(int id) const
{
    CRect place;
    GetDlgItem(id)->GetWindowRect(&place);
    ScreenToClient(&place);
    return place;
}

void CMultiIndexCal::CreateTrees()
{
    CRect upper = PlaceOf(UserTreePlace);
    m_tabBar = CreateTabBar(this, UserTabBarId, { { "我的指标", CommandUserTab } });
    m_tabBar->MoveWindow(upper.left, upper.top, upper.Width(), TabBarHeight);
    upper.top += TabBarHeight;
    m_userTree = TListTree::CreatTListTree(this, upper, PaneStyle | WS_BORDER, UserTreeId);
    m_userTree->SetNotify(m_hWnd, WM_USER_ITEM_ACTIVATED, WM_USER_ITEM_SELECTED);
    FillUserTree();

    m_systemTree = TListTree::CreatTListTree(this, PlaceOf(SystemTreePlace), PaneStyle | WS_BORDER, SystemTreeId);
    m_systemTree->SetNotify(m_hWnd, WM_SYSTEM_ITEM_ACTIVATED, WM_SYSTEM_ITEM_SELECTED);
    m_items.Fill(m_index, *m_systemTree, m_searchBox.get());
}

void CMultiIndexCal::CreateEditor()
{
    CRect place = PlaceOf(FormulaGroupId);
    place.DeflateRect(EditorMargin, GroupTitleHeight, EditorMargin, EditorMargin);
    m_editor.Create(place, this, FormulaEditorId);
}

void CMultiIndexCal::FillUserTree()
{
    m_userTree->DeleteAllItems();
    for (const UserIndicator& indicator : m_userIndicators.GetAll())
        m_userTree->AddItem(nullptr, indicator.Name);
}

// ---- References

bool CMultiIndexCal::PreTranslateMessage(MSG* message)
{
    if (m_typedSearch->TranslateMessage(message))
        return true;
    const bool wouldClose = message->message == WM_KEYDOWN && (message->wParam == VK_RETURN || message->wParam == VK_ESCAPE);
    if (wouldClose && message->hwnd != m_editor.m_hWnd && !m_dataTypes.GetDroppedState())
        return true; // a slip of the finger would throw the formula away
    return CDialog::PreTranslateMessage(message);
}

void CMultiIndexCal::OnCharacterAdded(NMHDR* header, LRESULT*)
{
    m_typedSearch->OnCharacterAdded(reinterpret_cast<SCNotification*>(header)->ch);
}

void CMultiIndexCal::OnPinyinChanged()
{
    m_typedSearch->End();
    const std::string pinyin = GetDlgItemText(PinyinEditId);
    if (pinyin.empty())
        return;
    CRect edit;
    GetDlgItem(PinyinEditId)->GetWindowRect(&edit);
    m_searchBox->Search(pinyin, edit.TopLeft(), false);
}

LRESULT CMultiIndexCal::OnSystemItemActivated(WPARAM item, LPARAM)
{
    m_typedSearch->End();
    if (const SysIndicatorRec* indicator = m_items.IndicatorOf(reinterpret_cast<HTREEITEM>(item)))
        InsertReference(indicator->Key());
    return 0;
}

LRESULT CMultiIndexCal::OnSearchPicked(WPARAM name, LPARAM)
{
    const std::string key(PickedName(name));
    if (HTREEITEM item = m_items.ItemOf(key)) {
        m_systemTree->GoToItem(item);
        InsertReference(key);
        SetDlgItemText(PinyinEditId, {});
    }
    m_typedSearch->End();
    return 0;
}

void CMultiIndexCal::InsertReference(const std::string& key)
{
    const std::string formula = m_editor.GetText();
    if (std::ranges::count(FindReferences(formula), key) > 0)
        return ShowNotice(this, "该指标已添加!");
    m_typedSearch->Insert("{" + key + "}");
}

// ---- The user's indicators

LRESULT CMultiIndexCal::OnUserItemActivated(WPARAM item, LPARAM)
{
    const UserIndicator* indicator = item ? m_userIndicators.Find(m_userTree->GetItemText(reinterpret_cast<HTREEITEM>(item))) : nullptr;
    if (!indicator)
        return 0;
    SetDlgItemText(NameEditId, indicator->Name);
    SetDlgItemText(AliasEditId, indicator->Alias);
    m_dataTypes.SetCurSel(indicator->DataType);
    m_editor.ShowScript(indicator->PseudoCode);
    return 0;
}

void CMultiIndexCal::OnNew()
{
    for (const int edit : { NameEditId, AliasEditId, PinyinEditId })
        SetDlgItemText(edit, {});
    m_dataTypes.SetCurSel(UsualDataType);
    m_editor.ShowScript({});
    m_userTree->SelectItem(nullptr);
    m_typedSearch->End();
}

void CMultiIndexCal::OnDelete()
{
    HTREEITEM item = m_userTree->GetSelectedItem();
    if (!item)
        return ShowNotice(this, "请选中指标");
    const std::string name = m_userTree->GetItemText(item);
    std::string question = "确认要删除指标" + name + "吗?";
    if (const std::vector<std::string> templates = m_pane.TemplatesWith(name); !templates.empty())
        question += "\n以下方案使用了该指标:\n" + JoinTexts(templates, "\n");
    if (MessageBox(question, NoticeCaption, MB_OKCANCEL | MB_ICONQUESTION) != IDOK)
        return;
    if (!m_userIndicators.Remove(name))
        return ShowNotice(this, "删除指标失败!\n" + files::LastErrorText());
    OnNew();
    FillUserTree();
    CIndexWnd::RefreshUserIndicators();
}

void CMultiIndexCal::OnCheckSyntax()
{
    UserIndicator indicator = ReadControls();
    if (CheckSyntax(indicator))
        MessageBox("表达式编译通过", "编译信息", MB_ICONINFORMATION);
}

void CMultiIndexCal::OnOK()
{
    UserIndicator indicator = ReadControls();
    if (indicator.PseudoCode.empty())
        return;
    if (const char* fault = FindFaultOfName(indicator))
        return ShowNotice(this, fault);
    if (!CheckSyntax(indicator))
        return;
    if (!m_userIndicators.Add(indicator))
        return ShowNotice(this, "保存指标失败!\n" + files::LastErrorText());
    OnNew();
    FillUserTree();
    CIndexWnd::RefreshUserIndicators();
}

UserIndicator CMultiIndexCal::ReadControls() const
{
    constexpr std::string_view unkept = " \t\"'"; // by a settings file, at the ends of a value
    const std::string formula = text::Replace(text::Replace(m_editor.GetText(), "\r\n", "\n"), "\r", "\n");
    return {
        .Name = std::string(text::Trim(GetDlgItemText(NameEditId), unkept)),
        .Alias = std::string(text::Trim(GetDlgItemText(AliasEditId), unkept)),
        .DataType = m_dataTypes.GetCurSel(),
        .Refs = FindReferences(formula),
        .PseudoCode = formula,
    };
}

const char* CMultiIndexCal::FindFaultOfName(const UserIndicator& indicator) const
{
    if (indicator.Name.empty() || indicator.Alias.empty())
        return "指标名称或指标ID不能为空!";
    if (text::FindAnyOf(indicator.Name, "{}") != std::string::npos)
        return "指标名称中不能包含'{'和'}'符号!";
    if (text::Find(indicator.Name, '$') != std::string::npos) // it parts the names in a template
        return "指标名称中不能包含'$'符号!";
    if (m_userIndicators.Find(indicator.Name))
        return "自定义指标重名，请重新设定名称!";
    if (m_index.Find(indicator.Name))
        return "指标与原始指标同名，请重新设定名称!";
    return nullptr;
}

// Writes the script and tries it. One that passes becomes the indicator's code file.
bool CMultiIndexCal::CheckSyntax(UserIndicator& indicator)
{
    const auto refuse = [this](std::string_view error) {
        CErrMsgDlg(this, error).DoModal();
        m_editor.GotoFault(error);
        return false;
    };
    if (indicator.Refs.empty())
        return refuse("表达式中没有引用任何指标");
    for (const std::string& key : indicator.Refs) {
        if (!m_index.Find(key))
            return refuse("未定义指标");
    }

    const std::string name = NewScriptName();
    const std::string path = m_userIndicators.ScriptPath(name);
    if (!WriteScriptFile(this, path, BuildScriptText(indicator.PseudoCode, name)))
        return false;
    if (std::string error; !TestScript(indicator, path, error)) {
        DeleteScriptFiles(path);
        return refuse(WithFormulaLines(error, indicator.PseudoCode, BuildScriptText(indicator.PseudoCode, {})));
    }
    indicator.CodeFile = name;
    return true;
}

// With ones, and with numbers that rise and that fall, since a formula may divide by a difference or take its root. One good run is enough.
bool CMultiIndexCal::TestScript(const UserIndicator& indicator, const std::string& path, std::string& error) const
{
    const int count = static_cast<int>(indicator.Refs.size());
    std::vector<CalcValue> ones, rising, falling;
    for (int place = 0; place < count; ++place) {
        const int valueType = m_index.Find(indicator.Refs[static_cast<size_t>(place)])->ValueType();
        const auto makeValue = [valueType](int number) {
            constexpr int dayInTheYearZero = 101, year = 10000;
            const int date = (2000 + number) * year + dayInTheYearZero;
            return MakeParameter(valueType, std::to_string(valueType == ValueDate ? date : number));
        };
        const int other = count - 1 - place;
        ones.push_back(makeValue(1));
        rising.push_back(makeValue(1 + place * place));
        falling.push_back(makeValue(1 + other * other));
    }

    const auto outcomes = RunScript(m_calculator, path, { ones, rising, falling }, indicator.ResultType().resultType, error);
    if (!outcomes)
        return false;
    error = outcomes->front().error;
    return std::ranges::any_of(*outcomes, &std::string::empty, &CalcOutcome::error);
}
