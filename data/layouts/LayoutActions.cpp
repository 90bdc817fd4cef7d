#include "data/layouts/LayoutActions.h"

#include "data/frame/FrameCommand.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Functions.h"
#include "data/info/links/LinkOpener.h"
#include "data/layouts/ComView2.h"
#include "data/layouts/LayoutCommands.h"
#include "data/layouts/LayoutManagerDlg.h"
#include "data/layouts/SaveLayoutDlg.h"
#include "data/pages/PageServices.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/Files.h"
#include "platform/base/Ini.h"
#include "platform/base/IniDocument.h"
#include "platform/base/Text.h"

#include <algorithm>

namespace
{

std::vector<CComView2*> GetPagesShowing(const ScreenLayoutRecord& layout)
{
    std::vector<CComView2*> pages = g_viewList.GetViews<CComView2>();
    const int number = FindLayoutByFile(layout.shortName, layout.kind);
    std::erase_if(pages, [number](const CComView2* page) { return number < 0 || page->GetLayoutNumber() != number; });
    return pages;
}

// Key by key: what the user has changed in a layout of the installation may lie apart from its file.
bool CopyKeys(const std::string& from, const std::string& to)
{
    ini::CBatch batch(to);
    for (const std::string& section : ini::Sections(from)) {
        for (const ini::Entry& entry : ini::Entries(from, section))
            ini::SetText(to, section, entry.key, ini::Quoted(entry.value));
    }
    return batch.Commit();
}

// Only addresses of the web stay, and only those that the user accepts: their pages open by themselves with the layout.
bool ScreenAddresses(CWnd* owner, const std::string& path)
{
    for (const std::string& section : ini::Sections(path)) {
        const std::string address = ini::GetText(path, section, UrlKey);
        if (address.empty())
            continue;
        const std::string question = "收到的版面要打开下面的网页。是否保留?\r\n" + address;
        const bool stays = IsWebAddress(address) && !IsLinkOfProgram(address)
            && ShowMessageBox(owner->m_hWnd, question, MB_YESNO | MB_ICONWARNING | MB_DEFBUTTON2) == IDYES;
        if (!stays && !ini::SetText(path, section, UrlKey, ""))
            return false;
    }
    return true;
}

} // namespace

bool HasRoomForLayout(CWnd* owner)
{
    if (CountLayouts(ScreenLayoutRecord::Custom) < MostCustomLayouts)
        return true;
    ShowMessageBox(owner->m_hWnd, "超过系统支持的最大定制版面数!\r\n呵,看来您就是传说中的Quelmar版面控^_^", MB_ICONINFORMATION);
    return false;
}

void ReportUnsavedLayout(CWnd* owner) { ShowMessageBox(owner->m_hWnd, "版面不能存盘!\r\n" + files::LastErrorText(), MB_ICONWARNING); }

void NotifyLayoutsChanged()
{
    ReloadLayoutList();
    SendToFrame(WM_LAYOUT_TABS);
    NotifyHomePageViews();
    for (CComView2* page : g_viewList.GetViews<CComView2>())
        page->SendMessage(WM_LAYOUT_TABS);
}

std::optional<ScreenLayoutRecord> CopyLayout(CWnd* owner, const ScreenLayoutRecord& layout)
{
    CSaveLayoutDlg dialog(owner);
    dialog.Title = "请输入复制成新版面的信息";
    dialog.ShortName = layout.shortName;
    dialog.KeyGuyToExtern = layout.leavesForInstrument;
    if (!HasRoomForLayout(owner) || dialog.DoModal() != IDOK)
        return std::nullopt;

    for (CComView2* page : GetPagesShowing(layout))
        page->WriteLayout();
    const ScreenLayoutRecord copy = dialog.GetLayout();
    files::CreateFolder(GetLayoutFolder(copy.kind));
    ini::CBatch batch(copy.Path());
    CopyKeys(layout.Path(), copy.Path());
    WriteLayoutInfo(copy);
    if (!batch.Commit()) {
        ReportUnsavedLayout(owner);
        return std::nullopt;
    }
    NotifyLayoutsChanged();
    return copy;
}

