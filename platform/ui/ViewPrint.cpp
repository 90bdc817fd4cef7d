// Views on paper, and the window that shows the pages beforehand.

#include "platform/ui/Theme.h"
#include "platform/ui/View.h"

#include "platform/base/Text.h"
#include "platform/ui/native/DialogKeys.h"

static std::string PrintTitle(const CView& view)
{
    const CWnd* frame = view.GetTopLevelParent();
    return frame ? frame->GetWindowText() : std::string();
}

// Works for both ways of printing; the caller must have had OnPreparePrinting succeed, as
// m_nMaxPage is read at once. One memory context serves OnBeginPrinting and OnEndPrinting, while
// the pages are drawn into the contexts that the job hands out.
void CView::PrintPages(CPrintInfo& info)
{
    constexpr char failure[] = "打印机没有准备好，或者文件无法写入。";
    const auto report = [this](const char* what) { MessageBox(what, "打印", MB_ICONWARNING); };
    // Refused before the job starts: asking for page 5 of 3 must not leave an empty print or file
    // behind.
    if (info.m_settings.firstPage > info.m_nMaxPage)
        return report("没有这一页。");
    CPrintJob job;
    if (!job.Start(info.m_settings, PrintTitle(*this)))
        return report(failure);
    // The page size comes from the started job and has to stand before OnBeginPrinting, where a
    // view may divide its content by it.
    info.m_rectDraw = CRect({}, job.GetPageSize());
    CDC measure;
    measure.CreateCompatibleDC(nullptr);
    OnBeginPrinting(&measure, &info);
    // Drawing begins at page 1 whatever firstPage says; the job got the settings in Start. The
    // limit is read again on each turn, so a view may still correct m_nMaxPage while it prints.
    for (info.m_nCurPage = 1; info.m_nCurPage <= info.m_nMaxPage; ++info.m_nCurPage) {
        OnPrint(job.StartPage(), &info);
        job.EndPage();
    }
    OnEndPrinting(&measure, &info);
    if (!job.End())
        report(failure);
}

void CView::OnFilePrintDirect()
{
    CPrintInfo info;
    if (OnPreparePrinting(&info))
        PrintPages(info);
}

void CView::OnFilePrint()
{
    CPrintInfo info;
    if (!OnPreparePrinting(&info))
        return;
    CPrintDialog dialog(info.m_settings, this);
    if (dialog.DoModal() != IDOK)
        return;
    info.m_settings = dialog.GetSettings();
    PrintPages(info);
}

// ---- Preview

namespace
{

enum { PrintId = 101, BackId, NextId, CloseId };

class CPreviewWnd : public CWnd
{
public:
    CPreviewWnd(CView& view, CPrintInfo& info) : m_view(view), m_info(info) {}

    // OnBeginPrinting and OnEndPrinting stay paired: a failed Create returns before the first, and
    // after the loop the second is reached however the window was closed.
    void Run()
    {
        const CRect work = GetWorkArea(&m_view);
        // A work area of 1920 by 1040 gives a window of 1536 by 936. The corner doesn't matter,
        // since CenterWindow moves it.
        const CRect place(0, 0, work.Width() * 4 / 5, work.Height() * 9 / 10);
        if (!Create("PrintPreview", "打印预览", WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_THICKFRAME, place, &m_view, 0))
            return;
        CenterWindow(m_view.GetTopLevelParent());
        const struct { CButton& button; const char* text; int id; } buttons[] = {
            { m_print, "打印(&P)...", PrintId }, { m_back, "上一页(&B)", BackId }, { m_next, "下一页(&N)", NextId }, { m_close, "关闭(&C)", CloseId },
        };
        int left = 8;
        for (const auto& [button, text, id] : buttons) {
            button.Create(text, WS_CHILD | WS_VISIBLE | WS_TABSTOP, CRect(left, 6, left + 84, 30), this, id);
            left += 90;
        }
        m_dc.CreateCompatibleDC(nullptr);
        m_view.OnBeginPrinting(&m_dc, &m_info);
        ShowPage(1);
        ShowWindow(SW_SHOW);
        m_print.SetFocus();
        RunModalLoop();
        // The window may have been destroyed during the loop, and then m_hWnd is 0 already.
        if (m_hWnd)
            DestroyWindow();
        m_view.OnEndPrinting(&m_dc, &m_info);
    }
    bool WantsToPrint() const { return m_wantsToPrint; }

protected:
    // Only notes the wish. OnFilePrintPreview starts the printing after Run has returned, when
    // this window is gone and the view has had its OnEndPrinting.
    void OnPrint()
    {
        m_wantsToPrint = true;
        EndModalLoop(IDOK);
    }
    void OnBack() { ShowPage(m_info.m_nCurPage - 1); }
    void OnNext() { ShowPage(m_info.m_nCurPage + 1); }
    void OnClose() { EndModalLoop(IDCANCEL); }

