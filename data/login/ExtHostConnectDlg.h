#pragma once

// Connects the second host, signs in, and brings the tables and base files of the extended markets up to date. IDOK: all
// of it is there. Until then the old tables stay as they are.

#include "data/controls/ColorProgressCtrl.h"
#include "data/quote/HostFileDownload.h"
#include "data/quote/HostTable.h"
#include "platform/ui/Dialog.h"
#include "platform/ui/KeyGuard.h"

#include <optional>

class CExtHostConnectDlg : public CDialog
{
public:
    static constexpr int IDD = 819;
    explicit CExtHostConnectDlg(CWnd* parent = nullptr) : CDialog(IDD, parent) {}

    int autoConnect = 0;       // as soon as it shows
    bool isUnattended = false; // nobody asked for it: it asks nothing, and where it would wait for the user it ends with Failed
    static constexpr int Failed = IDABORT;

    enum Control { StatusLine = 1224, SettingsButton = 1447, InformationText = 1474, ProgressBar = 1725 };
    enum Timer { ConnectTimer = 512, ReplyTimer = 513 };

    void SetStatusText(std::string_view text);
    bool HasEnded() const { return m_isEnding; }

    bool OnInitDialog() override;
    void OnOK() override;
    void OnCancel() override;
    DECLARE_MESSAGE_MAP()

private:
    void OnShowWindow(bool isShown, unsigned);
    void OnDestroy();
    void OnTimer(std::uintptr_t timer);
    void OnLink(NMHDR* notice, LRESULT*);
    void OnSettings();
    LRESULT OnQuoteConnectDone(WPARAM result, LPARAM channel);
    LRESULT OnQuoteReply(WPARAM channel, LPARAM);
    LRESULT OnLinkLost(WPARAM, LPARAM);

    void ChooseFastestHost(HostTable& hosts);
    void Ask(int tag, const std::function<int()>& request);
    void OnLoginAnswer();
    void OnHostInformation();
    void OnCodePage();
    void OnTimePage();
    void ContinueTable(int tag, int came);
    void RequestTablePage(int tag);
    void RequestBaseFileInfo(int index);
    void CheckBaseFile();
    void StoreChunk();
    void ContinueBaseFile(CHostFileDownload::Step step);
    void Finish();

    void ShowProgress(std::string_view what, int percent);
    void Stop(std::string_view status); // the link is closed, the user may act
    void GiveUp(std::string_view status);
    void Fail(std::string_view status); // another try may help
    void AskRetry();
    void WaitForUser(); // from now on the dialog takes the keys
    void End(int result);

    CColorProgressCtrl m_progress;
    CRichEditCtrl m_information;
    CHostFileDownload m_download;
    std::uint16_t m_requestId = 0;
    bool m_firstShow = true;
    bool m_isBusy = false; // from the press to the end of its attempt
    bool m_isEnding = false;
    bool m_probeHosts = false;
    bool m_hasNewTables = false;
    int m_retryCount = 0;
    int m_received = 0; // rows of the table in transfer
    int m_baseFile = -1;
    std::optional<CKeysForLater> m_pageKeys; // while it connects by itself
};
