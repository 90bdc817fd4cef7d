/*
 * Shows notices that were stored as files, one file for each kind, in a modal dialog.
 * ShowUrgentNotices first checks whether a notice may appear now, then reads the record, tests its
 * text and last day, and runs the dialog. The user's wish for silence is kept as a day in
 * user.ini. FindWebAddress stands apart from this and cuts the first web address out of a text.
 */
#include "data/info/UrgentNotices.h"

#include "data/bridge/NoteUrls.h"
#include "data/controls/ControlHelpers.h"
#include "data/frame/FrameCommand.h"
#include "data/ids/FrameCommands.h"
#include "data/quote/ReplyRecords.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/ShellServices.h"
#include "data/store/table/TradingTime.h"
#include "platform/base/Files.h"
#include "platform/base/Ini.h"
#include "platform/base/Text.h"
#include "platform/ui/App.h"
#include "platform/ui/Theme.h"

#include <cstring>
#include <utility>

namespace
{

enum Control { LastDayLabel = 1248, NoticeText = 1474, StaySilentCheck = 1914 };

// The kind of a notice is the index here, so the order must follow the kinds; ShowUrgentNotices
// checks the range before it reads.
constexpr const char* noticeFiles[] = { "tmp\\urgent.dat", "tmp\\user_urgent.dat", "tmp\\bg_urgent.dat" };
// The modal dialog handles messages while it is open, so a second notice can be asked for
// meanwhile; this flag turns it down.
bool g_isNoticeShown = false;

// The user's wish, and the day for which it holds.
std::string SettingsFile() { return g_strUserPath + "user.ini"; }
int SilentDay() { return ini::GetInt(SettingsFile(), "Urgent", "SilentDay", 0); }
void KeepSilentDay(int day) { ini::SetInt(SettingsFile(), "Urgent", "SilentDay", day); }

bool ReadNotice(int kind, UrgentNoticeRecord& notice)
{
    // One byte more than the record is asked for, so that a longer file is told from one that fits
    // exactly.
    const auto bytes = files::Read(g_strUserPath + noticeFiles[kind], sizeof notice + 1);
    if (!bytes || bytes->size() != sizeof notice)
        return false;
    std::memcpy(&notice, bytes->data(), sizeof notice);
    return true;
}

} // namespace

BEGIN_MESSAGE_MAP(CUrgentNoticeDlg, CDialog)
    ON_NOTIFY(EN_LINK, NoticeText, OnLink)
END_MESSAGE_MAP()

bool CUrgentNoticeDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    m_text.SubclassDlgItem(NoticeText, this);
    m_text.SetReadOnly();
    m_text.SetAutoURLDetect();
    m_text.SetWindowText(text::Trim(text));
    if (!caption.empty())
        SetWindowText(caption);
    // The day is one number: 20250307 / 10000 is 2025, 202503 % 100 is 3, and 20250307 % 100 is 7.
    SetDlgItemText(
        LastDayLabel, text::Format("此通告在%04d年%02d月%02d日以后不再提示", lastDay / 10000, lastDay / 100 % 100, lastDay % 100));
    GetDlgItem(StaySilentCheck)->ShowWindow(offersToStaySilent ? SW_SHOW : SW_HIDE);
    return true;
}

void CUrgentNoticeDlg::DoDataExchange(CDataExchange* exchange) { DDX_Check(exchange, StaySilentCheck, staysSilent); }

void CUrgentNoticeDlg::OnLink(NMHDR* notice, LRESULT*) { OpenRichEditLink(*reinterpret_cast<const ENLINK*>(notice)); }

// True only if a dialog was shown. A forced call passes over the silent day, except for the
// background kind, which respects it in either case.
bool ShowUrgentNotices(bool forced, int kind)
{
    UrgentNoticeRecord notice {};
    if (kind < ServiceNotice || kind > BackgroundNotice || g_isNoticeShown || !g_shell.isFrameShown || !g_shell.isFrameShown())
        return false;
    if (GetMainWnd() && GetMainWnd()->IsIconic()) // who looks at other programs is not held up
        return false;
    // What the thread brings may be what the login showed already.
    const int today = GetTodayDateInt();
    if ((!forced || kind == BackgroundNotice) && SilentDay() == today)
        return false;
    if (!ReadNotice(kind, notice))
        return false;
    const std::string text(text::Trim(text::Field(notice.text)));
    // Both are days written as yyyymmdd, so they compare as numbers. A notice still appears on its
    // last day.
    if (text.empty() || static_cast<int>(notice.value) < today)
        return false;

    g_isNoticeShown = true;
    CUrgentNoticeDlg dialog(GetMainWnd());
    dialog.caption = text::Field(notice.title);
    dialog.text = text;
    dialog.lastDay = static_cast<int>(notice.value);
    dialog.offersToStaySilent = !forced;
    if (forced)
        PlayAlertBeep();
    dialog.DoModal();
    // An unticked box writes 0, which clears an older day. Forced notices do not offer the box and
    // leave the stored day alone.
    if (!forced)
        KeepSilentDay(dialog.staysSilent ? today : 0);
    g_isNoticeShown = false;
    return true;
}

std::string FindWebAddress(std::string_view text)
{
    const std::string lower = text::Lower(text);
    // npos is the largest value, so the minimum is the address that comes first, or npos if there
    // is neither. The position found in the lower-case copy is then used in the original text,
    // which keeps its case.
    const size_t start = std::min(lower.find("http://"), lower.find("https://"));
    if (start == std::string::npos)
        return {};
    size_t end = start;
    // Blanks, control characters, quotes, brackets and bytes outside ASCII end the address, so
    // Chinese text may follow it directly. A full stop at the end stays part of it.
    while (end < text.size() && text[end] > ' ' && text[end] < 0x7F && std::strchr("\"'<>()", text[end]) == nullptr)
        ++end;
    return std::string(text.substr(start, end - start));
}

static const FrameCommand showsHostNotice(CommandHostNotice, [](CWnd& frame) {
    if (!ShowUrgentNotices(true, ServiceNotice))
        ShowMessageBox(frame.m_hWnd, "目前没有服务器通告。", MB_ICONINFORMATION);
});
