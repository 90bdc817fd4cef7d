/*
 * Shows a notice as a page in a small window that paints its own title bar. With an address it
 * navigates there; without one it downloads the quote host's archive if the local copy is
 * outdated, writes a changed copy for the browser and opens that. The original archive stays on
 * disk so that its digest can be compared with the id from the host. Loading starts from a posted
 * message, after the dialog has been set up.
 */
#include "data/info/notices/UrgentPopupDlg.h"

#include "data/controls/PaintHelper.h"
#include "data/quote/QuoteProtocol.h"
#include "data/store/LinkState.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/ShellServices.h"
#include "data/store/StoreFiles.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/ui/KeyGuard.h"
#include "platform/ui/Theme.h"

#include <optional>

namespace
{

enum Control { PageBrowser = 1803, StaySilentCheck = 1914, CloseButton = 9601 };
constexpr std::uint32_t WM_SHOW_NOTICE_PAGE = 2236;

void FetchWebNotice()
{
    constexpr int plainFile = 3;
    if (!g_bHqConnected || !g_quoteProtocol || !g_shell.downloadFile)
        return;
    const HostNote note = g_quoteProtocol->GetHostNote();
    // The digest check saves the download when the named archive is already there.
    if (!note.id.empty() && !IsWebNoticeCurrent())
        g_shell.downloadFile(plainFile, "qzvnote\\" + note.fileName, GetWebNoticeFile());
}

// The engine cuts the lines of an archive's parts in the coding "8bit". The same bytes it reads whole as "binary".
std::string WithWholeLines(std::string archive)
{
    // The leading line break ties the match to the start of a line. Only the value 8bit is
    // changed; base64 and other codings stay.
    constexpr std::string_view header = "\nContent-Transfer-Encoding:", coding = "8bit";
    for (size_t at = 0; (at = text::FindNoCase(archive, header, at)) != archive.npos;) {
        // Moves past this header before the next search, so the loop ends whether or not the value
        // is replaced.
        at += header.size();
        const size_t value = archive.find_first_not_of(' ', at);
        if (value != archive.npos && text::EqualNoCase(archive.substr(value, coding.size()), coding))
            archive.replace(value, coding.size(), "binary");
    }
    return archive;
}

// The file itself stays as it came: its digest tells whether the host has another one.
std::string MakeWebNoticePage()
{
    const std::string page = g_strUserPath + "tmp\\notice.mht";
    const std::optional<std::string> archive = files::Read(GetWebNoticeFile());
    // Falls back to the archive as it came when it can't be read or the copy can't be written.
    return archive && files::Replace(page, WithWholeLines(*archive)) ? page : GetWebNoticeFile();
}

} // namespace

std::string GetWebNoticeFile() { return g_strUserPath + "tmp\\urgent.mht"; }

bool IsWebNoticeCurrent()
{
    return g_quoteProtocol && text::EqualNoCase(GetFileMD5(GetWebNoticeFile()), g_quoteProtocol->GetHostNote().id);
}

BEGIN_MESSAGE_MAP(CUrgentPopupDlg, CDialog)
    ON_WM_ERASEBKGND()
    ON_WM_NCHITTEST()
    ON_MESSAGE(WM_SHOW_NOTICE_PAGE, OnShowPage)
    ON_MESSAGE(WM_SKINBTN_CLICKED, OnCloseButton)
END_MESSAGE_MAP()

void CUrgentPopupDlg::DoDataExchange(CDataExchange* exchange)
{
    DDX_Control(exchange, PageBrowser, browser);
    DDX_Check(exchange, StaySilentCheck, staysSilent);
}

bool CUrgentPopupDlg::OnInitDialog()
{
    constexpr int margin = 4;
    CDialog::OnInitDialog();
    SetWindowText("通告");
    const CSize size = CPaintHelper::GetBitmapSize("IDB_DLGBAR_CLOSEBT_N");
    m_close.Init(CloseButton, "", SKINBTN_PUSH);
    m_close.LoadBitmaps(
        { nullptr, nullptr, "IDB_DLGBAR_CLOSEBT_N", nullptr, nullptr, "IDB_DLGBAR_CLOSEBT_D", nullptr, nullptr, "IDB_DLGBAR_CLOSEBT_O" });
    m_close.Create("", "", WS_CHILD | WS_VISIBLE, { CPoint(GetClientRect().right - margin - size.cx, margin), size }, this, CloseButton);
    // Without an address the promise is limited to the same notice: ShowUrgentNotices breaks the
    // silence when the host names another archive.
    SetDlgItemText(StaySilentCheck, address.empty() ? "今日有相同通告则不再提示" : "今日不再提示");
    ShowDlgItem(StaySilentCheck, offersToStaySilent);
    ComesUnasked(*this);
    PostMessage(WM_SHOW_NOTICE_PAGE);
    return true;
}

bool CUrgentPopupDlg::OnEraseBkgnd(CDC* dc)
{
    constexpr int logoLeft = 2;
    const CRect whole = GetClientRect();
    dc->FillSolidRect(whole, GetTheme().panel);
    const int height = CPaintHelper::GetBitmapSize("IDB_DLGBAR_BK").cy;
    CPaintHelper::DrawBitmapById(dc, FindSkinBitmap("IDB_DLGBAR_BK"), 0, 0, whole.Width(), height);
    CPaintHelper::DrawBitmapById(dc, FindSkinBitmap("IDB_DLGBAR_LOGO"), logoLeft, 0);
    dc->SetBkMode(TRANSPARENT);
    dc->SetTextColor(GetTheme().text);
    // The title starts right of the logo, with the logo's gap on both sides: a logo 20 wide puts
    // it at 2 * 2 + 20 = 24.
    const int titleLeft = 2 * logoLeft + CPaintHelper::GetBitmapSize("IDB_DLGBAR_LOGO").cx;
    dc->DrawText(GetWindowText(), CRect(titleLeft, 0, whole.right, height), DT_VCENTER | DT_SINGLELINE);
    dc->Draw3dRect(whole, GetTheme().line, GetTheme().line);
    return true;
}

LRESULT CUrgentPopupDlg::OnShowPage(WPARAM, LPARAM)
{
    if (!address.empty()) {
        browser.Navigate(address);
        return 0;
    }
    // Must come first, since MakeWebNoticePage reads the file that this fetches.
    FetchWebNotice();
    browser.ShowOutsidePage(MakeWebNoticePage()); // it says so where the file didn't come
    return 0;
}

LRESULT CUrgentPopupDlg::OnCloseButton(WPARAM, LPARAM button)
{
    if (button == CloseButton)
        OnOK();
    return 0;
}
