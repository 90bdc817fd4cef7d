/*
 * Runs the dialog in which indicators are picked, searched and edited. OnInitDialog creates the
 * controls, then fills two trees and the search box from the container's records. Activating an
 * item in the whole list inserts a reference to it into the editor, while the user's own list
 * loads the indicator for editing. The search edit and m_typedSearch, which follows the editor's
 * notices, share one search box; its pick arrives as WM_SEARCH_PICKED and becomes a reference too.
 * m_typedSearch is built on that box, so it is made after it and reset before it.
 */
#include "indicatordesk/IndicatorDesk.h"

#include "indicatordesk/ScriptFiles.h"
#include "platform/base/Text.h"

namespace
{

constexpr int ManagerDialog = 21001;
constexpr unsigned WM_SEARCH_PICKED = 1027;

constexpr CRect UserListPlace(7, 7, 129, 95), IndicatorListPlace(7, 117, 129, 303), EditorPlace(141, 116, 463, 297);
constexpr const char* DataTypeNames[] = { "整数", "浮点", "日期", "字符串" };

std::vector<IndexBase*> AllOf(IndicatorContainer& container)
{
    std::vector<IndexBase*> records;
    container.GetAll(records);
    // Callers dereference the records without a check, so nulls are dropped here.
    std::erase(records, nullptr);
    return records;
}

// Brings the user indicators that have a group to the front in reverse order and leaves the others
// in theirs: A, x, B, y with A and B grouped becomes B, A, x, y. The tree's folders are then made
// in that order.
void ReorderGroupedUserIndicators(std::vector<IndexBase*>& records)
{
    const auto others = std::ranges::stable_partition(records, [](const IndexBase* record) {
        const auto* own = dynamic_cast<const UsrIndex*>(record);
        return own && !own->group.empty();
    });
    std::reverse(records.begin(), others.begin());
}

// Makes the folders of a path where they are missing.
class CFolders
{
public:
    explicit CFolders(TListTree& tree) : m_tree(tree) {}

    // Group "A\B" makes folder A and B below it; a later "A\C" finds A in the map and adds only C.
    // Empty parts, as from a doubled backslash, are skipped, and a group without any other part
    // places nothing.
    void Place(std::string_view group, std::string_view name)
    {
        HTREEITEM parent = nullptr;
        for (const std::string_view part : text::Split(group, '\\')) {
            if (part.empty())
                continue;
            // The parent is part of the key, so folders of the same name under different parents
            // stay apart. A new key starts as null, which is the sign to create the folder.
            HTREEITEM& folder = m_folders[{ parent, std::string(part) }];
            parent = folder = folder ? folder : m_tree.AddFolder(parent, part);
        }
        if (parent)
            m_tree.AddItem(parent, name);
    }

private:
    TListTree& m_tree;
    std::map<std::pair<HTREEITEM, std::string>, HTREEITEM> m_folders;
};

HTREEITEM FirstBelow(const TListTree& tree, HTREEITEM parent) { return parent ? tree.GetChildItem(parent) : tree.GetRootItem(); }

// Searches depth first for an item without children. Items at the top level never match, because
// folder is null there. The recursion passes a real item each time; a null would start again at
// the root.
HTREEITEM FindIndicator(std::string_view name, const TListTree& tree, HTREEITEM folder = nullptr)
{
    for (HTREEITEM item = FirstBelow(tree, folder); item; item = tree.GetNextSiblingItem(item)) {
        if (folder && !tree.GetChildItem(item) && tree.GetItemText(item) == name)
            return item;
        if (HTREEITEM found = FindIndicator(name, tree, item))
            return found;
    }
    return nullptr;
}

} // namespace

// Looks through one level only, without descending; a null parent means the top level, and null
// comes back when no text matches.
HTREEITEM FindTreeItem(std::string_view text, const TListTree& tree, HTREEITEM parent)
{
    HTREEITEM item = FirstBelow(tree, parent);
    while (item && tree.GetItemText(item) != text)
        item = tree.GetNextSiblingItem(item);
    return item;
}

