/*
 * Dresses a rich edit in the user's font and colours and builds its context menu. SetInfoColors
 * only stores a flag that ApplyFont reads, so ApplyFont has to follow it. The menu is put together
 * at every click from a fixed table and, for basic data, the host's current sources. The edit does
 * not carry out the commands itself: they go to the main window, or to the top-level parent if
 * there is none.
 */
#include "data/controls/FontRichEdit.h"

#include "data/controls/ColorScheme.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/TextCommands.h"
#include "data/store/LinkState.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/Text.h"
#include "platform/ui/App.h"
#include "platform/ui/Menu.h"
#include "platform/ui/WindowClass.h"

static const bool registered = RegisterWindowClass<CFontRichEdit>("CFontRichEdit");

namespace
{

constexpr int bothMenus = -1;

struct Entry
{
    int menu;
    // Within the table the order is that of the menu.
    int command; // 0: a line
    const char* text;
};
constexpr Entry entries[] = {
    { bothMenus, CommandBack, "后退" },
    { bothMenus, 0, "" },
    { bothMenus, CommandSelectAllText, "全选" },
    { bothMenus, CommandCopyText, "复制" },
    { bothMenus, CommandTextToNotes, "加入金融记事本" },
    { bothMenus, CommandSearchTexts, "资料检索" },
    { bothMenus, 0, "" },
    { CFontRichEdit::SourcesMenu, CommandCapitalChanges, "权息资料" },
    { CFontRichEdit::ReaderMenu, CommandFullWindowText, "全窗口显示" },
};

} // namespace

std::string GetF10SourceName(int source)
{
    const auto& names = g_HostOptions.sourceNames;
    // Both bounds are tested before the name is read, so any number may be passed. Source 2
    // without a name becomes "基本资料3".
    const bool isNamed = source >= 0 && source < std::ssize(names) && !names[source].empty();
    return isNamed ? names[source] : text::Format("基本资料%d", source + 1);
}

BEGIN_MESSAGE_MAP(CFontRichEdit, CRichEditCtrl)
    ON_WM_RBUTTONUP()
END_MESSAGE_MAP()

void CFontRichEdit::ApplyFont()
{
    const FontSetting& setting = g_settings.fonts[2];
    // Redrawing is off while font and colours change, so that no half-changed state is seen; the
    // Invalidate at the end then paints once.
    SetRedraw(false);
    // The texts of an instrument are tables made of blanks.
    m_font.CreateFont(setting.height, setting.weight, m_hasInfoColors ? setting.name : "宋体");
    // The control uses the font without owning it, which is why m_font is a member and lives as
    // long as the control.
    SetFont(&m_font);
    SetReadOnly(true);
    // The flag has to choose text and background from the same pair, here and in the next line, or
    // the text may be hard to read.
    SetDefaultFormat({ .color = g_scheme[m_hasInfoColors ? SchemeInfoText : SchemeVolume] });
    SetBackgroundColor(g_scheme[m_hasInfoColors ? SchemeInfoBackground : SchemeBackground]);
    SetRedraw(true);
    Invalidate();
}

void CFontRichEdit::OnRButtonUp(unsigned, CPoint at)
{
    // Any other index leaves the click to the control's own handling.
    if (m_menuIndex != SourcesMenu && m_menuIndex != ReaderMenu) {
        Default();
        return;
    }
    CMenu menu;
    menu.CreatePopupMenu();
    for (const Entry& entry : entries) {
        if (entry.menu == bothMenus || entry.menu == m_menuIndex)
            menu.AppendMenu(entry.command ? MF_STRING : MF_SEPARATOR, entry.command, entry.text);
    }
    // The menu test in the condition skips the loop for a reader. Each source gets the command
    // CommandFirstTextSource plus its index, so the numbers after that one must stay free for
    // sources.
    for (int source = 0; m_menuIndex == SourcesMenu && source < g_HostOptions.sourceCount; ++source)
        menu.AppendMenu(MF_STRING, CommandFirstTextSource + source, GetF10SourceName(source));
    // The commands belong to the main frame.
    CWnd* owner = GetMainWnd() ? GetMainWnd() : GetTopLevelParent();
    // The click comes in client coordinates, while the menu is placed in those of the screen.
    ClientToScreen(&at);
    menu.TrackPopupMenu(TPM_RIGHTBUTTON, at.x, at.y, owner);
}
