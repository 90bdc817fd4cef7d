/*
 * Shows links in separate browser windows that belong to the main frame, one window for each of
 * four variants. A frame message picks the variant, and ShowPopup gets its dialog, hands over
 * title and address, and navigates. The variant for deep queries follows the active instrument by
 * a timer and closes itself when the active view is of another kind. On closing, a window that
 * keeps its size leaves its place in shared variables, from which the next one is laid out.
 */
#include "data/info/web/PopupBrowserDlg.h"

#include "data/controls/WindowIcon.h"
#include "data/frame/FrameEvents.h"
#include "data/frame/ModelessDialogs.h"
#include "data/info/links/LinkTargets.h"
#include "data/pages/com/ComView.h"
#include "data/pages/PageServices.h"
#include "data/store/settings/MainSettings.h"
#include "data/store/settings/SettingsTable.h"
#include "platform/ui/Art.h"

namespace
{

constexpr int FollowTimer = 256;
constexpr unsigned FollowMilliseconds = 100;
enum Icon { PlainIcon = 878, SizeableIcon = 879 };

constexpr CSize UsualSize(780, 550), ProcessedPageSize(740, 620), DeepQuerySize(620, 330);
constexpr int DeepQueryTop = 270;
constexpr int LeastSide = 200, MostSide = 8000;

// Starting values until the settings are read; the two entries below keep them between 200 and
// 8000.
int g_width = UsualSize.cx, g_height = UsualSize.cy;
// Shared by all variants that keep their size, and forgotten when the program ends. A left edge of
// 0 means that nothing is remembered yet.
CRect g_lastPlace;
const bool isKept = AddSettings({
    { .key = "PopIE_Cx", .value = &g_width, .low = LeastSide, .high = MostSide, .section = "PopIE" },
    { .key = "PopIE_Cy", .value = &g_height, .low = LeastSide, .high = MostSide, .section = "PopIE" },
});

const Icons icons {
    { PlainIcon, "M1 2h13v11h-13zM1 5h13" },
    { SizeableIcon, "M1 2h13v11h-13zM1 5h13; accent M9 11h3v-3" },
};

// The frame keeps one dialog of each class.
template <bool FollowActive, bool Sizeable, bool Fixed>
struct Popup : CPopupBrowserDlg
{
    // The flags are part of the type as well as arguments, so each combination is a class of its
    // own and can be open beside the others.
    explicit Popup(CWnd* frame) : CPopupBrowserDlg(frame, FollowActive, Sizeable, Fixed) {}
};
using PopupA = Popup<false, true, false>;
using PopupB = Popup<false, true, true>;
using PopupC = Popup<false, false, false>;
using DeepQueryPopup = Popup<true, false, false>;

template <typename Dialog>
LRESULT ShowPopup(CWnd& frame, const std::string& title, const std::string& address, Origin origin = Origin::Own)
{
    // An empty address opens no window, which also covers an edition without a deep query address.
    if (Dialog* popup = address.empty() ? nullptr : g_modelessDialogs.Show<Dialog>(&frame)) {
        popup->SetTitle(title);
        // The address has to be set first, as NavigateUrl reads only the members.
        popup->SetUrl(address, GetActiveViewCodeIndex(), origin);
        popup->NavigateUrl();
    }
    return 0;
}

// The first two variants read the same link variables; the third has its own set, so its link
// isn't overwritten by theirs.
const FrameMessageHandler handlers[] = {
    { WM_SHOW_POPUP_BROWSER, [](CWnd& frame, WPARAM, LPARAM) { return ShowPopup<PopupA>(frame, PopupLinkTitle, PopupLinkUrl, PopupLinkOrigin); } },
    { WM_SHOW_POPUP_BROWSER2, [](CWnd& frame, WPARAM, LPARAM) { return ShowPopup<PopupB>(frame, PopupLinkTitle, PopupLinkUrl, PopupLinkOrigin); } },
    { WM_SHOW_POPUP_BROWSER3, [](CWnd& frame, WPARAM, LPARAM) { return ShowPopup<PopupC>(frame, PopupLinkTitle3, PopupLinkUrl3, PopupLinkOrigin3); } },
    { WM_SHOW_DEEP_QUERY,
        [](CWnd& frame, WPARAM, LPARAM) { return ShowPopup<DeepQueryPopup>(frame, "深度查询", GetEditionText("Other", "DeepQueryURL")); } },
};

} // namespace

BEGIN_MESSAGE_MAP(CPopupBrowserDlg, CBrowserDlg)
    ON_WM_TIMER()
