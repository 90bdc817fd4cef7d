#pragma once

// What each pane of the K-line chart shows: indicators, trade systems, overlaid instruments, and the templates that bring them. What
// the user chooses here is what the next chart begins with.

#include "data/fxt/FxtBars.h"
#include "data/fxt/FxtLayout.h"
#include "data/pages/ChartStates.h"
#include "data/pages/RenamedFormulas.h"

#include <functional>
#include <map>
#include <string>

struct TemplateRecord;

constexpr int MaximumIndicatorPanes = 10; // what the user may open; names and layouts hold no more
constexpr int MaximumOverlays = 3;
constexpr int OverlayReplies = 30; // numbers, so that late ones are told apart

class CFxtPanes
{
public:
    CFxtPanes(const CUnit& unit, const CFxtBars& bars, CFxtLayout& layout) : m_unit(unit), m_bars(bars), m_layout(layout) {}

    // Choices. True: something else shows now.
    void Begin();
    void MakePanes(); // as the user last had them
    enum Choice { Replace, Add };
    bool SetPaneIndex(int pane, int number, int kind, Choice choice); // one that takes prices goes over the bars
    bool SetSignalSeries(int kind, int number);                       // trade system or coloured bars; -1 takes them off
    bool RemoveSeries(int pane, int slot);
    bool SetPaneCount(int count);
    bool ShowPaneAlone(int pane); // and all again
    bool OnGroupChanged();        // the instrument is of another kind, which has its own choices
    void FitMainIndicator();      // nothing lies over the prices of a fund
    void OnFormulasChanged();
    void CalcAllSeries();

    // The pane that takes the next indicator: never that of the bars while there are others.
    int GetChosenPane() const { return m_chosenPane; }
    bool TouchPane(int pane);            // true: another one is chosen now
    FxtSeriesPtr GetMeantSeries() const; // the last indicator of the pane touched last; may be null
    int GetTouchedPane() const { return m_touchedPane; }

    // Templates: kept ones are the user's own choice from now on, others go with their instrument.
    void ApplyTemplate(int number, bool isKept);
    bool TakeTemplateOff();
    void OnTemplatesChanged(); // they may have other numbers now
    void OnTemplateSaved(std::string_view name) { m_templateKept = name; }
    int GetTemplate() const;                   // the one that shows; -1
    TemplateRecord Describe() const;           // what shows
    TemplateRecord DescribeOwnChoices() const; // of a chart in a layout, also while its instrument brings a template
    void SetOwnChoices(const TemplateRecord& record, bool withMainIndex); // of a chart in a layout

    // Overlaid instruments (FxtOverlays.cpp)
    std::vector<const CodeRecord*> GetOverlays() const; // that show
    bool HasOverlay(int codeIndex) const;
    bool AddOverlay(int codeIndex); // false: there are three, or it is there already
    bool RemoveOverlays();
    bool HideOverlays();              // until the next bars load
    bool ReapplyRememberedOverlays(); // before bars load: those of the last chart, and only where they can be drawn
    void RememberOverlays() const;    // for the next chart
    void RefreshOverlays() const;     // from the files
    bool UpdateOverlays();            // from their quotes
    void RequestOverlayDays();
    bool TakeOverlayDays(int reply); // false: nobody waits for them any more

    // What is there
    const std::vector<FxtSeriesPtr>& GetSeries(int pane) const { return m_layout.GetPane(pane).series; }
    FxtSeries* FindSeries(int pane, int kind) const;
    bool ShowsIndicator(int number) const;
    bool HasSignals() const { return FindSeries(0, SystemFormula) || FindSeries(0, ColorBarFormula); }
    bool NeedsStatistics() const; // an indicator computes with those of each day
    bool IsAlone() const { return !m_aside.panes.empty(); }
    const std::string& GetMainIndicator() const { return m_names[0]; } // also while it is hidden

private:
    FxtSeriesPtr NewSeries(int kind, int number, int codeIndex = -1) const; // null when the engine doesn't have it
    FxtSeriesPtr NewSeriesByName(std::string_view name) const;              // unknown ones give VOL, over the bars MA
    FxtSeriesPtr FindSeriesByName(std::string_view name) const;             // null for unknown ones
    std::vector<FxtSeriesPtr>& Pane(int pane) { return m_layout.GetPane(pane).series; }
    void ForEachSeries(const std::function<void(FxtSeries&)>& action) const;

    void RefillPanes(int count); // overlays and signals stay
    void FillPane(int pane);
    void AddExtraIndicators();
    void ApplyDefaultSignals(); // trade system and coloured bars that the user last had
    void AddToPane(int pane, const FxtSeriesPtr& series);
    void PutSignals(int kind, int number);
    std::string FindUnusedIndicator() const;
    void ShowAllPanes();
    void KeepPanesInRange();
    void FollowFormula(const tag_INDEXINFO& before, const tag_INDEXINFO& after);

    bool HasOwnChoices() const { return m_unit.IsInLayout() || m_layout.m_isCompact; }
    IndicatorGroup& GetDefaults(); // of the instrument's group
    bool& HasDefaultIndex();
    const std::vector<FxtSeriesPtr>& GetSeriesOfPane(int pane) const;
    void RememberNames();
    bool ShowOverlays();

    void InputBars() const;
    void CalcSeries(FxtSeries& series) const;
    void AllocSeriesBuffers(FxtSeries& series) const;

    const CUnit& m_unit;
    const CFxtBars& m_bars;
    CFxtLayout& m_layout;
    int m_chosenPane = 1;
    int m_touchedPane = 1;
    std::array<std::string, 12> m_names; // over the bars, then of each pane
    bool m_showMainIndex = true;
    IndicatorGroup m_own; // of a chart in a layout
    bool m_ownShowMainIndex = true;
    int m_templateIndex = -1;   // shown because the instrument is bound to it
    std::string m_templateKept; // the name of the one chosen last
    // While one pane is shown alone below the bars, this keeps what the other panes had.
    struct PutAside
    {
        std::vector<std::vector<FxtSeriesPtr>> panes; // empty: all show
        int pane = 0;
    };
    PutAside m_aside;
    std::vector<int> m_removed;                            // the next new pane begins with the last one
    std::vector<InstrumentId> m_overlays;                  // also those that can't be drawn just now
    std::map<int, std::weak_ptr<FxtSeries>> m_awaitedDays; // by the number of the reply
    int m_overlayReplies = 0;
    const FormulaFollower m_followsFormulas { std::bind_front(&CFxtPanes::FollowFormula, this) };
};
