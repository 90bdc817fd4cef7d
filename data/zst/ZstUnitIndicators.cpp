// Choosing the indicators below and over the prices, and the commands about them. The chart may be gone after any dialog.

#include "data/formula/indicators/EditFormula.h"
#include "data/formula/indicators/IndexChooseDlg.h"
#include "data/formula/indicators/IndexDialogs.h"
#include "data/store/settings/UserSettings.h"
#include "data/zst/ZstOptions.h"
#include "data/zst/ZstUnit.h"

// The position in this list is what WM_UNIT_ZSTINDEX carries, so a menu must be built from the
// same list in the same order. Names without a formula are skipped and don't use up the room.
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

// Returns the stored setting itself, not a copy: ShowPaneIndicator writes through it. Plain
// futures have a choice of their own, so changing theirs leaves that of the other charts alone.
std::string& CZstUnit::PaneIndicatorName() const { return IsPlainFuture() ? g_zstOptions.futuresIndicator : g_charts.paneIndicator; }

void CZstUnit::SelectPaneIndicator()
{
    const std::string name = PaneIndicatorName().empty() ? CZstIndicator::FirstIndicator : PaneIndicatorName();
    // Selects only on a difference, so an indicator already in place isn't set up again.
    if (name != m_indicators.m_pane.GetName())
        m_indicators.m_pane.SelectIndicator(name);
}

const CZstIndicator* CZstUnit::GetMeantIndicator() const
{
    // In the indicator pane the lower indicator is meant, elsewhere the one over the prices if it
    // is shown. Callers must expect null.
    const CZstIndicator* meant = Style == IndicatorPane ? &m_indicators.m_pane : m_indicators.m_showsMain ? &m_indicators.m_main : nullptr;
    return meant && !meant->GetName().empty() ? meant : nullptr;
}

void CZstUnit::RecalcAndRepaint()
{
    // The order matters: the scales have to fit the new values, and the painting needs both.
    m_indicators.Calc(*this, m_minutes);
    PrepareScales();
    Repaint();
}

int CZstUnit::OnIndicatorCommand(std::uint32_t message, WPARAM wParam)
{
    switch (message) {
    case WM_UNIT_ZSTMAININDEX: ChooseMainIndicator(); break;
    case WM_UNIT_ZSTDELINDEX:
        m_indicators.m_showsMain = g_charts.hasMainIndicator = false;
        RecalcAndRepaint();
        break;
    case WM_UNIT_ZSTPICKINDEX: {
        // Taken before the dialog opens, because messages go on being handled while it is up and
        // the unit may be destroyed. Afterwards no member may be touched until this has been
        // checked.
        const std::weak_ptr life = m_life;
        if (const std::string name = ChooseIndicator(Host, m_indicators.m_pane.GetName()); !life.expired())
            ShowPaneIndicator(name);
        break;
    }
    case WM_UNIT_ZSTINDEX:
        // The list is built anew, so an index from a menu made before the settings changed may lie
        // beyond its end and is then ignored.
        if (const std::vector<std::string> names = GetMenuIndicators(); wParam < names.size())
            ShowPaneIndicator(names[wParam]);
        break;
    case WM_UNIT_INDEXRELOAD:
        for (CZstIndicator* indicator : { &m_indicators.m_pane, &m_indicators.m_main }) {
            // The name is put in a string of its own, as SelectIndicator works on the very object
            // it comes from.
            const std::string name(indicator->GetName());
            if (g_formulas && g_formulas->GetIndexNo(IndicatorFormula, name) >= 0) // a deleted one may come back from a file
                indicator->SelectIndicator(name);
        }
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
    // Stops if no indicator is meant, if its formula no longer exists or if a dialog of the engine
    // is already open.
    if (number < 0 || g_charts.isEngineDialogOpen)
        return;
    const int slot = CalcInterface::SlotOfPeriod(Period1Minute);
    // After the note or the parameter dialog no member is used any more, so unlike the editor
    // below they need no check of m_life.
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
    const std::string name = ChooseIndicator(Host, m_indicators.m_main.GetName());
    // The order of the tests matters: m_indicators belongs to the unit and may be used only once
    // it is known to be alive. A cancelled choice or a failed selection leaves the settings as
    // they were.
    if (name.empty() || life.expired() || !m_indicators.m_main.SelectIndicator(name))
        return;
    g_charts.mainIndicator = name;
    m_indicators.m_showsMain = g_charts.hasMainIndicator = true;
    RecalcAndRepaint();
}

void CZstUnit::ShowPaneIndicator(const std::string& name)
{
    if (name.empty() || !m_indicators.m_pane.SelectIndicator(name))
        return;
    // Stored only after the selection has succeeded, so a name that can't be loaded doesn't get
    // into the settings.
    PaneIndicatorName() = name;
    // A small chart keeps the choice but doesn't switch to another pane.
    if (IsSmallChart(Style))
        return;
    SetPane(IndicatorPane, true);
}
