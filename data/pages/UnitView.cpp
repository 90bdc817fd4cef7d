#include "data/pages/UnitView.h"

#include "data/frame/FrameEvents.h"
#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Messages.h"
#include "data/pages/ChartRouting.h"
#include "data/pages/unit/ChartUnit.h"
#include "data/pages/ExportResult.h"
#include "data/pages/PageServices.h"
#include "data/pages/unit/UnitPaint.h"
#include "data/quote/LinkSupervisor.h"
#include "data/quote/ProtocolLists.h"
#include "data/quote/RefreshQueue.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/LinkRules.h"
#include "data/store/LinkState.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <utility>

namespace
{

bool IsChart(int type) { return type == ZST_UNIT || type == FXT_UNIT; }

} // namespace

CUnitView::CUnitView(bool isCustomPage) : IsCustomPage(isCustomPage), WindowKind(isCustomPage ? KindComView2 : KindComView) {}

CUnitView::~CUnitView()
{
    // A page also leaves the list if it is deleted without its window having been destroyed.
    g_viewList.RemoveView(this);
    DeleteAllUnits();
}

// ---- Units

CUnit* CUnitView::GetFocusUnit() const
{
    return FocusSlot >= 0 && FocusSlot < UnitSlotCount && !UnitHidden[FocusSlot] ? GetUnit(FocusSlot) : nullptr;
}

CUnit* CUnitView::GetFocusUnitOfType(int type) const
{
    CUnit* unit = GetFocusUnit();
    return unit && UnitTypes[FocusSlot] == type ? unit : nullptr;
}

CUnit* CUnitView::GetChart(int type) const
{
    CUnit* focus = GetFocusUnitOfType(type);
    return focus ? focus : GetUnit(FindChartBesideFocus(type));
}

static int GetLitStock(const CUnit* unit)
{
    const auto* list = dynamic_cast<const VariantUnit*>(unit);
    return list ? list->GetLitStock() : -1;
}

// The row that a list beside the charts lights is meant only while the list has the focus.
void CUnitView::SetFocusSlot(int slot)
{
    if (slot != FocusSlot && GetLitStock(GetFocusUnit()) >= 0)
        GetFocusUnit()->ProcessMsg(WM_UNIT_LEAVEROW, 0, 0);
    FocusSlot = slot;
}

int CUnitView::GetMeantStock()
{
    const int lit = GetLitStock(GetFocusUnit());
    return lit >= 0 ? lit : GetCurrentStock();
}

void CUnitView::SetUnit(int slot, std::unique_ptr<CUnit> unit)
{
    if (slot < 0 || slot >= UnitSlotCount)
        return;
    if (m_units[slot])
        DropRequests(slot);
    Units.units[slot] = unit.get();
    m_units[slot] = std::move(unit);
    Units.count = std::max<std::int16_t>(Units.count, slot + 1);
}

void CUnitView::DeleteAllUnits()
{
    std::fill(std::begin(Units.units), std::end(Units.units), nullptr);
    Units.count = 0;
    for (auto& unit : m_units)
        unit.reset();
    UnitTypes.fill(0);
    UnitStyles.fill(0);
    UnitRects.fill({});
    UnitHidden.fill(false);
    UnitIsExt.fill(false);
}

void CUnitView::ForEachUnit(const std::function<void(int slot, CUnit& unit)>& action)
{
    for (int slot = 0; slot < Units.count; ++slot) {
        if (CUnit* unit = Units.units[slot])
            action(slot, *unit);
    }
}

void CUnitView::SendToUnits(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    ForEachUnit([&](int, CUnit& unit) { unit.ProcessMsg(message, wParam, lParam); });
}

void SendToUnitViews(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    std::vector<HWND> pages;
    for (const CUnitView* page : g_viewList.GetViews<CUnitView>())
        pages.push_back(page->m_hWnd);
    for (const HWND page : pages)
        ::SendMessage(page, message, wParam, lParam);
}

void PostToUnitViews(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    for (CUnitView* page : g_viewList.GetViews<CUnitView>())
        page->PostMessage(message, wParam, lParam);
}

// ---- Opening

void CUnitView::OnInitialUpdate()
{
    CView::OnInitialUpdate();
    Initialized = true;
    StartTimers();
}

