#pragma once

#include "data/quote/HostProbe.h"
#include "platform/ui/Dialog.h"
#include "platform/ui/Lists.h"

#include <memory>
#include <mutex>
#include <optional>
#include <thread>
#include <vector>

// Asks every quote host and trade centre how busy it is; the user takes the fastest, or another one.
class CHostSpeedTestDlg : public CDialog
{
public:
    explicit CHostSpeedTestDlg(CWnd* parent = nullptr);
    ~CHostSpeedTestDlg() override;

    enum Control { HostResults = 1001, StatusText = 1002, AgainButton = 1003 };

    bool OnInitDialog() override;
    void OnOK() override; // the chosen host becomes the preferred one; after a trade centre the dialog stays open
    std::string GetHostName() const { return std::string(text::Field(m_hosts.name[m_hosts.primaryHost])); }
    DECLARE_MESSAGE_MAP()

protected:
    void OnTimer(std::uintptr_t);
    void OnDestroy() { Stop(); }
    void OnAgain();
    void OnChosen(NMHDR* notice, LRESULT* result);
    void OnDoubleClick(NMHDR*, LRESULT*) { OnOK(); }

private:
    struct Row
    {
        const HostTable* table;
        int host;

        bool IsTradeCentre() const { return table == &WtHosts; }
    };

    void AddRows(const HostTable& table, const char* kind);
    void Start();
    void Stop();
    void ShowResults();

    HostTable& m_hosts;
    CListCtrl m_list;
    std::vector<Row> m_rows;
    bool m_isUsersChoice = false;

    // Of the running test; each host has a thread.
    std::vector<std::thread> m_threads;
    std::unique_ptr<network::CStopSignal> m_stop;
    std::mutex m_lock;
    std::vector<std::optional<HostProbeResult>> m_results;
};
