/*
 * Runs the page with the texts about one instrument. ShowInstrument writes the code to the global
 * TxtViewCode and sends WM_INFO_CODE_CHANGED, whose handler passes it to the content; the
 * content's OnLoaded then sets the title and has the neighbours looked up. Replies get through to
 * the content only when they belong to the page's latest request. Stepping by key and clicking a
 * neighbour's box both end in ShowInstrument again.
 */
#include "data/info/texts/TxtView.h"

#include "data/controls/ColorScheme.h"
#include "data/frame/TourStop.h"
#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Messages.h"
#include "data/ids/TextCommands.h"
#include "data/info/texts/FinanceSummary.h"
#include "data/pages/ChartStates.h"
#include "data/store/LinkState.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/table/DsMarkets.h"
#include "platform/base/Text.h"
#include "platform/ui/DC.h"
#include "platform/ui/WindowClass.h"

static const bool registered = RegisterWindowClass<CTxtView>("CTxtView");

BEGIN_MESSAGE_MAP(CTxtView, CView)
    ON_WM_CREATE()
    ON_WM_SIZE()
    ON_WM_SETFOCUS()
    ON_MESSAGE(WM_INFO_CODE_CHANGED, OnCodeChanged)
    ON_MESSAGE(WM_PAGE_RELOAD, OnReload)
    ON_MESSAGE(WM_QUOTE_REPLY, OnReply)
END_MESSAGE_MAP()

int CTxtView::OnCreate(CREATESTRUCT*)
{
    m_content.GetText().SetMenuIndex(CFontRichEdit::SourcesMenu);
    return m_content.Create(this) ? 0 : -1;
}

bool CTxtView::RefreshLook()
{
    m_content.ApplyLook();
    return true;
}

bool CTxtView::OnCmdMsg(int id, int code, CCmdUI* ui) { return m_content.OnCmdMsg(id, code, ui) || CView::OnCmdMsg(id, code, ui); }

// ---- The instrument

void CTxtView::SetBrowseList(const BrowseList& list, int steppedTo)
{
    // FindNeighbours steps through m_steps, so the new list has to be in place before the
    // instrument is shown.
    m_steps.SetList(list.codes, list.page);
    // Without a record for the current index the page still reloads, with the code that
    // TxtViewCode already holds.
    if (!ShowInstrument(list.current))
        SendMessage(WM_INFO_CODE_CHANGED);
    // Comes last because ShowInstrument sets m_steppedTo to the index that it showed.
    m_steppedTo = steppedTo;
}

bool CTxtView::ShowInstrument(int index)
{
    // An index without a record leaves TxtViewCode and the page as they were; the false result
    // tells the caller so.
    const CodeRecord* code = g_stockTable->GetCodeRecord(index);
    if (!code)
        return false;
    TxtViewCode = { std::string(text::Field(code->code)), code->market };
    // Sent and not posted: OnCodeChanged has handed the code to the content before this returns.
    SendMessage(WM_INFO_CODE_CHANGED);
    m_steppedTo = index;
    return true;
}

void CTxtView::GoOnFrom(int stock, const GridRowList&)
{
    if (stock != GetCurrentStock())
        ShowInstrument(stock);
}

LRESULT CTxtView::OnCodeChanged(WPARAM, LPARAM)
{
    const ShellCode wanted = TxtViewCode;
    // The extended host is connected on demand: only for a market numbered above Shanghai, with
    // the main link up, the extended one down and the hook set.
    if (wanted.market > Shanghai && g_bHqConnected && !g_bDsConnected && g_shell.connectExtendedHost)
        g_shell.connectExtendedHost();
    m_content.ShowInstrument(wanted);
    // A page in the background must not pull the keys away from the active one.
    if (g_viewList.ActiveView() == this)
        SetFocus();
    return 0;
}

LRESULT CTxtView::OnReload(WPARAM reason, LPARAM)
{
    m_content.Reload(static_cast<PageReload>(reason));
    return 0;
}

void CTxtView::OnMarketsChanged()
{
    if (m_content.IsExtended())
        PostMessage(WM_PAGE_RELOAD);
}

void CTxtView::RenumberInstruments(const Numbering& numberOf)
{
    m_steps.Renumber(numberOf);
    m_steppedTo = numberOf(m_steppedTo);
    // These are indexes of the old table. At -1 DrawStrip leaves the boxes out until
    // FindNeighbours runs again.
    m_neighbours[Previous] = m_neighbours[Next] = -1;
    PostMessage(WM_PAGE_RELOAD);
}

void CTxtView::FindNeighbours()
{
    // Previous is 0 and Next is 1, so the enumerator is also the array index. A page without the
    // strip gets -1 for both.
    for (const Neighbour neighbour : { Previous, Next })
        m_neighbours[neighbour] = m_content.HasStrip() ? m_steps.StepBrowse(GetCurrentStock(), neighbour == Next) : -1;
    m_content.Invalidate();
}

