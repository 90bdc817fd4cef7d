#include "LoginPad/LoginPad.h"

#include "LoginPad/LoginPadDlg.h"
#include "Patcher/common/FileSwap.h"
#include "platform/base/OwnFolders.h"

bool CLoginPadApp::InitInstance()
{
    const std::string folder = GetProgramFolder();
    std::error_code error;
    std::filesystem::current_path(files::NativePath(folder), error);

    // This program may have been among the files: the new one takes over.
    const bool hasFinishedUpdate = CFileSwap(folder).FinishInterrupted();
    if (hasFinishedUpdate && StartProgram(folder + LauncherFile))
        return false;
    if (!MayWriteInFolder(folder))
        ini::SetOverlayFolder(folder, files::UserConfigFolder() + "install\\");

    CLoginPadDlg dialog(folder);
    dialog.checksVersion = std::ranges::find(m_arguments, SkipCheckArgument) == m_arguments.end();
    m_pMainWnd = &dialog;
    dialog.DoModal();
    m_pMainWnd = nullptr;
    return false;
}
