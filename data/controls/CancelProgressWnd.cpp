/*
 * Shows a small captioned popup with a text, a bar and a button while a computation runs. The
 * computation reports through SetPos or StepIt and calls PumpMessages in between, whose result
 * tells it when to stop. After GoModal the main window stays disabled until DestroyWindow enables
 * it again. The button, the close box and Esc all end in OnCancel, which sets a flag that isn't
 * cleared again, so an object once called off stays so.
 */
#include "data/controls/CancelProgressWnd.h"

#include "platform/base/Text.h"
#include "platform/ui/App.h"
#include "platform/ui/MessageFilter.h"
#include "platform/ui/Theme.h"
#include "platform/ui/WindowClass.h"

#include <cstdarg>
#include <utility>

static const bool registered = RegisterWindowClass<CColorProgressCtrl>("CColorProgressCtrl");

void CColorProgressCtrl::PreSubclassWindow()
{
    SetColors(GetTheme().accent, GetTheme().isDark ? RGB(0x3F, 0xCF, 0xC0) : RGB(0x0B, 0x7F, 0x8F));
}

void CColorProgressCtrl::SetRange(int lower, int upper)
{
    CProgressCtrl::SetRange(lower, upper);
    // The bar goes to the new lower end, as a position from the old range may lie outside the new
    // one.
    SetPos(lower);
}

BEGIN_MESSAGE_MAP(CCancelProgressWnd, CWnd)
    ON_BN_CLICKED(CancelButton, OnCancel)
    ON_WM_CLOSE()
END_MESSAGE_MAP()

CCancelProgressWnd::CCancelProgressWnd(CWnd* parent, std::string_view title, bool smooth) { Build(parent, title, smooth); }

CCancelProgressWnd::~CCancelProgressWnd() { DestroyWindow(); }

bool CCancelProgressWnd::Build(CWnd* parent, std::string_view title, bool smooth)
{
    constexpr int margin = 12, width = 260, textHeight = 34, buttonWidth = 64, buttonHeight = 24;
    m_title = title;
    CWnd* owner = parent && parent->m_hWnd ? parent : GetMainWnd();
    if (!Create("CancelProgressWnd", title, WS_POPUP | WS_CAPTION, { 0, 0, width + 2 * margin, textHeight + buttonHeight + 3 * margin },
            owner, 0))
        return false;
    // The row of bar and button begins at 34 + 2 * 12 = 58. The bar gets 260 - 64 - 10 = 186
    // pixels of width, which leaves a gap of 10 before the button.
    const int row = textHeight + 2 * margin;
    m_text.Create({}, WS_VISIBLE | SS_NOPREFIX, { margin, margin, margin + width, margin + textHeight }, this, MessageLine);
    m_bar.Create(WS_VISIBLE | (smooth ? PBS_SMOOTH : ProgressStyle {}),
        { margin, row + 6, margin + width - buttonWidth - 10, row + buttonHeight - 6 }, this, Bar);
    m_cancel.Create(
        "取消", WS_VISIBLE | WS_TABSTOP, { margin + width - buttonWidth, row, margin + width, row + buttonHeight }, this, CancelButton);
    CenterWindow(owner);
    ShowIt();
    return true;
}

void CCancelProgressWnd::ShowIt()
{
    // SetPos comes here with each step, so a window that the user has called off must not appear
    // again.
    if (m_hWnd && !m_isCancelled && !IsWindowVisible())
        ShowWindow(SW_SHOWNOACTIVATE);
}

int CCancelProgressWnd::GoModal(std::string_view title, bool smooth)
{
    CWnd* main = GetMainWnd();
    if (!m_hWnd && !Build(main, title, smooth))
        return 0;
    // Only a main window that was enabled is disabled and remembered; otherwise DestroyWindow
    // would enable one that something else had disabled.
    if (main && main->IsWindowEnabled()) {
        main->EnableWindow(false);
        m_disabled = main->m_hWnd;
    }
    const CWnd* inFront = m_disabled ? main : GetActiveWindow(); // a dialog may stand over the page that computes
    m_pageKeys.emplace(m_hWnd);
    m_pageKeys->SetBehind(inFront ? inFront->m_hWnd : 0);
    EnableWindow(true);
    m_isModal = true;
    return 1;
}

