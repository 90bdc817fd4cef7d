/*
 * Builds the context menu of an instrument, strips it of commands that nobody handles, and shows
 * it. TrackUnitMenu converts unit coordinates and hands over to TrackPageMenu, which cleans the
 * menu, tracks it and delivers the choice. The page gets a command first, the frame gets what the
 * page doesn't take.
 */
#include "data/pages/InstrumentMenu.h"

#include "data/bridge/QjSwap.h"
#include "data/ids/FrameCommands.h"
#include "data/pages/CodeMarks.h"
#include "data/pages/PageServices.h"
#include "data/pages/unit/Unit.h"
#include "data/quote/LinkWindows.h"
#include "data/store/table/Instruments.h"

void AppendInstrumentMenuItems(CMenu& menu, const CodeRecord* code)
{
    menu.AppendMenu(MF_STRING, CommandOwnerBlocks, "所属板块\tCtrl+R");
    // Without an instrument the kind is KindOther, so the menu offers the funds that hold it
    // rather than a fund's holdings.
    const int kind = code ? GetCodeKind(code->market, code->code) : KindOther;
    if (IsFundKind(kind))
        menu.AppendMenu(MF_STRING, CommandFundHoldings, "十大持仓股");
    else
        menu.AppendMenu(MF_STRING, CommandFundHolders, "重仓持股基金\t36");
    menu.AppendMenu(MF_STRING, CommandCompanyPage, "上市公司网站\t37");
    menu.AppendMenu(MF_STRING, BuildMarkMenu(code), "标记当前证券");
    menu.AppendMenu(MF_SEPARATOR);
    menu.AppendMenu(MF_STRING, CommandAddToFavorites, "加入到自选股\tAlt+Z");
    menu.AppendMenu(MF_STRING, CommandAddToBlock, "加入到板块股\tCtrl+Z");
    menu.AppendMenu(MF_STRING, CommandRemoveFromBlocks, "从板块中删除\tAlt+D");
    AppendSendItem(menu);
}

void AppendSendItem(CMenu& menu)
{
    if (IsQjEnabled())
        menu.AppendMenu(MF_STRING, CommandSendInstrument, "发送当前品种");
}

// A command counts as handled if the page or the frame has an entry for it or accepts it through
// OnCmdMsg. A null window handles nothing.
static bool LeadsSomewhere(int command, CWnd* page)
{
    CWnd* frame = CWnd::FromHandle(g_hMainWnd);
    const auto takes = [command](CWnd* window) {
        CCmdUI state;
        return window && (window->FindEntry(MessageEntry::Command, 0, command) || window->OnCmdMsg(command, 0, &state));
    };
    return takes(page) || takes(frame);
}

void RemoveDeadItems(CMenu& menu, CWnd* page)
{
    bool isAfterLine = true; // a line stands between entries only
    for (int i = 0; i < menu.GetMenuItemCount();) {
        const CMenu::Item& item = *menu.GetItem(i, MF_BYPOSITION);
        const bool isLine = item.flags & MF_SEPARATOR;
        // The menu below is cleaned first, so that one left empty is removed along with its entry.
        if (item.popup)
            RemoveDeadItems(*item.popup, page);
        // Titles and items without an id carry no command, so they stay.
        const bool isDead =
            item.popup ? item.popup->GetMenuItemCount() == 0 : !isLine && item.id && !item.isTitle && !LeadsSomewhere(item.id, page);
        if (isDead || (isLine && isAfterLine)) {
            menu.RemoveMenu(i, MF_BYPOSITION);
            // The index stays, because the next item has moved into this place. From A, line, dead
            // item, line, B this leaves A, line, B: the second line now follows the first and goes
            // too.
            continue;
        }
        isAfterLine = isLine;
        ++i;
    }
    // Removes a line left at the end. The count is tested because isAfterLine is also true for an
    // empty menu.
    if (menu.GetMenuItemCount() && isAfterLine)
        menu.RemoveMenu(menu.GetMenuItemCount() - 1, MF_BYPOSITION);
}

void TrackUnitMenu(CMenu& menu, CPoint at, const CUnit& unit)
{
    // The point is relative to the unit. Adding the unit's corner makes it relative to the host,
    // which then converts it to the screen.
    CPoint screen = at + unit.Rect.TopLeft();
    unit.Host->ClientToScreen(&screen);
    TrackPageMenu(menu, screen, unit.Host);
}

// A menu that opens below another asks the page alone, which knows nothing of the frame's commands.
static void MarkFrameCommandsBelow(CMenu& menu, CWnd* frame)
{
    for (int i = 0; i < menu.GetMenuItemCount(); ++i) {
        if (CMenu* below = menu.GetSubMenu(i)) {
            below->UpdateItems(frame);
            MarkFrameCommandsBelow(*below, frame);
        }
    }
}

void TrackPageMenu(CMenu& menu, CPoint screen, CWnd* page)
{
    if (CWnd* frame = CWnd::FromHandle(g_hMainWnd)) { // a page alone, as in tests, has all
        RemoveDeadItems(menu, page);
        MarkFrameCommandsBelow(menu, frame);
    }
    const HWND window = page->m_hWnd; // the chosen command may close the page
    // TPM_RETURNCMD returns the chosen id here instead of sending it, so the routing below is up
    // to this function. 0 means that nothing was chosen.
    const int command = menu.TrackPopupMenu(TPM_RIGHTBUTTON | TPM_RETURNCMD, screen.x, screen.y, page);
    // The window is looked up again by its handle, so page isn't used after the menu closes. If it
    // is gone, the command goes to the frame.
    CWnd* still = CWnd::FromHandle(window);
    if (command && (!still || !still->OnCmdMsg(command, 0, nullptr)))
        PostFrameCommand(command);
}
