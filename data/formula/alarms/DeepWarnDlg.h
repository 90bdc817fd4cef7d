#pragma once
// The main-force monitor: what the host has noticed of big money, in a window of its own.

#include "data/frame/ModelessDialogs.h"
#include "data/pages/DeepWarn.h"
#include "platform/ui/Ui.h"

class CDeepWarnDlg : public CDialog, public OutlivesLogin
{
public:
    static constexpr int IDD = 11008;
    explicit CDeepWarnDlg(CWnd* owner) : CDialog(IDD, owner), m_list(true, false) {}
    bool Create(CWnd* owner) { return CDialog::Create(IDD, owner); }

    const CDeepWarnList& GetList() const { return m_list; }
    void Refilter();

    bool OnInitDialog() override;
    bool PreTranslateMessage(MSG* message) override;
    void OnOK() override {}
    void OnCancel() override;

    DECLARE_MESSAGE_MAP()

private:
    void MoveSelection(int rows);
    int GetRowsPerPage() const;

    void OnDestroy();
    void OnPaint();
    void OnSize(unsigned, int, int) { Invalidate(); }
    void OnTimer(std::uintptr_t);
    void OnLButtonDown(unsigned, CPoint at);
    void OnLButtonDblClk(unsigned, CPoint at);
    LRESULT OnLeaveRow(WPARAM, LPARAM);
    LRESULT OnRefreshViews(WPARAM, LPARAM);
    bool OnMouseWheel(unsigned, short delta, CPoint);

    CDeepWarnList m_list;
    int m_currentIndex = -1; // both as they were when the list was filtered
    size_t m_recordCount = 0;
};
