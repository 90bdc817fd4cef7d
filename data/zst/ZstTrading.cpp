// Every call of the trade client may open a dialog, and the chart may be gone when it returns.

#include "data/zst/ZstTrading.h"

#include "data/bridge/ArbitrageSet.h"
#include "data/bridge/ModuleEntries.h"
#include "data/bridge/TradeQueries.h"
#include "data/controls/GdiKit.h"
#include "data/controls/PriceText.h"
#include "data/ids/ChartCommands.h"
#include "data/pages/AssistPanes.h"
#include "data/pages/InstrumentMenu.h"
#include "data/pages/TradeMenu.h"
#include "data/pages/UnitView.h"
#include "data/store/NumberText.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/StockTable.h"
#include "data/zst/ZstIcons.h"
#include "data/zst/ZstOptions.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Text.h"
#include "platform/ui/KeyGuard.h"
#include "platform/ui/Theme.h"

#include <algorithm>
#include <cmath>

namespace
{

constexpr int lineDots = 2;
constexpr int noLevel = -1; // of the order book

COLORREF ColorOf(int side) { return g_scheme[side == BuyAction ? SchemeRise : SchemeFall]; }

// A square in the colour of the order's side, which is filled as far as the order has been dealt.
void DrawOrderMark(CDC* dc, const CRect& box, int side, FillState state)
{
    CRect inside = box;
    inside.DeflateRect(1, 1);
    dc->FillSolidRect(inside, ColorOf(side));
    inside.DeflateRect(1, 1);
    if (state == PartlyFilled)
        inside.bottom = inside.CenterPoint().y;
    if (state != WhollyFilled)
        dc->FillSolidRect(inside, g_scheme[SchemeBackground]);
}

void DrawSideIcon(CDC* dc, const CRect& box, int side)
{
    constexpr int margin = (ZstIconSize - CZstMarkLayout::Size) / 2;
    dc->DrawIcon(box.left - margin, box.top - margin, side == BuyAction ? ZstBuyIcon : ZstSellIcon);
}

void DrawChosenFrame(CDC* dc, const CRect& box)
{
    g_GdiKit.DrawDottedFrameRect(dc, { box.left - 1, box.top - 1, box.right, box.bottom }, g_scheme[SchemeVolume], 1);
}

} // namespace

CZstTrading::CZstTrading(const CUnit& unit, const CZstMinutes& minutes, const CZstLayout& layout)
    : m_unit(unit), m_minutes(minutes), m_layout(layout)
{}

bool CZstTrading::IsTradeChart() const
{
    return !IsSmallChart(m_unit.Style) && !m_unit.IsInLayout() && !m_unit.IsPastDay() && m_unit.Value == 0;
}

void CZstTrading::Forget()
{
    m_trades = {};
    m_orderSel = m_presetSel = -1;
    m_orderCopied.reset();
    m_reorder = {};
    m_pickPrice = 0;
    if ((m_unit.IsExtended || m_unit.IsIndex) && IsTradeChart())
        g_charts.gridOrders = 0;
}

// ---- What the client has

void CZstTrading::Load()
{
    const std::optional<TradeOrderRecord> chosen =
        m_orderSel < 0 ? std::nullopt : std::optional(m_trades.orders[static_cast<size_t>(m_orderSel)]);
    m_trades = {};
    m_orderSel = m_presetSel = -1;
    if (IsSmallChart(m_unit.Style) || m_unit.IsInLayout() || !CanTradeFromChart(m_unit.Code))
        return;
    QueryTradeDeals(false, m_unit.Code, m_minutes.GetDayDate(0), m_minutes.GetDayDate(m_layout.m_extraDays), m_trades.deals);
    if (!IsTradeChart())
        return;

    constexpr size_t openCharacters = 4;
    const std::string_view code = text::Field(m_unit.Code->code);
    if (!m_unit.IsIndex) // an index may have the code of a share
        QueryTradeCodeItems(*m_unit.Code, m_trades.presets);
    QueryTradeOrders(false, m_unit.Code, m_trades.orders);
    std::vector<TradePositionRecord> positions;
    QueryTradePositions(false, positions);
    for (const TradePositionRecord& position : positions)
        m_trades.position += position.market == m_unit.Market && text::Field(position.code) == code ? position.quantity : 0;
    int kind = 0;
    if (std::string account; QueryTradeTextInfo(kind, account))
        m_trades.account = FillWithStars(account, openCharacters);
    if (m_trades.orders.size() >= ZstMostOrders)
        g_settings.tradeMarks = false;

    // The list of orders may change while the menu is open, so the chosen order is looked up again.
    const auto again =
        std::ranges::find_if(m_trades.orders, [&](const TradeOrderRecord& order) { return chosen && MatchTradeRecords(order, *chosen); });
    if (again != m_trades.orders.end())
        m_orderSel = static_cast<int>(again - m_trades.orders.begin());
}

