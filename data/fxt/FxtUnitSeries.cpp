// What the panes show: making, computing, replacing and removing series, and the user's choices for the next chart.

#include "data/fxt/FxtUnit.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/StockTable.h"
#include "data/store/settings/UserSettings.h"
#include "modules/formulacalc/CalcInterface.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <utility>

namespace
{

// Builds the series that the panes hold, has g_formulas compute their values, and keeps the user's
// choice of indicators in step with them. MakePanes reads the defaults into m_indexNames and
// RefillPanes turns those names into series; later changes by SetPaneIndex, RemoveSeries and
// SetPaneCount are written back by RememberNames. InputBars has to hand over the bars before
// CalcSeries runs. While one pane is shown alone, the lower panes wait in m_altPane1, and
// m_paneCountDefault holds the full count until ShowAllPanes restores them.
constexpr size_t mostRemoved = 16;

} // namespace

// ---- Making

FxtSeriesPtr CFxtUnit::NewSeries(int kind, int number, int codeIndex) const
{
    auto series = std::make_shared<FxtSeries>();
    series->kind = static_cast<std::uint8_t>(kind);
    series->indexNo = number;
    series->codeIndex = codeIndex;
    // An instrument has no formula, so it is returned before the lookup of info. The other kinds
    // give null when no info is found, and callers must expect that.
    if (kind == KlineSeries) {
        series->name = "OVERLAPK";
        return series;
    }
    if (kind == SpecialSeries)
        series->info = number >= 0 && number < static_cast<int>(GetSpecialCharts().size())
            ? &GetSpecialCharts()[static_cast<size_t>(number)]
            : nullptr;
    else
        series->info = g_formulas ? g_formulas->GetIndexInfo(kind, number) : nullptr;
    if (!series->info)
        return nullptr;
    series->name = series->info->code;
    series->lineCount = series->info->lineCount;
    return series;
}

FxtSeriesPtr CFxtUnit::NewSeriesByName(int kind, std::string_view name) const
{
    if (!g_formulas || name.empty())
        return nullptr;
    if (const int number = g_formulas->GetIndexNo(kind, name); number >= 0) {
        if (FxtSeriesPtr series = NewSeries(kind, number))
            return series;
    }
    // Special charts come after the formulas, so a formula of the same name wins.
    if (const tag_INDEXINFO* chart = FindSpecialChart(name))
        return NewSeries(SpecialSeries, chart->number);
    // The formula has been deleted: the standard one takes its place.
    const bool isOverBars = text::EqualNoCase(name, m_indexNames[0]);
    // The name of pane 0 becomes MA and other names become VOL, ignoring case in the compare. The
    // result can still be null if there is no info for that one either.
    return NewSeries(IndicatorFormula, g_formulas->GetIndexNo(IndicatorFormula, isOverBars ? "MA" : "VOL"));
}

FxtSeriesPtr CFxtUnit::NewSeriesForCode(int kind, std::string_view name, std::string_view code, int market) const
{
    // -1 means that the series has no instrument of its own, which is fine for a formula but makes
    // a KlineSeries fail below.
    const int codeIndex = code.empty() || !g_stockTable ? -1 : g_stockTable->GetCodeIndex(code, market);
    if (kind == KlineSeries)
        return codeIndex < 0 ? nullptr : NewSeries(KlineSeries, -1, codeIndex);
    if (const int number = g_formulas ? g_formulas->GetIndexNo(kind, name) : -1; number >= 0)
        return NewSeries(kind, number, codeIndex);
    // Unlike NewSeriesByName, an unknown name gets no replacement here: the caller receives null
    // and decides.
    const tag_INDEXINFO* chart = FindSpecialChart(name);
    return chart ? NewSeries(SpecialSeries, chart->number, codeIndex) : nullptr;
}

void CFxtUnit::ForEachSeries(const std::function<void(FxtSeries&)>& action) const
{
    // While one pane is shown alone m_paneCount is 2, so the series put aside in m_altPane1 are
    // not visited.
    for (int i = 0; i < m_paneCount; ++i) {
        for (const FxtSeriesPtr& series : m_panes[static_cast<size_t>(i)].series)
            action(*series);
    }
}