bool CCancelProgressWnd::DestroyWindow()
{
    m_isModal = false;
    // The exchange leaves 0 behind, so a second call, such as the destructor's after OnCancel,
    // doesn't touch the main window again.
    if (CWnd* main = FromHandle(std::exchange(m_disabled, 0))) {
        main->EnableWindow(true);
        if (GetActiveWindow()) // another program that is in front keeps its keys
            main->SetForegroundWindow();
    }
    m_pageKeys.reset();
    return CWnd::DestroyWindow();
}

// ---- Progress

void CCancelProgressWnd::SetRange(int lower, int upper, int step)
{
    m_lower = lower;
    m_upper = upper;
    m_bar.SetRange32(lower, upper);
    SetStep(step);
}

int CCancelProgressWnd::SetStep(int step)
{
    m_bar.SetStep(step);
    return std::exchange(m_step, step);
}

int CCancelProgressWnd::SetPos(int position)
{
    const int before = std::exchange(m_position, position);
    // The position is kept even without a window, so that StepIt goes on counting after a modal
    // window was called off.
    if (!m_hWnd)
        return before;
    ShowIt();
    // In a range from 200 to 1000 the position 400 gives 100 * 200 / 800 = 25. The product needs
    // 64 bits, as an int overflows from a distance of about 21 million. An empty range counts as 0
    // percent.
    const int percent =
        m_lower < m_upper ? static_cast<int>(std::int64_t { 100 } * (position - m_lower) / (std::int64_t { m_upper } - m_lower)) : 0;
    // The title is written only when the whole percent changes, not with each of many small steps.
    if (std::exchange(m_percent, percent) != percent)
        SetWindowText(text::Format("%s [%d%%]", m_title.c_str(), percent));
    m_bar.SetPos(position);
    return before;
}

int CCancelProgressWnd::StepIt() { return SetPos(m_position + m_step); }

void CCancelProgressWnd::SetText(const char* format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    m_text.SetWindowText(text::FormatV(format, arguments));
    va_end(arguments);
}

// ---- Calling it off

void CCancelProgressWnd::OnCancel()
{
    m_isCancelled = true;
    if (m_pageKeys)
        m_pageKeys->Forget();
    ShowWindow(SW_HIDE);
    // A modal window is destroyed, which enables the main window again. Any other is only hidden
    // and keeps its handle.
    if (m_isModal)
        DestroyWindow();
    else if (CWnd* main = GetMainWnd())
        main->SetForegroundWindow();
}

bool CCancelProgressWnd::PreTranslateMessage(MSG* message) { return TakeEscape(*message) || CWnd::PreTranslateMessage(message); }

bool CCancelProgressWnd::TakeEscape(const MSG& message)
{
    if (message.message != WM_KEYDOWN || message.wParam != VK_ESCAPE || !m_escapeCancels)
        return false;
    OnCancel();
    return true;
}

bool CCancelProgressWnd::PumpMessages(bool escapeCancels)
{
    m_escapeCancels = escapeCancels;
    // The disabled main window would swallow Esc. Another program that is in front keeps its keys.
    const CWnd* focus = GetFocus();
    if (m_isModal && m_hWnd && !m_isCancelled && GetActiveWindow() && focus != this && !IsChild(focus))
        SetFocus();
    // Esc cancels also while the user goes on working in the window that this one belongs to.
    const CMessageFilter escape([this](MSG& message) {
        // Esc pressed in this window itself comes through PreTranslateMessage; the filter adds the
        // windows below its parent, and only while this call pumps.
        const CWnd* window = FromHandle(message.hwnd);
        return window && m_hWnd && window->GetTopLevelParent() == GetParent() && TakeEscape(message);
    });
    // A computation must not keep a program alive that is to end.
    return m_isCancelled || !::PumpMessages() || m_isCancelled;
}