void CZstTrading::TakeNotice(WPARAM what, LPARAM value)
{
    constexpr double priceUnit = 0.0001;
    Load();
    if (what == TradePriceChosen)
        SetPickPrice(static_cast<double>(value) * priceUnit);
}

// ---- Marks

void CZstTrading::Draw(CDC* dc, CZstHotAreas& areas)
{
    LayoutDealMarks(dc, areas);
    if (!g_settings.tradeMarks)
        return;
    LayoutOrderMarks(dc, areas);
    if (m_layout.m_yAxisLeft > 0)
        LayoutPresetMarks(dc, areas);
}

CZstMarkLayout CZstTrading::MakeMarkLayout() const
{
    return CZstMarkLayout(
        { m_layout.m_chartLeft, m_layout.m_priceTop, m_layout.m_chartRight, m_layout.m_priceBottom }, m_layout.m_isFlipped);
}

int CZstTrading::FindDay(int date) const
{
    int day = m_layout.m_extraDays;
    while (day >= 0 && m_minutes.GetDayDate(day) != date)
        --day;
    return day;
}

void CZstTrading::LayoutDealMarks(CDC* dc, CZstHotAreas& areas)
{
    CZstMarkLayout layout = MakeMarkLayout();
    for (const TradeDealRecord& deal : m_trades.deals) {
        const int day = FindDay(deal.year * 10000 + deal.month * 100 + deal.day);
        const int x = TimeToX(deal.hour * 60 + deal.minute, day);
        if (day < 0 || m_minutes.IsYetToCome(m_layout.XToPlace(x)))
            continue;
        const CRect box = layout.Place({ x, m_layout.PriceToY(m_minutes.GetShownPrice(day, deal.price)) }, deal.price);
        if (box.IsRectEmpty())
            continue;
        DrawSideIcon(dc, box, deal.direction);
        areas.Add({ .rect = box, .tip = [this, deal] { return DescribeDeal(deal, m_unit.PriceDecimals); }, .isButton = false });
    }
}

void CZstTrading::LayoutOrderMarks(CDC* dc, CZstHotAreas& areas)
{
    CZstMarkLayout layout = MakeMarkLayout();
    const int now = m_layout.SlotToX(std::max(m_layout.GetSlotsShown(m_minutes), 0));
    for (int i = 0; i < std::ssize(m_trades.orders); ++i) {
        const TradeOrderRecord& order = m_trades.orders[static_cast<size_t>(i)];
        const FillState state = OrderFillState(order);
        const bool isWithdrawn = order.direction < 0;
        const int day = order.date == 0 ? m_layout.m_extraDays : FindDay(order.date);
        if (isWithdrawn || day < 0 || (state == WhollyFilled && g_zstOptions.hidesFilledOrders))
            continue;
        const double price = m_minutes.GetShownPrice(day, static_cast<double>(order.price));
        const int y = m_layout.PriceToY(price);
        const int x = TimeToX(order.time / 60, day);
        const CRect box = m_minutes.IsYetToCome(m_layout.XToPlace(x)) ? CRect() : layout.Place({ x, y }, price);
        if (box.IsRectEmpty())
            continue;
        if (state == Unfilled && box.right < now && y >= m_layout.m_priceTop && y <= m_layout.m_priceBottom)
            dc->DottedLine({ box.right, y }, { now, y }, lineDots, ColorOf(order.direction));
        DrawOrderMark(dc, box, order.direction, state);
        if (i == m_orderSel)
            DrawChosenFrame(dc, box);
        areas.Add({ .rect = box,
            .tip = [this, order] { return DescribeOrder(order, m_unit.PriceDecimals); },
            .onClick = [this, i] { SelectMark(i, -1); },
            .onDoubleClick = [this, order] { CancelAndOrderAgain(order); },
            .onMenu = [this, i] { return MakeMarkMenu(i, -1); },
            .isButton = false });
    }
}

void CZstTrading::LayoutPresetMarks(CDC* dc, CZstHotAreas& areas)
{
    CZstMarkLayout layout({ 0, m_layout.m_priceTop, m_layout.m_yAxisLeft, m_layout.m_priceBottom }, m_layout.m_isFlipped);
    for (int i = 0; i < std::ssize(m_trades.presets); ++i) {
        const TradeCodeItem& preset = m_trades.presets[static_cast<size_t>(i)];
        const auto price = static_cast<double>(preset.price);
        const CRect box = layout.PlaceAtEdge(m_layout.PriceToY(price), price);
        if (box.IsRectEmpty())
            continue;
        DrawOrderMark(dc, box, SideOf(preset), Unfilled);
        if (i == m_presetSel)
            DrawChosenFrame(dc, box);
        areas.Add({ .rect = box,
            .tip = [this, preset] { return DescribePreset(preset, m_unit.PriceDecimals); },
            .onClick = [this, i] { SelectMark(-1, i); },
            .onDoubleClick = [this, preset] { OrderFromChart(SideOf(preset), preset.price, preset.quantity, FromPreset); },
            .onMenu = [this, i] { return MakeMarkMenu(-1, i); },
            .isButton = false });
    }
}