LRESULT CTxtView::OnReply(WPARAM channel, LPARAM)
{
    if (IsWantedReply(static_cast<int>(channel)))
        m_content.OnReply();
    return 0;
}

// ---- Keys

bool CTxtView::PreTranslateMessage(MSG* message)
{
    // The order settles who gets a key: first the page, then the text with its Ctrl keys, then the
    // keyboard wizard, and last the view.
    if (message->message == WM_KEYDOWN && TakesKey(static_cast<int>(message->wParam)))
        return true;
    return m_content.GetText().TakesKey(*message) || OffersKeys(*message) || CView::PreTranslateMessage(message);
}

bool CTxtView::TakesKey(int key)
{
    const bool isShifted = IsKeyDown(VK_SHIFT);
    if (IsKeyDown(VK_CONTROL)) {
        if (key == 'Z')
            PostMessage(WM_COMMAND, isShifted ? CommandRemoveFromBlocks : CommandAddToBlock);
        else if (key == VK_PRIOR || key == VK_NEXT)
            ShowInstrument(m_neighbours[key == VK_NEXT ? Next : Previous]);
        // With Ctrl down the function ends here, so Ctrl+Tab or Ctrl+Enter does not reach the
        // plain keys below.
        return key == 'Z' || key == VK_PRIOR || key == VK_NEXT;
    }

    switch (key) {
    case VK_BACK: m_content.StepCategory(-1); return true;
    case VK_SPACE: m_content.StepCategory(1); return m_content.HasStrip(); // else it turns the page of the text
    case VK_TAB: m_content.StepSource(isShifted ? -1 : 1); return true;
    case VK_RETURN: OnEnter(); return true;
    default: return false;
    }
}

// At once: the keys behind it are for the page that it opens, and one of them may begin an order.
void CTxtView::OnEnter()
{
    // With any other setting Enter does nothing, but TakesKey still reports it as taken.
    constexpr int toChart = 1, toGrid = 3;
    if (g_settings.enterKey == toChart)
        SendToFrame(WM_COMMAND, g_charts.isLightning ? CommandShowLightning : CommandShowIntraday);
    else if (g_settings.enterKey == toGrid && GetCurrentStock() >= 0)
        SendToFrame(WM_FORWARD_TO_GRID, static_cast<WPARAM>(GetCurrentStock()));
}

// ---- What the page adds to the texts

BEGIN_MESSAGE_MAP(CTxtView::CContent, CF10TextComponent)
    ON_WM_LBUTTONDOWN()
    ON_COMMAND(BackId, OnBack)
END_MESSAGE_MAP()

void CTxtView::CContent::StepSource(int by)
{
    const int count = g_HostOptions.sourceCount + 1; // with the summary
    // Walks round in a circle, counting from the summary at 0. Adding count keeps the remainder
    // from going negative: with 3 sources count is 4, and a step back from the summary gives (0 -
    // 1 + 4) % 4 = 3, the last source. The result is used as a command id, so the ids from
    // CommandCapitalChanges on must follow the order of the sources.
    OnSource(CommandCapitalChanges + (GetSource() - FinanceSummarySource + by + count) % count);
}

void CTxtView::CContent::OnLoaded(const CodeRecord* code)
{
    g_viewList.SetViewTitle(code ? text::Field(code->name) : "", &m_page);
    if (code && GetSource() == FinanceSummarySource) {
        GetText().ShowText(BuildFinanceSummary(*code));
    } else if (code && !HasStrip()) {
        // Without the strip the text comes from a file on disk: code 000001 in Shenzhen is read
        // from szf10\\000001.Txt under the history path, and every other market looks in shf10. If
        // the file can't be read, the text stays as it is.
        const std::string folder = g_strHistoryPath + (code->market == Shenzhen ? "szf10\\" : "shf10\\");
        if (const auto kept = files::Read(files::SafePath(folder, std::string(text::Field(code->code)) + ".Txt")))
            GetText().ShowText(*kept);
    }
    m_page.FindNeighbours();
}

std::string CTxtView::CContent::GetClosingLines() const
{
    constexpr int ruleLength = 37;
    const std::string footer = GetF10Footer(ruleLength);
    // The tour stop below waits for "空格键" from this line as the sign that a text has arrived, so
    // the two must change together.
    return (footer.empty() ? "" : "\r\n" + footer) + "\r\n\r\n提示:空格键到下一分类,退格键到上一分类,Ctrl+PageUp/PageDown到上/下品种";
}

CF10TextComponent::ButtonRows CTxtView::CContent::MeasureButtons(int clientWidth) const
{
    constexpr int mostWide = 16, wide = 73, narrow = 62, margins = 200, shift = 8;
    // Up to 16 categories get buttons 73 wide; from the 17th on all of them shrink to 62. A client
    // width of 1000 leaves 800 for the buttons.
    return { .width = GetCategoryCount() <= mostWide ? wide : narrow, .room = clientWidth - margins, .left = 0, .shift = shift };
}

