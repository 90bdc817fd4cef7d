#include "data/shell/MainFrame.h"

#include "data/pages/PageServices.h"
#include "data/shell/MainMenu.h"
#include "data/shell/Openers.h"
#include "data/shell/Schemes.h"
#include "data/store/GlobalState.h"
#include "data/store/UserSettings.h"

BEGIN_MESSAGE_MAP(CMainFrame, CHostFrame)
    ON_COMMAND(CommandBack, OnBack)
    ON_COMMAND(CommandWizard, OnWizard)
    ON_COMMAND_RANGE(CommandDarkScheme, CommandLightScheme, OnScheme)
    ON_UPDATE_COMMAND_UI_RANGE(CommandDarkScheme, CommandLightScheme, OnUpdateScheme)
    ON_COMMAND(CommandTrade, OnTrade)
    ON_COMMAND(CommandExit, OnExit)
END_MESSAGE_MAP()

namespace
{

struct FunctionKey
{
    int key;
    int kind;
    int number;
};
constexpr FunctionKey functionKeys[] = {
    { VK_F1, PageFunction, 502 }, { VK_F2, PageFunction, 503 }, { VK_F3, PageFunction, 102 }, { VK_F4, PageFunction, 108 }, { VK_F6, GridFunction, 16 }, { VK_F9, GridFunction, 611 },
};

} // namespace

bool CMainFrame::HasTarget(int command)
{
    if (command == CommandTrade)
        return CTradeWnd::IsOffered();
    if (const CommandFunction* function = FindCommandFunction(command))
        return CanRunFunction(function->kind, function->number);
    if (FindEntry(MessageEntry::Command, 0, command))
        return true;
    return std::any_of(m_pageSamples.begin(), m_pageSamples.end(), [command](const auto& page) { return page->FindEntry(MessageEntry::Command, 0, command) != nullptr; });
}

bool CMainFrame::OnCmdMsg(int id, int code, CCmdUI* ui)
{
    if (CHostFrame::OnCmdMsg(id, code, ui))
        return true;
    const CommandFunction* function = code == 0 ? FindCommandFunction(id) : nullptr;
    if (!function || !CanRunFunction(function->kind, function->number))
        return false;
    if (ui)
        ui->Enable(true);
    else
        RunFunction(function->kind, function->number);
    return true;
}

bool CMainFrame::PreTranslateMessage(MSG* message)
{
    if (message->message == WM_KEYDOWN && !IsKeyDown(VK_CONTROL) && !IsKeyDown(VK_MENU)) {
        for (const FunctionKey& key : functionKeys) {
            if (static_cast<int>(message->wParam) == key.key && CanRunFunction(key.kind, key.number)) {
                RunFunction(key.kind, key.number);
                return true;
            }
        }
    }
    if (CHostFrame::PreTranslateMessage(message))
        return true;
    // What no page took, and no field, begins a search.
    bool isOpen = false;
    return message->message == WM_CHAR && OpenKeyGuyOnChar(*message, this, isOpen);
}

void CMainFrame::OnBack() { GoBack(); }

void CMainFrame::OnWizard() { RunKeyWizard(this, {}); }

void CMainFrame::OnScheme(int id)
{
    g_settings.colorScheme = id - CommandDarkScheme;
    ApplyColorScheme(g_settings.colorScheme);
    Invalidate();
}

void CMainFrame::OnUpdateScheme(CCmdUI* ui) { ui->SetCheck(g_settings.colorScheme == ui->m_nID - CommandDarkScheme); }

void CMainFrame::OnExit() { PostMessage(WM_CLOSE); }
