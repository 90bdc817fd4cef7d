#pragma once

#include "data/quote/HostProbe.h"
#include "platform/ui/Dialog.h"
#include "platform/ui/Lists.h"

#include <memory>
#include <mutex>
#include <optional>
#include <thread>
#include <vector>

// Asks every host how busy it is; the user takes the fastest, or another one.
class CHostSpeedTestDlg : public CDialog
{
public:
    explicit CHostSpeedTestDlg(CWnd* parent = nullptr);
    ~CHostSpeedTestDlg() override;

    enum Control { HostResults = 1001, StatusText = 1002, AgainButton = 1003 };

    bool OnInitDialog() override;
    void OnOK() override; // the chosen host becomes the preferred one
    DECLARE_MESSAGE_MAP()

protected:
    void OnTimer(std::uintptr_t);
    void OnDestroy() { Stop(); }
    void OnAgain();
    void OnChosen(NMHDR* notice, LRESULT* result);
    void OnDoubleClick(NMHDR*, LRESULT*) { OnOK(); }

private:
    void Start();
    void Stop();
    void ShowResults();

    HostTable& m_hosts;
    CListCtrl m_list;
    bool m_isUsersChoice = false;

    // Of the running test; each host has a thread.
    std::vector<int> m_tested; // hosts, by row
    std::vector<std::thread> m_threads;
    std::unique_ptr<network::CStopSignal> m_stop;
    std::mutex m_lock;
    std::vector<std::optional<HostProbeResult>> m_results;
};
