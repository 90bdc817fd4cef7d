/*
 * Writes trades or a list control to a text file and tells the user how it went. Lists are written
 * at once and their result is known. Trades arrive from the host over time, so their success is
 * judged by whether the file's modification time has changed.
 */
#include "data/pages/ExportResult.h"

#include "data/pages/unit/ChartUnit.h"
#include "data/store/ShellServices.h"
#include "modules/common/ViewFiles.h"
#include "platform/base/DesktopPath.h"
#include "platform/base/Files.h"
#include "platform/ui/CommonDialogs.h"

// The failure message reads the last system error, so call this right after the write, before
// another call replaces it.
void TellExportResult(HWND owner, const std::string& path, bool isWritten)
{
    if (isWritten)
        OfferToOpen(owner, path);
    else
        ShowMessageBox(owner, "导出失败,不能写文件:\r\n" + ShowPath(path) + "\r\n" + files::LastErrorText(), MB_OK | MB_ICONERROR);
}

void OfferToOpen(HWND owner, const std::string& path)
{
    if (ShowMessageBox(owner, "导出成功,是否打开此文件?", MB_OKCANCEL | MB_ICONQUESTION) == IDOK && g_shell.open)
        g_shell.open(path);
}

void ExportTrades(HWND owner, ChartUnit& trades, const std::string& path)
{
    constexpr char question[] = "请等待分笔请求数据停止后再打开导出文件。\r\n\r\n如果分笔请求停止了，请点击[确定]查看导出文件。";
    // A file that doesn't exist gives the default time of an empty Entry, so its first creation
    // shows as a change as well.
    const auto whenWritten = [&path] { return files::GetEntry(path).value_or(files::Entry()).modified; };
    const std::time_t before = whenWritten(); // an older file stays until all trades are there
    if (!trades.StartTextExport(path))
        return TellExportResult(owner, path, false);
    if (ShowMessageBox(owner, question, MB_OKCANCEL | MB_ICONQUESTION) != IDOK)
        return;
    if (whenWritten() == before)
        ShowMessageBox(owner, "数据尚未全部取得,导出文件还没有生成:\r\n" + ShowPath(path), MB_OK | MB_ICONINFORMATION);
    else if (g_shell.open)
        g_shell.open(path);
}

void ExportList(CWnd& window, const CListCtrl& list, std::string_view proposedName, const std::function<void()>& refresh)
{
    // The handle is kept before the dialog opens, because messages still run while it is open and
    // the list may be destroyed meanwhile.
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