bool CZstTrading::SelectMark(int order, int preset)
{
    if (order == m_orderSel && preset == m_presetSel)
        return false;
    m_orderSel = order;
    m_presetSel = preset;
    return true;
}

// ---- Commands

CMenu CZstTrading::MakeMarkMenu(int order, int preset)
{
    SelectMark(order, preset);
    CMenu menu;
    if (preset >= 0) {
        menu.AppendMenu(MF_STRING, CommandSendPresetOrder, "发送预埋单");
        menu.AppendMenu(MF_STRING, CommandEditPresetOrder, "设置预埋单");
    } else {
        menu.AppendMenu(MF_STRING, CommandCopyOrder, "复制委托单");
        if (OrderFillState(m_trades.orders[static_cast<size_t>(order)]) != WhollyFilled)
            menu.AppendMenu(MF_STRING, CommandCancelOrder, "撤单");
    }
    return menu;
}

void CZstTrading::AddMenuItems(CMenu& menu) const
{
    if (!CanOrder(m_unit.Code))
        return;
    menu.InsertMenu(0, MF_BYPOSITION | MF_SEPARATOR);
    if (InsertOrdersWithoutBook(menu, m_unit.Code))
        return;
    if (g_settings.tradeMarks && !m_unit.IsExtended && IsTradeChart()) {
        menu.InsertMenu(0, MF_BYPOSITION, CommandEditPresetOrder, "设置预埋单");
        menu.InsertMenu(0, MF_BYPOSITION | (m_orderCopied ? MF_ENABLED : MF_GRAYED), CommandPasteOrder, "粘贴委托单");
        menu.InsertMenu(0, MF_BYPOSITION | MF_SEPARATOR);
    }
    AddTradeMenuItems(menu, -1, -1, 1, m_unit.IsExtended, false);
    if (!OffersGridTrade() || m_unit.IsExtended)
        return;
    CMenu grid;
    for (int command = CommandFirstGridTrade; command <= CommandLastGridTrade; ++command) {
        const int count = command - CommandFirstGridTrade + 1;
        grid.AppendMenu(count == g_charts.gridOrders ? MF_CHECKED : MF_STRING, command,
            count == 1 ? "格线交易\t26" : text::Format("格线交易(%d单)\t26%d", count, count));
    }
    menu.InsertMenu(0, MF_BYPOSITION, std::move(grid), "格线交易");
}

void CZstTrading::Run(int command)
{
    const HWND page = m_unit.Host->m_hWnd;
    if (command == CommandSendPresetOrder && m_presetSel >= 0) {
        const TradeCodeItem& preset = m_trades.presets[static_cast<size_t>(m_presetSel)];
        OrderFromChart(SideOf(preset), preset.price, preset.quantity, FromPreset);
    } else if (command == CommandEditPresetOrder) {
        EditPresetOrders();
    } else if (command == CommandCopyOrder && m_orderSel >= 0) {
        m_orderCopied = m_trades.orders[static_cast<size_t>(m_orderSel)];
        ShowMessageBox(page, "复制成功,请点击右键,选择[粘贴委托单]\r\n注:只能复制成当前帐号的委托单", MB_ICONINFORMATION | MB_PASSING);
    } else if (command == CommandPasteOrder && m_orderCopied) {
        OrderFromChart(m_orderCopied->direction, m_orderCopied->price, m_orderCopied->quantity, FromCopy);
    } else if (command == CommandPasteOrder) {
        ShowMessageBox(page, "请先选中一个委托单,点右键选择[复制委托单],再进行粘贴", MB_ICONWARNING | MB_PASSING);
    } else if (command == CommandCancelOrder && m_orderSel >= 0) {
        Cancel(TradeOrderRecord(m_trades.orders[static_cast<size_t>(m_orderSel)]));
    }
}

void CZstTrading::EditPresetOrders() const
{
    const CodeRecord code = *m_unit.Code;
    if (!CheckTradeLogin(m_unit.Host->m_hWnd) || !TC_DoPellamJy)
        return;
    OpenTradePane();
    TC_DoPellamJy(PresetAction, 0, code.market, code.code, "", "", "", 0);
}

