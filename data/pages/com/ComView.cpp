#include "data/pages/com/ComView.h"

#include "data/bridge/TeModuleSet.h"
#include "data/ids/Functions.h"
#include "data/ids/Messages.h"
#include "data/pages/ChartStates.h"
#include "data/pages/unit/ChartUnit.h"
#include "data/pages/unit/UnitFactory.h"
#include "data/quote/UserRights.h"
#include "data/store/table/CodeGroups.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/InstrumentValues.h"
#include "data/store/LinkRules.h"
#include "data/store/table/TradingTime.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/Text.h"

ComPageOptions g_comOptions;
ComMemory g_comMemory;

static const bool registered = RegisterWindowClass<CComView>("CComView");

namespace
{

constexpr int unknownStock = 14;

struct LowerUnit
{
    std::uint32_t lower;
    int type;
    int style;
};
constexpr LowerUnit lowerUnits[] = {
    { LowerTrades, TICK_UNIT, TICK_SMALL }, { LowerPrices, FJB_UNIT, FJB_SMALL }, { LowerTicks, TICK2_UNIT, TICK_SMALL }, { LowerBidAsk, MMP_UNIT, MMP_SMALL },
    { LowerChart, ZST_UNIT, ZST_SIDE }, { LowerIndex, ZST_UNIT, ZST_SIDEINDEX }, { LowerValues, CDP_UNIT, 0 }, { LowerCosts, CB_UNIT, 0 },
    { LowerMainForce, BIGVOL_UNIT, 0 }, { LowerFunds, ROZUVU_UNIT, 0 },
};

struct FullUnit
{
    std::uint32_t kind;
    int type;
    int style;
};
constexpr FullUnit fullUnits[] = {
    { TradesPage, TICK_UNIT, TICK_BIG }, { PricesPage, FJB_UNIT, FJB_BIG }, { TicksPage, TICK2_UNIT, TICK_BIG }, { BidAskPage, MMP_UNIT, MMP_BIG },
};

// Functions that open an index, with what they show below its chart.
struct IndexFunction
{
    int function;
    int market;
    const char* code;
    int pane = 0;
};
constexpr IndexFunction indexFunctions[] = {
    { 101, 1, "999997" }, { 102, 1, "999999" }, { 103, 1, "999998" }, { 104, 1, "999997" }, { 105, 1, "999999", 3 }, { 106, 1, "999999", 2 },
    { 107, 0, "399001" }, { 108, 0, "399001" }, { 109, 0, "399106" }, { 110, 0, "399003" }, { 111, 0, "399004" }, { 112, 0, "399001", 3 },
    { 113, 0, "399001", 2 }, { 114, 1, "000300" }, { 115, 1, "000016" }, { 116, 0, "399005" }, { 117, 0, "399006" }, { 118, 1, "000010" },
    { 119, 0, "399300" },
};

constexpr const char* FinancePlugIn = "CWCT";

// What a tab below the chart shows. Lists and pages of the web come in several kinds.
struct ExtensionKind
{
    int kind;
    int type;
    int variant = 0; // 0 without a page: as its type has it
    const char* page = nullptr;
    const char* plugIn = nullptr;
};
constexpr ExtensionKind extensionKinds[] = {
    { 1, ORDER_UNIT }, { 2, ZLGJT_UNIT }, { 3, WEB_UNIT }, { 4, GP_PJPAGE_UNIT }, { 5, HY_PJPAGE_UNIT }, { 6, GPPAGE_UNIT }, { 7, HYPAGE_UNIT },
    { 8, ZNJPAGE_UNIT },
    { 10, GPPAGE_UNIT, 0, "webs\\web_cache\\rpxxxxxx.htm" }, { 11, GPPAGE_UNIT, 1, "webs\\web_cache\\pjxxxxxx.htm" },
    { 12, GPPAGE_UNIT, 2, "webs\\web_cache\\hyxxxxxx.htm" }, { 13, GPPAGE_UNIT, 3, "webs\\web_cache\\ggxxxxxx.htm" },
    { 14, GPPAGE_UNIT, 4, "webs\\web_cache\\xwxxxxxx.htm" }, { 15, GPPAGE_UNIT, 5, "webs\\web_cache\\gwxxxxxx.htm" },
    { 16, GPPAGE_UNIT, 6, "webs\\web_cache\\pj2xxxxxx.htm" },
    { 22, EXTERN1_UNIT, 0, nullptr, "QzvTA_ZJLX" }, { 23, EXTERN1_UNIT, 0, nullptr, "QzvTA_FZZQ" }, { 24, EXTERN1_UNIT, 0, nullptr, "Arbitrage" },
    { 35, GLHQ_UNIT, 5 }, { 36, GLHQ_UNIT, 6 }, { 37, GLHQ_UNIT, 7 },
};
constexpr ExtensionKind relatedQuotes { 0, GLHQ_UNIT };

const ExtensionKind& FindExtension(int kind)
{
    const auto* found = std::ranges::find(extensionKinds, kind, &ExtensionKind::kind);
    return found == std::end(extensionKinds) ? relatedQuotes : *found;
}

void ConfigureExtension(CUnit& unit, const ExtensionKind& extension)
{
    if (extension.variant || extension.page)
        ConfigureUnit(unit, extension.variant, extension.page);
    else if (extension.type != WEB_UNIT)
        ConfigureUnit(unit, extension.type);
    else if (auto* page = dynamic_cast<VariantUnit*>(&unit))
        page->SetUrl(g_extTabOptions.webAddress);
}

} // namespace

