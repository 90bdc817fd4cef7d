#include "data/shell/ChildFrames.h"

#include "data/ids/FrameCommands.h"
#include "data/quote/LinkWindows.h"
#include "data/shell/PageKinds.h"
#include "data/store/CalcBusy.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/ShellServices.h"
#include "modules/navribbon/NavRibbon.h"
#include "platform/base/DesktopPath.h"
#include "platform/base/Modules.h"

#include <utility>

namespace
{

constexpr int NotCreated = -1;
constexpr std::uintptr_t CloseTimer = 1;
constexpr unsigned CloseRetryMilliseconds = 100;

const bool registered[] = {
    RegisterWindowClass<CChildFrame>("CChildFrame"),
    RegisterWindowClass<CChildFrame_DBTool>("CChildFrame_DBTool"),
    RegisterWindowClass<CChildFrame_OutBar>("CChildFrame_OutBar"),
};

int Refuse(std::string_view why)
{
    ShowMessageBox(g_hMainWnd, why);
    return NotCreated;
}

template <typename Entry>
bool Bind(HMODULE module, const char* name, Entry& entry)
{
    entry = GetProcAddressAs<Entry>(module, name);
    return entry != nullptr;
}

} // namespace

bool CChildFrame::CanClose()
{
    const bool isFirst = GetActiveView() && GetActiveView()->m_hWnd == g_firstPage;
    if (isFirst && g_state.isFrameRunning)
        return false;
    if (g_bCalcBusy) // it may be this page that computes: it closes afterwards
        SetTimer(CloseTimer, CloseRetryMilliseconds);
    return !g_bCalcBusy && CMDIChildWnd::CanClose();
}

LRESULT CChildFrame::WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    if (message == WM_TIMER && wParam == CloseTimer && KillTimer(CloseTimer))
        PostMessage(WM_CLOSE);
    return CMDIChildWnd::WindowProc(message, wParam, lParam);
}

// ---- Tool frame

BEGIN_MESSAGE_MAP(CChildFrame_DBTool, CChildFrame)
    ON_WM_CREATE()
    ON_WM_DESTROY()
    ON_COMMAND_RANGE(CommandFirstDataTool, CommandLastDataTool, OnToolCommand)
END_MESSAGE_MAP()

int CChildFrame_DBTool::OnCreate(CREATESTRUCT*)
{
    if (Default() == NotCreated)
        return NotCreated;
    const std::string path = g_strHomePath + "DBTool\\" + m_module;
    const HMODULE module = LoadLibrary(path); // it stays until the program ends
    if (!module)
        return Refuse("找不到文件\n" + ShowPath(path));

    ToolEntries tool;
    if (!Bind(module, "RegisterCallBack", tool.RegisterCallBack) || !Bind(module, "InitDBTool", tool.InitDBTool)
        || !Bind(module, "DBToolFunc", tool.DBToolFunc) || !Bind(module, "UnInitDBTool", tool.UnInitDBTool))
        return Refuse("接口错误");
    if (!tool.RegisterCallBack(this))
        return Refuse("注册回调接口错误");
    char first[ToolBufferSize] = {}, second[ToolBufferSize] = {};
    if (!tool.InitDBTool(m_hWnd, "DBTool", first, second))
        return NotCreated;
    m_tool = tool;
    return 0;
}

void CChildFrame_DBTool::OnDestroy()
{
    if (const auto end = std::exchange(m_tool, {}).UnInitDBTool)
        end();
    Default();
}

void CChildFrame_DBTool::OnToolCommand(int id)
{
    constexpr int none = 0;
    constexpr int codes[CommandLastDataTool - CommandFirstDataTool + 1] = {
        1000, 1003, 1008, 1007, 1004, 1009, 1011, none, 1010, 1006, 1013, 1012, 1001, 1002,
    };
    if (const int code = codes[id - CommandFirstDataTool]; code != none && m_tool.DBToolFunc)
        m_tool.DBToolFunc(code, 0, 0);
}

// The module hears of any other command, which then goes on to the main frame.
bool CChildFrame_DBTool::OnCmdMsg(int id, int code, CCmdUI* ui)
{
    if (CChildFrame::OnCmdMsg(id, code, ui))
        return true;
    if (!ui && m_tool.DBToolFunc)
        m_tool.DBToolFunc(ToolOtherCommand, MAKEWPARAM(id, code), 0);
    return false;
}

// ---- Outlook-bar frame

BEGIN_MESSAGE_MAP(CChildFrame_OutBar, CChildFrame)
    ON_WM_CREATE()
    ON_WM_DESTROY()
END_MESSAGE_MAP()

int CChildFrame_OutBar::OnCreate(CREATESTRUCT*)
{
    constexpr int barIds[] = { 2836, 2835, 2837, 12291 }; // the module's own
    if (Default() == NotCreated)
        return NotCreated;
    OutLookBar = CreateOutLookBar(this, barIds[0], barIds[1], barIds[2], barIds[3], 0, OutLookBarDefinition().c_str());
    return 0;
}

void CChildFrame_OutBar::OnDestroy()
{
    DeleteBar();
    Default();
}

void CChildFrame_OutBar::DeleteBar()
{
    if (OutLookBar)
        DeleteOutLookBar(std::exchange(OutLookBar, nullptr));
}

void CChildFrame_OutBar::PlaceClient(const CRect& rect)
{
    CRect rest = rect;
    if (OutLookBar) {
        rest.left = std::min(rect.left + OutLookBar->GetWidth(), rect.right);
        OutLookBar->MoveWindow(CRect(rect.left, rect.top, rest.left, rect.bottom));
    }
    CChildFrame::PlaceClient(rest);
}

int CChildFrame_OutBar::CallOutLookBar(int first, int second, int third)
{
    return OutLookBar ? OutLookBar->Choose(first, second, third) : 0;
}
