/*
 * Declares a modal dialog that works on its own copy of the settings, loaded when it is
 * constructed, so that leaving without OK drops the changes.
 */
#pragma once

// The settings of the distribution of costs. OK writes them.

#include "data/panels/chips/ChipSettings.h"
#include "platform/ui/Dialog.h"
#include "platform/ui/Lists.h"

class CCbSetDlg : public CDialog
{
public:
    static constexpr int IDD = 567;
    enum Control {
        EvenRadio = 1172,
        DecayEdit = 2009,
        WindowTabs = 1109,
        WindowList = 2930,
        DaysEdit = 2934,
        AddButton = 1013,
        RemoveButton = 1091
    };

    explicit CCbSetDlg(CWnd* parent = nullptr) : CDialog(IDD, parent) {}

    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange* exchange) override;
    void OnOK() override;
    DECLARE_MESSAGE_MAP()

private:
    void OnTabChanged(NMHDR*, LRESULT*) { FillList(0); }
    void OnAdd();
    void OnRemove();
    void FillList(int selection);
    std::vector<int>& Windows(); // of the tab in front
    void Refuse(std::string_view reason);

    ChipSettings m_settings = ChipSettings::Load();
    // Initialised from m_settings, so it must stay declared below it. 0 selects EvenRadio, the
    // first of the group.
    int m_form = m_settings.isTriangular;
    CTabCtrl m_tabs;
    CListBox m_list;
};
