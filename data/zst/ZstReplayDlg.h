#pragma once

// Steps the replay of a page's intraday chart by hand, or plays it.

#include "platform/ui/Dialog.h"

// The wParam of WM_ZST_REPLAYSTEP.
enum ZstReplayStep : WPARAM { ReplayToFirst, ReplayBack, ReplayForward, ReplayToLast, ReplayNextMinute };

class CZstReplayDlg : public CDialog
{
public:
    static constexpr int IDD = 515;
    enum Control { FirstButton = 24, BackButton = 34, ForwardButton = 39, LastButton = 41, PlayCheck = 1412, SpeedEdit = 1724 };
    static constexpr int PlayTimer = 8756;

    explicit CZstReplayDlg(CWnd* page);

    void DoDataExchange(CDataExchange* exchange) override;
    bool OnInitDialog() override;
    void OnOK() override; // ends the replay; the next step begins it again
    void OnCancel() override;
    DECLARE_MESSAGE_MAP()

private:
    void OnPlay();
    void OnTimer(std::uintptr_t timer);
    void OnFirst() { Step(ReplayToFirst); }
    void OnBack() { Step(ReplayBack); }
    void OnForward() { Step(ReplayForward); }
    void OnLast() { Step(ReplayToLast); }
    void Step(ZstReplayStep step) const;
    void ShowPlaying(bool isPlaying);
    void EndReplay() const;

    HWND m_page;
    unsigned m_speed;
    bool m_play = false;
    unsigned m_tickCount = 0; // since the last step
};
