// What the program's own links do, by the beginning of their command.

#include "data/bridge/ArbitrageSet.h"
#include "data/bridge/OutsideModules.h"
#include "data/frame/FunctionRights.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/GridCommands.h"
#include "data/ids/Messages.h"
#include "data/info/hosted/HostedViews.h"
#include "data/info/links/LinkFunctions.h"
#include "data/info/links/LinkSettings.h"
#include "data/info/links/LinkTargets.h"
#include "data/info/links/TopicLinks.h"
#include "data/info/trees/PanelTree.h"
#include "data/info/web/WebPageDlg.h"
#include "data/pages/ChartPair.h"
#include "data/quote/AccountCaches.h"
#include "data/quote/CustomCommands.h"
#include "data/quote/LinkSupervisor.h"
#include "data/quote/LinkWindows.h"
#include "data/store/NumberText.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/ShellServices.h"
#include "data/store/StoreFiles.h"
#include "modules/api/NewsClient.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/ui/Frame.h"

#include <utility>

namespace
{

using Rest = std::string_view; // of the command, behind its prefix

void HideSideBars() { PostToFrame(WM_HIDE_SIDE_BARS); }
// Fields count from 1: in "4_2_7" field 2 is 2.
int NumberIn(Rest rest, int field) { return text::ToInt(GetSubField(rest, '_', field)); }

// ---- Pages. Their names become those of files.

enum class Bars { Stay, Hide };

// Hands a name to a page through a global string and asks the page to open it. The name is in
// place before the page is activated, and the former one returns if no page comes, so that a
// failed link leaves the global as it was.
void OpenNamedPage(const char* view, std::string& handOver, Rest name, WPARAM how, Bars bars = Bars::Hide)
{
    // The name becomes part of a path, as in CTopicView::ShowTopic, so one that could lead out of
    // the folder is dropped. An empty name passes and is left to the page.
    if (!name.empty() && !files::IsSafeName(name))
        return;
    const std::string before = std::exchange(handOver, name);
    CView* page = ActivateViewByName(view);
    if (!page) {
        handOver = before;
        return;
    }
    if (bars == Bars::Hide)
        HideSideBars();
    page->PostMessage(WM_HOSTVIEW_OPEN, how);
}

// The action keeps the bare pointer for as long as the table lives, so view has to be a literal.
LinkCommand::Action OpensAnalysis(const char* view)
{
    return [view](Rest name) { OpenNamedPage(view, AdvViewArg, name, OpenLinkedPage); };
}

// The kind travels as the first parameter of WM_HOSTVIEW_OPEN; CTopicView::OnOpen checks its range
// and picks the folder by it.
LinkCommand::Action OpensTopic(int kind)
{
    return [kind](Rest name) { OpenNamedPage("Topic", TopicPageName, name, static_cast<WPARAM>(kind)); };
}

// For pages that take no name: what follows the prefix is ignored, and the side bars stay if the
// page can't be activated.
LinkCommand::Action OpensPage(const char* view)
{
    return [view](Rest) {
        if (ActivateViewByName(view))
            HideSideBars();
    };
}

// Opens the deep page for the instrument in view, or for a kind that the link names. CTopicView
// does the rest, by one of two messages.
void OpenDeepData(Rest kindName)
{
    constexpr std::string_view kindNames[] = { "gp", "hk", "jj", "qh", "zq" };
    if (!RequireEmbeddedTradeLogin(g_hMainWnd)) // before anything is said of the instrument
        return;
    const auto named = std::ranges::find(kindNames, text::Lower(kindName));
    // The names stand in the order of the info kinds from InfoOfShare on: "gp" gives InfoOfShare
    // itself, "jj" InfoOfShare + 2. An unknown or empty name gives 0, which means that no kind was
    // asked for.
    const int kind = named == std::end(kindNames) ? 0 : InfoOfShare + static_cast<int>(named - kindNames);
    const int index = GetActiveViewCodeIndex() >= 0 ? GetActiveViewCodeIndex() : FindUsualInstrument(InfoOfShare);
    const CodeRecord* code = g_stockTable->GetCodeRecord(index);
    if (!code)
        return;
    // Who names a kind gets its page, with its usual instrument where one of another kind shows. Indexes count as shares, but have none.
    const bool namesOther = kind && code->market <= Shanghai && (kind > InfoOfShare || GetInstrumentInfoKind(index) > InfoOfShare);
    // With "hk" while a share shows, namesOther is true and the share's own data doesn't matter,
    // as OnShowDeepData will replace it. With "gp" the same share stays, so it must have data.
    if (!namesOther && !HasDeepData(index)) {
        ShowMessageBox(g_hMainWnd, NoDeepDataText, MB_ICONWARNING);
        return;
    }
    CView* page = ActivateViewByName("Topic");
    if (!page)
        return;
    // Set only once the page is there, and before the message is posted, because OnOpen tells deep
    // data from a topic by this name.
    TopicPageName = DeepTopic;
    HideSideBars();
    // Both handlers take the index as the second parameter. The first is the kind to look for, or
    // else OpenLinkedPage, which OnOpen checks as a topic kind.
    page->PostMessage(kind ? WM_SHOW_DEEP_DATA : WM_HOSTVIEW_OPEN, kind ? static_cast<WPARAM>(kind) : OpenLinkedPage, index);
}

void CallOutsideBar(Rest numbers)
{
    const CView* page = ActivateViewByName("MultiPy");
    if (!page)
        return;
    // Connecting may destroy the page. The handle is copied while the pointer is still good, and
    // the pointer is used again only if the window has survived.
    const HWND window = page->m_hWnd;
    int shown = 1;
    ConnectExtMarketHost(1, &shown);
    if (auto* frame = IsWindow(window) ? dynamic_cast<HostedBarFrame*>(page->GetParentFrame()) : nullptr)
        frame->CallOutLookBar(NumberIn(numbers, 1), NumberIn(numbers, 2), NumberIn(numbers, 3));
}

void ShowUserProducts(Rest)
{
    constexpr CSize size(610, 450);
    // Comes before the test of the entry, which is empty until its module is loaded.
    InitDataEngineOnce();
    if (PopF10WndAsModalDlg)
        PopF10WndAsModalDlg("Ostrel证券", size.cx, size.cy, g_strFiguresPath + "pylib\\UserProInfo.py", {});
}

// A number beyond the range would be another command altogether.
void PostCommandOfRange(int first, int last, int position)
{
    // Positions count from 0: a range of 14 commands takes 0 to 13, while -1 and 14 post nothing.
    if (position >= 0 && position <= last - first)
        PostFrameCommand(first + position);
}

void OpenPlugIn(TeModuleKind kind, int position)
{
    if (kind == TeFunctionPage)
        PostCommandOfRange(CommandFirstPlugInPage, CommandLastPlugInPage, position);
    else
        PostCommandOfRange(CommandFirstPlugInFunction, CommandLastPlugInFunction, position);
}

LinkCommand::Action OpensPlugInByName(TeModuleKind kind)
{
    // The name is looked up when the link is followed, since this action is built at the program's
    // start, before the list of plug-ins can be relied on.
    return [kind](Rest name) { OpenPlugIn(kind, g_teModules.GetPositionInKind(name, kind)); };
}

LinkCommand::Action OpensPlugInByNumber(TeModuleKind kind)
{
    // Links count from 1, positions from 0: "3" opens position 2. Zero and negative numbers open
    // the first plug-in.
    return [kind](Rest number) { OpenPlugIn(kind, std::max(text::ToInt(number), 1) - 1); };
}

// ---- Addresses and programs

LinkCommand::Action OpensAddress(const char* scheme, LinkMode mode)
{
    // The prefix in the table has swallowed the scheme, so it is put back: behind "inhttp" the
    // rest begins with the colon, or with the "s" of a secure address.
    return [=](Rest rest) { OpenLink(scheme + std::string(rest), mode); };
}

std::string Expanded(Rest rest)
{
    std::string text(rest);
    ExpandUrlMacros(text, nullptr);
    return text;
}

void ShowLocalPage(Rest page) { CWebPageDlg(CWnd::FromHandle(g_hMainWnd), Expanded(page)).DoModal(); }

void ShowInPopup(Rest address)
{
    // These globals are all that the popup gets to know of the link, so they are filled and the
    // address is expanded before the frame is told.
    PopupLinkTitle = g_state.productName + "信息";
    PopupLinkUrl = address;
    PopupLinkOrigin = Origin::Own;
    ExpandForActiveCode(PopupLinkUrl);
    SendToFrame(WM_SHOW_POPUP_BROWSER, 1);
}

// "title|second|third" in percent codes, then the address.
void ShowProcessedPage(Rest rest)
{
    const size_t start = text::Find(rest, "http");
    // The address starts at the first "http". Without one, or with nothing before it, there is no
    // title and the link is ignored.
    if (start == rest.npos || start == 0)
        return;
    // Only the titles are decoded, and before they are split, as the bars may be coded too:
    // "A%7CB" becomes the fields A and B. The address keeps its percent codes.
    const std::string fields = UrlFormDecode(rest.substr(0, start));
    PopupLinkTitle3 = GetSubField(fields, '|', 1);
    PopupLinkUrl3 = rest.substr(start);
    PopupLinkOrigin3 = Origin::Own;
    char result[256] = {};
    // Without the module's entry, or with an address of 256 characters or more, the address is
    // shown as the link gave it.
    if (QZV_ProcessIEContent && PopupLinkUrl3.size() < sizeof result) {
        const std::string second = GetSubField(fields, '|', 2), third = GetSubField(fields, '|', 3);
        QZV_ProcessIEContent(result, PopupLinkTitle3.c_str(), second.c_str(), third.c_str(), PopupLinkUrl3.c_str(), 0, 0);
        PopupLinkUrl3 = text::Field(result);
    }
    ExpandForActiveCode(PopupLinkUrl3);
    PostToFrame(WM_SHOW_POPUP_BROWSER3, 1);
}

// The user may have got a tree or a page from anywhere, so only the installation's own programs start unasked.
void StartLinkedProgram(Rest rest)
{
    constexpr std::string_view mark = "param:";
    constexpr size_t shortestProgram = 6;
    // Expanded before it is split, so macros may stand in the program as well as in its arguments.
    const std::string line = Expanded(rest);
    const size_t at = text::Find(line, mark);
    // "a.exe param:x y" has the mark at 6, just far enough: the program is "a.exe", trimmed, and
    // the arguments are "x y". A mark further to the front counts as part of the program's name.
    const bool hasArguments = at != line.npos && at >= shortestProgram;
    const std::string program(text::Trim(hasArguments ? line.substr(0, at) : line));
    const std::string arguments = hasArguments ? line.substr(at + mark.size()) : std::string();
    const std::string question = "此链接要运行本软件以外的程序,是否继续?\r\n\r\n" + program + " " + arguments;
    // The question is left out for a program that IsTrustedOrigin accepts. Cancel is the default
    // button, so a hasty Enter starts nothing.
    if (IsTrustedOrigin(program) || ShowMessageBox(g_hMainWnd, question, MB_OKCANCEL | MB_DEFBUTTON2 | MB_ICONWARNING) == IDOK)
        RunProgram(program, SplitArguments(arguments));
}

// ---- News

void ShowCjzxView(Rest numbers)
{
    constexpr std::int64_t columnsOfProvider = 100;
    // Both numbers go in one parameter: "5_2_8" gives column 5 of provider 2 as 205, and 8 travels
    // as the second one. The 64-bit constant keeps the product from overflowing an int.
    const auto column = NumberIn(numbers, 1) + columnsOfProvider * NumberIn(numbers, 2);
    CView* page = ActivateViewByName("Cjzx");
    if (!page)
        return;
    // Unlike most pages here, this one brings the side bar back. It is sent, so the bar is there
    // before the posted message is handled.
    SendToFrame(WM_SHOW_SIDE_BAR);
    page->PostMessage(WM_INFOVIEW_SHOW, static_cast<WPARAM>(column), NumberIn(numbers, 3));
}

void ShowCjzx2View(Rest number)
{
    CView* page = ActivateViewByName("Cjzx2");
    if (!page)
        return;
    // Closed only after the new page has come up, so a failed link leaves the user with what was
    // open.
    CloseViewByName("Com2");
    HideSideBars();
    page->PostMessage(WM_INFOVIEW_SHOW, static_cast<WPARAM>(text::ToInt(number)));
}

// One of the information client's lists of titles, with the limits that a link's numbers must keep
// to.
struct TitleSource
{
    int groups;
    int mostTitles;
    int (*get)(int group, int most, ext_info_title* titles);
    int function; // of the information client, which shows one
};

// "group_item"
void ShowTitle(const TitleSource& source, Rest numbers)
{
    const int group = NumberIn(numbers, 1), item = NumberIn(numbers, 2);
    if (group < 0 || group >= source.groups || item < 0 || item >= source.mostTitles)
        return;
    // As large as the count passed to get, which may fill all of it.
    std::vector<ext_info_title> titles(static_cast<size_t>(source.mostTitles));
    // The client may have fewer titles than asked for: if it returns 12, items 0 to 11 can be
    // shown and 12 does nothing.
    if (item < source.get(group, source.mostTitles, titles.data()))
        INFO_ShowFunc(0, NewsPane, 0, source.function, 0, nullptr, 1, &titles[static_cast<size_t>(item)], nullptr, 0, 0);
}

void ShowTopInfoTitle(Rest numbers) { ShowTitle({ .groups = 9, .mostTitles = 50, .get = INFO_GetRollTitle, .function = 976 }, numbers); }

void ShowInstrumentInfoTitle(Rest numbers)
{
    ShowTitle({ .groups = 7, .mostTitles = 100, .get = INFO_GetGGCjzxTitle, .function = 977 }, numbers);
}

void AskForInfoFile(std::string_view name, std::string_view kind)
{
    InfoFileRequest request { .isShown = 1 };
    text::SetField(request.path, name);
    text::SetField(request.kind, kind);
    int length = 0;
    INFO_CarryoutFunc(WriteInfoFile, &request, sizeof request, nullptr, &length, 0);
}

void AskForF10File(Rest rest)
{
    // The last dot parts name and kind: "a.b.pdf" asks for "a.b" of kind "pdf". A name without a
    // dot, or with its only dot in front, is ignored.
    if (const size_t dot = text::FindLast(rest, '.'); dot != rest.npos && dot > 0)
        AskForInfoFile(rest.substr(0, dot), rest.substr(dot + 1));
}

// ---- Instruments and spreads

void OpenInstrument(const CodeRecord* code)
{
    // Takes null, so that callers can pass on a search that found nothing.
    if (code)
        OpenCodeInCurrentComView(code);
}

void OpenInstrumentPair(Rest keys)
{
    const size_t gap = text::Find(keys, '_');
    if (gap == keys.npos || gap == 0)
        return;
    // Both are looked up before anything changes; one unknown key leaves pair and page alone.
    const CodeRecord* first = g_stockTable->FindCodeRecordByKey(keys.substr(0, gap));
    const CodeRecord* second = g_stockTable->FindCodeRecordByKey(keys.substr(gap + 1));
    if (!first || !second)
        return;
    OpenPair(*first, *second);
    OpenInstrument(first);
}

// Serves both closing and cancelling: cancels chooses the command, verb only the wording. Nothing
// is sent until the user confirms the batch number.
LinkCommand::Action SubmitsBatch(bool cancels, const char* verb)
{
    return [=](Rest number) {
        const int batch = text::ToInt(number);
        const std::string question = text::Format("确定要对批次号 %d 提交%s委托吗?", batch, verb);
        if (ShowMessageBox(g_hMainWnd, question, MB_OKCANCEL | MB_ICONQUESTION) != IDOK)
            return;
        std::string reason;
        if (SendArbitrageBatchCommand(cancels, batch, reason))
            ShowMessageBox(g_hMainWnd, text::Format("该批次号%s信息已提交!", verb), MB_ICONINFORMATION);
        else if (!reason.empty())
            ShowMessageBox(g_hMainWnd, reason, MB_ICONERROR);
    };
}

// Handed to QS_Trigger as they are, so the values belong to the broker's module and can't be
// renumbered here.
enum BrokerEvent { AddinOn = 2, AddinOff = 3, TradeLockOn = 4, TradeLockOff = 5 };

LinkCommand::Action TellsBroker(BrokerEvent event)
{
    return [event](Rest) {
        // Tested when the link is followed, not when the table is built, because the entry may be
        // bound in between.
        if (QS_Trigger && UsesBrokerService())
            QS_Trigger(event, 0);
    };
}

// LinkCommand::Run picks an entry by the beginning of the command and passes the rest to its
// action. No prefix here is the beginning of another one, thanks to underscores as in "topic_" and
// "topic2_", so their order doesn't matter; a new prefix should keep it so.
const LinkCommand commands[] = {
    { "adv_", OpensAnalysis("DBAdv") },
    { "browse_", OpensAnalysis("DBBrowse") },
    { "bkadv_", OpensAnalysis("BKAdv") },
    { "jjadv_", OpensAnalysis("JJAdv") },
    { "hgadv", OpensPage("HGAdv") },
    { "cwzb", OpensPage("Cwzb") },
    { "bkcwzb", OpensPage("BKCwzb") },
    { "dbtool", [](Rest) { ShowMessageBox(g_hMainWnd, "该功能只能内部使用.", MB_ICONWARNING); } },
    { "myright_vexo", ShowUserProducts },

    { "topic_", OpensTopic(1) },
    { "topic2_", OpensTopic(2) },
    { "topic3_", OpensTopic(3) },
    { "topicjj_", OpensTopic(4) },
    { "topicqh_", OpensTopic(5) },
    { "topiczq_", OpensTopic(6) },
    { "topichk_", OpensTopic(7) },
    { "topiclc_", OpensTopic(8) },
    { "topichg_", OpensTopic(9) },
    { "localtopic_", OpensTopic(LocalTopicKind) },
    { "deep_", OpenDeepData },

    { "py_", [](Rest name) { OpenNamedPage("Py", PyPageName, name, OpenLinkedPage, Bars::Stay); } },
    { "localpy_", [](Rest name) { OpenNamedPage("Py", PyPageName, name, OpenLocalPage, Bars::Stay); } },
    { "multipy_", [](Rest name) { OpenNamedPage("MultiPy", PyPageName, name, OpenLinkedPage); } },
    { "outbar_", CallOutsideBar },

    { "pluginview_", OpensPlugInByName(TeFunctionPage) },
    { "plugindlg_", OpensPlugInByName(TeMenuFunction) },
    { "gnplug_view_", OpensPlugInByNumber(TeFunctionPage) },
    { "gnplug_dlg_", OpensPlugInByNumber(TeMenuFunction) },

    { "localmht", ShowLocalPage },
    { "localurl", OpensAddress("", LinkInPage) },
    { "dlglocalurl", OpensAddress("", LinkInWindow) },
    { "inhttp", OpensAddress("http", LinkInPage) },
    { "dlghttp", OpensAddress("http", LinkInWindow) },
    { "http", OpensAddress("http", LinkInBrowser) },
    { "qzvrunie/", ShowProcessedPage },
    { "qzvpopie/", ShowInPopup },
    { "exe:", StartLinkedProgram },

    { "info_", ShowCjzxView },
    { "info2_", ShowCjzx2View },
    { "topinfo_", ShowTopInfoTitle },
    { "gpmeta_", ShowInstrumentInfoTitle },
    { "f10fun_", AskForF10File },
    { "fixfile_", [](Rest name) { AskForInfoFile(std::string(name) + ".pdf", {}); } },

    { "code_", [](Rest code) { OpenInstrument(g_stockTable->FindCodeRecordAnyMarket(code)); } },
    { "breed_", [](Rest key) { OpenInstrument(g_stockTable->FindCodeRecordByKey(key)); } },
    { "dssc_", [](Rest market) { PostCommandOfRange(CommandFirstMarket, CommandLastMarket, text::ToInt(market)); } },

    { "tloverlap_", OpenInstrumentPair },
    { "tlfinish_", SubmitsBatch(false, "平仓") },
    { "tlcancel_", SubmitsBatch(true, "取消") },

    { "addinwt_on", TellsBroker(AddinOn) },
    { "addinwt_off", TellsBroker(AddinOff) },
    { "lockwt_on", TellsBroker(TradeLockOn) },
    { "lockwt_off", TellsBroker(TradeLockOff) },
};

} // namespace

// Tries the special page first, then the prefixes, and last the fixed names of RunNamedFunction,
// which ignores what it doesn't know.
void RunLinkCommand(std::string_view command)
{
    // Custom commands are listed with their full target, so the prefix that the caller has cut off
    // is put back. A link that isn't listed there has no level to check at this point.
    const CustomCommandEntry* listed = g_customCommands.FindByTarget(std::string(InternalLinkPrefix) + std::string(command));
    if (listed && g_hMainWnd && !MayRunFunction(listed->code, GetUserLevel()))
        return;
    // Compared as a whole, regardless of case, and not by its beginning like the others.
    if (text::EqualNoCase(command, "pyweb")) {
        HideSideBars();
        ActivateViewByName("PyWeb");
    } else if (!LinkCommand::Run(command)) {
        RunNamedFunction(command);
    }
}