CComView::CComView() : CUnitView(false)
{
    StockIndex = g_stockTable->GetCodeIndex(ShellCurrentCode.code, ShellCurrentCode.market);
    if (StockIndex < 0)
        StockIndex = unknownStock;
    SideDefault = SideShown = g_settings.sidePanelShown;
    MultiFirst = g_settings.multiPeriodFirst;
    VBarShown = g_settings.verticalTabs && HasExtendedQuoteRights();

    std::uint32_t mode = 0;
    if (const int function = std::exchange(g_handOver.comFunction, 0)) {
        mode = ModeForFunction(function);
        if (mode)
            ApplyFunction(function);
    }
    if (!mode)
        mode = KlinePage + (g_settings.keepLayout ? LowerTrades : LowerChart) + 1;
    PageMode = AdjustMode(mode, StockIndex);
}

CComView::~CComView() { DeleteAllUnits(); }

// ---- Modes

static std::uint32_t FitPanels(std::uint32_t mode, const CodeRecord* code)
{
    if (IsHkCodeOnline(code))
        return KindOf(mode) + LowerTrades + 1;
    const bool hasDeep = IsCodeLinkOnline(code);
    if (hasDeep && LowerOf(mode) == LowerTrades && PrefersSingleTrades())
        return mode - LowerTrades + LowerTicks;
    if (!hasDeep && LowerOf(mode) == LowerTicks)
        return mode - LowerTicks + LowerTrades;
    return mode;
}

// Panels that an instrument lacks come back with the next one that has them: only a mode that doesn't follow from the known wish is a
// new one.
void CComView::NoteWish(std::uint32_t mode, int index)
{
    if (IsChartPage(mode) && mode != FitPanels(m_wantedMode, RecordOf(index)))
        m_wantedMode = mode;
}

std::uint32_t CComView::AdjustMode(std::uint32_t mode, int index)
{
    if (!IsChartPage(mode))
        return mode;
    if (KindOf(mode) == IntradayPage && LowerOf(mode) == LowerCosts) // they come from the bars of a K-line chart
        mode = mode - LowerCosts + LowerTrades;
    NoteWish(mode, index);
    return FitPanels(m_wantedMode, RecordOf(index));
}

std::uint32_t CComView::KeptLower(std::uint32_t otherwise) const { return g_settings.keepLayout ? LowerOf(m_wantedMode) : otherwise; }

