#pragma once

// From which day on, or up to which, K-lines are adjusted for ex-rights. OK makes it the program's choice.

#include "platform/ui/Dialog.h"

class CAdjustDateDlg : public CDialog
{
public:
    explicit CAdjustDateDlg(CWnd* parent = nullptr);
    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange* exchange) override;
    void OnOK() override;

private:
    CDateTimeCtrl m_date;
    int m_direction; // 0 forward, 1 backward
    bool m_volumes;
};
