#pragma once

// The manager of the user's indicators: their list and the tree of all indicators at the left, one of them and its formula at the right.

#include "indicatordesk/WndUserIndex.h"
#include "modules/api/IndicatorDesk.h"
#include "modules/qzvctrl/ScriptEditor.h"
#include "modules/qzvctrl/TypedSearch.h"
#include "platform/ui/Dialog.h"

class CIndicatorDesk : public CDialog
{
public:
    enum Control {
        NameEdit = 21012,
        DataTypeList = 21013,
        DescriptionEdit = 21014,
        Editor = 21602,
        UserList = 21702,
        SearchEdit = 21901,
        IndicatorList = 23003,
        NewButton = 23004,
        DeleteButton = 23005,
        SaveButton = 23006,
        CheckButton = 23008,
        ExitButton = 23009,
        LowerSaveButton = 23010,
    };

    explicit CIndicatorDesk(IndicatorContainer& container);
    bool OnInitDialog() override;
    bool PreTranslateMessage(MSG* message) override;
    void OnCancel() override;

    int LastSaveResult = 0;

    DECLARE_MESSAGE_MAP()

private:
    // The window
    CRect InPixels(CRect dialogUnits) const;
    void FillIndicatorTrees();
    void FillSearchBox();
    void OnDestroy();

    // References
    LRESULT OnListActivate(WPARAM node, LPARAM list);
    LRESULT OnSearchPicked(WPARAM name, LPARAM);
    void OnSearchTextChanged();
    void OnEditorNotice(NMHDR* header, LRESULT*);
    void OnFieldChanged() { m_isChanged = true; }

    // Commands
    void OnNew();
    void OnDelete();
    void OnSave() { SaveIndicator(); }
    void OnCheckSyntax();
    void OnExit();

    bool LoadIndicator(const UsrIndex& indicator);
    void ShowIndicator(const IndexBase& fields, std::string_view formula); // as the loaded one; without a name as a new one
    void SetLoaded(const std::string& name);
    void ClearForm();
    bool MayShowAnother();
    bool MayLeave();
    bool SaveIndicator();
    bool ValidateFields();
    std::optional<std::string> CompileFormula(); // the name of its new script; what went wrong has been told
    bool CheckNameConflict(const std::string& name);
    bool DeleteIndicator(const std::string& name);
    std::string ListUsersOf(const std::string& name); // the indicators whose formulas refer to it
    void FollowNewName(const std::string& oldName, const std::string& newName);
    void UpdateListTree(const std::string& oldName, const std::string& newName); // no old one: it is added; no new one: removed

    IndicatorContainer& m_container;
    CWndUserIndex m_userList { OwnIndicatorsCaption };
    CWndUserIndex m_indicatorList { "指标列表" };
    CScriptEditor m_editor;
    CComboBox m_dataTypes;
    CEdit m_searchEdit;
    std::unique_ptr<VSearchBox, SearchBoxDeleter> m_searchBox;
    std::optional<CTypedSearch> m_typedSearch;
    std::string m_loadedName; // empty for an indicator that was never saved
    bool m_isChanged = false;
};

const UsrIndex* AsUserIndicator(const IndexBase* record);
std::optional<std::string> ReadFormula(IndicatorContainer& container, const UsrIndex& indicator, CWnd& teller); // or tells why not

HTREEITEM FindTreeItem(std::string_view text, const TListTree& tree, HTREEITEM parent); // among its children; null: the top level
