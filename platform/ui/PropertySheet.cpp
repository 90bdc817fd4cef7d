/*
 * Runs a tabbed sheet of pages, as a dialog of its own or as a child of another window. Open sizes
 * the sheet by the pages' templates, OnInitDialog makes the tabs and buttons and goes to the first
 * page, and SetActivePage builds a page when it is first visited. Tab clicks come through OnNotify
 * to SetActivePage, where both the page being left and the one being entered can refuse. OK and
 * Apply share one pass over the pages that have a window.
 */
#include "platform/ui/PropertySheet.h"

#include "platform/ui/native/DialogKeys.h"
#include "platform/ui/native/Templates.h"

CPropertyPage::CPropertyPage(int templateId, std::string_view title) : CDialog(templateId), m_title(title)
{
    // In a constructor typeid would name CPropertyPage and not the derived class, so the lookup
    // goes by the calling code's address here; Open, called later, can go by the real type.
    const DialogTemplate* how = templates::FindDialog(templateId, __builtin_return_address(0));
    if (m_title.empty() && how)
        m_title = how->caption;
}

// A page is its template without frame and title, inside the sheet.
bool CPropertyPage::Open(CPropertySheet* sheet, const CRect& room)
{
    const DialogTemplate* found = templates::FindDialog(m_templateId, &typeid(*this));
    if (!found)
        return false;
    // A copy: style and caption change for this page alone, not in the template that was found.
    DialogTemplate how = *found;
    how.style = WS_CHILD;
    how.caption.clear();
    if (!Build(how, sheet, false))
        return false;
    MoveWindow(room);
    return true;
}

bool CPropertyPage::OnKillActive() { return UpdateData(true); }

bool CPropertyPage::OnApply()
{
    OnOK();
    SetModified(false);
    return true;
}

void CPropertyPage::SetModified(bool changed)
{
    m_modified = changed;
    if (m_sheet)
        m_sheet->ShowModified();
}

// ---- The sheet

// Dialog units: a margin, the strip of tabs, the page, the buttons.
constexpr int Margin = 6, TabHeight = 18, ButtonWidth = 48, ButtonHeight = 16, ButtonGap = 5;

CPropertySheet::CPropertySheet(std::string_view title, CWnd* parent, int firstPage) : m_title(title), m_first(firstPage)
{
    m_pParentWnd = parent;
}

void CPropertySheet::AddPage(CPropertyPage* page)
{
    page->m_sheet = this;
    m_pages.push_back(page);
    // An open sheet gets the tab at once, otherwise OnInitDialog makes it. The page is already
    // counted, so its index is the count less one.
    if (m_hWnd)
        m_tabs.InsertItem(GetPageCount() - 1, page->GetTitle());
}

CPropertyPage* CPropertySheet::GetPage(int index) const
{
    return index >= 0 && index < GetPageCount() ? m_pages[static_cast<size_t>(index)] : nullptr;
}

int CPropertySheet::GetPageIndex(const CPropertyPage* page) const
{
    const auto found = std::find(m_pages.begin(), m_pages.end(), page);
    return found == m_pages.end() ? -1 : static_cast<int>(found - m_pages.begin());
}

// As large as the largest page wants it.
bool CPropertySheet::Open(CWnd* parent, bool modal, std::uint32_t style)
{
    CSize page { 180, 80 };
    for (const CPropertyPage* one : m_pages)
        if (const DialogTemplate* how = templates::FindDialog(one->GetTemplateId(), &typeid(*one)))
            page = { std::max(page.cx, how->rect.Width()), std::max(page.cy, how->rect.Height()) };
    DialogTemplate how;
    how.caption = m_title;
    how.style = WS_POPUP | WS_CAPTION | WS_SYSMENU;
    // For the least page, 180 by 80, this gives 192 by 132: 6 + 18 + 80 + 16 + 12. A child loses
    // the button row and one margin, 22 in all, and is 110 high.
    how.rect = CRect(0, 0, page.cx + 2 * Margin, Margin + TabHeight + page.cy + ButtonHeight + 2 * Margin);
    if (style & WS_CHILD) {
        how.style = style & ~static_cast<std::uint32_t>(WS_VISIBLE);
        how.rect.bottom -= ButtonHeight + Margin;
    }
    // Forgets the page of an earlier run; SetActivePage would otherwise take the same index for
    // one already shown.
    m_active = -1;
    return !m_pages.empty() && Build(how, parent, modal);
}

int CPropertySheet::DoModal()
{
    if (m_hWnd)
        return -1;
    return Open(m_pParentWnd ? m_pParentWnd : GetActiveWindow(), true) ? RunModal() : -1;
}

bool CPropertySheet::Create(CWnd* parent, std::uint32_t style)
{
    if (m_hWnd || !Open(parent ? parent : m_pParentWnd, false, style))
        return false;
    ShowWindow(SW_SHOW);
    return true;
}

