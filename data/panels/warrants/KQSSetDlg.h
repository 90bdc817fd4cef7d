#pragma once

// Which of the two windows of order books opens, and whether the page follows it.

#include "platform/ui/Dialog.h"

class CKQSSetDlg : public CDialog
{
public:
    static constexpr int IDD = 11010;
    enum Control { FiveLevelsRadio = 1373, TenLevelsRadio = 1374, FollowCheck = 1996 };
    explicit CKQSSetDlg(CWnd* parent = nullptr) : CDialog(IDD, parent) {}

    bool OnInitDialog() override;
    void OnOK() override;
    DECLARE_MESSAGE_MAP()

private:
    void OnLevels() { GetDlgItem(FollowCheck)->EnableWindow(IsDlgButtonChecked(FiveLevelsRadio)); }
};
