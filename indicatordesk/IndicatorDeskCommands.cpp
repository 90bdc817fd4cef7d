// New, load, check, save, delete and leave.

#include "indicatordesk/IndicatorDesk.h"

#include "indicatordesk/ScriptFiles.h"
#include "modules/qzvctrl/ScriptErrors.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"

namespace
{

constexpr char ManagerCaption[] = "指标管理", ToolCaption[] = "数据分析工具", EditorCaption[] = "指标编辑器";
constexpr char RenameQuestion[] = "你已重新命名了指标名，\r\n点击\"是\"保存为一个新指标，\r\n或点击\"否\"覆盖原来的指标。";

class CErrMsgDlg : public CDialog
{
public:
    CErrMsgDlg(std::string report, CWnd* parent) : CDialog(Template, parent), m_report(std::move(report)) {}
    void DoDataExchange(CDataExchange* exchange) override { DDX_Text(exchange, ReportEdit, m_report); }

private:
    static constexpr int Template = 21043, ReportEdit = 21046;
    std::string m_report;
};

// Always false, for whoever gives up with it.
bool Refuse(CWnd& teller, std::string_view reason, std::string_view caption)
{
    teller.MessageBox(reason, caption, MB_ICONERROR);
    return false;
}

// True once the script stands at the path. A failure has already been told when it returns false,
// so callers just stop.
bool WriteScriptFile(std::string_view script, std::string_view path, CWnd& teller)
{
    return files::Replace(path, script) || Refuse(teller, files::LastErrorText(), "写入Py脚本文件错误");
}

// Empty for an indicator that isn't the user's, and without a sound script.
std::string KeptFormula(IndicatorContainer& container, const UsrIndex* own)
{
    // A missing or broken script counts as an empty formula and no message is shown, unlike in
    // ReadFormula, so a loop over all records isn't interrupted by it.
    return own ? StripPseudocode(LoadPseudocode(ScriptPath(container, own->scriptName)).value_or("")) : "";
}

// The position in the type list is used as the data type itself, so the list has to keep the order
// of the IndexBase values. Anything outside Integer to Text becomes Unknown.
int MapDataType(int chosen) { return chosen >= IndexBase::Integer && chosen <= IndexBase::Text ? chosen : IndexBase::Unknown; }

} // namespace

std::optional<std::string> ReadFormula(IndicatorContainer& container, const UsrIndex& indicator, CWnd& teller)
{
    const std::optional<std::string> pseudocode = LoadPseudocode(ScriptPath(container, indicator.scriptName));
    // A file that was read but holds no formula is refused too. LastErrorText is asked only when
    // reading failed, as otherwise there is no file error to tell.
    if (pseudocode && !pseudocode->empty())
        return StripPseudocode(*pseudocode);
    Refuse(teller, indicator.name + ": " + (pseudocode ? "脚本文件不完整" : files::LastErrorText()), ManagerCaption);
    return std::nullopt;
}

bool CIndicatorDesk::LoadIndicator(const UsrIndex& indicator)
{
    // The formula is read before any control is touched: if that fails, the form keeps the earlier
    // indicator and its unsaved edits.
    const std::optional<std::string> formula = ReadFormula(m_container, indicator, *this);
    if (formula)
        ShowIndicator(indicator, *formula);
    return formula.has_value();
}

void CIndicatorDesk::ShowIndicator(const IndexBase& fields, std::string_view formula)
{
    SetDlgItemText(NameEdit, fields.name);
    SetDlgItemText(DescriptionEdit, fields.description);
    // An unknown type leaves nothing selected, and ValidateFields then refuses to save until the
    // user picks one.
    m_dataTypes.SetCurSel(MapDataType(fields.dataType) == IndexBase::Unknown ? -1 : fields.dataType);
    m_typedSearch->End();
    m_editor.ShowScript(formula);
    // Has to come last, as it clears m_isChanged: a change notice raised while the controls are
    // filled would otherwise mark the fresh form as edited.
    SetLoaded(fields.name);
}

// Deleting takes the indicator that the list marks: that has to be the one that the form shows.
void CIndicatorDesk::SetLoaded(const std::string& name)
{
    m_loadedName = name;
    m_isChanged = false;
    // Looks the name up in the list, so a new or renamed indicator must already be in the tree.
    m_userList.Mark(name.empty() ? nullptr : FindTreeItem(name, m_userList.GetTree(), nullptr));
}

void CIndicatorDesk::ClearForm()
{
    // A record without a name leaves m_loadedName empty, so the next save adds an indicator and
    // can't count as a renaming.
    IndexBase nothing;
    nothing.dataType = IndexBase::Integer;
    ShowIndicator(nothing, "");
    GotoDlgCtrl(GetDlgItem(NameEdit));
}

