#include "data/zst/ZstTrades.h"

#include "data/bridge/ModuleEntries.h"
#include "data/frame/FrameCommand.h"
#include "data/ids/ChartCommands.h"
#include "data/pages/ChartStates.h"
#include "data/pages/TradeMenu.h"
#include "data/pages/UnitView.h"
#include "data/pages/ViewList.h"
#include "data/pages/unit/UnitTypes.h"
#include "data/store/LifeStep.h"
#include "data/store/ShellServices.h"
#include "data/store/table/Instruments.h"
#include "platform/base/Text.h"
#include "platform/ui/KeyGuard.h"

#include <algorithm>

std::vector<ChartOrder> g_chartOrders;

namespace
{

constexpr char unknownSide[] = "信息未知";
constexpr int grid = CZstMarkLayout::Size / 2;

bool IsKnownSide(int side) { return side == BuyAction || side == SellAction; }
const char* SideText(int side) { return side == BuyAction ? "买入" : "卖出"; }

template <typename Record>
std::string AccountLines(const Record& record)
{
    return "资金帐号: " + std::string(text::Field(record.account)) + "\r\n合 同 号: " + std::string(text::Field(record.number)) + "\r\n";
}

int OnGrid(int pixel) { return (pixel + grid / 2) / grid * grid; }

// The next click on a price of the intraday chart orders there. The same command again takes that back.
void ToggleGridTrade(CWnd& frame, int command)
{
    const int count = command - CommandFirstGridTrade + 1;
    if (g_charts.gridOrders != count) {
        if (!CheckTradeLogin(frame.m_hWnd))
            return;
        if (const CodeRecord* code = RecordOf(GetActiveViewCodeIndex()); !CanOrder(code) || !CanTradeFromChart(code)) {
            ShowMessageBox(frame.m_hWnd, "该品种不能进行此操作!", MB_ICONERROR | MB_PASSING);
            return;
        }
        const auto* page = dynamic_cast<CUnitView*>(g_viewList.ActiveView());
        const CUnit* chart = page ? page->GetFocusUnitOfType(ZST_UNIT) : nullptr;
        if (!chart || chart->IsInLayout() || chart->Style >= ZST_CELL)
            frame.SendMessage(WM_COMMAND, CommandShowIntraday);
    }
    g_charts.gridOrders = g_charts.gridOrders == count ? 0 : count;
    SendToUnitViews(WM_UNIT_REPAINTALL);
}

const FrameCommand tradesOnGrid(
    FrameCommand::Range { CommandFirstGridTrade, CommandLastGridTrade }, ToggleGridTrade,
    [](CCmdUI& state) { state.SetCheck(state.m_nID - CommandFirstGridTrade + 1 == g_charts.gridOrders); }, OffersGridTrade);
const MenuEntry gridEntry(CommandFirstGridTrade, "格线交易\t26", CommandSell);

const LifeStep forgetsOrders(LifeStep::AfterLogin, 0, [] {
    g_chartOrders.clear();
    g_charts.gridOrders = 0;
});

} // namespace

bool CanTradeFromChart(const CodeRecord* code)
{
    return (!code || code->market <= Shanghai) && g_tradeAbilities.canTrade && TC_GetJyStatus && (TC_GetJyStatus(nullptr, nullptr, 0) & 1);
}

bool OffersGridTrade() { return g_tradeAbilities.canTrade && TC_DoGridJy; }

FillState OrderFillState(const TradeOrderRecord& order)
{
    if (order.dealt > order.quantity)
        return OverFilled;
    return order.dealt == 0 ? Unfilled : order.dealt == order.quantity ? WhollyFilled : PartlyFilled;
}

bool IsOpenOrder(const TradeOrderRecord& order) { return OrderFillState(order) == Unfilled || OrderFillState(order) == PartlyFilled; }

// ---- Tips

std::string DescribeOrder(const TradeOrderRecord& order, int decimals)
{
    constexpr const char* states[] = { "", "未成交", "部分成交", "全部成交" };
    const FillState state = OrderFillState(order);
    if (!IsKnownSide(order.direction) || state == OverFilled)
        return unknownSide;
    const char* what = state == Unfilled ? "委托" : "成交";
    std::string tip = text::Format("委托[%s]\r\n成交状态: %s\r\n", SideText(order.direction), states[state]) + AccountLines(order);
    tip += text::Format("%s时间: %s\r\n%s价格: %.*f\r\n委托数量: %d\r\n成交数量: %d", what, MinuteToHHMM(order.time / 60).c_str(), what,
        decimals, static_cast<double>(state == Unfilled ? order.price : order.dealPrice), order.quantity, order.dealt);
    if (state != WhollyFilled)
        tip += text::Format("\r\n可撤数量: %d\r\n\r\n双击可提交撤单", order.quantity - order.dealt);
    return tip;
}

std::string DescribeDeal(const TradeDealRecord& deal, int decimals)
{
    if (!IsKnownSide(deal.direction))
        return unknownSide;
    return std::string(text::Field(deal.operation)) + text::Format("[%s]\r\n", SideText(deal.direction)) + AccountLines(deal)
        + text::Format(
            "成交时间: %02d:%02d\r\n成交价格: %.*f\r\n成交数量: %d", deal.hour, deal.minute, decimals, deal.price, deal.quantity);
}

std::string DescribePreset(const TradeCodeItem& preset, int decimals)
{
    const char* side = SideText(SideOf(preset));
    return text::Format("预埋单[%s]\r\n委托价格: %.*f\r\n%s数量: %d\r\n\r\n双击可发送预埋单", side, decimals,
        static_cast<double>(preset.price), side, preset.quantity);
}

// ---- Places

CRect CZstMarkLayout::Place(CPoint at, double price)
{
    return Stack(OnGrid(std::min(std::max(at.x - Size / 2, m_pane.left), m_pane.right - Size - 1)), at.y, price);
}

CRect CZstMarkLayout::PlaceAtEdge(int y, double price) { return Stack(1, y, price); }

// A mark whose place is taken moves on in one direction until it finds a free one. If it could turn round, it would go to and fro
// for ever between a higher and a lower mark.
CRect CZstMarkLayout::Stack(int left, int y, double price)
{
    CPoint corner { left, OnGrid(std::min(std::max(y - Size / 2, m_pane.top), m_pane.bottom - Size)) };
    int step = 0;
    for (;;) {
        const auto other = std::ranges::find(m_placed, corner, &Placed::corner);
        if (other == m_placed.end())
            break;
        if (step == 0)
            step = (m_isFlipped ? price < other->price : price > other->price) ? -grid : grid;
        corner.y += step;
        if (corner.y <= m_pane.top || corner.y >= m_pane.bottom)
            return {};
    }
    m_placed.push_back({ corner, price });
    return { corner, CSize { Size, Size } };
}