void CComView::ApplyMode(std::uint32_t mode, int index)
{
    PageMode = mode;
    if (index >= 0) {
        StockIndex = index;
        FocusSlot = MainSlot; // the user turns to this one
    }
    NoteWish(mode, StockIndex);
    if (!Initialized)
        return;
    NewRequestId();
    BuildPage(0);
    if (g_viewList.ActiveView() == this)
        SelectToolBar();
}

// Units read many settings only when they are made, so the page makes them anew.
void CComView::OnSettingsChanged()
{
    constexpr int ForecastPanel = 2;
    CUnitView::OnSettingsChanged();
    VBarShown = g_settings.verticalTabs && HasExtendedQuoteRights();
    FillVerticalTabs();
    if (g_comMemory.VTab == ForecastPanel && !HasForecast() && !HasFinancePerspective())
        g_comMemory.VTab = 0;
    // A page of many charts may hold another number of them now; the chosen instrument stays among them.
    const int count = std::clamp(g_settings.multiCount, 1, UnitSlotCount - 1);
    if (IsMulti() && std::ssize(MultiCells) != count) {
        if (const int chosen = GetCurrentStock(); chosen >= 0)
            StockIndex = chosen;
        MultiCount = FillMultiList(MultiCells, count);
    }
    ApplyMode(AdjustMode(GetWantedMode(), StockIndex));
}

static bool WantsDeep(std::uint32_t mode)
{
    return HasUnitClass(HQ10_UNIT) && (KindOf(mode) == IntradayPage ? g_settings.deepIntraday : g_settings.deepKline);
}
static bool ShowsDeep(const CodeRecord* code, std::uint32_t mode) { return IsCodeLinkOnline(code) && WantsDeep(mode); }

bool CComView::FollowLink()
{
    if (!IsChartPage(PageMode) || DeepShown == ShowsDeep(RecordOf(StockIndex), PageMode))
        return false;
    ApplyMode(AdjustMode(GetWantedMode(), StockIndex));
    return true;
}

void CComView::SetPageMode(std::uint32_t mode, bool force, bool deep)
{
    if (mode == PageMode && !force)
        return;
    if (force)
        DeepShown = deep && WantsDeep(mode);
    NoteWish(mode, StockIndex);
    const std::uint32_t before = std::exchange(PageMode, mode);
    if (IsChartPage(before) && GetUnit(QuoteSlot))
        SideDefault = !UnitHidden[QuoteSlot];
    SideShown = SideDefault;

    const bool isSameLower = LowerOf(before) == LowerOf(mode);
    const bool isOtherKind = KindOf(before) != KindOf(mode);
    const bool isSameDeep = DeepShown == ShowsDeep(RecordOf(StockIndex), mode);
    if (isOtherKind && IsChartPage(before) && IsChartPage(mode) && isSameLower && isSameDeep && !force) {
        if (g_comMemory.VTab > 0)
            return;
        // The panels beside the chart keep what they show.
        CreateMainChart(MainSlot, StockIndex);
        if (SecondIndex >= 0)
            CreateMainChart(SecondSlot, SecondIndex);
        m_layout = CalcComLayout(LayoutInput(StockIndex));
        for (const int slot : { MainSlot, ExtensionSlot, SecondChartSlot })
            PlaceUnit(slot, m_layout.units[slot], PaintAnew);
        LayoutBars();
        SelectToolBar();
    } else if (isOtherKind) {
        OnGroupChange(StockIndex, false);
        if (!Initialized)
            return;
        NewRequestId();
        BuildPage(0);
        SelectToolBar();
    } else if (!isSameLower || force) {
        if (force)
            CreateUnit(QuoteSlot, StockIndex, DeepShown ? LOWHQ_UNIT : HQ_UNIT, 0);
        CreateLowerUnit();
        if (!force) {
            LayoutUnits(PlaceOnly);
            if (CUnit* lower = GetUnit(LowerSlot))
                lower->ProcessMsg(WM_UNIT_RELOAD, 0, 0);
            AnswerFirst(Slots().set(QuoteSlot).set(LowerSlot)); // a list of trades goes on from the panel's quote
            LayoutUnits(Paint);
        }
    } else {
        CreateDetailUnits(true);
        LayoutUnits(PlaceOnly);
        if (CUnit* detail = GetUnit(DetailSlot2))
            detail->ProcessMsg(WM_UNIT_RELOAD, 0, 0);
        AnswerFirst(Slots().set(DetailSlot2));
        LayoutUnits(Paint);
    }
    ::SetCursor(IDC_ARROW);
}