FxtSeries* CFxtUnit::FindSeries(int pane, int kind) const
{
    for (const FxtSeriesPtr& series : m_panes[static_cast<size_t>(pane)].series) {
        if (series->kind == kind)
            return series.get();
    }
    return nullptr;
}

bool CFxtUnit::ShowsIndicator(int number) const
{
    bool isShown = false;
    ForEachSeries([&](const FxtSeries& series) { isShown |= series.kind == IndicatorFormula && series.indexNo == number; });
    return isShown;
}

// ---- The user's choices

IndicatorGroup& CFxtUnit::GetDefaults()
{
    // A chart with HostOption or in compact form keeps its choices to itself in m_own. The others
    // share one group for each CodeGroup, and a number out of range falls on the nearest: with 5
    // groups, 7 becomes 4 and -1 becomes 0.
    if (HostOption || m_isCompact)
        return m_own;
    return g_charts.indicators[static_cast<size_t>(std::clamp(CodeGroup, 0, static_cast<int>(g_charts.indicators.size()) - 1))];
}

// The condition must stay the same as in GetDefaults, or names and flag would come from different
// places. The shared flag is one for all groups.
bool& CFxtUnit::HasDefaultIndex() { return HostOption || m_isCompact ? m_ownShowMainIndex : g_charts.hasKlineIndicator; }

// The series of a pane as they are when all panes show, even while one pane is shown alone.
const std::vector<FxtSeriesPtr>& CFxtUnit::GetSeriesOfPane(int pane) const
{
    if (m_altPane1.panes.empty() || pane == 0)
        return m_panes[static_cast<size_t>(pane)].series;
    // The store begins with pane 1, so pane 3 is at index 2. The pane shown alone is read from
    // m_panes[1] instead, since its series may have changed after the store was filled.
    return pane == m_altPane1.pane ? m_panes[1].series : m_altPane1.panes[static_cast<size_t>(pane - 1)];
}

// The next chart shows what this one shows now.
void CFxtUnit::RememberNames()
{
    constexpr size_t longestList = 98;
    // m_paneCountDefault is above 0 only while one pane is shown alone; then it is the full number
    // and m_paneCount is 2.
    const int count = std::max(m_paneCount, m_paneCountDefault);
    IndicatorGroup now = GetDefaults();
    for (int pane = 0; pane < count; ++pane) {
        std::string& name = m_indexNames[static_cast<size_t>(pane)];
        std::string& more = now.extra[static_cast<size_t>(pane)];
        const std::vector<FxtSeriesPtr>& series = GetSeriesOfPane(pane);
        // The name of pane 0 is not taken from its first series, since the bars lie there;
        // SetPaneIndex sets it.
        if (pane > 0 && !series.empty())
            name = series.front()->name;
        more.clear();
        for (const FxtSeriesPtr& one : series) {
            const bool isNamed = one->name == name && (pane > 0 || m_showMainIndex);
            // Series beyond the named one are joined as "|NAME". The test leaves out the
            // separator, so the text reaches 98 characters at most: with 94 stored, a name of 3
            // still fits and one of 4 is left out. A main indicator that is switched off does not
            // count as named.
            if (one->IsIndicatorOrSpecial() && !isNamed && more.size() + one->name.size() < longestList)
                more += "|" + one->name;
        }
    }
    // With a template only m_indexNames has changed; the copy is dropped and the defaults for
    // other charts stay untouched.
    if (m_templateIndex >= 0)
        return;
    now.paneNames = m_indexNames;
    now.paneCount = count;
    GetDefaults() = std::move(now);
    HasDefaultIndex() = m_showMainIndex;
}

void CFxtUnit::MakePanes()
{
    const IndicatorGroup& defaults = GetDefaults();
    // Names and flag must be set before RefillPanes, because FillPane reads both.
    m_indexNames = defaults.paneNames;
    m_showMainIndex = HasDefaultIndex();
    RefillPanes(m_isCompact ? 2 : defaults.paneCount);
    AddExtraIndicators();
    ApplyDefaultSignals();
    m_curPane = m_curPane2 = std::max(m_paneCount - 1, 0);
    SyncSwitchSelection();
}

