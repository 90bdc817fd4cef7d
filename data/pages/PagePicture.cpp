#include "data/pages/PagePicture.h"

#include "data/controls/GdiKit.h"
#include "data/store/ShellServices.h"

#include <algorithm>

bool SavePagePicture(CWnd& page, std::string_view path)
{
    page.UpdateWindow();
    CBitmap picture;
    page.CopyPicture(&picture);
    CDC dc;
    dc.CreateCompatibleDC(nullptr);
    dc.SelectObject(&picture);
    const CRect client = page.GetClientRect();
    g_GdiKit.FrameRectWithPen(&dc, { 0, 0, client.right - 1, client.bottom - 1 }, g_scheme[SchemeAxes]);
    dc.DeleteDC();
    return picture.SaveFile(path);
}

bool CPrintedPage::Prepare(const CWnd& page, CPrintInfo& info)
{
    if (IsDarkColor(g_scheme[SchemeBackground])
        && ShowMessageBox(page.m_hWnd, "背景太暗,建议将系统背景色调节白底再打印,要强制打印吗?", MB_OKCANCEL | MB_ICONQUESTION) != IDOK)
        return false;
    info.m_settings.isLandscape = true;
    info.m_nMaxPage = 1;
    return true;
}

void CPrintedPage::Take(CWnd& page)
{
    page.UpdateWindow();
    page.CopyPicture(&m_picture);
}

void CPrintedPage::Print(CDC* dc, const CPrintInfo& info)
{
    const CSize size = m_picture.GetSize();
    const CRect paper = info.m_rectDraw;
    if (size.cx <= 0 || size.cy <= 0 || paper.IsRectEmpty())
        return;
    const double scale = std::min(static_cast<double>(paper.Width()) / size.cx, static_cast<double>(paper.Height()) / size.cy);
    const int width = static_cast<int>(size.cx * scale);
    const int height = static_cast<int>(size.cy * scale);
    CDC source;
    source.CreateCompatibleDC(dc);
    source.SelectObject(&m_picture);
    dc->SetStretchBltMode(HALFTONE);
    dc->StretchBlt(paper.left, paper.top, width, height, &source, 0, 0, size.cx, size.cy, SRCCOPY);
    g_GdiKit.FrameRectWithPen(dc, { paper.left, paper.top, paper.left + width - 1, paper.top + height - 1 }, g_scheme[SchemeAxes]);
}