std::optional<ScreenLayoutRecord> RenameLayout(CWnd* owner, const ScreenLayoutRecord& layout)
{
    CSaveLayoutDlg dialog(owner);
    dialog.Name = layout.displayName;
    dialog.ShortName = layout.shortName;
    if (dialog.DoModal() != IDOK)
        return std::nullopt;

    ScreenLayoutRecord renamed = dialog.GetLayout();
    if (text::EqualNoCase(renamed.shortName, layout.shortName)) {
        renamed.shortName = layout.shortName;
    } else if (!files::Move(layout.Path(), renamed.Path())) {
        ReportUnsavedLayout(owner);
        return std::nullopt;
    }
    for (CComView2* page : GetPagesShowing(layout))
        page->FollowFile(renamed.shortName);
    if (!WriteLayoutInfo(renamed))
        ReportUnsavedLayout(owner);
    else if (IsFirstLayout(layout))
        g_settings.firstLayout = renamed.displayName;
    NotifyLayoutsChanged();
    return renamed;
}

std::optional<std::string> InstallLayout(CWnd* owner, const std::string& shortName, std::string_view content)
{
    ini::CDocument received(content);
    const ScreenLayoutRecord layout = FindPlaceForLayout(shortName, received.Value(LayoutSection, "Name"));
    received.Set(LayoutSection, "CmdNum", std::to_string(layout.number)); // the sender's may be that of another one here
    const std::optional<std::string> own = files::Read(layout.Path());
    if (own == received.Bytes())
        return layout.shortName;
    const std::string question = text::Format("收到的版面[%s]与您的版面同名,是否用它替换您的版面?", layout.displayName.c_str());
    if (own ? ShowMessageBox(owner->m_hWnd, question, MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2) != IDYES : !HasRoomForLayout(owner))
        return std::nullopt;
    const std::string draft = layout.Path() + ".new";
    if (!files::CreateFolder(GetLayoutFolder(layout.kind)) || !files::Replace(draft, received.Bytes()))
        return std::nullopt;
    const std::optional<std::string> screened = ScreenAddresses(owner, draft) ? files::Read(draft) : std::nullopt;
    files::Delete(draft);
    if (!screened || !files::Replace(layout.Path(), *screened))
        return std::nullopt;

    // A page that shows the old one would write it back.
    const std::vector<CComView2*> pages = GetPagesShowing(layout);
    for (CComView2* page : pages)
        page->ForgetLayout();
    NotifyLayoutsChanged();
    for (CComView2* page : pages)
        page->SendMessage(WM_LAYOUT_OPEN, static_cast<WPARAM>(FindLayoutByFile(layout.shortName, layout.kind)));
    return layout.shortName;
}

void DeleteLayout(CWnd* owner, const ScreenLayoutRecord& layout)
{
    if (IsFirstLayout(layout)) {
        ShowMessageBox(owner->m_hWnd, "您设置的初始版面不能删除!", MB_ICONINFORMATION);
        return;
    }
    if (!ConfirmDeletingLayout(owner, layout.displayName))
        return;
    if (!files::Delete(layout.Path())) {
        ShowMessageBox(owner->m_hWnd, "版面不能删除!\r\n" + files::LastErrorText(), MB_ICONWARNING);
        return;
    }
    const std::vector<CComView2*> pages = GetPagesShowing(layout);
    NotifyLayoutsChanged();
    for (CComView2* page : pages)
        page->LeaveDeletedLayout();
}

bool ConfirmDeletingLayout(CWnd* owner, const std::string& name)
{
    return ShowMessageBox(owner->m_hWnd, text::Format("您确定删除当前版面[%s]吗?", name.c_str()), MB_OKCANCEL | MB_ICONQUESTION) == IDOK;
}