bool CComView::HasFunction(int function)
{
    constexpr std::pair<int, int> unitsOfFunctions[] = {
        { FunctionTrades, TICK_UNIT },
        { FunctionPrices, FJB_UNIT },
        { FunctionTicks, TICK2_UNIT },
        { FunctionBidAsk, MMP_UNIT },
        { FunctionLightning, TICKZST_UNIT },
    };
    const auto* found = std::ranges::find(unitsOfFunctions, function, &std::pair<int, int>::first);
    return found == std::end(unitsOfFunctions) || g_comOptions.ShowsUnit(found->second);
}

std::uint32_t CComView::ModeForFunction(int function)
{
    const std::uint32_t detail = DetailOf(m_wantedMode);
    const auto shows = [this](std::uint32_t kind, std::uint32_t lower) { return KindOf(PageMode) == kind && LowerOf(PageMode) == lower; };

    if (function >= FunctionFirstMarketIndex && function <= FunctionLastMarketIndex)
        return IntradayPage + KeptLower(LowerTrades) + detail;
    if (function >= FunctionFirstCommonIndicator && function <= FunctionLastCommonIndicator)
        return KlinePage + KeptLower(LowerChart) + detail;
    switch (function) {
    case FunctionKline:
        if (KindOf(PageMode) != KlinePage) // a chart that shows already keeps its period, also when the page is made anew
            PendingPeriod = g_settings.defaultPeriod;
        return KlinePage + (KeptLower(0) == LowerMainForce ? LowerTrades : KeptLower(LowerChart)) + detail;
    case FunctionIntraday:
    case FunctionBuySellForce:
    case FunctionVolumeRatio:
    case FunctionLightning: return IntradayPage + KeptLower(LowerTrades) + detail;
    case FunctionTrades: return TradesPage;
    case FunctionPrices: return PricesPage;
    case FunctionTicks: return TicksPage;
    case FunctionBidAsk: return BidAskPage;
    case FunctionMultiIntraday: return MultiIntradayPage;
    case FunctionCosts:
        return KlinePage + detail + (!shows(KlinePage, LowerCosts) ? LowerCosts : g_settings.keepLayout ? LowerTrades : LowerChart);
    case FunctionMainForce: return IntradayPage + detail + (shows(IntradayPage, LowerMainForce) ? LowerTrades : LowerMainForce);
    case FunctionFunds: return KindOf(m_wantedMode) + detail + (LowerOf(PageMode) == LowerFunds ? LowerTrades : LowerFunds);
    default: return 0;
    }
}

bool CComView::ApplyFunction(int function)
{
    for (const IndexFunction& index : indexFunctions) {
        if (index.function != function)
            continue;
        const int found = g_stockTable->GetCodeIndex(index.code, index.market);
        if (found < 0)
            return false;
        StockIndex = found;
        if (index.pane)
            IntradayPane = index.pane;
        return true;
    }
    if (function >= FunctionFirstCommonIndicator && function <= FunctionLastCommonIndicator) {
        PendingIndex = function;
        PendingPeriod = PeriodDay;
        return false;
    }
    switch (function) {
    case FunctionIntraday: g_charts.isLightning = false; break;
    case FunctionLightning:
        IntradayPane = 0;
        g_charts.isLightning = true;
        break;
    // The chart of single trades has no such panes.
    case FunctionBuySellForce:
    case FunctionVolumeRatio:
        IntradayPane = function == FunctionVolumeRatio ? 2 : 3;
        g_charts.isLightning = false;
        break;
    case FunctionMultiIntraday:
        MultiPeriod = false;
        MultiCount = FillMultiList(MultiCells, std::clamp(g_settings.multiCount, 1, UnitSlotCount - 1));
        break;
    default: break;
    }
    return false;
}