void CZstTrading::OrderFromChart(int side, float price, int quantity, TradeSource source) const
{
    const CodeRecord code = *m_unit.Code;
    const std::string at = FormatPrice(static_cast<double>(price), m_unit.PriceDecimals);
    if (TC_DoPellamJy && (side == BuyAction || side == SellAction))
        TC_DoPellamJy(side, noLevel, code.market, code.code, code.name, at.c_str(), std::to_string(quantity).c_str(), source);
}

// The client orders again in place of the last one withdrawn, which is another now.
int CZstTrading::Cancel(const TradeOrderRecord& order)
{
    m_reorder = {};
    return CancelTradeOrder(m_unit.Host->m_hWnd, order);
}

void CZstTrading::CancelAndOrderAgain(const TradeOrderRecord& order)
{
    const HWND page = m_unit.Host->m_hWnd;
    const std::weak_ptr life = m_life;
    if (!IsOpenOrder(order) || !Cancel(order) || !OffersGridTrade())
        return;
    // He may type on for the next share, whose initials may begin with Y.
    constexpr std::uint32_t how = MB_YESNO | MB_ICONQUESTION | MB_SERVICE_NOTIFICATION;
    if (ShowMessageBox(page, "撤单成功,是否换价位重新委托?", how) != IDYES || life.expired())
        return;
    m_reorder = { .kind = TradeGridRequest::Again };
    text::SetField(m_reorder.code, sizeof m_reorder.code, text::Field(order.code), false);
    text::SetField(m_reorder.account, text::Field(order.account));
    g_charts.gridOrders = 1;
    SetPickPrice(static_cast<double>(order.price));
}

// ---- Orders at a picked price

bool CZstTrading::IsPickingPrice() const { return g_charts.gridOrders > 0 && IsTradeChart() && !m_unit.IsExtended; }

// A pick begins at the current price.
void CZstTrading::FollowPrice()
{
    if (!IsPickingPrice() || !IsGiven(m_pickPrice))
        m_pickPrice = GetCurrentPrice(m_minutes.m_quote);
}

void CZstTrading::SetPickPrice(double price)
{
    const double steps = std::pow(10.0, m_unit.PriceDecimals);
    m_pickPrice = static_cast<float>(std::max(std::round(price * steps), 0.0) / steps);
}

bool CZstTrading::OnPickKey(int key)
{
    const double step = std::pow(10.0, -m_unit.PriceDecimals);
    switch (key) {
    case VK_UP: SetPickPrice(static_cast<double>(m_pickPrice) + step); return true;
    case VK_DOWN: SetPickPrice(static_cast<double>(m_pickPrice) - step); return true;
    case VK_RETURN: PlaceGridOrder(); return true;
    case VK_ESCAPE: EndPicking(); return true;
    default: return false;
    }
}

void CZstTrading::EndPicking()
{
    g_charts.gridOrders = 0;
    m_reorder = {};
    SendToUnitViews(WM_UNIT_REPAINTALL); // a second chart has been picking too
}

void CZstTrading::LeavePicking()
{
    if (!IsPickingPrice())
        m_reorder = {};
}

void CZstTrading::PlaceGridOrder()
{
    if (!IsGiven(m_pickPrice) || !TC_DoGridJy)
        return;
    const CodeRecord code = *m_unit.Code;
    const HWND page = m_unit.Host->m_hWnd;
    const float price = m_pickPrice;
    const std::string at = FormatPrice(static_cast<double>(price), m_unit.PriceDecimals > 2 ? 3 : 2);
    TradeGridRequest request = m_reorder;
    request.count = g_charts.gridOrders;
    EndPicking();

    char reply[TradeGridRequest::ReplyRoom] = {};
    int side = BuyAction;
    if (!TC_DoGridJy(code.market, code.code, code.name, at.c_str(), reply, &side, &request)) {
        if (reply[0])
            ShowMessageBox(page, text::Field(reply), MB_ICONERROR | MB_PASSING);
        return;
    }
    if (side == BuyAction || side == SellAction)
        g_chartOrders.push_back({ code.market, std::string(text::Field(code.code)), side, price });
}

// ---- Spreads

void CZstTrading::PlaceSpreadOrder() const
{
    if (m_minutes.m_overlayCount != 1)
        return;
    const HWND page = m_unit.Host->m_hWnd;
    const CodeRecord* partner = m_minutes.GetOverlayCode(0);
    std::string message;
    const int batch = PlaceArbitrageOrder(m_unit.Code, GetCurrentPrice(m_unit.Code), partner, GetCurrentPrice(partner), message);
    if (batch >= 0)
        ShowMessageBox(page, text::Format("套利单已发出,批次号为:%d", batch), MB_ICONINFORMATION | MB_PASSING);
    else if (!message.empty())
        ShowMessageBox(page, message, MB_ICONERROR | MB_PASSING);
}
