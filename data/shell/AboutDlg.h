#pragma once

#include "data/controls/CreditsScrollDlg.h"
#include "data/controls/LinkLabel.h"

class CAboutDlg : public CDialog
{
public:
    static constexpr int IDD = 100;
    explicit CAboutDlg(CWnd* parent = nullptr) : CDialog(IDD, parent) {}
    bool OnInitDialog() override;
    DECLARE_MESSAGE_MAP()

private:
    void OnTeam(); // the credits take the place of the notice, and give it back

    CLinkLabel m_link;
    std::unique_ptr<CCreditsScrollDlg> m_credits;
};