// ---- Units

void CComView::CreateUnit(int slot, int index, int type, int style)
{
    SetUnit(slot, nullptr);
    UnitIsExt[slot] = m_waitsForPlace[static_cast<size_t>(slot)] = false;
    UnitHidden[slot] = slot == QuoteSlot && IsChartPage(PageMode) && !SideDefault;

    UnitCreateBlock block { .Host = this,
        .PageMode = PageMode,
        .UnitTable = &Units,
        .UnitId = slot,
        .Type = type,
        .Style = style,
        .Option3 = MultiPeriod ? 1 : 0 };
    const ExtensionKind* extension = nullptr;
    const char* plugIn = nullptr;
    if (type == TICK_UNIT && std::exchange(g_handOver.isDailyReport, false)) {
        block.Type = KLIST_UNIT;
    } else if (type == EXTENSION_UNIT) {
        UnitIsExt[slot] = true;
        extension = &FindExtension(ExtTab >= 0 && ExtTab < std::ssize(m_extensions) ? m_extensions[static_cast<size_t>(ExtTab)].id : 0);
        plugIn = extension->plugIn;
        block.Type = extension->type;
        block.HostOption = block.Type == ORDER_UNIT ? TICK_BIG : 0;
    } else if (type == CWCT_UNIT && !HasForecast()) {
        plugIn = FinancePlugIn;
    } else if (type == ROZUVU_UNIT) {
        plugIn = "ROZuvu";
    }
    std::unique_ptr<CUnit> unit = !plugIn || UsePlugIn(block, plugIn) ? MakeUnit(block) : nullptr;
    if (!unit)
        unit = MakeBlankUnit(block);
    if (extension)
        ConfigureExtension(*unit, *extension);
    UnitTypes[slot] = block.Type;
    UnitStyles[slot] = block.Style;
    SetUnit(slot, std::move(unit));
    SetUnitCode(slot, index);
    if (type == FXT_UNIT)
        ApplyChartWishes(*GetUnit(slot), PendingPeriod, std::exchange(PendingIndex, -1));
}

bool CComView::HasExtension(int kind)
{
    const ExtensionKind& known = FindExtension(kind);
    return known.plugIn ? g_teModules.FindModuleByName(known.plugIn) != nullptr : g_comOptions.ShowsUnit(known.type);
}

bool CComView::HasForecast() { return g_comOptions.hasForecastPages && (g_comOptions.hasForecast || g_settings.forecastPage); }
bool CComView::HasFinancePerspective() { return g_comOptions.hasFinancePerspective && g_teModules.FindModuleByName(FinancePlugIn); }

void CComView::SetUnitCode(int slot, int index)
{
    if (CUnit* unit = GetUnit(slot)) {
        const bool showsIndex = UnitTypes[slot] == ZST_UNIT && UnitStyles[slot] == ZST_SIDEINDEX;
        unit->ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(showsIndex && index >= 0 ? GetBenchmarkIndexByIndex(index) : index), 0);
    }
}

void CComView::CreateMainChart(int slot, int index)
{
    if (KindOf(PageMode) == IntradayPage)
        CreateUnit(slot, index, g_charts.isLightning ? TICKZST_UNIT : ZST_UNIT, IntradayPane);
    else
        CreateUnit(slot, index, FXT_UNIT, FXT_BIG);
    SendFlags(false);
}

int CComView::UnitOfLower(std::uint32_t lower)
{
    const auto found = std::ranges::find(lowerUnits, lower, &LowerUnit::lower);
    return found == std::end(lowerUnits) ? -1 : found->type;
}

