#include "data/shell/AboutDlg.h"

#include "data/bridge/ModuleEntries.h"
#include "data/frame/FrameCommand.h"
#include "data/frame/TourStop.h"
#include "data/ids/FrameCommands.h"
#include "data/quote/MainConfig.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/MainSettings.h"

namespace
{

enum Control { ProductLabel = 1001, VersionLabel, NoticeLabel, LinkText, TeamButton = 1602 };
constexpr int noticeControls[] = { ProductLabel, VersionLabel, NoticeLabel, LinkText };

} // namespace

BEGIN_MESSAGE_MAP(CAboutDlg, CDialog)
    ON_COMMAND(TeamButton, OnTeam)
END_MESSAGE_MAP()

bool CAboutDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    SetWindowText("关于" + g_state.productName);
    SetDlgItemText(ProductLabel, g_state.productFullName);
    std::string version = std::string("版本 ") + ProgramVersion;
    if (std::string ofReports; GetThisMoudleVersion)
        version += "    报表引擎 " + *GetThisMoudleVersion(&ofReports);
    SetDlgItemText(VersionLabel, version);
    ShowDlgItem(TeamButton, !GetEditionNumber("Version", "NoCredits"));
    m_link.SubclassDlgItem(LinkText, this);
    m_link.SetUrl(g_mainConfig.aboutAddress);
    m_link.SetWindowText(g_mainConfig.aboutAddress);
    return true;
}

void CAboutDlg::OnTeam()
{
    const bool showsCredits = !m_credits;
    m_credits.reset();
    if (showsCredits) {
        constexpr int border = 8;
        m_credits = std::make_unique<CCreditsScrollDlg>(this);
        m_credits->Create(this);
        m_credits->MoveWindow({ { border, border }, m_credits->GetClientRect().Size() });
        m_credits->ShowWindow(SW_SHOW);
    }
    for (const int id : noticeControls)
        GetDlgItem(id)->ShowWindow(showsCredits ? SW_HIDE : SW_SHOW);
    SetDlgItemText(TeamButton, showsCredits ? "版权信息" : "协作团队");
}

static const FrameCommand showsAbout(CommandAbout, [](CWnd& frame) { CAboutDlg(&frame).DoModal(); });

static const TourStop aboutStop(1000, "about", [](CTour& tour) { return tour.InDialog<CAboutDlg>(CommandAbout); });
