#pragma once

// The status bar of the main frame: the user's indexes, the hosts that the program is linked to, and the host's clock.

#include "data/shell/StatusMarquee.h"
#include "platform/ui/ControlBar.h"

class CMainStatusBar : public CStatusBar
{
public:
    enum PaneIndex { MarqueePane, HostPane, SecondHostPane, ClockPane };

    void CreateMain(CFrameWnd* frame);
    void FollowSettings();
    void ShowState(); // of the links and the clock
    void RefreshMarquee() { m_marquee.Invalidate(); }

protected:
    void OnSize(unsigned, int, int) { PlaceMarquee(); }
    DECLARE_MESSAGE_MAP()

private:
    void ShowLink(PaneIndex pane, std::string_view text, bool isUp);
    void PlaceMarquee();

    CStatusMarquee m_marquee;
};