void CComView::CreateLowerUnit()
{
    for (const LowerUnit& unit : lowerUnits) {
        if (unit.lower == LowerOf(PageMode))
            return CreateUnit(LowerSlot, StockIndex, unit.type, unit.style);
    }
    SetUnit(LowerSlot, nullptr);
}

void CComView::CreateDetailUnits(bool onlySecond)
{
    const int queue = IsHkCodeOnline(RecordOf(StockIndex)) ? SEAT_UNIT : QUEUE_UNIT;
    const std::uint32_t detail = DetailOf(PageMode);
    const int second = detail == 1 ? queue : detail == 2 ? TICKSTAT_UNIT : detail == 3 ? WTFB_UNIT : detail == 8 ? ZLFXB_UNIT : -1;
    if (second < 0) {
        SetUnit(DetailSlot2, nullptr);
        return;
    }
    if (!onlySecond)
        CreateUnit(DetailSlot1, StockIndex, HQ10_UNIT, 0);
    CreateUnit(DetailSlot2, StockIndex, second, 0);
}

void CComView::CreateExtensionUnit() { CreateUnit(ExtensionSlot, StockIndex, EXTENSION_UNIT, IntradayPane); }

int CComView::PeriodOfCell(int cell) const
{
    constexpr int periods[] = { Period1Minute, Period5Minutes, Period15Minutes, Period30Minutes, Period60Minutes, PeriodDay, PeriodWeek,
        PeriodMonth };
    return periods[(cell + MultiFirst) % 8];
}

void CComView::SetCellPeriod(int cell)
{
    if (CUnit* unit = GetUnit(cell))
        unit->ProcessMsg(WM_FXT_SETPERIOD, static_cast<WPARAM>(PeriodOfCell(cell)), 0);
}

void CComView::MarkPendingPeriod()
{
    for (int cell = 0; cell < 6; ++cell) {
        if (PeriodOfCell(cell) == PendingPeriod)
            MultiSel = cell;
    }
}

void CComView::BuildMultiPage()
{
    if (MultiPeriod) {
        const int pending = std::exchange(PendingPeriod, -1); // each cell has a period of its own
        for (int cell = 0; cell < 6; ++cell) {
            CreateUnit(cell, StockIndex, FXT_UNIT, FXT_CELL);
            SetCellPeriod(cell);
        }
        PendingPeriod = pending;
    } else {
        const int count = std::clamp(g_settings.multiCount, 1, UnitSlotCount - 1);
        if (MultiCells.empty())
            MultiCount = FillMultiList(MultiCells, count);
        MultiCells.resize(static_cast<size_t>(count), -1);
        const bool isIntraday = KindOf(PageMode) == MultiIntradayPage;
        for (int cell = 0; cell < count; ++cell)
            CreateUnit(cell, MultiCells[static_cast<size_t>(cell)], isIntraday ? ZST_UNIT : FXT_UNIT, isIntraday ? ZST_CELL : FXT_CELL);
    }
    SendFlags(false);
    MultiActive = true;
}

