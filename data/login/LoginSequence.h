#pragma once

// From a link that stands to a terminal with fresh tables: each reply of the host asks for the next one.
//
//     sequence.Begin(login);         once the link's workers run
//     if (sequence.IsDue(header))    with each WM_QUOTE_REPLY of a request of the login
//         sequence.TakeReply();
//     sequence.Stop();               when the link is closed: what still comes is void
//
// It has no window. The three functions tell how far it is and how it ended.

#include "data/login/PostLoginFiles.h"
#include "data/login/TableRefresh.h"
#include "data/quote/HostFileDownload.h"
#include "data/quote/LinkSupervisor.h"

#include <functional>
#include <string>
#include <vector>

struct LoginEnd
{
    enum Kind {
        Done,
        Failed,   // another try may help
        Hopeless, // it won't
    } kind = Done;
    std::string status;                  // for the status line
    std::string notice;                  // for a message box; empty: none
    std::uint32_t icon = MB_ICONWARNING; // of that
};

class CLoginSequence
{
public:
    static inline unsigned stepMilliseconds = 20000; // a host that is silent for so long ends the login

    std::function<void(std::string_view text)> onStatus;
    std::function<void(int percent)> onProgress;
    std::function<void(const LoginEnd& end)> onEnd;

    void Begin(const QuoteLogin& login);
    bool IsDue(const ReplyHeader& header) const;
    void TakeReply();
    void Stop() { m_awaitedStep = 0; }

    bool IsWaiting() const { return m_awaitedStep != 0; }
    unsigned GetPatience() const; // milliseconds, for the reply that is due

private:
    void Ask(int tag, const std::function<int()>& request);
    void Fail(std::string_view status, std::string_view notice = {});
    void GiveUp(std::string_view notice, std::uint32_t icon);

    // One step after the other, each named by the tag of its request
    void OnLoginAnswer(bool isAccepted, const std::string& refusal);
    void OnLoginAltAnswer();
    void OnServerInfo();
    void OnSessionKeys();
    void StartPostLoginStep(int step);
    void OnPostLoginFile(bool isInfo);
    void StepDone(int step);
    void OnCodeCount(int market);
    void RequestCodePage(int market);
    void OnCodePage(int market);
    int SendFinanceBatch();
    int SendCapitalChangeBatch();
    void SendUpdates();
    void OnFinance();
    void OnCapitalChanges();
    void FinishTables();

    std::uint16_t m_requestId = 0;
    int m_awaitedStep = 0; // the tag of the reply that is due; 0: none
    int m_postLoginStep = -1;
    std::vector<PostLoginFile> m_files;
    CHostFileDownload m_download;
    CTableRefresh m_tables;
};
