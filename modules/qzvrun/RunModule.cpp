// QZVRun.dll: writes the pages about an instrument, its industry and the news that the program's browser windows show.

#include "modules/common/TitlePage.h"
#include "modules/api/ModuleRequests.h"
#include "modules/qzvrun/FigurePages.h"
#include "platform/base/Clock.h"
#include "platform/base/Files.h"
#include "platform/base/Modules.h"
#include "platform/base/Text.h"
#include "platform/base/Types.h"
#include "platform/base/UserFiles.h"
#include "platform/ui/Ui.h"

#include <span>
#include <string>

namespace
{

std::string g_installFolder;
std::string g_userFolder;
CMarketReader g_market;
ModuleCommandCallback g_command = nullptr;

struct PageKind
{
    int kind;
    const char* file; // of the folder "webs", with the page's number
    const char* title;
    std::string (*describe)(const CMarketReader&) = nullptr; // else the page lists the titles that it is given
};
constexpr PageKind pageKinds[] = {
    { 0, "gppage_%d.htm", "个股资讯" },
    { 1, "hypage_%d.htm", "行业资讯" },
    { 2, "obpage.htm", "观察员资讯" },
    { 3, "gppage_%d.htm", "个股资讯" },
    { 5, "gppjpage_%d.htm", "个股评级", DescribeInstrument },
    { 6, "hypjpage_%d.htm", "行业评级", DescribeIndustry },
    { 7, "znjppage_%d.htm", "智能解盘", DescribeDay },
};

int Init(const char* installFolder, const char* userFolder, const char*, int)
{
    g_installFolder = installFolder ? installFolder : "";
    g_userFolder = userFolder ? userFolder : "";
    return 1;
}

// 1 once the page lies in the folder "webs".
int MakeWebPage(int page, int kind, int count, const void* records, int, int, int, int isLight)
{
    for (const PageKind& known : pageKinds) {
        if (known.kind != kind)
            continue;
        const std::span titles(static_cast<const TitleRecord*>(records), records && count > 0 ? static_cast<size_t>(count) : 0);
        char file[40];
        std::snprintf(file, sizeof file, known.file, page);
        const std::string folder = userfiles::WritablePath(g_installFolder + "webs\\");
        files::CreateFolder(folder);
        if (known.describe)
            return files::Replace(folder + file, MakePlainPage(known.title, known.describe(g_market), isLight != 0));
        return files::Replace(folder + file, MakeTitlePage(known.title, titles, isLight != 0));
    }
    return 0;
}

// Request 3: a text for the user's notebook. It lies with his other notes, the newest last.
int ShowGN(int request, const void* asked, int askedLength, void*, int* answerLength, unsigned long)
{
    constexpr int addToNotebook = 3;
    constexpr size_t longestTitle = 60;
    if (answerLength)
        *answerLength = 0;
    if (request != addToNotebook || !asked || askedLength <= 0)
        return 0;
    const std::string_view text = text::Trim({ static_cast<const char*>(asked), static_cast<size_t>(askedLength) });
    const std::string_view title = text::Cut(text::TrimRight(text.substr(0, text.find('\n'))), longestTitle);
    const std::string file = g_userFolder + "notes\\notebook.txt";
    const std::string entry =
        text::Format("[%d %06d ] ", clocks::Today(), clocks::TimeNow()) + std::string(title) + "\r\n" + std::string(text) + "\r\n";
    files::CreateFolder(g_userFolder + "notes");
    return files::Replace(file, files::Read(file).value_or(std::string()) + entry);
}

int RegisterCallBack(ModuleDataCallback data, ModuleCommandCallback command)
{
    g_market.Use(data);
    g_command = command;
    return 1;
}

// The workshop of this edition is a page of the installation that leads to all its information.
int ShowInfoWorkshop(HWND)
{
    std::string page = g_installFolder + "webs\\workshop.htm";
    char noCode[1] = {};
    return g_command && g_command(noCode, 0, page.data(), static_cast<long>(page.size()), ModuleOpenLink, 0, 0);
}

// No institution's ratings come with this module.
int ShowRatings(int, int)
{
    if (CWnd* frame = GetMainWnd())
        frame->MessageBox("该品种暂无机构评级数据。", "机构评级", MB_OK | MB_ICONINFORMATION);
    return 0;
}

int Nothing() { return 0; }

const modules::CRegistration registration("QZVRun.dll", {
    modules::Export("QZV_Init", Init), modules::Export("QZV_MakeWebPage", MakeWebPage), modules::Export("QZV_ShowGN", ShowGN),
    modules::Export("QZV_RegisterCallBack", RegisterCallBack), modules::Export("QZV_PrepareHomePage", Nothing),
    modules::Export("QZV_SetTopInfoTitle", Nothing), modules::Export("QZV_MainFrameCreated", Nothing),
    modules::Export("QZV_TransferURL", Nothing), modules::Export("QZV_Option", Nothing),
    modules::Export("QZV_ShowInfoWorkshop", ShowInfoWorkshop), modules::Export("QZV_HasJGData", Nothing),
    modules::Export("QZV_ShowJGDialog", ShowRatings), modules::Export("QZV_MainFrameClosed", Nothing),
    modules::Export("QZV_Uninit", Nothing),
});

} // namespace