    bool PreTranslateMessage(MSG* message) override
    {
        if (message->message == WM_SYSCHAR || message->message == WM_CHAR)
            return dialogkeys::PressMnemonic(*this, static_cast<char>(message->wParam));
        if (message->message != WM_KEYDOWN)
            return false;
        switch (message->wParam) {
        case VK_RETURN: return PressFocused(), true;
        case VK_TAB: return dialogkeys::Step(*this, IsKeyDown(VK_SHIFT) ? -1 : 1), true;
        case VK_ESCAPE: return OnClose(), true;
        case VK_PRIOR: return OnBack(), true;
        case VK_NEXT: return OnNext(), true;
        default: return false;
        }
    }

    void OnPaint()
    {
        CPaintDC dc(this);
        const Theme& theme = GetTheme();
        const CRect all = GetClientRect();
        dc.FillSolidRect(all, theme.panel);
        dc.FillSolidRect(CRect(0, 0, all.right, 36), theme.bar);
        dc.FillSolidRect(CRect(0, 36, all.right, 37), theme.line);

        // The whole page, as large as it fits.
        const CRect room(16, 52, all.right - 16, all.bottom - 16);
        const CSize page = m_info.m_rectDraw.Size();
        if (room.IsRectEmpty() || page.cx <= 0 || page.cy <= 0)
            return;
        // The smaller ratio wins, so that both sides fit. In a client area of 1000 by 900 the room
        // is 968 by 832; a page of 718 by 1046 allows 1.35 across but 0.795 down, and is shown
        // about 571 wide.
        const double scale = std::min(static_cast<double>(room.Width()) / page.cx, static_cast<double>(room.Height()) / page.cy);
        const CSize shown { static_cast<int>(page.cx * scale), static_cast<int>(page.cy * scale) };
        const CRect place({ room.CenterPoint().x - shown.cx / 2, room.CenterPoint().y - shown.cy / 2 }, shown);
        dc.FillSolidRect(CRect(place.left + 3, place.top + 3, place.right + 3, place.bottom + 3), theme.line);
        dc.SetStretchBltMode(HALFTONE); // dropped pixels would make a 5 of a 3
        dc.StretchBlt(place.left, place.top, shown.cx, shown.cy, &m_dc, 0, 0, page.cx, page.cy, SRCCOPY);
    }
    DECLARE_MESSAGE_MAP()

private:
    void PressFocused()
    {
        // With the focus outside the buttons, Return counts as a click on Print.
        CWnd* focus = GetFocus();
        (focus && IsChild(focus) ? focus : &m_print)->SendMessage(BM_CLICK);
    }

    void ShowPage(int page)
    {
        // Back and Next pass their page unchecked and rely on this clamp. The inner max keeps the
        // upper bound at 1 or more for a document without pages, since std::clamp needs bounds in
        // order.
        m_info.m_nCurPage = std::clamp(page, 1, std::max(1, m_info.m_nMaxPage));
        m_back.EnableWindow(m_info.m_nCurPage > 1);
        m_next.EnableWindow(m_info.m_nCurPage < m_info.m_nMaxPage);
        // The old bitmap has to leave the context before m_page is made anew.
        m_dc.SelectObject(static_cast<CBitmap*>(nullptr));
        m_page.CreateCompatibleBitmap(nullptr, m_info.m_rectDraw.Width(), m_info.m_rectDraw.Height());
        m_dc.SelectObject(&m_page);
        m_dc.FillSolidRect(m_info.m_rectDraw, RGB(255, 255, 255));
        m_view.OnPrint(&m_dc, &m_info);
        Invalidate();
    }

    CView& m_view;
    CPrintInfo& m_info;
    // Must stay declared before m_dc: members are destroyed in reverse order, so the context goes
    // while the bitmap selected into it still exists.
    CBitmap m_page;
    CDC m_dc;
    CButton m_print, m_back, m_next, m_close;
    bool m_wantsToPrint = false;
};

BEGIN_MESSAGE_MAP(CPreviewWnd, CWnd)
    ON_COMMAND(PrintId, OnPrint)
    ON_COMMAND(BackId, OnBack)
    ON_COMMAND(NextId, OnNext)
    ON_COMMAND(CloseId, OnClose)
    ON_WM_CLOSE()
    ON_WM_PAINT()
END_MESSAGE_MAP()

} // namespace

void CView::OnFilePrintPreview()
{
    CPrintInfo info;
    info.m_bPreview = true;
    if (!OnPreparePrinting(&info))
        return;
    // A4 with the usual margins, 96 pixels an inch.
    const CSize upright { 718, 1046 };
    // A4 is about 794 by 1123 pixels at that rate, so some 38 pixels, 1 cm, stay free at each
    // edge. Landscape swaps the sides to 1046 by 718.
    info.m_rectDraw = info.m_settings.isLandscape ? CRect(0, 0, upright.cy, upright.cx) : CRect({}, upright);
    CPreviewWnd preview(*this, info);
    preview.Run();
    // Starts over with a fresh CPrintInfo, because the page size and page count of the preview
    // don't hold for the printer.
    if (preview.WantsToPrint())
        OnFilePrint();
}
