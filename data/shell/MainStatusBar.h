#pragma once

// The status bar of the main frame: the user's indexes, the hosts that the program is linked to, and the host's clock.

#include "data/info/tickers/StatusTickers.h"
#include "data/shell/StatusMarquee.h"
#include "platform/ui/ControlBar.h"

class CMainStatusBar : public CStatusBar
{
public:
    enum PaneIndex { MarqueePane, WizardPane, AlarmPane, HostPane, SecondHostPane, ClockPane };

    void CreateMain(CFrameWnd* frame);
    void FollowSettings();
    void ShowState(); // of the links and the clock
    void RefreshMarquee() { m_marquee.Invalidate(); }

protected:
    CRect GetPanesRect() const override; // below the tickers
    void OnSize(unsigned, int, int) { PlaceMarquee(); }
    void OnPaint();
    LRESULT OnRollSettings(WPARAM, LPARAM);
    LRESULT OnRollTitles(WPARAM content, LPARAM);
    void OnLButtonDown(unsigned, CPoint at);
    DECLARE_MESSAGE_MAP()

private:
    void ShowAlarms();
    void ShowPane(PaneIndex pane, std::string_view text, bool isCalm);
    void PlaceMarquee();

    CStatusTickers m_tickers;
    CStatusMarquee m_marquee;
};
