// What the panes show: making, computing, replacing and removing series, and the user's choices for the next chart.

#include "data/fxt/FxtPanes.h"

#include "data/pages/ChartStates.h"
#include "data/pages/IndicatorTemplates.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/StockTable.h"
#include "data/store/settings/UserSettings.h"
#include "modules/formulacalc/CalcInterface.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <utility>

namespace
{

constexpr size_t mostRemoved = 16;

} // namespace

// ---- Making

FxtSeriesPtr CFxtPanes::NewSeries(int kind, int number, int codeIndex) const
{
    auto series = std::make_shared<FxtSeries>();
    series->kind = static_cast<std::uint8_t>(kind);
    series->indexNo = number;
    series->codeIndex = codeIndex;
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

FxtSeriesPtr CFxtPanes::FindSeriesByName(std::string_view name) const
{
    const int number = g_formulas && !name.empty() ? g_formulas->GetIndexNo(IndicatorFormula, name) : -1;
    if (FxtSeriesPtr series = number >= 0 ? NewSeries(IndicatorFormula, number) : nullptr)
        return series;
    const tag_INDEXINFO* chart = FindSpecialChart(name);
    return chart ? NewSeries(SpecialSeries, chart->number) : nullptr;
}

FxtSeriesPtr CFxtPanes::NewSeriesByName(std::string_view name) const
{
    if (!g_formulas || name.empty())
        return nullptr;
    if (FxtSeriesPtr series = FindSeriesByName(name))
        return series;
    // The formula has been deleted: the standard one takes its place.
    const bool isOverBars = text::EqualNoCase(name, m_names[0]);
    return NewSeries(IndicatorFormula, g_formulas->GetIndexNo(IndicatorFormula, isOverBars ? "MA" : "VOL"));
}

void CFxtPanes::ForEachSeries(const std::function<void(FxtSeries&)>& action) const
{
    for (int i = 0; i < m_layout.m_paneCount; ++i) {
        for (const FxtSeriesPtr& series : GetSeries(i))
            action(*series);
    }
}

FxtSeries* CFxtPanes::FindSeries(int pane, int kind) const
{
    for (const FxtSeriesPtr& series : GetSeries(pane)) {
        if (series->kind == kind)
            return series.get();
    }
    return nullptr;
}

bool CFxtPanes::ShowsIndicator(int number) const
{
    bool isShown = false;
    ForEachSeries([&](const FxtSeries& series) { isShown |= series.kind == IndicatorFormula && series.indexNo == number; });
    return isShown;
}

// ---- The user's choices

IndicatorGroup& CFxtPanes::GetDefaults()
{
    if (HasOwnChoices())
        return m_own;
    return g_charts.indicators[static_cast<size_t>(std::clamp(m_unit.CodeGroup, 0, static_cast<int>(g_charts.indicators.size()) - 1))];
}

bool& CFxtPanes::HasDefaultIndex() { return HasOwnChoices() ? m_ownShowMainIndex : g_charts.hasKlineIndicator; }

// The series of a pane as they are when all panes show, even while one pane is shown alone.
const std::vector<FxtSeriesPtr>& CFxtPanes::GetSeriesOfPane(int pane) const
{
    if (m_aside.panes.empty() || pane == 0)
        return GetSeries(pane);
    return pane == m_aside.pane ? GetSeries(1) : m_aside.panes[static_cast<size_t>(pane - 1)];
}

// The next chart shows what this one shows now.
void CFxtPanes::RememberNames()
{
    constexpr size_t longestList = 98;
    const int count = std::max(m_layout.m_paneCount, m_layout.m_paneCountDefault);
    IndicatorGroup now = GetDefaults();
    for (int pane = 0; pane < count; ++pane) {
        std::string& name = m_names[static_cast<size_t>(pane)];
        std::string& more = now.extra[static_cast<size_t>(pane)];
        const std::vector<FxtSeriesPtr>& series = GetSeriesOfPane(pane);
        if (pane > 0 && !series.empty())
            name = series.front()->name;
        more.clear();
        for (const FxtSeriesPtr& one : series) {
            const bool isNamed = one->name == name && (pane > 0 || m_showMainIndex);
            if (one->IsIndicatorOrSpecial() && !isNamed && more.size() + one->name.size() < longestList)
                more += "|" + one->name;
        }
    }
    if (m_templateIndex >= 0)
        return;
    now.paneNames = m_names;
    now.paneCount = count;
    GetDefaults() = std::move(now);
    HasDefaultIndex() = m_showMainIndex;
}

void CFxtPanes::Begin()
{
    m_own = g_charts.indicators[static_cast<size_t>(std::clamp(m_unit.CodeGroup, 0, static_cast<int>(g_charts.indicators.size()) - 1))];
    m_ownShowMainIndex = g_charts.hasKlineIndicator;
    MakePanes();
}

void CFxtPanes::MakePanes()
{
    const IndicatorGroup& defaults = GetDefaults();
    m_names = defaults.paneNames;
    m_showMainIndex = HasDefaultIndex();
    RefillPanes(m_layout.m_isCompact ? 2 : defaults.paneCount);
    AddExtraIndicators();
    ApplyDefaultSignals();
    m_chosenPane = m_touchedPane = std::max(m_layout.m_paneCount - 1, 0);
}

bool CFxtPanes::OnGroupChanged()
{
    if (HasOwnChoices())
        return false;
    MakePanes();
    return true;
}

void CFxtPanes::FitMainIndicator()
{
    std::erase_if(Pane(0), [this](const FxtSeriesPtr& one) { return one->IsIndicator() && one->name == m_names[0]; });
    FillPane(0);
}

void CFxtPanes::RefillPanes(int count)
{
    m_aside = {};
    m_layout.m_paneCountDefault = 0;
    std::erase_if(Pane(0), [](const FxtSeriesPtr& one) { return one->IsIndicatorOrSpecial(); });
    if (Pane(0).empty())
        Pane(0).push_back(m_layout.m_main);
    for (size_t i = 1; i < m_layout.m_panes.size(); ++i)
        m_layout.m_panes[i].series.clear();
    m_layout.m_paneCount = std::clamp(count, 1, MaximumIndicatorPanes);
    for (int i = 0; i < m_layout.m_paneCount; ++i)
        FillPane(i);
    KeepPanesInRange();
    CalcAllSeries();
}

void CFxtPanes::FillPane(int number)
{
    std::vector<FxtSeriesPtr>& series = Pane(number);
    std::string& name = m_names[static_cast<size_t>(number)];
    if (number == 0) {
        if (FxtSeriesPtr made = m_showMainIndex && !m_unit.IsHkOrHg ? NewSeriesByName(name) : nullptr) {
            name = made->name; // else the one in place of a deleted formula would count as laid over it
            series.insert(series.begin() + 1, std::move(made));
        }
    } else {
        FxtSeriesPtr made = number == 1 ? FindSeriesByName(name) : NewSeriesByName(name);
        if (!made)
            made = NewSeriesByName("KDJ");
        if (made)
            series.push_back(std::move(made));
    }
}

// Those that the user laid over the first one of a pane. A template has none.
void CFxtPanes::AddExtraIndicators()
{
    for (int pane = 0; pane < m_layout.m_paneCount && !HasOwnChoices(); ++pane) {
        for (const std::string_view name : text::Split(GetDefaults().extra[static_cast<size_t>(pane)], '|')) {
            if (std::ranges::none_of(GetSeries(pane), [name](const FxtSeriesPtr& one) { return one->name == name; }))
                AddToPane(pane, FindSeriesByName(name));
        }
    }
}

bool CFxtPanes::ShowPaneAlone(int pane)
{
    if (pane < 1 || pane >= m_layout.m_paneCount || (!IsAlone() && m_layout.m_paneCount <= 2))
        return false;
    if (IsAlone()) {
        ShowAllPanes();
        return true;
    }
    m_aside.pane = pane;
    for (int i = 1; i < m_layout.m_paneCount; ++i)
        m_aside.panes.push_back(std::move(Pane(i)));
    Pane(1) = m_aside.panes[static_cast<size_t>(pane - 1)];
    m_layout.m_paneCountDefault = std::exchange(m_layout.m_paneCount, 2);
    m_chosenPane = m_touchedPane = 1;
    return true;
}

void CFxtPanes::ShowAllPanes()
{
    if (m_aside.panes.empty())
        return;
    const PutAside held = std::exchange(m_aside, {});
    std::vector<FxtSeriesPtr> alone = std::move(Pane(1)); // another indicator may have been chosen
    for (size_t i = 0; i < held.panes.size(); ++i)
        Pane(static_cast<int>(i) + 1) = held.panes[i];
    Pane(held.pane) = std::move(alone);
    m_layout.m_paneCount = std::exchange(m_layout.m_paneCountDefault, 0);
    m_chosenPane = m_touchedPane = held.pane;
    OnFormulasChanged(); // perhaps, while they were aside
    RememberNames();
}

// ---- Computing

// With some room to spare, since new bars come one by one.
void CFxtPanes::AllocSeriesBuffers(FxtSeries& series) const
{
    constexpr int spareBars = 64;
    const size_t needed = static_cast<size_t>(m_bars.GetCount()) * BlocksOfLine + 1;
    series.lines.resize(static_cast<size_t>(std::max(series.lineCount, 0)));
    for (std::vector<float>& line : series.lines) {
        if (line.size() < needed)
            CalcInterface::Allocfloat(line, m_bars.GetCount() + spareBars);
    }
}

void CFxtPanes::InputBars() const
{
    if (g_formulas && m_unit.Code)
        g_formulas->InputData(std::string(text::Field(m_unit.Code->code)).c_str(), m_unit.Market, m_bars.GetPeriod(),
            m_bars.GetEngineBars().data(), m_bars.GetCount(), GetAdjustType());
}

void CFxtPanes::CalcSeries(FxtSeries& series) const
{
    if (series.kind >= FormulaKinds || !g_formulas || m_bars.GetCount() == 0 || !series.info)
        return;
    AllocSeriesBuffers(series);
    std::array<float*, std::size(tag_INDEXINFO().lines)> lines {};
    const size_t count = std::min(series.lines.size(), lines.size());
    for (size_t i = 0; i < count; ++i)
        lines[i] = series.lines[i].data();
    const bool isUsable = !(series.info->status & (DeletedFormula | FaultyFormula));
    bool isDone = false;
    try {
        isDone = isUsable && g_formulas->Calc(series.kind, series.indexNo, std::span<float* const>(lines).first(count)) >= 0;
    } catch (const std::exception&) {}
    // The old values belong to other bars, so none are shown.
    if (!isDone && (!isUsable || series.computedBars != m_bars.GetCount())) {
        for (std::vector<float>& line : series.lines)
            std::ranges::fill(line, NoValue);
    }
    series.computedBars = m_bars.GetCount();
}

void CFxtPanes::CalcAllSeries()
{
    if (m_bars.GetCount() == 0)
        return;
    InputBars();
    ForEachSeries([this](FxtSeries& series) { CalcSeries(series); });
}

// Also names that show nowhere just now: of a hidden indicator, of panes that the user has closed or that a template covers.
void CFxtPanes::FollowFormula(const tag_INDEXINFO& before, const tag_INDEXINFO& after)
{
    const bool wasMain = after.kind == IndicatorFormula && m_names[0] == before.code;
    ::FollowFormula(m_names, before, after);
    ::FollowFormula(m_own, before, after);
    for (int pane = 0; pane < std::max(m_layout.m_paneCount, m_layout.m_paneCountDefault); ++pane) {
        for (const FxtSeriesPtr& series : GetSeriesOfPane(pane)) {
            if (series->kind == after.kind && series->name == before.code)
                series->name = after.code;
        }
    }
    if (!wasMain || !m_showMainIndex || m_names[0] == after.code)
        return;
    std::erase_if(Pane(0), [&after](const FxtSeriesPtr& one) { return one->IsIndicator() && one->name == after.code; });
    FitMainIndicator();
    CalcAllSeries();
}

void CFxtPanes::OnFormulasChanged()
{
    for (const int kind : { SystemFormula, ColorBarFormula }) {
        if (const FxtSeries* signals = FindSeries(0, kind); signals && signals->info && signals->info->IsDeleted())
            SetSignalSeries(kind, -1);
    }
    ForEachSeries([this](FxtSeries& series) {
        if (!series.info)
            return;
        std::ranges::replace(m_names, series.name, series.info->code); // it may have been renamed in another terminal of the user's
        series.name = series.info->code;
        // A deleted one may have come back from a file, under another number.
        const tag_INDEXINFO* same =
            series.IsIndicator() && series.info->IsDeleted() ? g_formulas->GetIndexInfo(IndicatorFormula, series.name) : nullptr;
        if (same) {
            series.info = same;
            series.indexNo = same->number;
        }
        series.lineCount = series.info->lineCount;
    });
    CalcAllSeries();
}

// ---- Panes

void CFxtPanes::AddToPane(int number, const FxtSeriesPtr& series)
{
    if (!series)
        return;
    Pane(number).push_back(series);
    if (m_bars.GetCount() == 0 || series->IsKline())
        return;
    InputBars();
    CalcSeries(*series);
}

bool CFxtPanes::SetPaneIndex(int number, int indexNo, int kind, Choice choice)
{
    const FxtSeriesPtr made = number >= 0 && number < m_layout.m_paneCount ? NewSeries(kind, indexNo) : nullptr;
    if (!made)
        return false;
    const tag_INDEXINFO* info = made->info;
    const bool isOverPrices = kind == IndicatorFormula && info->flags & OverPriceBars;
    if (choice == Replace && number == 0 && !isOverPrices)
        return false;
    if (isOverPrices)
        number = 0;

    std::vector<FxtSeriesPtr>& series = Pane(number);
    const auto isShown = [&] {
        return std::ranges::any_of(series, [&](const FxtSeriesPtr& one) { return one->kind == kind && one->indexNo == indexNo; });
    };
    size_t slot = series.size();
    if (isOverPrices && choice == Replace) {
        // Choosing the indicator that already lies over the bars takes it away.
        const bool wasShown = isShown();
        std::erase_if(series, [](const FxtSeriesPtr& one) { return one->IsOverPrices(); });
        m_showMainIndex = !wasShown;
        if (wasShown) {
            RememberNames();
            return true;
        }
        slot = std::min<size_t>(1, series.size());
    } else if (isShown()) {
        return false;
    } else if (choice == Replace && !series.empty()) {
        slot = 0;
        series.erase(series.begin());
    }
    series.insert(series.begin() + static_cast<std::ptrdiff_t>(slot), made);
    if (choice == Replace && number == 0)
        m_names[0] = made->name;
    m_templateKept.clear();
    RememberNames();
    if (m_bars.GetCount() > 0) {
        InputBars();
        CalcSeries(*made);
    }
    return true;
}

bool CFxtPanes::RemoveSeries(int number, int slot)
{
    std::vector<FxtSeriesPtr>& series = Pane(number);
    if (slot < 0 || slot >= static_cast<int>(series.size()) || series[static_cast<size_t>(slot)] == m_layout.m_main)
        return false;
    const FxtSeriesPtr removed = series[static_cast<size_t>(slot)];
    series.erase(series.begin() + slot);
    if (removed->IsIndicator()) {
        if (number == 0 && removed->name == m_names[0])
            m_showMainIndex = false;
        if (m_removed.size() >= mostRemoved)
            m_removed.erase(m_removed.begin());
        m_removed.push_back(removed->indexNo);
    }
    RememberNames();
    if (!series.empty() || number == 0)
        return true;

    if (IsAlone()) { // the others come back without it
        number = m_aside.pane;
        ShowAllPanes();
    }
    // The panes below move up.
    for (int i = number; i + 1 < m_layout.m_paneCount; ++i)
        Pane(i) = std::move(Pane(i + 1));
    Pane(m_layout.m_paneCount - 1).clear();
    const bool hasMoved = removed->IsIndicator() && ShowsIndicator(removed->indexNo);
    m_names[static_cast<size_t>(m_layout.m_paneCount - 1)] = hasMoved ? "" : removed->name; // the next new pane brings it back
    m_layout.m_paneCount = std::max(m_layout.m_paneCount - 1, 1);
    KeepPanesInRange();
    RememberNames();
    return true;
}

std::string CFxtPanes::FindUnusedIndicator() const
{
    for (const std::string& name : g_settings.commonIndicators) {
        const tag_INDEXINFO* info = g_formulas ? g_formulas->GetIndexInfo(IndicatorFormula, name) : nullptr;
        bool isShown = !info || info->flags & OverPriceBars;
        ForEachSeries([&](const FxtSeries& series) { isShown |= series.info == info; });
        if (!isShown)
            return name;
    }
    return "KDJ";
}

bool CFxtPanes::SetPaneCount(int count)
{
    if (m_layout.m_isCompact || count < 1 || count > MaximumIndicatorPanes)
        return false;
    ShowAllPanes();
    for (int i = m_layout.m_paneCount; i < count; ++i) {
        Pane(i).clear();
        FxtSeriesPtr series;
        while (!series && m_names[static_cast<size_t>(i)].empty() && !m_removed.empty()) {
            if (!ShowsIndicator(m_removed.back())) // one that moved to another pane is still there
                series = NewSeries(IndicatorFormula, m_removed.back());
            m_removed.pop_back();
        }
        if (!series)
            series = NewSeriesByName(m_names[static_cast<size_t>(i)].empty() ? FindUnusedIndicator() : m_names[static_cast<size_t>(i)]);
        if (series)
            m_names[static_cast<size_t>(i)] = series->name;
        m_layout.m_paneCount = i + 1;
        AddToPane(i, series);
    }
    // What the others showed is remembered, so that they come back with it.
    for (int i = count; i < m_layout.m_paneCount; ++i)
        Pane(i).clear();
    m_layout.m_paneCount = count;
    KeepPanesInRange();
    m_templateKept.clear();
    RememberNames();
    return true;
}

// ---- Trade system and coloured bars

bool CFxtPanes::SetSignalSeries(int kind, int number)
{
    PutSignals(kind, number);
    const FxtSeries* shown = FindSeries(0, kind);
    (kind == SystemFormula ? GetDefaults().tradeSystem : GetDefaults().colorKlines) = shown ? shown->name : "";
    return true;
}

void CFxtPanes::PutSignals(int kind, int number)
{
    std::erase_if(Pane(0), [kind](const FxtSeriesPtr& one) { return one->kind == kind; });
    const tag_INDEXINFO* info = g_formulas ? g_formulas->GetIndexInfo(kind, number) : nullptr;
    if (info && !(info->status & (FaultyFormula | DeletedFormula)))
        AddToPane(0, NewSeries(kind, number));
}

void CFxtPanes::ApplyDefaultSignals()
{
    const auto apply = [this](int kind, const std::string& name) {
        PutSignals(kind, name.empty() || !g_formulas ? -1 : g_formulas->GetIndexNo(kind, name));
    };
    apply(ColorBarFormula, GetDefaults().colorKlines);
    apply(SystemFormula, GetDefaults().tradeSystem);
}

// ---- The pane that commands mean

bool CFxtPanes::TouchPane(int pane)
{
    if (pane < 0)
        return false;
    m_touchedPane = pane;
    return pane > 0 && std::exchange(m_chosenPane, pane) != pane;
}

void CFxtPanes::KeepPanesInRange()
{
    m_chosenPane = std::clamp(m_chosenPane, std::min(1, m_layout.m_paneCount - 1), m_layout.m_paneCount - 1);
    m_touchedPane = std::clamp(m_touchedPane, 0, m_layout.m_paneCount - 1);
}

FxtSeriesPtr CFxtPanes::GetMeantSeries() const
{
    const std::vector<FxtSeriesPtr>& series = GetSeries(m_touchedPane);
    const auto found = std::find_if(series.rbegin(), series.rend(), [](const FxtSeriesPtr& one) { return one->IsIndicatorOrSpecial(); });
    return found == series.rend() ? nullptr : *found;
}

bool CFxtPanes::NeedsStatistics() const
{
    bool isNeeded = false;
    ForEachSeries([&isNeeded](const FxtSeries& series) {
        isNeeded |= series.IsIndicator() && series.info && series.info->status & ::NeedsStatistics;
    });
    return isNeeded;
}

// ---- Templates

void CFxtPanes::ApplyTemplate(int number, bool isKept)
{
    const TemplateRecord& wanted = g_templates[static_cast<size_t>(number)];
    m_names = GetDefaults().paneNames;
    for (int i = 0; i < std::min<int>(wanted.paneCount, std::size(wanted.indicators)); ++i) {
        const std::string_view name = text::Field(wanted.indicators[i]);
        if (!name.empty())
            m_names[static_cast<size_t>(i)] = name;
    }
    m_showMainIndex = wanted.indicators[0][0] != 0;
    m_templateIndex = isKept ? -1 : number;
    RefillPanes(wanted.paneCount);
    if (isKept) {
        RememberNames();
        m_templateKept = text::Field(wanted.name);
    }
}

bool CFxtPanes::TakeTemplateOff()
{
    if (m_layout.m_isCompact || m_templateIndex < 0)
        return false;
    m_templateIndex = -1;
    m_names = GetDefaults().paneNames;
    m_showMainIndex = HasDefaultIndex();
    RefillPanes(GetDefaults().paneCount);
    AddExtraIndicators();
    return true;
}

void CFxtPanes::OnTemplatesChanged()
{
    if (m_templateIndex >= 0)
        m_templateIndex = FindBoundTemplate(m_unit.Code);
}

int CFxtPanes::GetTemplate() const { return m_templateIndex >= 0 ? m_templateIndex : FindTemplate(m_templateKept); }

TemplateRecord CFxtPanes::Describe() const
{
    TemplateRecord record {};
    const int count = std::max(m_layout.m_paneCount, m_layout.m_paneCountDefault);
    for (int i = 0; i < std::min(count, MaximumIndicatorPanes); ++i) {
        const std::vector<FxtSeriesPtr>& series = GetSeriesOfPane(i);
        const auto found = std::ranges::find_if(series, &FxtSeries::IsIndicatorOrSpecial);
        if (found != series.end())
            text::SetField(record.indicators[i], (*found)->name);
    }
    record.paneCount = static_cast<std::int16_t>(std::min(count, MaximumIndicatorPanes));
    record.period = static_cast<std::int16_t>(m_bars.GetPeriod());
    return record;
}

TemplateRecord CFxtPanes::DescribeOwnChoices() const
{
    if (m_templateIndex < 0)
        return Describe();
    TemplateRecord record {};
    record.paneCount = static_cast<std::int16_t>(std::clamp(m_own.paneCount, 1, MaximumIndicatorPanes));
    for (int i = m_ownShowMainIndex ? 0 : 1; i < record.paneCount; ++i)
        text::SetField(record.indicators[i], m_own.paneNames[static_cast<size_t>(i)]);
    return record;
}

void CFxtPanes::SetOwnChoices(const TemplateRecord& record, bool withMainIndex)
{
    m_templateIndex = -1;
    const auto nameOf = [&record](int i) { return std::string(text::Cut(text::Trim(text::Field(record.indicators[i])), 13)); };
    m_ownShowMainIndex = withMainIndex && !nameOf(0).empty();
    for (int i = m_ownShowMainIndex ? 0 : 1; i < record.paneCount; ++i)
        m_own.paneNames[static_cast<size_t>(i)] = nameOf(i);
    m_own.paneCount = record.paneCount;
}