const UsrIndex* AsUserIndicator(const IndexBase* record)
{
    // Both the kind and the actual type must agree; a null record passes through as null, so the
    // result of Find can be handed in directly.
    return record && record->kind == IndexBase::User ? dynamic_cast<const UsrIndex*>(record) : nullptr;
}

BEGIN_MESSAGE_MAP(CIndicatorDesk, CDialog)
    ON_WM_DESTROY()
    ON_EN_CHANGE(SearchEdit, OnSearchTextChanged)
    ON_EN_CHANGE(NameEdit, OnFieldChanged)
    ON_EN_CHANGE(DescriptionEdit, OnFieldChanged)
    ON_CBN_SELCHANGE(DataTypeList, OnFieldChanged)
    ON_COMMAND(NewButton, OnNew)
    ON_COMMAND(DeleteButton, OnDelete)
    ON_COMMAND(SaveButton, OnSave)
    ON_COMMAND(LowerSaveButton, OnSave)
    ON_COMMAND(CheckButton, OnCheckSyntax)
    ON_COMMAND(ExitButton, OnExit)
    ON_MESSAGE(WM_LIST_ACTIVATE, OnListActivate)
    ON_MESSAGE(WM_SEARCH_PICKED, OnSearchPicked)
    ON_NOTIFY(SCN_CHARADDED, Editor, OnEditorNotice)
    ON_NOTIFY(SCN_UPDATEUI, Editor, OnEditorNotice)
    ON_NOTIFY(SCN_MODIFIED, Editor, OnEditorNotice)
END_MESSAGE_MAP()

CIndicatorDesk::CIndicatorDesk(IndicatorContainer& container) : CDialog(ManagerDialog), m_container(container) {}

bool CIndicatorDesk::OnInitDialog()
{
    CDialog::OnInitDialog();
    m_dataTypes.SubclassDlgItem(DataTypeList, this);
    for (const char* name : DataTypeNames)
        m_dataTypes.AddString(name);
    m_searchEdit.SubclassDlgItem(SearchEdit, this);
    m_searchEdit.SetCueBanner("拼音搜索");
    m_searchBox.reset(CreateSearchBox(this, &SearchBoxSize, WM_SEARCH_PICKED, 1));
    m_typedSearch.emplace(m_editor, *m_searchBox);

    m_editor.Create(InPixels(EditorPlace), this, Editor);
    m_userList.Create(InPixels(UserListPlace), this, UserList);
    m_indicatorList.Create(InPixels(IndicatorListPlace), this, IndicatorList);
    FillIndicatorTrees();
    FillSearchBox();
    ClearForm();
    // False tells the dialog manager not to set the focus itself.
    return false;
}

CRect CIndicatorDesk::InPixels(CRect dialogUnits) const
{
    MapDialogRect(&dialogUnits);
    return dialogUnits;
}

void CIndicatorDesk::FillIndicatorTrees()
{
    std::vector<IndexBase*> records = AllOf(m_container);
    ReorderGroupedUserIndicators(records);
    TListTree& tree = m_indicatorList.GetTree();
    const HTREEITEM ownFolder = tree.AddFolder(nullptr, OwnIndicatorsCaption);
    HTREEITEM quoteFolder = nullptr;
    CFolders folders(tree);
    for (const IndexBase* record : records) {
        const UsrIndex* own = AsUserIndicator(record);
        const auto* system = record->kind == IndexBase::System ? dynamic_cast<const SysIndex*>(record) : nullptr;
        // An indicator of the user's without a group appears in both trees; with a group it goes
        // into folders of the whole list only, as system records do.
        if (own && own->group.empty()) {
            tree.AddItem(ownFolder, record->name);
            m_userList.GetTree().AddItem(nullptr, record->name);
        } else if (own || system) {
            folders.Place(own ? own->group : system->group, record->name);
        } else if (record->kind == IndexBase::Quote && dynamic_cast<const HqIndex*>(record)) {
            // Made at the first quote record, so that no empty folder shows when there are none.
            quoteFolder = quoteFolder ? quoteFolder : tree.AddFolder(nullptr, "即时行情");
            tree.AddItem(quoteFolder, record->name);
        }
    }
}