void CUnitView::StartTimers()
{
    const unsigned pageSeconds = static_cast<unsigned>(g_settings.autoPageSeconds) * 1000;
    const struct { std::uintptr_t id; unsigned period; } timers[] = {
        { PageRefreshTimer, static_cast<unsigned>(GetRefreshPeriod(false)) }, { PageLayoutTimer, pageSeconds }, { PageSlowTimer, 3000 },
        { UnitTimer5s, 5000 }, { UnitTimer1s, 1000 }, { UnitTimer25s, 25000 }, { UnitTimer1500ms, 1500 }, { AutoPageTimer, pageSeconds },
        { MainQuotesTimer, static_cast<unsigned>(GetHqRefreshInterval(false)) }, { SecondQuotesTimer, static_cast<unsigned>(GetHqRefreshInterval(true)) },
        { IntradaySlowTimer, 50000 }, { IntradayTimer, 1000 }, { PageOtherTimer, 6000 }, { ListGridTimer, 12000 },
    };
    for (const auto& timer : timers)
        SetTimer(timer.id, timer.period);
}

bool CUnitView::IsAtRest() const
{
    const CWnd* top = GetTopLevelParent();
    return !KeyWizardOpen && !CMenu::IsTracking() && (!top || top->IsWindowEnabled()) && CWnd::GetActiveWindow();
}

// ---- Requests

// Reloads later: the call may come from within one of the page's units, which asked for the host.
void CUnitView::OnMarketsChanged() { PostMessage(WM_PAGE_RELOAD); }

bool CUnitView::RunPageFunction(int number) { return SendMessage(WM_PAGE_FUNCTION, static_cast<WPARAM>(number)) != 0; }

static void DropQueued(const std::function<bool(const RequestHeader&)>& isVoid)
{
    for (CQuoteConnection* connection : g_quoteConnections) {
        if (connection)
            connection->DropQueued(isVoid);
    }
}

ReplyTarget CUnitView::FindAsker(std::uint16_t requestId, std::uint16_t tag) const
{
    ReplyTarget asker;
    UnpackReplyTag(tag, &asker.slot, &asker.sub);
    return GetUnit(asker.slot) && m_requestIds[asker.slot] == requestId ? asker : ReplyTarget {};
}

// The numbers begin anew after a thousand: a page that nobody has touched since may still wait for one of them.
std::uint16_t CUnitView::MakeUnusedId() const
{
    const std::vector<CUnitView*> pages = g_viewList.GetViews<CUnitView>();
    const auto isUsed = [&pages](std::uint16_t id) {
        return std::ranges::any_of(pages, [id](const CUnitView* page) { return std::ranges::count(page->m_requestIds, id) > 0; });
    };
    constexpr int numbers = 1023;
    std::uint16_t id = MakeRequestId(&s_requestCounter, WindowKind);
    for (int i = 1; i < numbers && isUsed(id); ++i)
        id = MakeRequestId(&s_requestCounter, WindowKind);
    return id;
}

void CUnitView::NewRequestId()
{
    RequestId = MakeUnusedId();
    m_requestIds.fill(RequestId);
    m_hasLostRequests.reset();
    // A new login makes all pages ask anew: those behind must not take away what the one in front has asked for.
    if (g_viewList.ActiveView() == this) {
        const std::vector<CUnitView*> pages = g_viewList.GetViews<CUnitView>();
        DropQueued([&pages](const RequestHeader& request) {
            for (CUnitView* page : pages) {
                if (const int slot = page->FindAsker(request.requestId, request.routingTag).slot; slot >= 0)
                    page->m_hasLostRequests.set(slot);
            }
            return true;
        });
    }
    RestartQuoteRounds();
}

void CUnitView::DropRequests(int slot)
{
    DropQueued([this, slot](const RequestHeader& request) { return FindAsker(request.requestId, request.routingTag).slot == slot; });
    m_requestIds[slot] = MakeUnusedId();
}

void CUnitView::AnswerFirst(const Slots& slots) const
{
    for (CQuoteConnection* connection : g_quoteConnections) {
        if (connection) {
            connection->SendFirst([&](const RequestHeader& request) {
                const int slot = FindAsker(request.requestId, request.routingTag).slot;
                return slot >= 0 && slots[slot];
            });
        }
    }
}