void CComView::BuildPage(int reason)
{
    if (KindOf(PageMode) == TradesPage && UnitTypes[MainSlot] == KLIST_UNIT)
        g_handOver.isDailyReport = true; // of another instrument, too, the days are listed
    const CUnit* main = GetUnit(MainSlot);
    const bool isAsBefore = main && (main->StockIndex == StockIndex || SecondSlot == MainSlot);
    const bool isSecondChosen = isAsBefore && SecondSlot >= 0 && FocusSlot == SecondSlot;
    DeleteAllUnits();
    FocusSlot = 0;
    SecondSlot = -1;
    DeepShown = ShowsDeep(RecordOf(StockIndex), PageMode);
    if (IsChartPage(PageMode)) {
        CreateMainChart(MainSlot, StockIndex);
        CreateUnit(QuoteSlot, StockIndex, DeepShown ? LOWHQ_UNIT : HQ_UNIT, 0);
        CreateLowerUnit();
        CreateDetailUnits(false);
        CreateUnit(PanelSlot, StockIndex, g_comMemory.VTab == 1 ? F10_UNIT : g_comMemory.VTab == 2 ? CWCT_UNIT : TV_UNIT, 0);
        CreateExtensionUnit();
        SecondSlot = SecondChartSlot;
        CreateMainChart(SecondChartSlot, SecondIndex);
        SideShown = !UnitHidden[QuoteSlot];
    } else if (IsFullPage(PageMode)) {
        if (isSecondChosen)
            SecondSlot = MainSlot;
        for (const FullUnit& unit : fullUnits) {
            if (unit.kind == KindOf(PageMode))
                CreateUnit(MainSlot, GetCurrentStock(), unit.type, unit.style);
        }
        SideShown = false;
    } else {
        BuildMultiPage();
        SideShown = false;
    }
    LayoutUnits(reason ? Reload : PaintAnew);
    if (isSecondChosen && SecondSlot >= 0 && !UnitRects[SecondSlot].IsRectEmpty())
        SetFocusSlot(SecondSlot);
    UpdateTitle();
}

void CComView::SelectToolBar()
{
    const int set = KindOf(PageMode) == IntradayPage ? 1 : KindOf(PageMode) == KlinePage ? 2 : IsMulti() ? 3 : 4;
    PostToFrame(WM_SELECT_TOOLBAR, static_cast<WPARAM>(set));
}

// ---- Life

int CComView::OnCreate(CREATESTRUCT*)
{
    struct Bar
    {
        CVrlnSwitchEx& bar;
        int id;
        int style;
    };
    for (const Bar& one : { Bar { m_lowerTabs, 194, SwitchFlatEqual }, Bar { m_detailTabs, 195, SwitchFlatEqual },
             Bar { m_extensionTabs, 196, SwitchFlatLabels }, Bar { m_infoButton, 169, SwitchFlatEqual },
             Bar { m_verticalTabs, 168, SwitchLeft } }) {
        one.bar.SetNotify(this, this);
        one.bar.SetStyle(one.style);
        one.bar.UseScheme(12);
        one.bar.SetRoomy();
        if (!one.bar.Create("VRLN_SwitchEx", {}, WS_CHILD | WS_VISIBLE, {}, this, one.id))
            return -1;
    }
    FillBars();
    return 0;
}

void CComView::OnInitialUpdate()
{
    m_tabGroup = GetCodeGroupForTabs(StockIndex);
    m_comGroup = GetCodeGroupForCom(StockIndex);
    if (IntradayPane == 0) // the function that opened the page may have chosen a pane
        IntradayPane = GetKeptPane(StockIndex);
    FillExtTabs(true, m_tabGroup);
    CUnitView::OnInitialUpdate();
    g_viewList.AddView("组合图", this);
    BuildPage(1);
    SelectToolBar();
}

void CComView::OnDestroy()
{
    if (IsChartPage(PageMode)) {
        g_settings.sidePanelShown = SideShown;
        KeepGroupState();
    }
    g_settings.multiPeriodFirst = MultiFirst;
    g_viewList.RemoveView(this);
    DeleteAllUnits();
}

void CComView::OnActivateView(bool activate, CView* activated, CView* deactivated)
{
    CUnitView::OnActivateView(activate, activated, deactivated);
    if (activate && g_viewList.ActiveView() != this) // opened anew: Esc has the page in front already
        m_steppedTo = -1;
    g_viewList.ActivateView(activate, this);
    if (!activate) {
        MultiActive = false;
        ClipCursor(nullptr);
        if (GetCapture() == this)
            ReleaseCapture();
        PostMessage(WM_UNIT_CANCEL, 1, 0);
        return;
    }
    SelectToolBar();
    NotifyViewActivate("Com", "组合分析", {});
}