void CTxtView::CContent::OnButtonsPlaced(int firstRowEnd)
{
    constexpr int width = 20;
    // Created at the first placing; later calls only recolour, move and show or hide it.
    if (!m_back.m_hWnd)
        m_back.Create("退", WS_CHILD | BS_OWNERDRAW, CRect(), this, BackId);
    m_back.SetBkColor(g_scheme[SchemeBackground]);
    m_back.SetTextColor(g_scheme[SchemeAxisText]);
    m_back.MoveWindow(firstRowEnd + 1, 1, width, ButtonHeight);
    // An end of 0 means that there is no row of buttons to stand behind, so the button hides.
    m_back.ShowWindow(firstRowEnd ? SW_SHOW : SW_HIDE);
    // DrawStrip reads this to decide whether the neighbours' names still fit.
    m_buttonsEnd = firstRowEnd + width;
}

void CTxtView::CContent::OnBack() { PostFrameCommand(CommandBack); }

void CTxtView::CContent::DrawStrip(CDC& dc)
{
    constexpr int margin = 8, top = 4, height = 21;
    constexpr const char* arrows[] = { "▲", "▼" };
    CF10TextComponent::DrawStrip(dc);

    std::string names[2];
    // Both boxes share one width: that of the longer name, but at least four Chinese characters.
    int nameWidth = dc.GetTextExtent("四个汉字").cx;
    for (const Neighbour neighbour : { Previous, Next }) {
        const char* name = g_stockTable->GetNameByIndex(m_page.m_neighbours[neighbour]);
        names[neighbour] = name ? name : "";
        nameWidth = std::max(nameWidth, dc.GetTextExtent(names[neighbour]).cx);
    }
    const int right = GetClientRect().right - margin;
    const int arrowLeft = right - dc.GetTextExtent(arrows[0]).cx - 2 * BoxPadding;
    // Names are drawn only if their box starts to the right of the buttons; otherwise just the
    // arrows remain. With arrowLeft 960, nameWidth 60 and BoxPadding 4 the box would start at 896,
    // so m_buttonsEnd must be below that.
    const bool hasNames = arrowLeft - nameWidth - BoxPadding > m_buttonsEnd;

    for (const Neighbour neighbour : { Previous, Next }) {
        // The step is one less than the height, so the boxes at 4 to 25 and 24 to 45 share a
        // border line.
        const int y = top + neighbour * (height - 1);
        CRect& box = m_neighbourBoxes[neighbour];
        box = CRect(hasNames ? arrowLeft - nameWidth - BoxPadding : arrowLeft, y, right, y + height);
        if (m_page.m_neighbours[neighbour] < 0)
            continue;
        DrawBox(dc, box, "", g_scheme[SchemeAxisText]);
        dc.DrawText(arrows[neighbour], CRect(arrowLeft, box.top, right, box.bottom), DT_CENTER | DT_VCENTER | DT_SINGLELINE);
        if (hasNames)
            dc.DrawText(
                names[neighbour], CRect(box.left + BoxPadding, box.top, arrowLeft, box.bottom), DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
    }
}

void CTxtView::CContent::OnLButtonDown(unsigned keys, CPoint at)
{
    for (const Neighbour neighbour : { Previous, Next }) {
        // The click is used up only if the instrument could be shown; otherwise the base class
        // gets it.
        if (m_neighbourBoxes[neighbour].PtInRect(at) && m_page.ShowInstrument(m_page.m_neighbours[neighbour]))
            return;
    }
    CF10TextComponent::OnLButtonDown(keys, at);
}

static const TourStop basicDataStop(400, "f10", [](CTour& tour) {
    tour.Find("600000");
    tour.Command(CommandBasicData);
    auto* page = dynamic_cast<CTxtView*>(g_viewList.ActiveView());
    const auto shows = [&](std::string_view part) {
        return tour.WaitUntil([&] { return text::Find(page->GetContent().GetText().GetWindowText(), part) != std::string::npos; });
    };
    // The test for a missing page has to come first, because shows reads through the pointer.
    // Without a link no text is awaited.
    if (!page || (g_bHqConnected && !shows("空格键")))
        return false;
    tour.Picture("text");
    const int share = page->GetCurrentStock();
    for (const int market : { 31, 33, 47 }) { // Hong Kong, funds, futures
        const IndexList listed = g_stockTable->CollectDsMarketIndexes(FindDsMarket(market), 1);
        if (g_bDsConnected && !listed.empty() && page->ShowInstrument(listed.front()) && shows("空格键"))
            tour.Picture(std::to_string(market));
    }
    // Back to the share, as the summary is to be pictured for it and not for the last market
    // visited.
    page->ShowInstrument(share);
    tour.Command(CommandCapitalChanges);
    const bool hasSummary = shows("总股本");
    tour.Picture("summary");
    tour.Command(CommandFirstTextSource);
    tour.Command(CommandBack);
    return hasSummary;
});