void CUnitView::RestartQuoteRounds()
{
    if (!m_hWnd)
        return;
    SetTimer(MainQuotesTimer, static_cast<unsigned>(GetHqRefreshInterval(false)));
    SetTimer(SecondQuotesTimer, static_cast<unsigned>(GetHqRefreshInterval(true)));
    // Units ask the main host themselves. Quotes of extended markets come by the page alone: at once, not with the next round.
    if (g_bDsConnected)
        PostMessage(WM_TIMER, SecondQuotesTimer);
}

void CUnitView::OnActivateView(bool activate, CView* activated, CView* deactivated)
{
    CPrintedView::OnActivateView(activate, activated, deactivated);
    if (!activate)
        return;
    const auto hasLost = std::exchange(m_hasLostRequests, {});
    ForEachUnit([&hasLost](int slot, CUnit& unit) {
        if (hasLost[slot])
            unit.ProcessMsg(WM_UNIT_RELOAD, 0, 0);
    });
}

LRESULT CUnitView::OnSetRequestView(WPARAM, LPARAM slot)
{
    if (!RequestId)
        NewRequestId();
    return slot >= 0 && slot < UnitSlotCount ? m_requestIds[slot] : RequestId;
}

void CUnitView::AddCode(int index, MainList& main, SecondList& second)
{
    const CodeRecord* code = RecordOf(index);
    if (!code || IsLocalCustomCode(code))
        return;
    if (code->market <= Shanghai && main.size() < MostQuotes)
        main.push_back(ItemOf(code));
    else if (code->market > Shanghai && second.size() < MostQuotes)
        second.push_back(ExtInstrumentOf(code));
}

static std::vector<const CodeRecord*> OverlaysOf(const CUnit* unit)
{
    const auto* chart = dynamic_cast<const ChartUnit*>(unit);
    return chart ? chart->GetOverlays() : std::vector<const CodeRecord*>();
}

void CUnitView::AddOverlayCodes(int slot, MainList& list) const
{
    SecondList ignored;
    for (const CodeRecord* code : OverlaysOf(GetUnit(slot)))
        AddCode(g_stockTable->GetGlobalIndex(code), list, ignored);
}

void CUnitView::AddOverlayCodes(int slot, SecondList& list) const
{
    MainList ignored;
    for (const CodeRecord* code : OverlaysOf(GetUnit(slot)))
        AddCode(g_stockTable->GetGlobalIndex(code), ignored, list);
}

void CUnitView::AddRelatedShare(int index, MainList& list)
{
    const CodeRecord* warrant = index < FirstExtendedIndex ? RecordOf(index) : nullptr;
    const int kind = warrant ? GetCodeKind(warrant->market, warrant->code) : KindOther;
    if (!IsWarrantKind(kind))
        return;
    SecondList ignored;
    for (const RelationRecord& related : g_stockTable->GetRelatedCodes(warrant)) {
        if (!IsAShareKind(GetCodeKind(related.market, related.code)))
            continue;
        AddCode(g_stockTable->GetCodeIndex(text::Field(related.code), related.market), list, ignored);
        return;
    }
}

void CUnitView::AddMarketSums(int index, MainList& list)
{
    constexpr std::pair<const char*, int> sums[] = { { "399001", Shenzhen }, { "399002", Shenzhen }, { "399003", Shenzhen },
        { "999999", Shanghai }, { "999998", Shanghai }, { "999997", Shanghai } };
    if (index >= FirstExtendedIndex || !IsIndexRecord(RecordOf(index)))
        return;
    SecondList ignored;
    for (const auto& [code, market] : sums) {
        if (const int sum = g_stockTable->GetCodeIndex(code, market); sum != index)
            AddCode(sum, list, ignored);
    }
}

void CUnitView::OnQuotesTimer(std::uintptr_t timer)
{
    const int channel = timer == SecondQuotesTimer;
    if (!g_state.isDownloading && MayRefresh(channel ? FirstExtendedIndex : 0))
        RequestPageQuotes(channel);
}

