#pragma once

// The row below the K-line chart: often used indicators or templates, and buttons that show more or fewer bars.

#include "data/controls/VrlnSwitchEx.h"
#include "data/fxt/FxtPanes.h"

#include <memory>

// Sent by the buttons.
enum FxtButtonMessage : std::uint32_t { WM_FXT_ZOOMOUT = 1175, WM_FXT_ZOOMIN = 1176, WM_FXT_ZOOMUNIT = 1177 };

constexpr int StripHeight = 18;

class CFxtStrip
{
public:
    enum Tab { IndicatorTab = 0, TemplateTab = 1 };

    CFxtStrip(const CUnit& unit, const CFxtPanes& panes) : m_unit(unit), m_panes(panes) {}

    void Create(int tab);
    bool IsWanted() const; // by the user
    void Place(int axisWidth);
    void MarkChosen(); // the indicator of the chosen pane, or the template
    int GetTab() const { return m_tab; }

private:
    void FillIndicatorList();
    void FillTemplateList();

    const CUnit& m_unit;
    const CFxtPanes& m_panes;
    int m_tab = IndicatorTab;
    std::unique_ptr<CVrlnSwitchEx> m_tabs, m_list, m_more, m_less, m_zoom; // null: among many charts there is no row
};
