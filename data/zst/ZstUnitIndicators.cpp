// Choosing the indicators below and over the prices, and the commands about them. The chart may be gone after any dialog.

#include "data/bridge/ModuleBars.h"
#include "data/formula/indicators/EditFormula.h"
#include "data/formula/indicators/IndexChooseDlg.h"
#include "data/formula/indicators/IndexDialogs.h"
#include "data/store/settings/UserSettings.h"
#include "data/zst/ZstOptions.h"
#include "data/zst/ZstUnit.h"

std::vector<std::string> CZstUnit::GetMenuIndicators()
{
    constexpr size_t most = 50;
    std::vector<std::string> names;
    for (const std::string& name : g_settings.commonIndicators) {
        if (names.size() < most && g_formulas && g_formulas->GetIndexNo(IndicatorFormula, name) >= 0)
            names.push_back(name);
    }
    return names;
}

std::string& CZstUnit::PaneIndicatorName() const { return IsDsClass3Plain ? g_zstOptions.futuresIndicator : g_charts.paneIndicator; }

void CZstUnit::SelectPaneIndicator()
{
    const std::string name = PaneIndicatorName().empty() ? CZstIndicator::FirstIndicator : PaneIndicatorName();
    if (name != m_paneIndex.GetName())
        m_paneIndex.SelectIndicator(name);
}

const CZstIndicator* CZstUnit::GetMeantIndicator() const
{
    const CZstIndicator* meant = Style == IndicatorPane ? &m_paneIndex : m_showMainIndex ? &m_mainIndex : nullptr;
    return meant && !meant->GetName().empty() ? meant : nullptr;
}

// The bars begin with the first day whose minutes are known: an indicator would take the minutes before for a price of 0.
void CZstUnit::BuildCalcInput()
{
    m_calcBars.clear();
    m_calcStart = 0;
    const float lot = IsExtended ? 1.0f : std::max(Code->lotSize, 1.0f);
    const auto unitsPerLot = static_cast<float>(GetBarUnitsPerLot(Code));
    const auto add = [&](const ZstDay& minutes, int count, int date) {
        for (int i = 0; i < count; ++i) {
            const ZstMinuteRecord& minute = minutes[static_cast<size_t>(i)];
            if (m_calcBars.empty() && !IsGiven(minute.price)) {
                ++m_calcStart;
                continue;
            }
            const float price = IsGiven(minute.price) ? minute.price : m_calcBars.back().close;
            CalcBarRecord bar {};
            bar.year = static_cast<std::uint16_t>(date / 10000);
            bar.month = static_cast<std::uint8_t>(date / 100 % 100);
            bar.day = static_cast<std::uint8_t>(date % 100);
            bar.hour = static_cast<std::uint8_t>(minute.minute / 60 % 24);
            bar.minute = static_cast<std::uint8_t>(minute.minute % 60);
            bar.open = bar.high = bar.low = bar.close = price;
            const auto lots = static_cast<float>(minute.volume);
            bar.volume = lots * (IsIndex ? lot : unitsPerLot);
            bar.amount = IsIndex || IsFhMarket ? lots : price * (lots * lot);
            m_calcBars.push_back(bar);
        }
    };
    for (int day = 0; day < m_layout.m_extraDays; ++day) {
        const ZstEarlierDay& earlier = m_minutes.m_days[static_cast<size_t>(day)];
        static const ZstDay empty {};
        add(earlier.minutes ? *earlier.minutes : empty, m_minutes.GetMinutesShown(day), earlier.date);
    }
    add(m_minutes.m_today, m_minutes.GetMinutesShown(), m_minutes.GetDayDate(m_layout.m_extraDays));
}

void CZstUnit::CalcIndicators()
{
    if (Style != IndicatorPane && !m_showMainIndex)
        return;
    BuildCalcInput();
    if (Style == IndicatorPane)
        m_paneIndex.SetData(m_calcBars, Code);
    if (m_showMainIndex)
        m_mainIndex.SetData(m_calcBars, Code);
}

void CZstUnit::RecalcAndRepaint()
{
    CalcIndicators();
    PrepareScales();
    Repaint();
}

int CZstUnit::OnIndicatorCommand(std::uint32_t message, WPARAM wParam)
{
    switch (message) {
    case WM_UNIT_ZSTMAININDEX: ChooseMainIndicator(); break;
    case WM_UNIT_ZSTDELINDEX:
        m_showMainIndex = g_charts.hasMainIndicator = false;
        RecalcAndRepaint();
        break;
    case WM_UNIT_ZSTPICKINDEX: {
        const std::weak_ptr life = m_life;
        if (const std::string name = ChooseIndicator(Host, m_paneIndex.GetName()); !life.expired())
            ShowPaneIndicator(name);
        break;
    }
    case WM_UNIT_ZSTINDEX:
        if (const std::vector<std::string> names = GetMenuIndicators(); wParam < names.size())
            ShowPaneIndicator(names[wParam]);
        break;
    case WM_UNIT_INDEXRELOAD:
        for (CZstIndicator* indicator : { &m_paneIndex, &m_mainIndex })
            indicator->SelectIndicator(std::string(indicator->GetName()));
        RecalcAndRepaint();
        break;
    default: OnFormulaCommand(message); break;
    }
    return 1;
}

void CZstUnit::OnFormulaCommand(std::uint32_t message)
{
    const CZstIndicator* meant = GetMeantIndicator();
    const int number = meant && g_formulas ? g_formulas->GetIndexNo(IndicatorFormula, meant->GetName()) : -1;
    if (number < 0 || g_charts.isEngineDialogOpen)
        return;
    const int slot = CalcInterface::SlotOfPeriod(Period1Minute);
    if (message == WM_UNIT_FORMULANOTE) {
        ShowUsageNote(Host, IndicatorFormula, meant->GetName());
    } else if (message == WM_UNIT_INDEXPARAM) {
        CIndexParamDlg dialog(Host);
        dialog.SetIndex(IndicatorFormula, number, slot, Host);
        dialog.DoModal();
    } else {
        const std::weak_ptr life = m_life;
        if (EditFormula(IndicatorFormula, number, slot) && !life.expired())
            OnIndicatorCommand(WM_UNIT_INDEXRELOAD, 0);
    }
}

void CZstUnit::ChooseMainIndicator()
{
    const std::weak_ptr life = m_life;
    const std::string name = ChooseIndicator(Host, m_mainIndex.GetName());
    if (name.empty() || life.expired() || !m_mainIndex.SelectIndicator(name))
        return;
    g_charts.mainIndicator = name;
    m_showMainIndex = g_charts.hasMainIndicator = true;
    RecalcAndRepaint();
}

void CZstUnit::ShowPaneIndicator(const std::string& name)
{
    if (name.empty() || !m_paneIndex.SelectIndicator(name))
        return;
    PaneIndicatorName() = name;
    if (IsSmallChart(Style))
        return;
    SetPane(IndicatorPane, true);
}
