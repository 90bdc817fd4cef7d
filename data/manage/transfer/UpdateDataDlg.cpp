/*
 * Fetches one file from a quote host in a modal dialog, asking first for its information and then
 * for chunk after chunk, each request sent from the reply to the one before. One timer watches the
 * link and another repeats a request whose reply was lost. UpdateDataFile runs the dialog and then
 * frees tables held in memory, since the files behind them may have changed.
 */
#include "data/manage/transfer/UpdateDataDlg.h"

#include "data/frame/FrameCommand.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Messages.h"
#include "data/quote/DialogRequests.h"
#include "data/store/LifeStep.h"
#include "data/store/LinkState.h"
#include "data/store/ShellServices.h"
#include "data/store/ZipReader.h"
#include "data/store/reference/ConfigTables.h"
#include "data/store/reference/HqCacheStore.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/StockTable.h"
#include "platform/base/Base.h"

#include <utility>

namespace
{

enum Control { ProgressBar = 501, StatusLabel = 4830 };
enum Tag { InformationTag = 126, ChunkTag = 127 };
// Both timers tick in the same window and OnTimer tells them apart by number, so this one must
// differ from that of the lost replies.
constexpr int WatchTimer = CLostWindowReplies::Timer + 1;
constexpr unsigned WatchMilliseconds = 100;

std::string CacheFolder() { return g_strUserPath + "hq_cache\\"; }

} // namespace

BEGIN_MESSAGE_MAP(CUpdateDataDlg, CDialog)
    ON_MESSAGE(WM_QUOTE_REPLY, OnQuoteReply)
    ON_WM_TIMER()
END_MESSAGE_MAP()

bool CUpdateDataDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    m_progress.SubclassDlgItem(ProgressBar, this);
    m_progress.SetRange(0, 100);
    const bool isFundArchive = m_file.mode == PendingDownload::FundArchive;
    const bool isPack = m_file.mode == PendingDownload::DataPack;
    SetDlgItemText(StatusLabel, isFundArchive ? "正在更新基金基本资料信息..." : isPack ? "正在更新数据包文件..." : "正在更新数据文件...");
    if (isFundArchive) {
        m_file.remoteName = "jjbase.zip";
        m_file.localPath = CacheFolder() + m_file.remoteName;
    }

    // The + 1 keeps the backslash: C:\x\hq_cache\a.zip gives C:\x\hq_cache\. For the fund archive
    // this relies on the path set just above.
    files::CreateFolder(m_file.localPath.substr(0, text::FindLast(m_file.localPath, '\\') + 1));
    m_download = CHostFileDownload(m_file.remoteName, m_file.localPath, GetChannel());
    if (isFundArchive || isPack) {
        // Archives unpack into the cache folder, wherever the archive itself is stored; other
        // files get no unpack step.
        m_download.unpack = [this](const std::string& archive) {
            SetDlgItemText(StatusLabel, "正在处理信息...");
            return ExtractZipToFolder(archive, CacheFolder());
        };
    }
    // Remembered so that OnTimer notices a reconnect, even if the link is up again by the next
    // tick.
    m_link = g_quoteConnections[GetChannel()]->GetLinkNumber();
    SetTimer(WatchTimer, WatchMilliseconds);
    Ask();
    return true;
}

// Each new request takes a fresh id, while a repeat through Send keeps it. A late reply to the
// first sending is thus still accepted, and a second copy no longer matches once the next request
// is out.
void CUpdateDataDlg::Ask()
{
    m_requestId = TakeDialogRequestId(m_hWnd, KindUpdateDataDlg);
    Send();
}

void CUpdateDataDlg::Send()
{
    const auto asking = ::Ask({ m_requestId, m_isSizeKnown ? ChunkTag : InformationTag });
    m_lostReplies.Asked(*this, (m_isSizeKnown ? m_download.RequestChunk() : m_download.RequestInfo()) != 0);
}

void CUpdateDataDlg::OnTimer(std::uintptr_t timer)
{
    // Checked on the ticks of both timers, before any repeat, so nothing is sent again over a link
    // other than the one the download began on.
    if (!(GetChannel() ? g_bDsConnected : g_bHqConnected) || g_quoteConnections[GetChannel()]->GetLinkNumber() != m_link)
        return EndDialog(IDCANCEL);
    if (timer == CLostWindowReplies::Timer && m_lostReplies.IsLost(*this, true, GetChannel()))
        Send();
}

LRESULT CUpdateDataDlg::OnQuoteReply(WPARAM channel, LPARAM)
{
    using Step = CHostFileDownload::Step;
    if (static_cast<int>(channel) != GetChannel() || !IsReplyTo(m_requestId, GetChannel()))
        return 0;

    // The first reply carries the information, later ones are chunks. The flag has to be set
    // before Ask below, because Send chooses the next request by it.
    const Step step = std::exchange(m_isSizeKnown, true) ? m_download.OnChunk() : m_download.OnInfo();
    if (step != Step::More) {
        // A file that was already current counts as success, just like one newly stored.
        EndDialog(step == Step::Current || step == Step::Stored ? IDOK : IDCANCEL);
        return 0;
    }
    if (const int percent = m_download.GetPercent(); percent > 0) {
        SetDlgItemText(StatusLabel, text::Format("更新数据%3d%%", percent));
        m_progress.SetPos(percent);
    }
    Ask();
    return 0;
}

bool UpdateDataFile(const PendingDownload& file)
{
    // The modal dialog keeps dispatching messages, so another call can arrive while it is open;
    // that call returns false at once.
    static bool isOpen = false;
    const bool isOfSecondHost = file.mode == PendingDownload::ExtendedDataFile;
    if (isOpen || !(isOfSecondHost ? g_bDsConnected : g_bHqConnected))
        return false;
    isOpen = true;
    const bool isCurrent = CUpdateDataDlg(file, CWnd::GetActiveWindow()).DoModal() == IDOK;
    isOpen = false;

    if (isCurrent && file.mode == PendingDownload::FundArchive) {
        // Set on success only, so a failed or cancelled update is tried again at the next call of
        // UpdateFundArchiveOnce.
        FundUpdateDone = true;
        g_funds.base.clear(); // whoever shows them reads them again
        g_funds.holdings.clear();
    }
    // From here on the tables are freed whatever the outcome and the mode.
    if (g_configTables)
        g_configTables->FreeUserSignals();
    if (CHqCacheStore* reference = g_stockTable->GetReferenceData()) { // a pack may hold newer ones
        reference->FreeRelations();
        reference->FreeProfiles();
    }
    return isCurrent;
}

void UpdateFundArchiveOnce()
{
    if (!FundUpdateDone && !g_state.isDebugMode)
        UpdateDataFile({ PendingDownload::FundArchive });
}

static const FrameCommand updatesPendingFile(CommandUpdatePendingFile, [](CWnd&) { UpdateDataFile(g_pendingDownload); });

static const LifeStep servesFiles(LifeStep::AfterSettings, 0, [] {
    // The mode comes as a plain int and must be a value of PendingDownload::Mode. The names are
    // copied into strings for the dialog, and the caller doesn't learn the result.
    g_shell.downloadFile = [](int mode, std::string_view remoteName, std::string_view localPath) {
        UpdateDataFile({ static_cast<PendingDownload::Mode>(mode), std::string(remoteName), std::string(localPath) });
    };
});