void CUnitView::SendQuoteRequest(int channel, const MainList& main, const SecondList& second)
{
    if (!g_quoteProtocol || (main.empty() && second.empty()))
        return;
    const auto id = static_cast<std::uint16_t>(OnSetRequestView(0, 0));
    if (channel == 1) {
        if (g_bDsConnected && !second.empty())
            Ask({ id, CLinkSupervisor::PushTag })->RequestExtQuotes(second);
    } else if (g_bHqConnected && !main.empty()) {
        Ask({ .id = id, .tag = CLinkSupervisor::PushTag, .isBackground = true })->RequestQuotes(main);
    }
}

// ---- Replies

LRESULT CUnitView::OnQuoteReply(WPARAM channel, LPARAM)
{
    if (channel > 1)
        return 0;
    const ReplyHeader header = g_replies[channel].header;
    if (header.routingTag == CLinkSupervisor::PushTag) {
        OnPush(static_cast<int>(channel));
        return 0;
    }
    const auto [slot, sub] = FindAsker(header.requestId, header.routingTag);
    if (CUnit* unit = GetUnit(slot))
        unit->ProcessMsg(WM_QUOTE_REPLY, static_cast<WPARAM>(sub), static_cast<LPARAM>(channel));
    return 0;
}

void CUnitView::OnPush(int channel)
{
    if (!g_quoteProtocol)
        return;
    IndexList changed;
    if (channel == 0) {
        std::array<DeliveredQuote, MostQuotes> quotes;
        const int count = g_quoteProtocol->DecodeQuotes(quotes);
        for (int i = 0; i < count; ++i)
            changed.push_back(static_cast<std::int16_t>(g_stockTable->GetCodeIndex(text::Field(quotes[i].code), quotes[i].market)));
    } else {
        std::array<wire::ExtInstrument, MostQuotes> codes;
        const int count = g_quoteProtocol->DecodeExtQuotes(codes);
        for (int i = 0; i < count; ++i) {
            if (const CodeRecord* code = g_stockTable->FindDsRecord(codes[i].market, text::Field(codes[i].code)))
                changed.push_back(static_cast<std::int16_t>(g_stockTable->GetGlobalIndex(code)));
        }
        if (count > 0)
            PostToFrame(WM_PUSH_DONE);
    }
    for (const int index : changed) {
        if (index >= 0)
            SendToUnitViews(WM_HQ_PUSH, static_cast<WPARAM>(index));
    }
}

// The host sends each change of a quote only once. What the frame has had fetched is therefore passed on to the charts.
static const FrameMessageHandler passesOn(WM_QUOTES_REFRESHED, [](CWnd&, WPARAM, LPARAM) -> LRESULT {
    for (CUnitView* page : g_viewList.GetViews<CUnitView>()) {
        page->ForEachUnit([](int, CUnit& unit) {
            if (unit.Code)
                unit.ProcessMsg(WM_HQ_PUSH, static_cast<WPARAM>(unit.StockIndex), 0);
        });
    }
    return 0;
});

// An extended market may begin its next day at any hour, under a page that shows the one before.
void CUnitView::FollowDay(int index)
{
    const CodeRecord* code = index >= FirstExtendedIndex ? RecordOf(index) : nullptr;
    bool isShown = false;
    ForEachUnit([&](int slot, const CUnit& unit) { isShown |= unit.StockIndex == index && UnitTypes[slot] != HQGRID_UNIT; });
    if (!code || !isShown)
        return;
    DsQuoteExtraRecord extra {};
    g_stockTable->GetDsQuote(code, nullptr, nullptr, &extra);
    int& known = m_quotedDays[IdOf(*code)];
    if (known > 0 && extra.date > known)
        PostMessage(WM_PAGE_RELOAD);
    known = std::max(known, +extra.date);
}

// ---- Messages for units

LRESULT CUnitView::OnUnitCancel(WPARAM wParam, LPARAM lParam)
{
    if (lParam > 0)
        SetFocusSlot(static_cast<int>(lParam) - 1);
    const bool isLeft = wParam == 1; // the page is left: all charts close the windows that lie over it
    ForEachUnit([&](int slot, CUnit& unit) {
        if (UnitTypes[slot] == FXT_UNIT && (isLeft || &unit == GetFocusUnit()))
            unit.ProcessMsg(WM_UNIT_CANCEL, wParam, 0);
    });
    return 0;
}