void CFxtUnit::OnGroupChanged()
{
    if (HostOption || m_isCompact)
        return;
    // RefillPanes takes only indicators and special charts out of pane 0, so overlays would
    // survive the change of group.
    RemoveOverlays();
    MakePanes();
}

void CFxtUnit::RefillPanes(int count)
{
    m_altPane1 = {};
    m_paneCountDefault = 0;
    m_selection = {};
    std::erase_if(m_panes[0].series, [](const FxtSeriesPtr& one) { return one->IsIndicatorOrSpecial(); });
    // FillPane inserts at slot 1, so slot 0 has to be taken before it runs.
    if (m_panes[0].series.empty())
        m_panes[0].series.push_back(m_main);
    for (size_t i = 1; i < m_panes.size(); ++i)
        m_panes[i].series.clear();
    m_paneCount = std::clamp(count, 1, MaximumIndicatorPanes);
    for (int i = 0; i < m_paneCount; ++i)
        FillPane(i);
    KeepPanesInRange();
    CalcAllSeries();
    m_layoutDirty = true;
}

void CFxtUnit::FillPane(int number)
{
    std::vector<FxtSeriesPtr>& series = m_panes[static_cast<size_t>(number)].series;
    const std::string& name = m_indexNames[static_cast<size_t>(number)];
    if (number == 0) {
        // Slot 1 puts the main indicator right after the bars and before whatever else stayed in
        // the pane.
        if (FxtSeriesPtr made = m_showMainIndex && !IsHkOrHg ? NewSeriesByName(IndicatorFormula, name) : nullptr)
            series.insert(series.begin() + 1, std::move(made));
    } else {
        // In pane 1 an unknown name gives null and KDJ takes over. In the panes below,
        // NewSeriesByName first tries its own replacement, so KDJ is left for an empty name or
        // when that fails too.
        FxtSeriesPtr made = number == 1 ? NewSeriesForCode(IndicatorFormula, name, {}, 0) : NewSeriesByName(IndicatorFormula, name);
        if (!made)
            made = NewSeriesByName(IndicatorFormula, "KDJ");
        if (made)
            series.push_back(std::move(made));
    }
}

// Those that the user laid over the first one of a pane. A template has none.
void CFxtUnit::AddExtraIndicators()
{
    for (int pane = 0; pane < m_paneCount && !HostOption && !m_isCompact; ++pane) {
        // An empty piece of the list becomes null, which AddToPane ignores, as it does a name that
        // is no longer found.
        for (const std::string_view name : text::Split(GetDefaults().extra[static_cast<size_t>(pane)], '|'))
            AddToPane(pane, name.empty() ? nullptr : NewSeriesForCode(IndicatorFormula, name, {}, 0), true);
    }
}

void CFxtUnit::ShowPaneAlone(int pane)
{
    // Works as a switch: a second call while a pane is alone brings the others back. With two
    // panes or fewer there is nothing to hide, and ShowAllPanes then returns at once.
    if (!m_altPane1.panes.empty() || m_paneCount <= 2 || pane < 1 || pane >= m_paneCount)
        return ShowAllPanes();
    m_altPane1.pane = pane;
    for (int i = 1; i < m_paneCount; ++i)
        m_altPane1.panes.push_back(std::move(m_panes[static_cast<size_t>(i)].series));
    // With 4 panes and pane 3 chosen, the store holds panes 1 to 3, m_panes[1] gets a copy of
    // entry 2, and m_paneCountDefault keeps the 4.
    m_panes[1].series = m_altPane1.panes[static_cast<size_t>(pane - 1)];
    m_paneCountDefault = std::exchange(m_paneCount, 2);
    m_curPane = m_curPane2 = 1;
    m_selection = {};
    m_layoutDirty = true;
    SyncSwitchSelection();
}

