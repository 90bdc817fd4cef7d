#pragma once

// The half of the main frame that lives with the hosts: timers, replies, lost links, a new login, and the messages that
// other rooms send to the frame.

#include "data/quote/LinkSupervisor.h"
#include "data/quote/RefreshQueue.h"
#include "data/shell/ModuleFrame.h"
#include "data/store/RefreshChecks.h"

#include <vector>

class CHostFrame : public CModuleFrame
{
public:
    // Beside the timers of the links, which their supervisor names, and those of the rooms.
    enum Timer { DayTimer = 2, ClockTimer = 7, PreOpenTimer = 101 };

    void GoOnline();  // after a login: the second host, and what the hosts have to say
    bool OnRelogin(); // tables and pages, after a new login; false: the program ends

    // The login once more: by the user, or without a question, as before or to the host that he has just chosen.
    enum class SignIn { ByUser, Quietly, ToUsersHost };
    int SignInAnew(SignIn how); // how its dialog ended: IDOK when it worked

    virtual void RefreshStatusMarquee() = 0; // its instruments or colours have changed

    bool asksBeforeLeaving = true;
    bool isUnattended = false; // as on a tour: the second host is connected without a question, or not at all

    static inline std::uint64_t awayMilliseconds = 3'600'000; // without a key or the mouse the user has left; tests are in a hurry
    static inline int lookSeconds = 180;                      // beside a dialog, before he has forgotten it

protected:
    void StartLife();                // once the window and its bars exist
    virtual void UpdateStatus() = 0; // the links or the clock have changed
    virtual void OnClock() = 0;      // every second

    LRESULT DefWindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;
    void OnTimer(std::uintptr_t timer);
    void OnDestroy();

    // The links
    LRESULT OnConnectDone(WPARAM result, LPARAM channel);
    LRESULT OnReconnect(WPARAM, LPARAM channel);
    LRESULT OnArmReconnectTimer(WPARAM, LPARAM);
    void EndPreOpenPause();
    LRESULT OnConnectionClosed(WPARAM, LPARAM);
    LRESULT OnReply(WPARAM channel, LPARAM);
    void OnConnect();
    void OnConnectExtended();
    void OnUpdateConnectExtended(CCmdUI* ui);
    void OnUpdateDisconnect(CCmdUI* ui);
    void OnDisconnect();
    void OnLinkOffline();

    // What other rooms ask for (HostFrameMessages.cpp)
    LRESULT OnFetchList(WPARAM list, LPARAM lParam);
    LRESULT OnForwardToGrid(WPARAM wParam, LPARAM lParam);
    LRESULT OnRefreshViews(WPARAM wParam, LPARAM lParam);
    LRESULT OnStatusQuotes(WPARAM, LPARAM);
    LRESULT OnPushDone(WPARAM, LPARAM);
    LRESULT OnRequestPageQuotes(WPARAM, LPARAM);
    LRESULT OnRefreshStatistics(WPARAM kind, LPARAM);
    void OnRefreshQuotes();
    static constexpr LPARAM RoutineNotice = 1; // of the day, which the user may have seen
    LRESULT OnShowUrgentNotice(WPARAM kind, LPARAM routine);
    LRESULT OnCheckUpgrade(WPARAM, LPARAM);
    LRESULT OnShellFunction(WPARAM pane, LPARAM value);
    LRESULT OnMinesChanged(WPARAM wParam, LPARAM lParam);
    LRESULT OnNoticesChanged(WPARAM wParam, LPARAM lParam);
    LRESULT OnTitlesReady(WPARAM wParam, LPARAM lParam);
    DECLARE_MESSAGE_MAP()

private:
    void SignInWhenFree();
    void StartSessionWatch(); // of advanced quotes
    void StartUrgentNotice(); // asks for the host's notice and for upgrades, once
    void SetUpLinks();
    void CloseLink(int channel);
    void OnLinkRestored(int channel);
    bool RunExtHostDialog(int mode);
    void ConnectExtHostQuietly();
    void FollowSession();
    bool IsWorking() const;
    bool IsUserBusy() const;
    bool MayInterruptUser() const;
    bool WaitsForUser(std::uint32_t message, WPARAM wParam = 0, LPARAM lParam = 0); // it comes again when he has time for it
    void SendWaitingMessages();
    bool HasHostBegunAnew();
    void NoteDayChecked(); // a login has just brought the host's tables
    void CheckDay();
    void CheckDayWithoutUser();
    void AskForNewDay();
    void LeaveWithoutTables();
    RefreshEnd RefreshList(std::initializer_list<RefreshKind> kinds);

    CLinkSupervisor m_links;
    CQuoteRefreshQueue m_refreshQueue;
    int m_isQuoteLinkLive = -1;         // -1: pages may have been opened before the session was watched
    int m_checkedDay = 0;               // the tables are known to be the host's of this day
    bool m_areTablesOld = false;        // the next quiet moment brings new ones
    std::uint64_t m_nextSignIn[2] = {}; // by link
    int m_secondsBeside = 0;            // the user has gone on beside the dialog that holds up the new day
    std::string m_indexes;              // of the status bar
    double m_tradedByIndexes = 0;
    std::vector<MSG> m_messagesForLater; // their windows would come while the user types
    std::string m_refusal;               // why the host asks for a new login
    bool m_isSigningIn = false;
    bool m_isLoginDue = false; // the user was busy when it was asked for
    bool m_areTablesChanging = false;
    bool m_hasAskedForNotice = false;
};