LRESULT CUnitView::OnUnitBySlot(WPARAM message, LPARAM slot)
{
    if (CUnit* unit = GetUnit(static_cast<int>(slot)))
        unit->ProcessMsg(static_cast<std::uint32_t>(message), 0, 0);
    return 0;
}

// To the chart with the focus; to all that show when another unit has it. Changed formulas and their values concern all that show.
bool CUnitView::RouteToCharts(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    const bool isForAll = message == WM_UNIT_FORMULASCHANGED || message == WM_UNIT_INDEXRELOAD;
    const auto send = [&](int slot, CUnit& unit) {
        const bool withZeros = UnitTypes[slot] == ZST_UNIT || isForAll;
        const std::uint32_t sent = message == WM_PAGE_INDEXNOTE ? std::uint32_t { WM_UNIT_INDEXNOTE } : message;
        unit.ProcessMsg(sent, withZeros ? 0 : wParam, withZeros ? 0 : lParam);
    };
    const auto isMeant = [&](int slot) { return isForAll ? IsChart(UnitTypes[slot]) : UnitTypes[slot] == FXT_UNIT; };
    if (CUnit* focus = GetFocusUnit(); focus && !isForAll && isMeant(FocusSlot)) {
        send(FocusSlot, *focus);
        return true;
    }
    ForEachUnit([&](int slot, CUnit& unit) {
        if (!UnitHidden[slot] && isMeant(slot))
            send(slot, unit);
    });
    return true;
}

LRESULT CUnitView::WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_UNIT_APPLYINDEX:
    case WM_UNIT_APPLYINDEX2:
    case WM_UNIT_FORMULASCHANGED:
    case WM_UNIT_INDEXRELOAD:
    case WM_PAGE_INDEXNOTE: RouteToCharts(message, wParam, lParam); break;
    case WM_UNIT_SWITCHBAR:
        if (CUnit* kline = GetFocusUnitOfType(FXT_UNIT))
            kline->ProcessMsg(message, wParam, lParam);
        break;
    case WM_VRLN_HSCROLL:
    case WM_VRLN_VSCROLL:
        if (CUnit* unit = GetUnit(static_cast<int>(lParam)))
            unit->ProcessMsg(message, wParam, lParam);
        break;
    case WM_FETCH_BROWSE_LIST:
        for (int slot = 0; slot < Units.count; ++slot) {
            if (GetUnit(slot) && UnitTypes[slot] == HQGRID_UNIT)
                return GetUnit(slot)->ProcessMsg(message, wParam, lParam);
        }
        break;
    case WM_HQ_PUSH: FollowDay(static_cast<int>(wParam)); [[fallthrough]];
    case WM_HQ_PUSHFULL:
    case WM_UNIT_MARKSCHANGED: SendToUnits(message, wParam, 0); break;
    case WM_UNIT_REPAINTALL:
        ForEachUnit([&](int slot, CUnit& unit) {
            if (!UnitHidden[slot])
                unit.ProcessMsg(message, 0, 0);
        });
        break;
    case WM_UNIT_TEMPLATESCHANGED:
        ForEachUnit([&](int slot, CUnit& unit) {
            if (UnitTypes[slot] == FXT_UNIT)
                unit.ProcessMsg(message, 0, 0);
        });
        break;
    case WM_GRID_RESETTABS: // the user's blocks have changed
    case WM_REFRESH_VIEWS:
        ForEachUnit([&](int slot, CUnit& unit) {
            if (UnitTypes[slot] == GLHQ_UNIT || UnitTypes[slot] == BIGVOL_UNIT)
                unit.ProcessMsg(message, 0, 0);
        });
        break;
    case WM_UNIT_STEPBAR: {
        CUnit* kline = GetFocusUnitOfType(FXT_UNIT);
        return kline ? kline->ProcessMsg(message, wParam, lParam) : 0;
    }
    default: break;
    }
    return CView::WindowProc(message, wParam, lParam);
}

// ---- Keys

