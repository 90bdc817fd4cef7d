#pragma once

// A message about the lost main link. It closes itself when that is back or after some seconds, and shows how many are left.

#include "data/controls/ColorLabel.h"
#include "platform/ui/Dialog.h"

class CAutoCloseMsgDlg : public CDialog
{
public:
    static constexpr int IDD = 625;
    explicit CAutoCloseMsgDlg(CWnd* parent = nullptr) : CDialog(IDD, parent) {}

    std::string message;
    int secondsLeft = 60; // 0: it stays until the user closes it

protected:
    bool OnInitDialog() override;
    void OnTimer(std::uintptr_t timer);
    DECLARE_MESSAGE_MAP()

private:
    CColorLabel m_countdown;
    CColorLabel m_text;
};
