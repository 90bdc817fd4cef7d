#include "platform/ui/Dialog.h"

#include "platform/ui/ControlOptions.h"
#include "platform/ui/MenuBar.h"
#include "platform/ui/PropertySheet.h"
#include "platform/ui/Theme.h"
#include "platform/ui/native/DialogKeys.h"
#include "platform/ui/native/Templates.h"

#include "platform/base/Text.h"

BEGIN_MESSAGE_MAP(CDialog, CWnd)
    ON_COMMAND(IDOK, OnOK)
    ON_COMMAND(IDCANCEL, OnCancel)
END_MESSAGE_MAP()

CDialog::CDialog() = default;
CDialog::CDialog(int templateId, CWnd* parent) : m_pParentWnd(parent), m_templateId(templateId) {}

CDialog::~CDialog() { DestroyWindow(); }

// ---- Building

namespace
{

// Fonts of templates live as long as the program.
const CFont* TemplateFont(const DialogTemplate& how)
{
    if (how.fontPoints == 9 && how.fontFace == "宋体")
        return nullptr;
    static std::map<std::pair<int, std::string>, CFont> fonts;
    CFont& font = fonts[{ how.fontPoints, how.fontFace }];
    LOGFONT now;
    if (!font.GetLogFont(&now) || now.lfHeight != how.fontPoints * 4 / 3 || now.lfFaceName != how.fontFace)
        font.CreateFont(how.fontPoints * 4 / 3, 400, how.fontFace);
    return &font;
}

// A quarter of a character's width and an eighth of its height: characters are half as wide as they are high.
CRect ToPixels(const CRect& units, const CFont* font)
{
    LOGFONT face;
    if (font)
        font->GetLogFont(&face);
    const int height = font ? std::abs(face.lfHeight) : 12;
    const auto scale = [height](int units) { return (units * height + (units < 0 ? -4 : 4)) / 8; };
    return { scale(units.left), scale(units.top), scale(units.right), scale(units.bottom) };
}

} // namespace

void CDialog::MakeControls(const DialogTemplate& how)
{
    const CFont* font = GetFont();
    const int top = m_menuBar ? m_menuBar->GetBarHeight() : 0;
    for (const ControlTemplate& control : how.controls) {
        std::unique_ptr<CWnd> wnd = MakeWindowOfClass(control.className);
        CRect place = ToPixels(control.rect, font);
        place.OffsetRect(0, top);
        if (!wnd) {
            // Known by then from the list of problems; the dialog can still be used, and shows what is missing.
            wnd = std::make_unique<CStatic>();
            wnd->Create("Static", "未知控件: " + control.className, WS_CHILD | WS_VISIBLE | WS_BORDER, place, this, control.id);
        } else
            wnd->Create(control.className, control.text, control.style | WS_CHILD, place, this, control.id, control.exStyle);
        if (font)
            wnd->SetFont(font, false);
        if (control.className == "Button" && (control.style & BS_TYPEMASK) == BS_DEFPUSHBUTTON)
            m_defaultId = control.id;
        m_controls.push_back(std::move(wnd));
    }
}

bool CDialog::Build(const DialogTemplate& how, CWnd* parent, bool modal)
{
    if (m_hWnd)
        return false;
    m_controls.clear();
    m_menuBar.reset();
    m_isModal = modal;
    m_ended = false;
    m_result = -1;
    m_defaultId = IDOK;

    const CFont* font = TemplateFont(how);
    const CMenu* menu = how.menu ? templates::FindMenu(how.menu, &typeid(*this)) : nullptr;
    CRect rect = ToPixels(how.rect, font);
    const bool isChild = how.style & WS_CHILD;
    if (!isChild && parent && !(how.style & DS_ABSALIGN))
        parent->ClientToScreen(&rect);
    if (menu)
        rect.bottom += 24;
    const std::uint32_t style = how.style & ~static_cast<std::uint32_t>(WS_VISIBLE);
    if (!CreateEx(how.exStyle, "#32770", how.caption, style, rect, parent, 0))
        return false;
    if (font)
        SendMessage(WM_SETFONT, reinterpret_cast<WPARAM>(font));
    if (menu) {
        m_menuBar = std::make_unique<CMenuBar>();
        m_menuBar->Create(this);
        m_menuBar->SetMenu(*menu);
    }
    MakeControls(how);
    if (!isChild && ((how.rect.left == 0 && how.rect.top == 0) || how.style & DS_CENTER))
        CenterWindow(parent);

    const HWND self = m_hWnd;
    if (SendMessage(WM_INITDIALOG) && IsWindow(self))
        if (CWnd* first = dialogkeys::FirstStop(*this); first && !isChild)
            dialogkeys::Focus(*first);
    if (!IsWindow(self))
        return false;
    if (how.style & WS_VISIBLE && !modal)
        ShowWindow(SW_SHOW);
    return IsWindow(self);
}

bool CDialog::Create(int templateId, CWnd* parent)
{
    const DialogTemplate* how = templates::FindDialog(templateId, &typeid(*this));
    if (!how)
        return false;
    m_templateId = templateId;
    return Build(*how, parent ? parent : m_pParentWnd, false);
}

// ---- Modal

