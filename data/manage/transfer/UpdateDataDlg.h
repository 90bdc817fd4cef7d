#pragma once

// Fetches one file from a quote host, unless the local one is the same.

#include "data/quote/HostFileDownload.h"
#include "data/pages/unit/LostWindowReplies.h"
#include "platform/ui/Dialog.h"

struct PendingDownload
{
    enum Mode { FundArchive = 2, DataFile = 3, DataPack = 4, ExtendedDataFile = 5 };
    Mode mode = FundArchive; // which knows its names itself
    std::string remoteName;
    std::string localPath;
};
inline PendingDownload g_pendingDownload; // what CommandUpdatePendingFile fetches
inline bool FundUpdateDone = false;

class CUpdateDataDlg : public CDialog
{
public:
    static constexpr int IDD = 652;
    explicit CUpdateDataDlg(PendingDownload file, CWnd* parent = nullptr) : CDialog(IDD, parent), m_file(std::move(file)) {}

    bool OnInitDialog() override; // it ends with IDOK when the local file is the host's

    DECLARE_MESSAGE_MAP()

private:
    int GetChannel() const { return m_file.mode == PendingDownload::ExtendedDataFile; }
    void Ask();
    void Send();
    LRESULT OnQuoteReply(WPARAM channel, LPARAM);
    void OnTimer(std::uintptr_t timer);

    PendingDownload m_file;
    CHostFileDownload m_download;
    CProgressCtrl m_progress;
    std::uint16_t m_requestId = 0;
    int m_link = 0; // the number of the one that was asked: it may break and be back between two looks of the timer
    CLostWindowReplies m_lostReplies;
    bool m_isSizeKnown = false;
};

bool UpdateDataFile(const PendingDownload& file); // false also without a link, or while another one is on its way
void UpdateFundArchiveOnce();                     // before fund data are shown
