/*
 * Gives the store message boxes and message handling through the functions in g_shell, with plain
 * answers while those are not set.
 */
#include "data/store/ShellServices.h"

#include "data/store/settings/GlobalState.h"
#include "platform/base/Text.h"

#include <cstdio>

ShellServices g_shell;

int ShowMessageBox(HWND owner, std::string_view text, std::uint32_t type, bool ownCaption, std::string_view caption)
{
    std::string title = g_state.productTitle;
    if (ownCaption)
        title = caption.empty() ? std::string("Quelmar") : std::string(caption);
    if (g_shell.messageBox)
        return g_shell.messageBox(owner, text, type, title);

    std::fprintf(stderr, "%s\n", text::ToUtf8(text).c_str());
    // The low four bits name the buttons, the higher ones the icon: MB_YESNO with MB_ICONWARNING
    // is 0x34, leaves 4 and answers IDYES.
    return (type & 0xF) == MB_YESNO || (type & 0xF) == MB_YESNOCANCEL ? IDYES : IDOK;
}

bool CheckTradChineseEdition()
{
    if (!g_state.traditionalChinese)
        return false;
    ShowMessageBox(0, "繁体版暂不支持此功能!", MB_ICONWARNING);
    return true;
}

bool CheckTerminalMode()
{
    if (!g_state.terminalMode)
        return false;
    ShowMessageBox(0, "此功能使用被限制!", MB_ICONWARNING);
    return true;
}

bool PumpWaitingMessages()
{
    if (!g_shell.pumpMessages)
        return true;
    // Once the frame has stopped running, no more messages are handled.
    return g_state.isFrameRunning && g_shell.pumpMessages();
}
