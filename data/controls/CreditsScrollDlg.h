#pragma once

// The credits of the about box: lines that rise one after the other, and begin anew at the end.

#include "platform/ui/Dialog.h"

class CCreditsScrollDlg : public CDialog
{
public:
    static constexpr int IDD = 430;
    explicit CCreditsScrollDlg(CWnd* parent = nullptr) : CDialog(IDD, parent) {}
    bool Create(CWnd* parent) { return CDialog::Create(IDD, parent); }
    bool OnInitDialog() override;

    DECLARE_MESSAGE_MAP()

protected:
    void OnTimer(std::uintptr_t id);
    void OnPaint();
    bool OnEraseBkgnd(CDC*) { return true; }

private:
    int m_scrolled = 0; // pixels since the first line came in
};