bool CIndicatorDesk::MayShowAnother()
{
    const int answer = m_isChanged ? MessageBox("当前指标已更改,是否要保存?", "指标编辑", MB_YESNOCANCEL | MB_ICONQUESTION) : IDNO;
    // Yes goes on only if the save succeeds. Cancel or a failed save leaves the form as it is.
    return answer == IDNO || (answer == IDYES && SaveIndicator());
}

bool CIndicatorDesk::MayLeave()
{
    const int answer = m_isChanged ? MessageBox("指标已经改变,是否保存?", ToolCaption, MB_YESNO | MB_ICONQUESTION) : IDNO;
    return answer == IDNO || (answer == IDYES && SaveIndicator());
}

void CIndicatorDesk::OnNew()
{
    if (MayShowAnother())
        ClearForm();
}

void CIndicatorDesk::OnExit()
{
    if (!MayLeave())
        return;
    // This exit resets LastSaveResult even if MayLeave has just saved, while OnCancel leaves the
    // value of the last save.
    LastSaveResult = 0;
    EndDialog(IDOK);
}

void CIndicatorDesk::OnCancel()
{
    if (MayLeave())
        CDialog::OnCancel();
}

// ---- Deleting

void CIndicatorDesk::OnDelete()
{
    const HTREEITEM node = m_userList.GetCurrentNode();
    const std::string name = node ? m_userList.GetTree().GetItemText(node) : "";
    if (!node || !m_container.Find(name))
        return;
    const std::string users = ListUsersOf(name);
    const std::string question = "是否确定删除" + (users.empty() ? "" : "\r\n引用它的指标将不再有数值: " + users);
    // The order matters: nothing is deleted before the user says yes, and the trees change only
    // after the container has deleted it.
    if (MessageBox(question, "提示", MB_YESNO | MB_ICONWARNING) != IDYES || !DeleteIndicator(name))
        return;
    UpdateListTree(name, {});
    if (name == m_loadedName || !m_isChanged) // edits of another one stay
        ClearForm();
}

bool CIndicatorDesk::DeleteIndicator(const std::string& name)
{
    std::string error;
    return m_container.Delete(name, error) || Refuse(*this, error, ManagerCaption);
}

std::string CIndicatorDesk::ListUsersOf(const std::string& name)
{
    std::vector<IndexBase*> records;
    m_container.GetAll(records);
    std::string users;
    for (const IndexBase* record : records) {
        // Reads the script file of each user indicator again. Names are compared exactly, case
        // included, and a formula that refers to the name twice still lists its indicator once.
        if (std::ranges::count(CollectReferenceNames(KeptFormula(m_container, AsUserIndicator(record))), name) > 0)
            users += (users.empty() ? "" : ", ") + record->name;
    }
    return users;
}

// The formulas that refer to a renamed indicator would show no values any more.
void CIndicatorDesk::FollowNewName(const std::string& oldName, const std::string& newName)
{
    std::vector<IndexBase*> records;
    m_container.GetAll(records);
    for (const IndexBase* record : records) {
        const UsrIndex* own = AsUserIndicator(record);
        const std::string formula = KeptFormula(m_container, own), renamed = RenameReferences(formula, oldName, newName);
        // Also skips records that aren't the user's: their formula is empty before and after, so
        // own is not null below this line.
        if (renamed == formula)
            continue;
        // A copy, so that the name and description passed to Save don't depend on what it does to
        // the record.
        const UsrIndex kept = *own;
        const std::string scriptName = NewScriptName();
        std::string error;
        // The changed formula goes into a new script under a new name and isn't compiled here. If
        // one indicator fails, the user is told and the loop goes on with the next.
        if (WriteScriptFile(BuildScriptText(renamed, scriptName), ScriptPath(m_container, scriptName), *this)
            && !m_container.Save(kept.name, kept.description, kept.dataType, CollectReferenceNames(renamed), scriptName, error))
            Refuse(*this, error, ManagerCaption);
    }
}

