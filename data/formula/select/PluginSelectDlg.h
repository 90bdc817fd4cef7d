#pragma once

// Screening by the rule of a library in the folder "plugin". A library is loaded to be listed and for a run, and no longer.

#include "data/formula/select/ScreeningDlg.h"
#include "modules/api/ScreeningPlugIn.h"

class CPluginSelectDlg : public CScreeningDlg
{
public:
    static constexpr int IDD = 458;
    enum Control {
        PeriodCombo = 1106,
        FirstLabel = 1115,
        FirstEdit = 1121,
        FirstSpin = 1127,
        StartPicker = 1237,
        EndPicker = 1238,
        PluginList = 1367,
        RefreshButton = 1372,
        AllDataRadio = 1374,
        SpanRadio = 1375,
    };

    explicit CPluginSelectDlg(CWnd* frame) : CScreeningDlg(IDD, frame) {}

    void DoDataExchange(CDataExchange* exchange) override;
    bool OnInitDialog() override;
    DECLARE_MESSAGE_MAP()

private:
    struct Plugin
    {
        std::string path;
        PluginInfo info;
    };

    void LoadPluginList();
    void OnPluginChanged(NMHDR*, LRESULT*);
    void ShowPluginParams();
    int GetParameterCount() const;
    void ChangeParameter(int row, int by); // within its limits
    void OnParamSpin(int id, NMHDR* notice, LRESULT* answer);
    void OnParamKillFocus(int id) { ChangeParameter(id - FirstEdit, 0); }
    void OnPeriodChanged();
    void OnRangeModeChanged();

    void RunScreening() override;
    std::string ReadSettings() const override;
    std::optional<IndexList> RunPluginScreening(const IndexList& candidates);

    std::vector<Plugin> m_plugins;
    int m_selected = -1;

    CListCtrl m_list;
    CComboBox m_periods;
    CDateTimeCtrl m_start;
    CDateTimeCtrl m_end;
};
