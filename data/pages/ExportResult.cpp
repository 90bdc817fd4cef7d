#include "data/pages/ExportResult.h"

#include "data/store/ShellServices.h"
#include "platform/base/Files.h"
#include "platform/ui/Wnd.h"

void TellExportResult(HWND owner, const std::string& path, bool isWritten, bool isAwaited)
{
    if (!isWritten) {
        ShowMessageBox(owner, "导出失败,不能写文件:\r\n" + path + "\r\n" + files::LastErrorText(), MB_OK | MB_ICONERROR);
        return;
    }
    const char* question = isAwaited ? "请等待分笔请求数据停止后再打开导出文件。\r\n\r\n如果分笔请求停止了，请点击[确定]查看导出文件。"
                                     : "导出成功,是否打开此文件?";
    if (ShowMessageBox(owner, question, MB_OKCANCEL | MB_ICONQUESTION) == IDOK && g_shell.open)
        g_shell.open(path);
}
