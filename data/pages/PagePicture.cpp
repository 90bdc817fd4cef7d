#include "data/pages/PagePicture.h"

#include "data/bridge/OutsideModules.h"
#include "data/controls/GdiKit.h"
#include "data/ids/FrameCommands.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/ShellServices.h"
#include "modules/api/OutsideWindows.h"
#include "modules/common/ViewFiles.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"

#include <algorithm>

namespace
{

ImageFormat FormatOf(std::string_view path)
{
    const std::string name = text::Lower(path);
    return name.ends_with(".bmp") ? BmpPicture : name.ends_with(".jpg") || name.ends_with(".jpeg") ? JpegPicture : PngPicture;
}

// Through the module for pictures, which knows the formats.
bool SavePicture(const CBitmap& picture, std::string_view path)
{
    const std::string plain = g_strUserPath + "tmp\\tmp.bmp";
    if (!LoadImageModule())
        return picture.SaveFile(path);
    files::CreateFolder(g_strUserPath + "tmp");
    IQzvImage* image = NewQZVImg();
    const bool isWritten = SaveToBMPFile(picture, plain) && image->Load(plain, ImageFile) && image->Save(std::string(path), FormatOf(path));
    DeleteQZVImg(&image);
    files::Delete(plain);
    return isWritten;
}

} // namespace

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
    return SavePicture(picture, path);
}

BEGIN_MESSAGE_MAP(CPrintedView, CView)
    ON_COMMAND(CommandPrint, OnFilePrint)
    ON_COMMAND(CommandPrintDirect, OnFilePrintDirect)
    ON_COMMAND(CommandPrintPreview, OnFilePrintPreview)
END_MESSAGE_MAP()

bool CPrintedView::OnPreparePrinting(CPrintInfo* info)
{
    if (IsDarkColor(g_scheme[SchemeBackground])
        && ShowMessageBox(m_hWnd, "背景太暗,建议将系统背景色调节白底再打印,要强制打印吗?", MB_OKCANCEL | MB_ICONQUESTION) != IDOK)
        return false;
    info->m_settings.isLandscape = true;
    info->m_nMaxPage = 1;
    return true;
}

void CPrintedView::OnBeginPrinting(CDC*, CPrintInfo*)
{
    UpdateWindow();
    CopyPicture(&MemBitmap);
}

void CPrintedView::OnPrint(CDC* dc, CPrintInfo* info)
{
    const CSize size = MemBitmap.GetSize();
    const CRect paper = info->m_rectDraw;
    if (size.cx <= 0 || size.cy <= 0 || paper.IsRectEmpty())
        return;
    const double scale = std::min(static_cast<double>(paper.Width()) / size.cx, static_cast<double>(paper.Height()) / size.cy);
    const int width = static_cast<int>(size.cx * scale);
    const int height = static_cast<int>(size.cy * scale);
    CDC source;
    source.CreateCompatibleDC(dc);
    source.SelectObject(&MemBitmap);
    dc->SetStretchBltMode(HALFTONE);
    dc->StretchBlt(paper.left, paper.top, width, height, &source, 0, 0, size.cx, size.cy, SRCCOPY);
    g_GdiKit.FrameRectWithPen(dc, { paper.left, paper.top, paper.left + width - 1, paper.top + height - 1 }, g_scheme[SchemeAxes]);
}
