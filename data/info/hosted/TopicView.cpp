/*
 * Fills a page with the topic module's window, which shows either a named topic or the deep page
 * of one instrument. Requests come as messages: OnOpen reads the page's name from the global
 * TopicPageName, while OnShowDeepData first settles on an instrument of the wanted kind and then
 * posts the opening message itself. Both make the window through CreateTopicWindow before anything
 * is shown, and ShowTopic, ShowDeepData and SetInstrument rely on that, as they use m_topic
 * unchecked. m_isDeep decides whether the page follows the user's instruments.
 */
#include "data/info/hosted/TopicView.h"

#include "data/bridge/OutsideModules.h"
#include "data/frame/FrameCommand.h"
#include "data/ids/FrameCommands.h"
#include "data/info/links/LinkTargets.h"
#include "data/pages/unit/UnitPaint.h"
#include "data/pages/UnitView.h"
#include "data/quote/LinkSupervisor.h"
#include "data/quote/RefreshQueue.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/ShellServices.h"
#include "data/store/table/DsMarkets.h"
#include "platform/base/Text.h"

namespace
{

// In the order of the kinds from FirstTopicKind on, since ShowTopic takes the kind less
// FirstTopicKind as the index. A new folder needs its kind at the same place.
constexpr const char* topicFolders[LocalTopicKind] = {
    "topic", "topic2", "topic3", "topicjj", "topicqh", "topiczq", "topichk", "topiclc", "topichg", "localtopic",
};

const char* DeepPageOf(int index)
{
    // Asked before the kind, so that a financial company gets its own page and not the general
    // one.
    if (IsFinanceIndustry(index))
        return "deep_jr";
    switch (GetInstrumentInfoKind(index)) {
    case InfoOfHongKong: return "deep_hk";
    case InfoOfFund: return "deep_jj";
    case InfoOfFuture: return "deep_qh";
    case InfoOfBond: return "deep_zq";
    default: return "deep";
    }
}

const bool registered = RegisterWindowClass<CTopicView>("CTopicView");

const FrameCommand showsDeepData(CommandDeepQuery, [](CWnd&) { RunLinkCommand("deep_"); });
const MenuEntry deepDataEntry(CommandDeepQuery, "深度资料\tF9", CommandIllustratedData);
const FrameShortcut deepDataKey(CommandDeepQuery, 0, VK_F9);

} // namespace

BEGIN_MESSAGE_MAP(CTopicView, CHostedView)
    ON_MESSAGE(WM_HOSTVIEW_OPEN, OnOpen)
    ON_MESSAGE(WM_SHOW_DEEP_DATA, OnShowDeepData)
    ON_MESSAGE(WM_REFRESH_VIEWS, OnRefreshViews)
    ON_MESSAGE(WM_QUOTES_REFRESHED, OnRefreshViews)
END_MESSAGE_MAP()

bool CTopicView::CreateTopicWindow(int kind)
{
    if (auto* frame = dynamic_cast<CMDIChildWnd*>(GetParentFrame()))
        frame->ActivateFrame();
    // Loading comes before the test below, because CreateTopicReportWnd is bound only once its
    // module is loaded.
    if (kind == LocalTopicKind)
        InitJBPluginModules();
    else
        InitDataEngineOnce();
    if (!m_topic && CreateTopicReportWnd)
        m_topic.reset(CreateTopicReportWnd(m_hWnd, GetClientRect(), HostedStyle, 0));
    return m_topic != nullptr;
}

LRESULT CTopicView::OnOpen(WPARAM kind, LPARAM index)
{
    // The range is checked first: it guards the index into topicFolders and spares a bad request
    // the loading of modules.
    if (kind < FirstTopicKind || kind > LocalTopicKind || !CreateTopicWindow(static_cast<int>(kind)))
        return 0;
    m_isSteppedTo = false;
    if (text::EqualNoCase(TopicPageName, DeepTopic))
        ShowDeepData(static_cast<int>(index));
    else
        ShowTopic(static_cast<int>(kind), TopicPageName);
    return 0;
}

