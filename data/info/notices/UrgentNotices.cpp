/*
 * Decides whether an urgent notice may interrupt the user and shows it in a modal dialog, either
 * as a page or as a text from a record file. ShowUrgentNotices is the gate: it asks for the
 * broker's notice first, weighs the silent day, then picks the dialog. Show runs either dialog,
 * keeps g_isNoticeShown set meanwhile and stores the user's wish for silence. The text dialog
 * swaps its text for a browser when the text is a web address.
 */
#include "data/bridge/ModuleEntries.h"
#include "data/controls/WindowIcon.h"
#include "data/info/notices/UrgentNotices.h"

#include "data/bridge/NoteUrls.h"
#include "data/controls/ControlHelpers.h"
#include "data/frame/FrameCommand.h"
#include "data/ids/FrameCommands.h"
#include "data/info/notices/UrgentPopupDlg.h"
#include "data/quote/AccountCaches.h"
#include "data/quote/OemOptions.h"
#include "data/quote/QuoteProtocol.h"
#include "data/quote/ReplyRecords.h"
#include "data/store/LinkState.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/MainSettings.h"
#include "data/store/ShellServices.h"
#include "data/store/table/TradingTime.h"
#include "platform/base/Files.h"
#include "platform/base/Ini.h"
#include "platform/base/Text.h"
#include "platform/ui/App.h"
#include "platform/ui/Art.h"
#include "platform/ui/KeyGuard.h"
#include "platform/ui/Theme.h"

#include <cstring>
#include <utility>

namespace
{

enum Control { LastDayLabel = 1248, NoticeText = 1474, PageBrowser = 1803, StaySilentCheck = 1914, SaveButton = 1937 };
enum Icon { ProgramIcon = 128, NoticeIcon = 792 };
constexpr std::uint32_t WM_SHOW_NOTICE_TEXT = 2236;

// Indexed by the notice kind, from ServiceNotice to BackgroundNotice. WebNotice has no entry, so
// it must not get as far as ReadNotice.
constexpr const char* noticeFiles[] = { "tmp\\urgent.dat", "tmp\\user_urgent.dat", "tmp\\bg_urgent.dat" };
// A modal dialog goes on handling messages, so another request can come in while one is open; this
// flag turns it down.
bool g_isNoticeShown = false;

// The user's wish, and the day for which it holds.
int SilentDay() { return ini::GetInt(UserFile(), "Urgent", "SilentDay", 0); }
void KeepSilentDay(int day) { ini::SetInt(UserFile(), "Urgent", "SilentDay", day); }

bool ReadNotice(int kind, UrgentNoticeRecord& notice)
{
    // Asks for one byte more than a record, so that a file that is too long fails the size check
    // just as a short one does.
    const auto bytes = files::Read(g_strUserPath + noticeFiles[kind], sizeof notice + 1);
    if (!bytes || bytes->size() != sizeof notice)
        return false;
    std::memcpy(&notice, bytes->data(), sizeof notice);
    return true;
}

// Filled in place by QS_GN, so the layout is fixed: 1 + 200 + 39 = 240 bytes without padding.
struct [[gnu::packed]] BrokerNotice
{
    std::uint8_t isForced; // also for who wants no more notices today
    char address[200];
    char reserved[39];
};
static_assert(sizeof(BrokerNotice) == 240);

BrokerNotice AskBroker()
{
    constexpr int noticeRequest = 1;
    BrokerNotice answer {};
    if (!g_oemOptions.UrgentFromQSRun || !QS_GN)
        return answer;
    char branch[24] = {};
    // At least four digits: branch 7 goes out as 0007.
    text::SetField(branch, text::Format("%04d", int { g_loginRecord.branch }));
    int length = 0;
    if (!QS_GN(noticeRequest, branch, sizeof branch, &answer, &length, 0))
        answer.address[0] = '\0';
    return answer;
}

bool HasWebNotice() { return g_quoteProtocol && !g_quoteProtocol->GetHostNote().fileName.empty(); }

template <typename Dialog>
bool Show(Dialog& dialog, bool forced)
{
    g_isNoticeShown = true;
    dialog.offersToStaySilent = !forced;
    if (forced)
        PlayAlertBeep();
    dialog.DoModal();
    // A forced notice offers no check box, so it leaves the stored day alone. Otherwise an empty
    // box writes 0, which ends an earlier silence.
    if (!forced)
        KeepSilentDay(dialog.staysSilent ? GetMarketToday() : 0);
    g_isNoticeShown = false;
    return true;
}

bool ShowPageNotice(std::string_view address, bool forced)
{
    CUrgentPopupDlg dialog(GetMainWnd());
    dialog.address = address;
    return Show(dialog, forced);
}

bool ShowTextNotice(int kind, bool forced)
{
    UrgentNoticeRecord notice {};
    if (!ReadNotice(kind, notice))
        return false;
    CUrgentNoticeDlg dialog(GetMainWnd());
    dialog.caption = text::Field(notice.title);
    dialog.text = text::Trim(text::Field(notice.text));
    dialog.lastDay = static_cast<int>(notice.value);
    // Show comes last, so an empty or expired notice opens no window and gives false. Days as
    // yyyymmdd compare as plain numbers; on the last day itself the notice still shows.
    return !dialog.text.empty() && dialog.lastDay >= GetTodayDateInt() && Show(dialog, forced);
}

const Icons icons { { NoticeIcon, "M2 6v3h3l6 4v-11l-6 4zM5 9v4; accent M13 5v5" } };

} // namespace