void CFxtUnit::ShowAllPanes()
{
    if (m_altPane1.panes.empty())
        return;
    // The store is emptied first, so that GetSeriesOfPane reads m_panes again when RememberNames
    // runs below.
    const PutAside held = std::exchange(m_altPane1, {});
    std::vector<FxtSeriesPtr> alone = std::move(m_panes[1].series); // another indicator may have been chosen
    for (size_t i = 0; i < held.panes.size(); ++i)
        m_panes[i + 1].series = held.panes[i];
    m_panes[static_cast<size_t>(held.pane)].series = std::move(alone);
    m_paneCount = std::exchange(m_paneCountDefault, 0);
    m_curPane = m_curPane2 = held.pane;
    m_selection = {};
    m_layoutDirty = true;
    RememberNames();
    // The panes put aside were not reached by ForEachSeries, so their values may belong to older
    // bars.
    CalcAllSeries();
    SyncSwitchSelection();
}

// ---- Computing

// With some room to spare, since new bars come one by one.
void CFxtUnit::AllocSeriesBuffers(FxtSeries& series) const
{
    constexpr int spareBars = 64;
    const size_t needed = static_cast<size_t>(m_barCount) * BlocksOfLine + 1;
    series.lines.resize(static_cast<size_t>(std::max(series.lineCount, 0)));
    for (std::vector<float>& line : series.lines) {
        // A line that is long enough is kept with its old values, which is why CalcSeries has to
        // blank them when they no longer fit.
        if (line.size() < needed)
            CalcInterface::Allocfloat(line, m_barCount + spareBars);
    }
}

void CFxtUnit::InputBars()
{
    if (g_formulas && Code)
        g_formulas->InputData(
            std::string(text::Field(Code->code)).c_str(), Market, m_period, m_pEngineBars.data(), m_barCount, g_state.adjustment.mode);
}

bool CFxtUnit::CalcSeries(FxtSeries& series)
{
    // Kinds from FormulaKinds on have nothing to compute and count as done, so they do not spoil
    // the result of CalcAllSeries.
    if (series.kind >= FormulaKinds)
        return true;
    if (!g_formulas || m_barCount == 0 || !series.info)
        return false;
    AllocSeriesBuffers(series);
    std::array<float*, std::size(tag_INDEXINFO().lines)> lines {};
    // The engine gets no more line pointers than tag_INDEXINFO has lines, even if lineCount is
    // larger.
    const size_t count = std::min(series.lines.size(), lines.size());
    for (size_t i = 0; i < count; ++i)
        lines[i] = series.lines[i].data();
    const bool isUsable = !(series.info->status & (DeletedFormula | FaultyFormula));
    bool isDone = false;
    // An exception from the engine counts as a failed calculation and must not end the loop over
    // the other series.
    try {
        isDone = isUsable && g_formulas->Calc(series.kind, series.indexNo, std::span<float* const>(lines).first(count)) >= 0;
    } catch (const std::exception&) {}
    // The old values belong to other bars, so none are shown.
    if (!isDone && (!isUsable || series.computedBars != m_barCount)) {
        // A deleted or faulty formula is blanked each time. A usable one that fails keeps its
        // values while the number of bars is unchanged: after a run with 300 bars, a failure at
        // 300 leaves them and one at 301 blanks them.
        for (std::vector<float>& line : series.lines)
            std::ranges::fill(line, NoValue);
    }
    series.computedBars = m_barCount;
    return isDone;
}

bool CFxtUnit::CalcAllSeries()
{
    if (m_barCount == 0)
        return true;
    InputBars();
    bool isDone = true;
    // CalcSeries is called for each series even after one has failed; only the combined result
    // becomes false.
    ForEachSeries([&](FxtSeries& series) { isDone &= CalcSeries(series); });
    return isDone;
}

void CFxtUnit::RefreshSeriesInfo(FxtSeries& series)
{
    if (!series.info)
        return;
    // series.name still holds the old name here, which is how the entries to change are found, so
    // it must be overwritten only afterwards.
    std::ranges::replace(m_indexNames, series.name, series.info->code); // it may have been renamed
    series.name = series.info->code;
    series.lineCount = series.info->lineCount;
    InputBars();
    CalcSeries(series);
}