// "name_parameter"
void CTopicView::ShowTopic(int kind, std::string_view topic)
{
    m_isDeep = false;
    // Only the first underscore splits: "abc_1_2" gives the name "abc" and the parameter "1_2".
    const size_t gap = text::Find(topic, '_');
    const std::string name(topic.substr(0, gap)), parameter(gap == topic.npos ? "" : topic.substr(gap + 1));
    const std::string folder = topicFolders[kind - FirstTopicKind];
    const std::string path = g_strFiguresPath + folder;
    m_topic->Show(path + "\\" + name + ".xml", kind == LocalTopicKind ? path : folder, parameter, 0);
}

void CTopicView::ShowDeepData(int index)
{
    if (!RecordOf(index))
        return;
    m_isDeep = true;
    m_deepPage = DeepPageOf(index);
    // Without a refresh, as Show loads the whole page right after.
    SetInstrument(index, false);
    const std::string folder = g_strFiguresPath + "qzvf9";
    m_topic->Show(folder + "\\" + m_deepPage + ".xml", folder, {}, 1);
}

void CTopicView::SetInstrument(int index, bool refresh)
{
    m_index = index;
    AskForQuote(index);
    const std::string code(text::Field(RecordOf(index)->code));
    // A future is known to the module by its product, so contracts of one product share their
    // data.
    m_topic->SetInstrument(GetInstrumentInfoKind(index) == InfoOfFuture ? GetFuturesProductPrefix(code) : code, refresh);
}

LRESULT CTopicView::OnShowDeepData(WPARAM infoKind, LPARAM asked)
{
    int index = static_cast<int>(asked);
    const int kind = static_cast<int>(infoKind);
    if (!RecordOf(index) || !CreateTopicWindow(FirstTopicKind))
        return 0;
    if (GetInstrumentInfoKind(index) != kind) {
        // Connecting may take the page away, so the handle is kept outside the object and tested
        // before a member is used again.
        const HWND window = m_hWnd;
        if (int shown = 1; kind > InfoOfShare)
            ConnectExtMarketHost(1, &shown);
        if (!IsWindow(window))
            return 0;
        index = FindUsualInstrument(kind);
    }
    // OnOpen shows the instrument only if TopicPageName still equals DeepTopic, which OpenDeepData
    // sets before it posts.
    PostMessage(WM_HOSTVIEW_OPEN, FirstTopicKind, index);
    return 0;
}

bool CTopicView::ShowInstrument(int index)
{
    // A named topic answers false. A deep page answers true even to an index without a record, and
    // keeps what it shows.
    if (!m_isDeep || !m_topic || !RecordOf(index))
        return m_isDeep && m_topic;
    if (!HasDeepData(index)) {
        ShowMessageBox(m_hWnd, NoDeepDataText, MB_ICONWARNING, true, "提示");
        return true;
    }
    // On the same page only the instrument changes, with a refresh; another kind of page is loaded
    // anew.
    if (m_deepPage == DeepPageOf(index))
        SetInstrument(index, true);
    else
        ShowDeepData(index);
    m_isSteppedTo = true;
    return true;
}

LRESULT CTopicView::OnRefreshViews(WPARAM, LPARAM)
{
    if (m_topic)
        m_topic->Command(RefreshHosted, {}, {});
    return 0;
}

void CTopicView::OnDraw(CDC* dc)
{
    CHostedView::OnDraw(dc);
    if (!CreateTopicReportWnd)
        DrawCenteredNotice(dc, GetClientRect(), "无法加载专题数据模块(QzvTopicReport.dll),请重新安装");
}

void CTopicView::Arrange(int width, int height)
{
    if (m_topic)
        m_topic->MoveTo(CRect(0, 0, width, height), 1);
}
