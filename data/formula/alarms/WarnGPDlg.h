#pragma once
// The window that lists what the radar or the alarms have noticed, newest first.

#include "data/formula/alarms/WarnEngine.h"
#include "data/frame/ModelessDialogs.h"
#include "data/manage/InstrumentListCtrl.h"
#include "platform/ui/Ui.h"

class CWarnGPDlg : public CDialog, public OutlivesLogin
{
public:
    static constexpr int IDD = 263;
    enum Control { AnalyseButton = 16, SwitchButton = 19, SettingsButton = 38, SignalList = 1025, SaveButton = 1917 };

    CWarnGPDlg(WarnList mode, CWnd* owner) : CDialog(IDD, owner), m_mode(mode) {}
    bool Create(CWnd* owner) { return CDialog::Create(IDD, owner); }

    void Fill();
    void Renumber(const InstrumentHolder::Numbering& numberOf) override;

    bool OnInitDialog() override;
    bool PreTranslateMessage(MSG* message) override;
    void OnOK() override;
    void OnCancel() override { OnOK(); }

    DECLARE_MESSAGE_MAP()

private:
    bool IsRadar() const { return m_mode == WarnList::Radar; }
    void RestorePlace();
    void Arrange();
    void AddRow(const RadarSignalRecord& signal, const CodeRecord& code);
    int FindRow(const RadarSignalRecord& signal) const;
    bool HasHost() const;
    void ShowState();

    LRESULT OnSignal(WPARAM, LPARAM);
    LRESULT OnLeaveRow(WPARAM, LPARAM);
    LRESULT OnRefreshViews(WPARAM, LPARAM);
    void OnDestroy();
    void OnTimer(std::uintptr_t);
    void OnSize(unsigned, int, int) { Arrange(); }
    void OnGetMinMaxInfo(MINMAXINFO* limits);
    void OnSwitch();
    void OnAnalyse();
    void OnDoubleClick(NMHDR*, LRESULT*) { OnAnalyse(); }
    void OnSettings();
    void OnSave();
    void OnSaveAsBlock();
    void OnExport();

    WarnList m_mode;
    CListCtrl m_list;
    CImageList m_images;
    std::vector<RadarSignalRecord> m_rows;
    bool m_hasNewSignal = false;
};

// One of each may be open.
struct CRadarListDlg : CWarnGPDlg
{
    explicit CRadarListDlg(CWnd* owner) : CWarnGPDlg(WarnList::Radar, owner) {}
};

struct CConditionListDlg : CWarnGPDlg
{
    explicit CConditionListDlg(CWnd* owner) : CWarnGPDlg(WarnList::Conditions, owner) {}
};