// ---- Panes

void CFxtUnit::AddToPane(int number, const FxtSeriesPtr& series, bool calcNow)
{
    // Null is accepted, so callers can pass on the result of NewSeries without a check of their
    // own.
    if (!series)
        return;
    m_panes[static_cast<size_t>(number)].series.push_back(series);
    m_calcDirty = true;
    if (!calcNow || m_barCount == 0)
        return;
    InputBars();
    CalcSeries(*series);
    CalcSeriesRange(series.get(), std::max(m_firstBar, 0));
    CalcPaneScale(number);
}

int CFxtUnit::SetPaneIndex(int number, int indexNo, int kind, bool calcNow, bool remember)
{
    const FxtSeriesPtr made = number >= 0 && number < m_paneCount ? NewSeries(kind, indexNo) : nullptr;
    if (!made)
        return 0;
    const tag_INDEXINFO* info = made->info;
    const bool isOverPrices = kind == IndicatorFormula && info->flags & OverPriceBars;
    // As a remembered choice, pane 0 takes only indicators flagged OverPriceBars. Those go to pane
    // 0 whichever pane was asked for.
    if (remember && number == 0 && !isOverPrices)
        return 0;
    if (isOverPrices)
        number = 0;
    CancelCursor();
    m_selection = {}; // its slot may hold another series soon
    ResetPan();
    m_calcDirty = true;

    std::vector<FxtSeriesPtr>& series = m_panes[static_cast<size_t>(number)].series;
    const auto isShown = [&] {
        return std::ranges::any_of(series, [&](const FxtSeriesPtr& one) { return one->kind == kind && one->indexNo == indexNo; });
    };
    size_t slot = series.size();
    if (isOverPrices && remember) {
        // Choosing the indicator that already lies over the bars takes it away.
        const bool wasShown = isShown();
        // All series that count as lying over the prices go, not just the first, so the new choice
        // replaces the whole set.
        std::erase_if(series, [](const FxtSeriesPtr& one) { return one->IsOverPrices(); });
        m_showMainIndex = !wasShown;
        if (wasShown) {
            RememberNames();
            return 1;
        }
        slot = std::min<size_t>(1, series.size());
    } else if (isShown()) {
        // Reached for a lower pane or without remember: the same indicator is not put into a pane
        // twice.
        return 0;
    } else if (remember && !series.empty()) {
        // Only the first series of a lower pane is replaced; those laid over it stay. Without
        // remember, slot stays at the end and the new one is appended.
        slot = 0;
        series.erase(series.begin());
    }
    series.insert(series.begin() + static_cast<std::ptrdiff_t>(slot), made);
    // This must come before RememberNames, which takes names from the series only for the panes
    // below the bars.
    if (remember && number == 0)
        m_indexNames[0] = made->name;
    m_templateKept = -1;
    RememberNames();
    RequestStatistics();
    if (calcNow && m_barCount > 0) {
        InputBars();
        CalcSeries(*made);
        CalcRanges();
    }
    SyncSwitchSelection();
    return 1;
}

