/*
 * Asks the quote host which instruments its users look at and shows the answer as ranked lists
 * under tabs. OnInitDialog prepares the controls, takes a request id and asks; OnQuoteReply stores
 * the decoded answer in m_figures, and ShowTab makes the rows from it. Changing the tab reads the
 * same figures again and sends nothing. The timer is there for an answer that got lost, and OK
 * saves the listed instruments to a block.
 */
#include "data/grids/queries/OnlineCountDlg.h"

#include "data/controls/ColorScheme.h"
#include "data/frame/FrameCommand.h"
#include "data/frame/ModelessDialogs.h"
#include "data/ids/FrameCommands.h"
#include "data/manage/AddToBlockDlg.h"
#include "data/pages/PageServices.h"
#include "data/pages/UnitView.h"
#include "data/quote/DialogRequests.h"
#include "data/store/LinkState.h"
#include "data/store/NumberText.h"
#include "data/store/blocks/UserBlocks.h"
#include "platform/base/Text.h"

#include <numeric>

namespace
{

constexpr int requestTag = 140;
constexpr int valueColumn = 3;
constexpr const char* explanation = "在线人气: \r\n\r\n行情主站统计连接情况,按照一定算法统计出品种的当前关注度和持续关注度.\r\n"
                                    "当前关注度表示品种当前被关注的程度;持续关注度表示品种一直以来被关注的程度."
                                    "当前关注与当前冷门意义相反,持续关注与持续冷门意义相反.";

// Both the menu state and the opening of the window use this, so they follow one rule.
bool HostKnowsPopularity() { return g_bHqConnected && g_HostOptions.popularity; }

void ShowPopularity(CWnd& frame)
{
    if (HostKnowsPopularity())
        g_modelessDialogs.Show<COnlineCountDlg>(&frame);
}

const FrameCommand showsPopularity(CommandPopularity, ShowPopularity, [](CCmdUI& state) { state.Enable(HostKnowsPopularity()); });
const MenuEntry popularityEntry(CommandPopularity, "在线人气", CommandDiary);

std::vector<CFigureListCtrl::Row> MakeRows(const OnlineFigures::List& list)
{
    // At least 1, so that a list of zeros gives shares of 0 instead of a division by zero. Values
    // 300, 100 and 100 give 60, 20 and 20 percent. The start value 0.0 makes the sum a double.
    const double sum = std::max(1.0, std::accumulate(list.value, list.value + list.count, 0.0));
    std::vector<CFigureListCtrl::Row> rows;
    for (int i = 0; i < list.count; ++i) {
        // An unknown instrument gets no row, but its value stays in the sum and its rank stays
        // taken: if the second is unknown, the ranks shown are 1, 3, 4.
        if (const CodeRecord* code = RecordOf(list.index[i]))
            rows.push_back({ { std::to_string(i + 1), std::string(text::Field(code->code)), std::string(text::Field(code->name)),
                                 std::to_string(list.value[i]), FormatFloat3(static_cast<float>(list.value[i] * 100.0 / sum)) },
                list.index[i] });
    }
    return rows;
}

} // namespace

BEGIN_MESSAGE_MAP(COnlineCountDlg, CDialog)
    ON_WM_TIMER()
    ON_MESSAGE(WM_QUOTE_REPLY, OnQuoteReply)
    ON_NOTIFY(TCN_SELCHANGE, Tabs, OnTabChanged)
    ON_NOTIFY(NM_DBLCLK, List, OnDoubleClick)
    ON_BN_CLICKED(AnalyseButton, OnAnalyse)
END_MESSAGE_MAP()