END_MESSAGE_MAP()

CPopupBrowserDlg::CPopupBrowserDlg(CWnd* parent, bool followActive, bool sizeable, bool fixed)
    : CBrowserDlg(IDD, parent), m_followsActive(followActive), m_isSizeable(sizeable), m_isFixed(fixed)
{}

bool CPopupBrowserDlg::Create(CWnd* parent)
{
    constexpr int rigidTemplate = 11003; // the same without a border to pull at
    if (!CDialog::Create(m_isSizeable ? IDD : rigidTemplate, parent))
        return false;
    CRect work;
    parent->GetWindowRect(&work);
    MoveWindow(GetFirstPlace(work));
    return true;
}

CRect CPopupBrowserDlg::GetFirstPlace(const CRect& work) const
{
    // The remembered place is taken whole, wherever the frame is now; only without one is the
    // window centred on the frame.
    if (KeepsItsSize() && g_lastPlace.left != 0)
        return g_lastPlace;
    CSize size = m_followsActive ? DeepQuerySize : ProcessedPageSize;
    if (m_isSizeable)
        size = m_isFixed ? UsualSize : CSize(g_width, g_height);
    // A window 780 wide over a frame 1000 wide starts 110 from its left edge. Over a frame smaller
    // than the window the difference is negative, and the bound of 0 puts it at the frame's
    // corner.
    const int above = m_followsActive ? DeepQueryTop : std::max((work.Height() - size.cy) / 2, 0);
    return { CPoint(work.left + std::max((work.Width() - size.cx) / 2, 0), work.top + above), size };
}

bool CPopupBrowserDlg::OnInitDialog()
{
    CBrowserDlg::OnInitDialog();
    SetWindowIcon(*this, m_isSizeable ? SizeableIcon : PlainIcon);
    if (m_followsActive)
        SetTimer(FollowTimer, FollowMilliseconds);
    return true;
}

void CPopupBrowserDlg::SetUrl(std::string_view address, int codeIndex, Origin origin)
{
    // The address is kept with its macros, since NavigateUrl fills them in anew for each
    // instrument that is followed.
    m_address = address;
    m_origin = origin;
    m_codeIndex = codeIndex;
}

void CPopupBrowserDlg::NavigateUrl()
{
    // A copy, so that expanding leaves m_address ready for the next instrument.
    std::string address = m_address;
    if (m_followsActive)
        ExpandUrlMacros(address, RecordOf(m_codeIndex));
    browser.Open(address, m_origin);
}

// What is typed beside the page's fields is a code, as in any page.
bool CPopupBrowserDlg::PreTranslateMessage(MSG* message)
{
    bool isWizardOpen = false;
    // The dialog and its page have the first claim on a key; the wizard sees only what they leave.
    return CBrowserDlg::PreTranslateMessage(message) || OpenKeyGuyOnChar(*message, this, isWizardOpen);
}

void CPopupBrowserDlg::OnTimer(std::uintptr_t)
{
    // The cast also gives null when there is no active view. The timer is stopped first, because
    // closing is only posted and another tick could come before it.
    if (!dynamic_cast<CComView*>(g_viewList.ActiveView())) {
        KillTimer(FollowTimer);
        return OnCancel();
    }
    // A view without an instrument gives -1, and the page then stays with the last one. An
    // unchanged index must not navigate, or the page would reload ten times a second.
    if (const int index = GetActiveViewCodeIndex(); index != -1 && index != m_codeIndex) {
        m_codeIndex = index;
        NavigateUrl();
    }
}

void CPopupBrowserDlg::OnCancel()
{
    // A minimised or maximised window has no size worth repeating, so the place remembered before
    // is kept.
    if (KeepsItsSize() && !IsIconic() && !IsZoomed()) {
        // Without the desktop's border, of which a new window knows nothing yet: it would grow by it each time.
        g_lastPlace = GetClientRect();
        // The client area starts at 0,0 in its own coordinates; it has to be moved to the screen's
        // before GetFirstPlace can use it.
        ClientToScreen(&g_lastPlace);
        g_width = g_lastPlace.Width();
        g_height = g_lastPlace.Height();
    }
    // Posted, so the frame deals with the dialog only after this method has returned. The cast to
    // CWnd comes first because the pointer travels as a plain number and must be read back as
    // exactly that type.
    PostToFrame(WM_CLOSE_MODELESS, reinterpret_cast<WPARAM>(static_cast<CWnd*>(this)));
}