void CFxtUnit::RemoveSeries(int number, int slot, bool remember)
{
    FxtPane& pane = m_panes[static_cast<size_t>(number)];
    // The bars themselves cannot be removed. A slot of -1, which DeleteSelected passes when it
    // finds nothing to delete, ends here too.
    if (slot < 0 || slot >= static_cast<int>(pane.series.size()) || pane.series[static_cast<size_t>(slot)] == m_main)
        return;
    // The shared pointer keeps the series alive, since its name and number are needed after the
    // erase.
    const FxtSeriesPtr removed = pane.series[static_cast<size_t>(slot)];
    pane.series.erase(pane.series.begin() + slot);
    m_selection = {};
    m_calcDirty = true;
    if (removed->IsIndicator()) {
        if (number == 0 && remember && removed->name == m_indexNames[0])
            m_showMainIndex = false;
        // The oldest entry makes room, so the latest 16 are kept. SetPaneCount takes them from the
        // back: the last one removed returns first.
        if (m_removedIndexes.size() >= mostRemoved)
            m_removedIndexes.erase(m_removedIndexes.begin());
        m_removedIndexes.push_back(removed->indexNo);
    }
    RememberNames();
    if (!pane.series.empty() || number == 0)
        return;

    if (!m_altPane1.panes.empty()) { // the others come back without it
        // The number has to be read before ShowAllPanes, which resets m_altPane1. If pane 3 was
        // alone, number changes from 1 to 3 here.
        number = m_altPane1.pane;
        ShowAllPanes();
    }
    // The panes below move up.
    for (int i = number; i + 1 < m_paneCount; ++i)
        m_panes[static_cast<size_t>(i)].series = std::move(m_panes[static_cast<size_t>(i + 1)].series);
    m_panes[static_cast<size_t>(m_paneCount - 1)].series.clear();
    const bool hasMoved = removed->IsIndicator() && ShowsIndicator(removed->indexNo);
    // With 4 panes and pane 2 emptied, the series of pane 3 moves to 2 and name 3 becomes the
    // removed one. It stays empty if another pane still shows that indicator, so that SetPaneCount
    // looks for a different one. RememberNames then renews the names of the remaining panes.
    m_indexNames[static_cast<size_t>(m_paneCount - 1)] = hasMoved ? "" : removed->name; // the next new pane brings it back
    m_paneCount = std::max(m_paneCount - 1, 1);
    KeepPanesInRange();
    m_layoutDirty = true;
    RememberNames();
    SyncSwitchSelection();
}

std::string CFxtUnit::FindUnusedIndicator() const
{
    for (const std::string& name : g_settings.commonIndicators) {
        const tag_INDEXINFO* info = g_formulas ? g_formulas->GetIndexInfo(IndicatorFormula, name) : nullptr;
        // Unknown names and indicators that belong over the bars start as shown and are thereby
        // skipped.
        bool isShown = !info || info->flags & OverPriceBars;
        ForEachSeries([&](const FxtSeries& series) { isShown |= series.info == info; });
        if (!isShown)
            return name;
    }
    // Also the answer when all the common ones are in use, so the result may already be shown.
    return "KDJ";
}

int CFxtUnit::SetPaneCount(int count)
{
    if (m_isCompact || count < 1 || count > MaximumIndicatorPanes)
        return 0;
    ShowAllPanes();
    for (int i = m_paneCount; i < count; ++i) {
        FxtPane& pane = m_panes[static_cast<size_t>(i)];
        pane.series.clear();
        FxtSeriesPtr series;
        // Only a pane without a remembered name draws on the removed indicators. Entries still
        // shown elsewhere are dropped on the way, and the loop ends with the first series made or
        // an empty list.
        while (!series && m_indexNames[static_cast<size_t>(i)].empty() && !m_removedIndexes.empty()) {
            if (!ShowsIndicator(m_removedIndexes.back())) // one that moved to another pane is still there
                series = NewSeries(IndicatorFormula, m_removedIndexes.back());
            m_removedIndexes.pop_back();
        }
        if (!series)
            series = NewSeriesByName(IndicatorFormula,
                m_indexNames[static_cast<size_t>(i)].empty() ? FindUnusedIndicator() : m_indexNames[static_cast<size_t>(i)]);
        if (series)
            m_indexNames[static_cast<size_t>(i)] = series->name;
        // The count goes up pane by pane, because ForEachSeries stops at it: going from 3 to 5,
        // the search for pane 4 must already see what pane 3 got.
        m_paneCount = i + 1;
        AddToPane(i, series, true);
    }
    // What the others showed is remembered, so that they come back with it.
    for (int i = count; i < m_paneCount; ++i)
        m_panes[static_cast<size_t>(i)].series.clear();
    m_paneCount = count;
    KeepPanesInRange();
    m_selection = {};
    m_layoutDirty = true;
    m_templateKept = -1;
    RememberNames();
    SyncSwitchSelection();
    return 1;
}

// ---- Trade system and coloured bars

