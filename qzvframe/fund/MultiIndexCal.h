#pragma once

// The dialog in which the user writes, checks, looks at and deletes indicators of his own.

#include "modules/qzvctrl/ScriptEditor.h"
#include "modules/qzvctrl/TypedSearch.h"
#include "platform/ui/Dialog.h"
#include "qzvframe/fund/IndexWnd.h"
#include "qzvframe/fund/ScriptFile.h"

class CMultiIndexCal : public CDialog
{
public:
    explicit CMultiIndexCal(CIndexWnd& pane);

    bool PreTranslateMessage(MSG* message) override;

    DECLARE_MESSAGE_MAP()

private:
    bool OnInitDialog() override;
    void CreateTrees();
    void CreateEditor();
    CRect PlaceOf(int id) const;
    void FillUserTree();

    LRESULT OnSystemItemActivated(WPARAM item, LPARAM);
    LRESULT OnUserItemActivated(WPARAM item, LPARAM);
    LRESULT OnSearchPicked(WPARAM name, LPARAM);
    void InsertReference(const std::string& key);
    void OnPinyinChanged();
    void OnCharacterAdded(NMHDR* header, LRESULT*);
    void OnCaretMoved(NMHDR*, LRESULT*) { m_typedSearch->OnCaretMoved(); }

    void OnNew();
    void OnDelete();
    void OnCheckSyntax();
    void OnOK() override;
    const char* FindFaultOfName(const UserIndicator& indicator) const;
    UserIndicator ReadControls() const;
    bool CheckSyntax(UserIndicator& indicator);
    bool TestScript(const UserIndicator& indicator, const std::string& path, std::string& error) const;

    const CIndexWnd& m_pane;
    const SysIndex& m_index;
    UserIndicatorList& m_userIndicators;
    Calculator m_calculator = MakeCalculator();

    std::unique_ptr<CSwitchEx> m_tabBar;
    std::unique_ptr<TListTree> m_userTree;
    std::unique_ptr<TListTree> m_systemTree;
    CIndicatorItems m_items;
    CComboBox m_dataTypes;
    CScriptEditor m_editor;
    std::unique_ptr<VSearchBox, SearchBoxDeleter> m_searchBox;
    std::optional<CTypedSearch> m_typedSearch;
};