void ToggleLayoutTab(CWnd* owner, const ScreenLayoutRecord& layout)
{
    if (!ini::SetInt(layout.Path(), LayoutSection, "ShowShortCut", !layout.showsTab))
        ReportUnsavedLayout(owner);
    NotifyLayoutsChanged();
}

bool OfferToSaveLayouts() { return std::ranges::all_of(g_viewList.GetViews<CComView2>(), &CComView2::OfferToSave); }

void SaveLayoutsUnasked() { std::ranges::for_each(g_viewList.GetViews<CComView2>(), &CComView2::SaveUnasked); }

int FindFirstLayout() { return FindLayoutByName(g_settings.firstLayout, ScreenLayoutRecord::Custom); }

int FindMyLayout()
{
    if (FindFirstLayout() >= 0 || g_layouts.empty())
        return FindFirstLayout();
    const int own = CountLayouts(ScreenLayoutRecord::System); // those of the installation stand first in the list
    return own < std::ssize(g_layouts) ? own : 0;
}

bool IsFirstLayout(const ScreenLayoutRecord& layout)
{
    return layout.kind == ScreenLayoutRecord::Custom && text::EqualNoCase(layout.displayName, g_settings.firstLayout);
}

void ToggleFirstLayout(const ScreenLayoutRecord& layout) { g_settings.firstLayout = IsFirstLayout(layout) ? "" : layout.displayName; }

// ---- Commands of the main frame

namespace
{

constexpr int MostSystemLayouts = 100;

void OpenListed(int number) { ExecuteFunction(g_layouts[number].kind == ScreenLayoutRecord::System ? SystemLayout : CustomLayout, number); }

void OpenOfKind(int kind, int position)
{
    const int number = position + (kind == ScreenLayoutRecord::Custom ? CountLayouts(ScreenLayoutRecord::System) : 0);
    if (number < std::ssize(g_layouts) && g_layouts[number].kind == kind)
        OpenListed(number);
}

void StartNewLayout(CWnd& frame)
{
    if (CView* page = HasRoomForLayout(&frame) ? ActivateViewByName("Com2") : nullptr)
        page->SendMessage(WM_COMMAND, CommandNewLayout);
}

// Who has none of his own yet sees what layouts are for.
void OpenMyLayouts(CWnd& frame)
{
    if (const int number = FindMyLayout(); number >= 0)
        OpenListed(number);
    else
        StartNewLayout(frame);
}

void ToggleTabs(CWnd&)
{
    g_settings.layoutTabs = !g_settings.layoutTabs;
    for (CComView2* page : g_viewList.GetViews<CComView2>())
        page->RecalcLayout();
}

const FrameCommand commands[] = {
    { CommandMyLayouts, OpenMyLayouts },
    { CommandNewLayout, StartNewLayout },
    { CommandManageLayouts, [](CWnd& frame) { CLayoutManagerDlg(&frame).DoModal(); } },
    { CommandToggleLayoutTabs, ToggleTabs, [](CCmdUI& state) { state.SetCheck(g_settings.layoutTabs); } },
    { { CommandFirstLayoutShortcut, CommandLastLayoutShortcut },
        [](CWnd&, int id) { OpenOfKind(ScreenLayoutRecord::Custom, id - CommandFirstLayoutShortcut); } },
    { { CommandFirstCustomLayout, CommandFirstCustomLayout + MostCustomLayouts - 1 },
        [](CWnd&, int id) { OpenOfKind(ScreenLayoutRecord::Custom, id - CommandFirstCustomLayout); } },
    { { CommandFirstSystemLayout, CommandFirstSystemLayout + MostSystemLayouts - 1 },
        [](CWnd&, int id) { OpenOfKind(ScreenLayoutRecord::System, id - CommandFirstSystemLayout); } },
    { { CommandFirstLayoutClickMode, CommandLastLayoutClickMode },
        [](CWnd&, int id) { g_settings.layoutLinkMode = id - CommandFirstLayoutClickMode; },
        [](CCmdUI& state) { state.SetCheck(state.m_nID - CommandFirstLayoutClickMode == g_settings.layoutLinkMode); } },
};

} // namespace
