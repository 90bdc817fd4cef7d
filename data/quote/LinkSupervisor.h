#pragma once

// What the main frame does for the two quote links: it keeps them alive, brings them back and hands each reply to the
// window that asked. The frame passes on its timers and messages; without a frame, a test does.

#include "data/quote/QuoteProtocol.h"

#include <functional>
#include <map>
#include <vector>

// What signs the main host in again after a lost link; the login leaves it here.
struct QuoteLogin
{
    bool byType30 = true;
    std::string user;
    std::string password;
};

// What the frame does when the supervisor asks. Functions may be left out.
struct LinkFrame
{
    std::function<std::vector<HWND>(int kind, bool isPush)> views;             // open views that a reply of this window kind is for
    std::function<void(int channel)> linkRestored;                             // refresh what is on the screen
    std::function<void(std::string_view reason)> goOffline;                    // the user is told; the tries go on, a few minutes apart
    std::function<void(std::string_view why)> askForLogin;                     // the host no longer accepts the old login
    std::function<void(int kind)> showUrgentNotice;                            // 0 the host's notice, 3 its note
    std::function<void(int channel, int tag)> frameReply;                      // replies to the frame's other requests, by tag
    std::function<void(std::string_view text, int seconds)> showPassingNotice; // closes by itself
    std::function<void()> cancelDownload;
    std::function<void()> startPreOpenTimer;          // then WM_QUOTE_RECONNECT for channel 0
    std::function<bool(int mode)> runDsConnectDialog; // modal; true when the second host is connected
    std::function<int()> notifyViews;                 // grids read their tabs and lists anew; how many views did
    int lastAttempt = 5;                              // to reach the main host, before the terminal counts as offline
    bool isEnding = false;
    bool isVisible = true;
};

class CLinkSupervisor
{
public:
    enum Timer { RefreshTimer = 1, SendTimer = 4, ReconnectTimer = 5, IdleTimer = 6 };
    static constexpr int Periods[][2] = { { RefreshTimer, 5000 }, { SendTimer, 100 }, { ReconnectTimer, 10000 }, { IdleTimer, 1000 } };

    enum FrameTag {
        SerialsTag = 40, // on channel 1 the sign of life
        PushTag = 41,
        StatusQuotesTag = 42,
        NoticeTag = 47,
        NoteTag = 48,
        ExtLoginTag = 101,
        SessionTag = 111,
        LoginTag = 116,
        LoginAltTag = 123,
        ServerInfoTag = 147,
    };

    CLinkSupervisor();
    ~CLinkSupervisor();

    LinkFrame frame;
    QuoteLogin login;
    bool ExtHostAsked = false;       // the user closed the second host's dialog: no page opens it again until that host was connected
    bool IsAskingForExtHost = false; // pages that are painted anew while it begins want that host as well

    void OnTimer(int timer);

    // The messages of the same names.
    void OnQuoteConnectDone(int result, int channel);
    void OnQuoteReconnect(int channel);
    void OnQuoteConnClosed();
    void OnQuoteReply(int channel);

    // One of the frame's own requests; its reply comes back by its tag.
    bool Request(int tag, const std::function<int()>& request, bool background = false); // false: the link is busy
    void RequestStatusQuotes();
    void RenewSession(); // over the standing link, as the host's day and tables may have changed
    const ServerInfo& GetServerInfo() const { return m_serverInfo; } // of the last such login

    void ResetAttempts() { m_attempts = 0; } // the user has signed in, or left

    // A link that was closed, by whoever: tells the user and starts the way back.
    void ShowDisconnectNotice(int channel);

    // Windows that wait for replies to requests with ids of their kind; a kind without a receiver drops them.
    void SetReceiver(int kind, HWND window) { m_receivers[kind] = window; }

private:
    void SendDueStatusQuotes();
    void CheckReconnect(int channel);
    void CountIdle(int channel);
    void CheckSessionWatch();
    void GoOffline();
    void OnFrameReply(int tag);
    void OnSecondHostReply(int tag);
    bool TakeLoginReply(int channel, int tag);
    void RequestLoginStep(int tag);
    void ContinueLogin(int tag);

    std::map<int, HWND> m_receivers;
    std::uint16_t m_requestId = 0;
    int m_awaitedLoginTag[2] = {}; // by link; 0: no step of a login is under way
    int m_dueLoginTag = 0;         // the main host's link has refused it
    int m_refreshTicks = 0;
    bool m_areSerialsDue = false;
    bool m_areStatusQuotesDue[2] = {}; // by link
    int m_reconnectTicks = 0;
    int m_attempts = 0; // since the last login
    std::uint64_t m_attemptAt[2] = {};
    ServerInfo m_serverInfo;
};

inline CLinkSupervisor* g_linkSupervisor = nullptr; // the main frame's; null while there is none

// The second host's connect dialog, when that host is wanted and not there yet: 1 when it is connected now. Shown becomes 0
// when the user closed the dialog without it.
int ConnectExtMarketHost(int mode, int* shown);
bool OfferExtMarketHost(); // the same for a page that needs it: a user who has declined is not asked again by the next one
inline bool g_commandWaitsForDsHost = false; // command 9351 follows a successful connect

int NotifyViewsReconnected();
