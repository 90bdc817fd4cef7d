#pragma once

// The credits of the about box: lines that rise one after the other, and begin anew at the end.

#include "platform/ui/Dialog.h"

class CCreditsScrollDlg : public CDialog
{
public:
    explicit CCreditsScrollDlg(CWnd* parent = nullptr) : CDialog(430, parent) {}
    bool Create(CWnd* parent) { return CDialog::Create(430, parent); }
    bool OnInitDialog() override;
    int GetScrolled() const { return m_scrolled; }

    DECLARE_MESSAGE_MAP()

protected:
    void OnTimer(std::uintptr_t id);
    void OnPaint();
    bool OnEraseBkgnd(CDC*) { return true; }

private:
    int m_scrolled = 0; // pixels since the first line came in
};
