#pragma once

// Two threads of the main frame. The session watch keeps the user's advanced-quote session alive and notices a login from
// elsewhere. The urgent-notice thread asks a host once, over a link of its own, for its notice and for upgrades. Both
// reach windows only by messages, and end at once when they are stopped.

#include "data/quote/LinkWindows.h"
#include "modules/usersync/UserSync.h"
#include "modules/utilkit/Network.h"
#include "modules/wire/Requests.h"

#include <condition_variable>
#include <mutex>
#include <optional>
#include <string>
#include <thread>
#include <vector>

class CSessionWatch
{
public:
    struct User
    {
        std::string name;
        std::string password;
        bool isFirstVerification = false;
        std::string clientName;
        int setting = 0;
        int shanghaiPush = 0; // his rights
        int shenzhenPush = 0;
        bool wantsNotices = true;
    };

    ~CSessionWatch() { Stop(); }

    void Start(HWND frame, IUserSync& service, const User& user); // without a name nothing is watched
    void Stop();
    bool IsRunning() const { return m_running; }

    bool IsSessionActive() const { return m_active; }
    void PublishNotice(std::string notice); // in one of the next rounds
    bool IsPublishing() const { return m_running && m_publishing; }

    // Every minute: whether the watch has gone round since; a frozen check counts as a lost session.
    bool TakeCheckedMark() { return m_checked.exchange(false); }

    static inline int roundMilliseconds = 1000; // tests are in a hurry

private:
    enum class Next { Sleep, AtOnce };
    void Run();
    Next Round(int number);
    Next CheckSession(int number);
    void SendNotice();
    void FetchNotice();
    void EndSession(std::string_view message);
    int Ask(std::string_view message, std::uint32_t type); // on the user-interface thread; 0 when the watch is stopped meanwhile

    HWND m_frame = 0;
    IUserSync* m_service = nullptr;
    User m_user;
    std::atomic<bool> m_active = false;
    std::atomic<bool> m_checked = false;
    std::atomic<bool> m_running = false;
    std::atomic<bool> m_publishing = false;

    // Also held by questions that are still on the screen when the watch has ended.
    struct Shared
    {
        std::mutex lock;
        std::condition_variable changed;
        bool stop = false;
        std::string notice;
    };
    const std::shared_ptr<Shared> m_shared = std::make_shared<Shared>();
    std::thread m_thread;
};

inline CSessionWatch g_sessionWatch;

class CUrgentNoticeThread
{
public:
    struct Task
    {
        struct Host
        {
            std::string address;
            int port;
        };
        std::vector<Host> hosts;                                 // the primary one and the next
        bool wantsNotice = true;                                 // NoUrgent is off
        std::optional<wire::PassInfoRequest> upgradeQuestion {}; // AutoupFromLevel1
        ProxySettings proxy {};                                  // a copy: a new login reads the settings while the thread runs
    };

    ~CUrgentNoticeThread() { Stop(); }

    void Start(HWND frame, const Task& task);
    void Stop();

private:
    void Run(HWND frame, const Task& task);
    int Connect(const Task& task);
    void FetchNotice(int socket, HWND frame);
    void FetchUpgrade(int socket, HWND frame, const wire::PassInfoRequest& question);

    network::CStopSignal m_stop;
    std::thread m_thread;
};

inline CUrgentNoticeThread g_urgentNoticeThread;