bool COnlineCountDlg::OnInitDialog()
{
    using enum CFigureListCtrl::Content;
    CDialog::OnInitDialog();
    m_tabs.SubclassDlgItem(Tabs, this);
    // The order has to be that of m_figures.lists, since ShowTab uses the tab number as index; a
    // tab past the last list shows the explanation.
    for (const char* tab : { "当前关注", "持续关注", "当前冷门", "持续冷门", "功能解释" })
        m_tabs.InsertItem(m_tabs.GetItemCount(), tab);
    m_tabs.SetCurSel(0);
    // The fourth title is empty here because ShowTab sets it for each tab.
    m_list.TakeOver(List, this, { { "名次", 60 }, { "品种代码", 80, Text }, { "品种名称", 90, Text }, { "", 90 }, { "关注比重%", 90 } });
    m_status.SubclassDlgItem(Status, this);
    m_status.FollowTextColor(&g_scheme.words[SchemeRise]);
    SetDlgItemText(Explanation, explanation);
    ShowTab();
    // Needed before Ask, which sends this id, and OnQuoteReply accepts a reply only by it.
    m_requestId = TakeDialogRequestId(m_hWnd, KindOnlineCountDlg);
    Ask();
    return true;
}

void COnlineCountDlg::Ask()
{
    // The order of the tests matters: without a connection or a protocol object nothing is sent,
    // and m_lostReplies is told false. The leading :: picks the free function, not this method.
    m_lostReplies.Asked(*this, g_bHqConnected && g_quoteProtocol && ::Ask({ m_requestId, requestTag })->RequestOnlineCount());
}

void COnlineCountDlg::OnTimer(std::uintptr_t)
{
    if (m_lostReplies.IsLost(*this, m_isWaiting, 0))
        Ask();
}

LRESULT COnlineCountDlg::OnQuoteReply(WPARAM channel, LPARAM)
{
    // Decoded into a local first, so a reply that can't be read leaves the shown figures as they
    // are.
    OnlineFigures figures;
    std::string hostText;
    if (channel != 0 || !IsReplyTo(m_requestId, 0) || !g_quoteProtocol->DecodeOnlineCount(&figures, &hostText))
        return 0;
    m_isWaiting = false;
    m_figures = figures;
    if (!g_bLevel2Login)
        m_status.SetText(text::Format(
            "主站名:%s 当前在线人数:%u 今日总在线数:%u", figures.hostName[0] ? figures.hostName : "无", figures.now, figures.today));
    ShowTab();
    return 1;
}

void COnlineCountDlg::ShowTab()
{
    const int tab = std::max(m_tabs.GetCurSel(), 0);
    const bool isList = tab < std::ssize(m_figures.lists);
    // Tabs 1 and 3 hold the lasting figures, tabs 0 and 2 the current ones.
    m_list.SetColumnText(valueColumn, tab % 2 ? "持续关注度" : "当前关注度");
    m_list.Show(isList ? MakeRows(m_figures.lists[tab]) : std::vector<CFigureListCtrl::Row>());
    ShowDlgItem(List, isList);
    ShowDlgItem(Explanation, !isList);
    // Also switches the buttons off on the explanation tab, because the list was just given no
    // rows there.
    for (const int button : { int { AnalyseButton }, int { IDOK } })
        GetDlgItem(button)->EnableWindow(m_list.GetItemCount() > 0);
}

void COnlineCountDlg::OnOK()
{
    IndexList stocks;
    for (const CFigureListCtrl::Row& row : m_list.GetRows())
        stocks.push_back(static_cast<std::int16_t>(row.data));
    CAddToBlockDlg dialog(this);
    // With no stocks the first test already ends it, and the block dialog doesn't appear.
    if (stocks.empty() || dialog.DoModal() != IDOK)
        return;
    bool clearsFirst = false;
    AddCodesToBlockAsk(dialog.Picked, clearsFirst);
    AddCodesToBlock(stocks, dialog.Picked, { .showsInGrid = true, .clearsFirst = clearsFirst });
}

void COnlineCountDlg::OnCancel() { PostToFrame(WM_CLOSE_MODELESS, reinterpret_cast<WPARAM>(static_cast<CWnd*>(this))); }