bool CPropertySheet::OnInitDialog()
{
    const auto place = [this](int left, int top, int width, int height) {
        CRect rect(left, top, left + width, top + height);
        MapDialogRect(&rect);
        return rect;
    };
    // Measures 8 dialog units in pixels to turn the client size back into units: if 8 units are 12
    // pixels, 300 pixels make 200.
    CRect unit(0, 0, 8, 8);
    MapDialogRect(&unit);
    const int width = GetClientRect().Width() * 8 / unit.right, height = GetClientRect().Height() * 8 / unit.bottom;
    m_tabs.Create(WS_VISIBLE | WS_TABSTOP, place(Margin, Margin, width - 2 * Margin, TabHeight - 2), this, 0x3020);
    for (int i = 0; i < GetPageCount(); ++i)
        m_tabs.InsertItem(i, m_pages[static_cast<size_t>(i)]->GetTitle());

    if (GetStyle() & WS_CHILD) {
        SetActivePage(std::clamp(m_first, 0, GetPageCount() - 1));
        return false;
    }
    const bool hasApply = !(m_psh.dwFlags & PSH_NOAPPLYNOW);
    // The row ends a margin before the right edge: at a width of 192, three buttons start at 32,
    // 85 and 138, and the last ends at 186.
    int x = width - Margin - (hasApply ? 3 : 2) * ButtonWidth - (hasApply ? 2 : 1) * ButtonGap;
    const int y = height - Margin - ButtonHeight;
    const auto add = [&](CButton& button, const char* label, std::uint32_t kind, int id) {
        button.Create(label, kind | WS_VISIBLE | WS_TABSTOP, place(x, y, ButtonWidth, ButtonHeight), this, id);
        x += ButtonWidth + ButtonGap;
    };
    add(m_ok, "确定", BS_DEFPUSHBUTTON, IDOK);
    add(m_cancel, "取消", BS_PUSHBUTTON, IDCANCEL);
    if (hasApply)
        add(m_apply, "应用(&A)", BS_PUSHBUTTON, ApplyId);
    ShowModified();
    SetActivePage(std::clamp(m_first, 0, GetPageCount() - 1));
    return false;
}

CRect CPropertySheet::PageRoom() const
{
    CRect room(Margin, Margin + TabHeight, 0, 0);
    MapDialogRect(&room);
    // Without buttons the room reaches down to the end of the client area. The left margin, in
    // pixels, serves at the right and below as well.
    CRect below;
    below.top = GetClientRect().bottom;
    if (m_ok.m_hWnd) {
        m_ok.GetWindowRect(&below);
        ScreenToClient(&below);
    }
    return { room.left, room.top, GetClientRect().right - room.left, below.top - room.left };
}

bool CPropertySheet::SetActivePage(int index)
{
    CPropertyPage* page = GetPage(index);
    // Before the window exists this only notes the first page, unchecked; OnInitDialog clamps it.
    if (!m_hWnd) {
        m_first = index;
        return page != nullptr;
    }
    if (!page || index == m_active)
        return page != nullptr;
    CPropertyPage* before = GetActivePage();
    // A click has already moved the tab, so a refusal must move it back.
    if (before && !before->OnKillActive()) {
        m_tabs.SetCurSel(m_active);
        return false;
    }
    if (!page->m_hWnd) {
        if (!page->Open(this, PageRoom()))
            return false;
    }
    if (!page->OnSetActive()) {
        m_tabs.SetCurSel(m_active);
        return false;
    }
    // The old page is hidden only now, so it stays in view when the new one refuses.
    if (before)
        before->ShowWindow(SW_HIDE);
    m_active = index;
    m_tabs.SetCurSel(index);
    page->ShowWindow(SW_SHOWNOACTIVATE);
    if (CWnd* first = dialogkeys::FirstStop(*page))
        dialogkeys::Focus(*first);
    return true;
}

void CPropertySheet::ShowModified()
{
    if (m_apply.m_hWnd)
        m_apply.EnableWindow(std::any_of(m_pages.begin(), m_pages.end(), [](const CPropertyPage* page) { return page->IsModified(); }));
}

// Only pages that were open can hold anything new.
bool CPropertySheet::Apply()
{
    // Pages left earlier passed OnKillActive then; only the active one is still unchecked.
    if (CPropertyPage* active = GetActivePage(); active && !active->OnKillActive())
        return false;
    // A copy, since a page's handler may call AddPage, which could move the vector's storage under
    // the loop.
    const std::vector<CPropertyPage*> pages = m_pages;
    for (CPropertyPage* page : pages) {
        if (!page->m_hWnd)
            continue;
        if (!page->OnApply()) {
            SetActivePage(GetPageIndex(page));
            return false;
        }
        // Done here too, for a page whose own OnApply doesn't call SetModified.
        page->m_modified = false;
    }
    ShowModified();
    return true;
}

void CPropertySheet::OnOK()
{
    if (Apply())
        EndDialog(IDOK);
}

void CPropertySheet::OnCancel()
{
    const std::vector<CPropertyPage*> pages = m_pages;
    for (CPropertyPage* page : pages)
        if (page->m_hWnd)
            page->OnReset();
    EndDialog(IDCANCEL);
}

// True means that the click was sent, not that the pages agreed. A disabled button counts as
// absent.
bool CPropertySheet::PressButton(int id)
{
    CWnd* button = GetDlgItem(id);
    if (!button || !button->IsWindowEnabled())
        return false;
    button->SendMessage(BM_CLICK);
    return true;
}

bool CPropertySheet::OnCommand(WPARAM wParam, LPARAM lParam)
{
    if (LOWORD(wParam) != ApplyId || HIWORD(wParam) != BN_CLICKED)
        return CDialog::OnCommand(wParam, lParam);
    Apply();
    return true;
}

bool CPropertySheet::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* answer)
{
    const auto& header = *reinterpret_cast<const NMHDR*>(lParam);
    if (header.hwndFrom != m_tabs.m_hWnd || header.code != TCN_SELCHANGE)
        return CDialog::OnNotify(wParam, lParam, answer);
    SetActivePage(m_tabs.GetCurSel());
    return true;
}