BEGIN_MESSAGE_MAP(CUrgentNoticeDlg, CDialog)
    ON_NOTIFY(EN_LINK, NoticeText, OnLink)
    ON_MESSAGE(WM_SHOW_NOTICE_TEXT, OnShowText)
    ON_BN_CLICKED(SaveButton, OnSave)
END_MESSAGE_MAP()

bool CUrgentNoticeDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    m_text.SubclassDlgItem(NoticeText, this);
    m_text.SetReadOnly();
    m_text.SetAutoURLDetect();
    m_text.SetWindowText(text::Trim(text));
    browser.SubclassDlgItem(PageBrowser, this);
    SetWindowIcon(*this, g_oemOptions.UrgentUseQSIcon ? ProgramIcon : NoticeIcon);
    if (!caption.empty())
        SetWindowText(MakeNoticeTitle(caption));
    SetDlgItemText(
        LastDayLabel, text::Format("此通告在%04d年%02d月%02d日以后不再提示", lastDay / 10000, lastDay / 100 % 100, lastDay % 100));
    GetDlgItem(StaySilentCheck)->ShowWindow(offersToStaySilent ? SW_SHOW : SW_HIDE);
    ComesUnasked(*this);
    // Posted, so the switch to the browser waits until the initialisation is over.
    PostMessage(WM_SHOW_NOTICE_TEXT);
    return true;
}

LRESULT CUrgentNoticeDlg::OnShowText(WPARAM, LPARAM)
{
    const std::string address(text::Trim(text));
    if (!IsWebAddress(address))
        return 0;
    m_text.ShowWindow(SW_HIDE);
    browser.ShowWindow(SW_SHOW);
    browser.ShowOutsidePage(address);
    return 0;
}

void CUrgentNoticeDlg::OnSave()
{
    const std::string proposed = text::Format("%d通告.txt", g_nHostToday);
    CFileDialog ask(false, "txt", proposed, OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT, "文本文件(*.txt)|*.txt||", this);
    if (ask.DoModal() == IDOK && !files::Replace(ask.GetPathName(), text))
        ShowMessageBox(m_hWnd, "存盘文件失败!", MB_ICONERROR);
}

void CUrgentNoticeDlg::DoDataExchange(CDataExchange* exchange) { DDX_Check(exchange, StaySilentCheck, staysSilent); }

void CUrgentNoticeDlg::OnLink(NMHDR* notice, LRESULT*) { OpenRichEditLink(*reinterpret_cast<const ENLINK*>(notice)); }

bool IsUrgentNoticeOpen() { return g_isNoticeShown; }

bool ShowUrgentNotices(bool forced, int kind)
{
    if (kind < ServiceNotice || kind > WebNotice || g_isNoticeShown || !g_shell.isFrameShown || !g_shell.isFrameShown())
        return false;
    if (GetMainWnd() && GetMainWnd()->IsIconic()) // who looks at other programs is not held up
        return false;
    const BrokerNotice broker = AskBroker();
    const std::string_view address = text::Field(broker.address);

    // What the thread brings may be what the login showed already.
    const bool wantsSilence = !broker.isForced && (!forced || kind == BackgroundNotice) && SilentDay() == GetMarketToday();
    // For a web notice without a broker's address the silence covers only the archive already on
    // disk; when the host names another one, it can still be shown.
    if (wantsSilence && (kind != WebNotice || !address.empty() || IsWebNoticeCurrent()))
        return false;
    // A broker's address takes the place of whatever kind was asked for.
    if (!address.empty())
        return ShowPageNotice(address, forced);
    return kind == WebNotice ? HasWebNotice() && ShowPageNotice({}, forced) : ShowTextNotice(kind, forced);
}

std::string MakeNoticeTitle(std::string_view given) { return "通告 - " + std::string(given); }

std::string FindWebAddress(std::string_view text)
{
    const std::string lower = text::Lower(text);
    // npos is the largest size_t, so the smaller value is the earlier hit, or the only one; npos
    // remains when both are missing.
    const size_t start = std::min(lower.find("http://"), lower.find("https://"));
    if (start == std::string::npos)
        return {};
    size_t end = start;
    // Stops at blanks, control characters, quotes, brackets and bytes outside ASCII, so Chinese
    // text right after an address isn't taken in. This holds whether char is signed or not: such a
    // byte is either negative or above 0x7F.
    while (end < text.size() && text[end] > ' ' && text[end] < 0x7F && std::strchr("\"'<>()", text[end]) == nullptr)
        ++end;
    return std::string(text.substr(start, end - start));
}

static const FrameCommand showsHostNotice(CommandHostNotice, [](CWnd& frame) {
    if (!ShowUrgentNotices(true, HasWebNotice() ? WebNotice : ServiceNotice))
        ShowMessageBox(frame.m_hWnd, "目前没有服务器通告。", MB_ICONINFORMATION);
});
