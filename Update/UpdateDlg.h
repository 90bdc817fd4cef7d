#pragma once

// The updater's window: a progress bar, a last word, then the start of the configured program. Closing it earlier ends the
// updater and leaves the installation as it was.

#include "Update/UpdateJob.h"
#include "platform/ui/Dialog.h"

constexpr std::uint32_t WM_UPDATE_SKIPPED = 1025; // wParam: the UpdateOutcome
constexpr std::uint32_t WM_UPDATE_FINISHED = 1026;

class CAboutDlg : public CDialog
{
public:
    enum { IDD = 100 };
    explicit CAboutDlg(CWnd* parent) : CDialog(IDD, parent) {}
};

class CUpdateDlg : public CDialog
{
public:
    enum { IDD = 102, ProgressBar = 1000, StepLabel = 1001, AmountLabel = 1002, CommandAbout = 16 };

    CUpdateDlg(std::string folder, PatcherApi patcher);

    DECLARE_MESSAGE_MAP()

private:
    bool OnInitDialog() override;
    void OnOK() override {} // Return, pressed twice on the question before, is no wish to stop
    void DoDataExchange(CDataExchange* exchange) override;
    void ReadSettings();
    static void UpdateWorker(HWND window, std::shared_ptr<CUpdateJob> job);

    void OnSysCommand(unsigned command, LPARAM place);
    LRESULT OnDownloadProgress(WPARAM, LPARAM bytes);
    LRESULT OnUpdateSkipped(WPARAM outcome, LPARAM);
    LRESULT OnUpdateFinished(WPARAM, LPARAM);
    LRESULT OnPatcherMissing(WPARAM, LPARAM);

    void EndWith(UpdateOutcome outcome);
    void StartClient();

    std::string m_folder;
    PatcherApi m_patcher;
    UpdateSettings m_settings;         // as they were at the start
    std::shared_ptr<CUpdateJob> m_job; // the worker may outlive the window
    CProgressCtrl m_progress;
    std::int64_t m_receivedBytes = 0;
};