void CIndicatorDesk::UpdateListTree(const std::string& oldName, const std::string& newName)
{
    const auto update = [&](TListTree& tree, HTREEITEM parent) {
        // An old name that isn't found in a tree is treated like none: a new name is then added,
        // and without one nothing happens.
        const HTREEITEM node = oldName.empty() ? nullptr : FindTreeItem(oldName, tree, parent);
        if (!node && !newName.empty())
            tree.AddItem(parent, newName);
        else if (node && newName.empty())
            tree.DeleteItem(node);
        else if (node)
            tree.SetItemText(node, newName);
    };
    // Before the node is deleted, or m_currentNode would keep the handle of an item that is gone.
    if (newName.empty())
        m_userList.Mark(nullptr);
    // The user's list has its indicators at the top level, the tree of all has them below its
    // root.
    update(m_userList.GetTree(), nullptr);
    update(m_indicatorList.GetTree(), m_indicatorList.GetTree().GetRoot());
    FillSearchBox();
}

// ---- Checking and saving

void CIndicatorDesk::OnCheckSyntax()
{
    if (CompileFormula())
        MessageBox("表达式编译通过", "编译信息", MB_ICONINFORMATION);
}

std::optional<std::string> CIndicatorDesk::CompileFormula()
{
    const std::string formula = m_editor.GetText();
    if (const std::string_view bad = FindBadReference(formula); !bad.empty()) {
        CErrMsgDlg("引用应写成{指标名_序号}: " + std::string(bad), this).DoModal();
        return std::nullopt;
    }
    // Each attempt writes under a fresh name, so a check or a failed compilation never overwrites
    // the script that a saved indicator uses.
    const std::string scriptName = NewScriptName(), path = ScriptPath(m_container, scriptName);
    const std::string script = BuildScriptText(formula, scriptName);
    if (!WriteScriptFile(script, path, *this))
        return std::nullopt;
    std::string report;
    if (m_container.Compile(CollectReferenceNames(formula), scriptName, report))
        return scriptName;
    // The rewritten report serves both the dialog and GotoFault, so this has to precede them.
    report = WithFormulaLines(report, formula, script);
    CErrMsgDlg(report, this).DoModal();
    DeleteScriptFiles(path);
    m_editor.GotoFault(report);
    return std::nullopt;
}

bool CIndicatorDesk::ValidateFields()
{
    if (GetDlgItemText(NameEdit).empty())
        return Refuse(*this, "指标名不能为空", ToolCaption);
    return m_dataTypes.GetCurSel() >= 0 || Refuse(*this, "指标类型不能为空", ToolCaption);
}

bool CIndicatorDesk::CheckNameConflict(const std::string& name)
{
    std::vector<IndexBase*> records;
    m_container.GetAll(records);
    const bool isTaken = std::ranges::any_of(records, [&](const IndexBase* record) {
        // The loaded indicator can't conflict with itself: with "Ma5" loaded, "MA5" is free unless
        // another user indicator has that name in some case. With "Abc" loaded, "ma5" is refused
        // if "MA5" exists. Indicators that aren't the user's are not compared.
        const bool isAnother = AsUserIndicator(record) && record->name != m_loadedName;
        return isAnother && name != m_loadedName && text::EqualNoCase(record->name, name);
    });
    return !isTaken || Refuse(*this, "新指标的指标名与现有指标名冲突，请修改.", EditorCaption);
}

bool CIndicatorDesk::SaveIndicator()
{
    const std::string name = GetDlgItemText(NameEdit);
    // The fields are checked first, so a missing name or type is told before a script is written.
    const std::optional<std::string> scriptName = ValidateFields() ? CompileFormula() : std::nullopt;
    if (!scriptName || !CheckNameConflict(name))
        return false;
    const bool isRenamed = !m_loadedName.empty() && name != m_loadedName;
    // Only No replaces the old indicator; Yes keeps it and saves the form as a further one.
    const bool replacesOld = isRenamed && MessageBox(RenameQuestion, EditorCaption, MB_YESNO | MB_ICONQUESTION) == IDNO;

    std::string error;
    LastSaveResult = m_container.Save(name, GetDlgItemText(DescriptionEdit), MapDataType(m_dataTypes.GetCurSel()),
        CollectReferenceNames(m_editor.GetText()), *scriptName, error);
    if (!LastSaveResult)
        return Refuse(*this, error, ManagerCaption);

    // The old one goes only now that the new one is safe.
    const bool takesOldPlace = name == m_loadedName || (replacesOld && DeleteIndicator(m_loadedName));
    // With "A" loaded, saving as "A" skips this. Saving as "B" with No deletes A and turns
    // references to A into B. With Yes, or if A can't be deleted, both stay and the references
    // still mean A.
    if (takesOldPlace && isRenamed)
        FollowNewName(m_loadedName, name);
    // m_loadedName still holds the old name here; SetLoaded overwrites it, so it has to follow the
    // tree update.
    UpdateListTree(takesOldPlace ? m_loadedName : "", name);
    SetLoaded(name);
    return true;
}
