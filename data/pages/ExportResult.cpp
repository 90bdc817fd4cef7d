#include "data/pages/ExportResult.h"

#include "data/store/ShellServices.h"
#include "modules/common/ViewFiles.h"
#include "platform/base/DesktopPath.h"
#include "platform/base/Files.h"
#include "platform/ui/CommonDialogs.h"

void TellExportResult(HWND owner, const std::string& path, bool isWritten, bool isAwaited)
{
    if (!isWritten) {
        ShowMessageBox(owner, "导出失败,不能写文件:\r\n" + ShowPath(path) + "\r\n" + files::LastErrorText(), MB_OK | MB_ICONERROR);
        return;
    }
    if (isAwaited)
        OfferToOpen(owner, path, "请等待分笔请求数据停止后再打开导出文件。\r\n\r\n如果分笔请求停止了，请点击[确定]查看导出文件。");
    else
        OfferToOpen(owner, path);
}

void OfferToOpen(HWND owner, const std::string& path, const char* question)
{
    if (ShowMessageBox(owner, question, MB_OKCANCEL | MB_ICONQUESTION) != IDOK)
        return;
    if (!files::Exists(path))
        ShowMessageBox(owner, "数据尚未全部取得,导出文件还没有生成:\r\n" + ShowPath(path), MB_OK | MB_ICONINFORMATION);
    else if (g_shell.open)
        g_shell.open(path);
}

void ExportList(CWnd& window, const CListCtrl& list, std::string_view proposedName, const std::function<void()>& refresh)
{
    const HWND shown = list.m_hWnd;
    CFileDialog file(
        false, "txt", proposedName, OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT, "文本文件(*.txt)|*.txt|所有文件(*.*)|*.*||", &window);
    if (file.DoModal() != IDOK)
        return;
    if (refresh)
        refresh();
    if (IsWindow(shown)) // else its page was closed meanwhile
        TellExportResult(window.m_hWnd, file.GetPathName(), ListCtrl2Txt(list, file.GetPathName()) != 0);
}