void CIndicatorDesk::FillSearchBox()
{
    m_searchBox->ClearItems();
    for (const IndexBase* record : AllOf(m_container)) {
        if (!record->name.empty())
            m_searchBox->AddItem(record->name);
    }
}

void CIndicatorDesk::OnDestroy()
{
    CleanScriptFolder(m_container, m_container.GetScriptFolder());
    m_typedSearch.reset();
    m_searchBox.reset();
}

// ---- References

bool CIndicatorDesk::PreTranslateMessage(MSG* message)
{
    if (m_typedSearch && m_typedSearch->TranslateMessage(message))
        return true;
    // A slip of the finger must not close the dialog.
    const bool wouldClose = message->message == WM_KEYDOWN && (message->wParam == VK_RETURN || message->wParam == VK_ESCAPE);
    // The editor needs both keys for itself, and an open data type list needs them to close, so
    // these two cases go on to the normal handling.
    if (wouldClose && message->hwnd != m_editor.m_hWnd && !m_dataTypes.GetDroppedState())
        return true;
    return CDialog::PreTranslateMessage(message);
}

LRESULT CIndicatorDesk::OnListActivate(WPARAM node, LPARAM list)
{
    const auto item = reinterpret_cast<HTREEITEM>(node);
    const TListTree& tree = (list == OwnList ? m_userList : m_indicatorList).GetTree();
    // An item with children is a folder. An empty folder has none, but is still turned away unless
    // the container knows a record by its caption.
    if (!item || tree.GetChildItem(item) || !m_container.Find(tree.GetItemText(item)))
        return false;
    if (list == WholeList) {
        // A search still open from typing in the editor is ended before the reference goes in.
        m_typedSearch->End();
        m_typedSearch->Insert(MakeReferenceToken(tree.GetItemText(item), m_editor.GetText()));
        return true;
    }
    // The form may hold unsaved changes, so nothing is loaded until this agrees.
    if (!MayShowAnother())
        return false;
    const UsrIndex* indicator = AsUserIndicator(m_container.Find(tree.GetItemText(item))); // the save may have renamed it
    return indicator && LoadIndicator(*indicator);
}

LRESULT CIndicatorDesk::OnSearchPicked(WPARAM name, LPARAM)
{
    const std::string picked(PickedName(name));
    // An empty pick inserts nothing and only ends the search; the result tells a null parameter
    // (-1) from one that held an empty name (0).
    if (picked.empty()) {
        m_typedSearch->End();
        return name ? 0 : -1;
    }
    m_typedSearch->Insert(MakeReferenceToken(picked, m_editor.GetText()));
    // Emptying the edit raises EN_CHANGE, so OnSearchTextChanged runs and ends the search; finding
    // no text, it does not start another.
    m_searchEdit.SetWindowText({});
    if (HTREEITEM item = FindIndicator(picked, m_indicatorList.GetTree()))
        m_indicatorList.GetTree().GoToItem(item);
    return 0;
}

void CIndicatorDesk::OnSearchTextChanged()
{
    // The box is shared with the editor's search, which has to end before this one takes it over.
    m_typedSearch->End();
    CRect place;
    m_searchEdit.GetWindowRect(&place);
    if (const std::string initials = m_searchEdit.GetWindowText(); !initials.empty())
        m_searchBox->Search(initials, place.TopLeft(), false);
}

void CIndicatorDesk::OnEditorNotice(NMHDR* header, LRESULT*)
{
    const auto& notice = *reinterpret_cast<SCNotification*>(header);
    // A parent gets WM_DESTROY before its children do, so the editor can still send notices after
    // OnDestroy has reset m_typedSearch.
    if (!m_typedSearch)
        return;
    switch (header->code) {
    case SCN_CHARADDED: return m_typedSearch->OnCharacterAdded(notice.ch);
    case SCN_MODIFIED: return OnFieldChanged();
    case SCN_UPDATEUI: return m_typedSearch->OnCaretMoved();
    }
}