bool CUnitView::PreTranslateMessage(MSG* message)
{
    if (!IsEditFocused() && TranslateKey(message))
        return true;

    // The tabs of a list send their commands to the unit with the focus.
    if (CWnd* child = CWnd::FromHandle(message->hwnd); message->message == WM_LBUTTONDOWN && child && child->GetParent() == this) {
        CPoint at = message_map::Point(message->lParam);
        child->ClientToScreen(&at);
        ScreenToClient(&at);
        ForEachUnit([&](int slot, CUnit& unit) {
            if (!UnitHidden[slot] && (UnitTypes[slot] == GLHQ_UNIT || UnitTypes[slot] == HQGRID_UNIT) && unit.Rect.PtInRect(at))
                FocusSlot = slot;
        });
    }

    constexpr std::uint32_t firstNotice = 4074;
    constexpr std::uint32_t lastNotice = 4124;
    if (message->message >= firstNotice && message->message <= lastNotice) {
        ForEachUnit([&](int slot, CUnit& unit) {
            const int type = UnitTypes[slot];
            const bool takesAll = type == HQGRID_UNIT || type == GPPAGE_UNIT || type == HYPAGE_UNIT || type == GP_PJPAGE_UNIT
                || type == HY_PJPAGE_UNIT || type == ZNJPAGE_UNIT;
            if (IsSlotShown(slot, 21)
                && (takesAll || (type == RMREPORT_UNIT && message->message == WM_RANKING_READY)
                    || (type == GLHQ_UNIT && message->message == WM_GRID_LISTREADY)))
                unit.ProcessMsg(message->message, message->wParam, message->lParam);
        });
        return true;
    }
    return CView::PreTranslateMessage(message);
}

bool CUnitView::TranslateKey(MSG* message)
{
    const auto post = [this](int command) { return PostMessage(WM_COMMAND, static_cast<WPARAM>(command)); };
    const int key = static_cast<int>(message->wParam);
    if (message->message == WM_CHAR && key == '-')
        return post(CommandAutoPage);
    if (message->message == WM_SYSKEYDOWN && key >= '0' && key <= '9') {
        const int place = key == '0' ? 9 : key - '1';
        if (GetChart(FXT_UNIT) && !GetFocusUnitOfType(ZST_UNIT))
            return post(CommandFirstPaneCount + place);
        if (GetChart(ZST_UNIT))
            return post(CommandFirstDayCount + place);
        return GetChart(TICKZST_UNIT) && post(CommandFirstLightningDayCount + place);
    }
    if (message->message != WM_KEYDOWN)
        return false;
    switch (key) {
    case VK_F8:
        if (CUnit* kline = GetChart(FXT_UNIT)) {
            kline->ProcessMsg(WM_KEYDOWN, VK_F8, 0);
            return true;
        }
        return (GetChart(ZST_UNIT) || GetChart(TICKZST_UNIT)) && post(CommandToggleLightning);
    case VK_BACK: return post(IsKeyDown(VK_SHIFT) ? CommandHistoryForward : CommandHistoryBack);
    case 'Z': return IsKeyDown(VK_CONTROL) && post(IsKeyDown(VK_SHIFT) ? CommandRemoveFromBlocks : CommandAddToBlock);
    case 'V': return IsKeyDown(VK_CONTROL) && post(CommandAdjustForward);
    default: return false;
    }
}

// ---- Pictures and paper

void CUnitView::ExportUnit(int slot, std::string_view name)
{
    ExportChoice choice;
    if (CheckTerminalMode() || !AskExport(this, name, choice) || choice.path.empty())
        return;

    auto* chart = dynamic_cast<ChartUnit*>(GetUnit(slot));
    if (choice.format == ExportChoice::Picture) {
        TellExportResult(m_hWnd, choice.path, SavePagePicture(*this, choice.path));
    } else if (chart && UnitTypes[slot] == FXT_UNIT) {
        if (chart->ExportText(choice.path, choice.format)) // else the chart has told the user why
            TellExportResult(m_hWnd, choice.path, true);
    } else if (chart && UnitTypes[slot] == TICK_UNIT) {
        ExportTrades(m_hWnd, *chart, choice.path);
    } else {
        ShowMessageBox(m_hWnd, "仅仅行情、分时成交明细、报表和分析版面能导出文本数据!", MB_OK | MB_ICONWARNING);
    }
}

void CUnitView::OnBeginPrinting(CDC* dc, CPrintInfo* info)
{
    SendMessage(WM_PAGE_PREPARE_PRINT);
    CPrintedView::OnBeginPrinting(dc, info);
}