void CFxtUnit::SetSignalSeries(int kind, int number, bool remember)
{
    std::vector<FxtSeriesPtr>& series = m_panes[0].series;
    // The old series of this kind goes first, so pane 0 never gets a second one from here. A
    // number without a usable formula, such as the -1 from RemoveSignalSeries, therefore just
    // removes.
    if (std::erase_if(series, [kind](const FxtSeriesPtr& one) { return one->kind == kind; }) > 0)
        m_selection = {};
    const tag_INDEXINFO* info = g_formulas ? g_formulas->GetIndexInfo(kind, number) : nullptr;
    const bool isUsable = info && !(info->status & (FaultyFormula | DeletedFormula));
    if (isUsable)
        AddToPane(0, NewSeries(kind, number), true);
    // A formula that cannot be used is remembered as an empty name, which means none.
    if (remember)
        (kind == SystemFormula ? GetDefaults().tradeSystem : GetDefaults().colorKlines) = isUsable ? info->code : "";
    m_layoutDirty = true; // its marks take room
}

void CFxtUnit::RemoveSignalSeries(bool persist)
{
    SetSignalSeries(SystemFormula, -1, persist);
    SetSignalSeries(ColorBarFormula, -1, persist);
}

void CFxtUnit::ApplyDefaultSignals()
{
    const auto apply = [this](int kind, const std::string& name) {
        // -1 clears a signal left from the previous defaults. Nothing is remembered, since the
        // name has just come from there.
        SetSignalSeries(kind, name.empty() || !g_formulas ? -1 : g_formulas->GetIndexNo(kind, name), false);
    };
    apply(ColorBarFormula, GetDefaults().colorKlines);
    apply(SystemFormula, GetDefaults().tradeSystem);
}

// ---- What the user selected

void CFxtUnit::TouchPane(int pane)
{
    if (pane < 0)
        return;
    m_curPane2 = pane;
    // Touching pane 0 changes only m_curPane2, which DeleteSelected uses; m_curPane stays on its
    // lower pane.
    if (pane == 0 || pane == m_curPane)
        return;
    m_curPane = pane;
    SyncSwitchSelection();
    Repaint();
}

void CFxtUnit::KeepPanesInRange()
{
    // With 4 panes m_curPane is held in 1 to 3 and m_curPane2 in 0 to 3; with one pane both become
    // 0. m_paneCount must be at least 1, or std::clamp would get a lower bound above the upper
    // one.
    m_curPane = std::clamp(m_curPane, std::min(1, m_paneCount - 1), m_paneCount - 1);
    m_curPane2 = std::clamp(m_curPane2, 0, m_paneCount - 1);
}

void CFxtUnit::DeleteSelected()
{
    // A selected drawn line goes first, and then the series and their selection stay as they are.
    if (m_drawnLines.DeleteSelected())
        return;
    const Selection selected = std::exchange(m_selection, {});
    const FxtPane& pane = m_panes[static_cast<size_t>(selected.pane)];
    int slot = selected.slot;
    if (!selected.isActive) {
        // The last indicator of the pane that was touched last.
        const FxtPane& current = m_panes[static_cast<size_t>(m_curPane2)];
        // The search runs backwards past series that are neither indicator nor special chart, and
        // ends at -1 if there is none.
        slot = static_cast<int>(current.series.size()) - 1;
        while (slot >= 0 && !current.series[static_cast<size_t>(slot)]->IsIndicatorOrSpecial())
            --slot;
        RemoveSeries(m_curPane2, slot, true);
    } else if (selected.IsSeries() && slot < static_cast<int>(pane.series.size())) {
        const FxtSeries& series = *pane.series[static_cast<size_t>(slot)];
        if (series.IsOverlay()) {
            OnCommand(WM_UNIT_DELOVERLAY, 0, 0);
            return;
        }
        // RemoveSeries would leave the name in the defaults, and the signal would return with the
        // next chart; SetSignalSeries empties it.
        if (series.kind == SystemFormula || series.kind == ColorBarFormula)
            SetSignalSeries(series.kind, -1, true);
        else
            RemoveSeries(selected.pane, slot, true);
    }
    Repaint();
}