int CDialog::DoModal()
{
    const DialogTemplate* how = templates::FindDialog(m_templateId, &typeid(*this));
    if (!how || m_hWnd)
        return -1;
    CWnd* parent = m_pParentWnd ? m_pParentWnd : GetActiveWindow();
    DialogTemplate popup = *how; // also one that is elsewhere a part of a window
    popup.style &= ~static_cast<std::uint32_t>(WS_CHILD);
    if (!Build(popup, parent, true))
        return m_ended ? m_result : -1;
    return RunModal();
}

int CDialog::RunModal()
{
    const HWND self = m_hWnd;
    if (!m_ended) {
        ShowWindow(SW_SHOW);
        if (IsWindow(self) && !m_ended)
            RunModalLoop();
    }
    // The object lives on after its window: the answer is read from it.
    if (IsWindow(self))
        DestroyWindow();
    m_isModal = false;
    return m_ended ? m_result : -1;
}

// The loop goes on for as long as that of a dialog which has opened since: a form that still showed would be sent again.
void CDialog::EndDialog(int result)
{
    m_result = result;
    m_ended = true;
    if (m_isModal) {
        EndModalLoop(result);
        ShowWindow(SW_HIDE);
    } else if (m_hWnd && !(GetStyle() & WS_CHILD))
        DestroyWindow();
}

// ---- What classes override

bool CDialog::OnInitDialog()
{
    UpdateData(false);
    return true;
}

void CDialog::OnOK()
{
    if (UpdateData(true))
        EndDialog(IDOK);
}

void CDialog::OnCancel() { EndDialog(IDCANCEL); }

void CDialog::MapDialogRect(CRect* rect) const { *rect = ToPixels(*rect, GetFont()); }

// ---- Keys

void CDialog::GotoDlgCtrl(CWnd* control)
{
    if (control)
        dialogkeys::Focus(*control);
}

void CDialog::SetDefID(int id)
{
    const auto change = [this](int button, ButtonStyle from, ButtonStyle to) {
        if (CWnd* control = GetDlgItem(button); dialogkeys::IsPushButton(control) && (control->GetStyle() & BS_TYPEMASK) == from)
            control->SendMessage(BM_SETSTYLE, to);
    };
    change(m_defaultId, BS_DEFPUSHBUTTON, BS_PUSHBUTTON);
    change(id, BS_PUSHBUTTON, BS_DEFPUSHBUTTON);
    m_defaultId = id;
}
int CDialog::GetDefID() const { return m_defaultId; }

bool CDialog::PreTranslateMessage(MSG* message)
{
    if (m_menuBar && m_menuBar->TranslateMenuKey(message))
        return true;
    // Inside another dialog the outer one leads.
    if (GetStyle() & WS_CHILD && dynamic_cast<CDialog*>(GetParent()))
        return CWnd::PreTranslateMessage(message);
    return TranslateKey(*message) || CWnd::PreTranslateMessage(message);
}

static bool TurnPage(CPropertySheet* sheet, int step)
{
    const int count = sheet ? sheet->GetPageCount() : 0;
    if (count > 0)
        sheet->SetActivePage((sheet->GetPageIndex(sheet->GetActivePage()) + count + step) % count);
    return count > 0;
}

bool CDialog::TranslateKey(const MSG& message)
{
    const int key = static_cast<int>(message.wParam);
    // Beside a panel in the main window, letters without Alt are the start of a name that the user looks for.
    const bool isOnButton = !(GetStyle() & WS_CHILD) && dialogkeys::IsButton(GetFocus());
    if (message.message == WM_SYSCHAR || (message.message == WM_CHAR && isOnButton))
        return dialogkeys::PressMnemonic(*this, static_cast<char>(key));
    if (message.message != WM_KEYDOWN || dialogkeys::WantsAllKeys(GetFocus()))
        return false;

    if (MovesFocus(*this, message))
        return true;
    CWnd* focus = GetFocus();
    switch (key) {
    case VK_TAB: return TurnPage(dynamic_cast<CPropertySheet*>(this), IsKeyDown(VK_SHIFT) ? -1 : 1); // with Ctrl
    case VK_RETURN: {
        if (dialogkeys::WantsEnter(focus))
            return false;
        CWnd* button = dialogkeys::IsPushButton(focus) ? focus : GetDlgItem(m_defaultId);
        if (!button)
            SendMessage(WM_COMMAND, MAKEWPARAM(m_defaultId, 0));
        else if (button->IsWindowEnabled())
            button->SendMessage(BM_CLICK);
        else
            MessageBeep();
        return true;
    }
    case VK_ESCAPE:
        if (GetStyle() & WS_CHILD)
            return false; // a page of a view: Esc is the view's
        if (CWnd* cancel = GetDlgItem(IDCANCEL); !cancel || cancel->IsWindowEnabled())
            SendMessage(WM_COMMAND, MAKEWPARAM(IDCANCEL, 0));
        return true;
    default: return false;
    }
}

LRESULT CDialog::DefWindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_INITDIALOG: return OnInitDialog();
    case WM_CLOSE: SendMessage(WM_COMMAND, MAKEWPARAM(IDCANCEL, 0)); return 0;
    case WM_ERASEBKGND: {
        auto* dc = reinterpret_cast<CDC*>(wParam);
        const auto* own = reinterpret_cast<const CBrush*>(SendMessage(WM_CTLCOLORDLG, wParam, static_cast<LPARAM>(m_hWnd)));
        dc->FillSolidRect(GetClientRect(), own && !own->m_hollow ? own->m_color : GetTheme().panel);
        return 1;
    }
    default: return CWnd::DefWindowProc(message, wParam, lParam);
    }
}
