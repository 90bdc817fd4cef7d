#pragma once

// "图形参数配置": the sheet in which a chart's settings are changed. Its pages work on one copy of them.

#include "modules/qzvctrl/ColourPicker.h"
#include "modules/qzvctrl/XHtmlTree.h"
#include "platform/ui/PropertySheet.h"
#include "qzvframe/common/ChartSettings.h"

#include <map>

class CChartPage : public CPropertyPage
{
public:
    using CPropertyPage::CPropertyPage;

    bool OnInitDialog() override;
    bool OnCommand(WPARAM wParam, LPARAM lParam) override;
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;

protected:
    virtual void FillLists() = 0;
    virtual void EnableControls() = 0; // by what the others show

    void FillList(int id, std::initializer_list<const char*> entries);
    int ChoiceOf(int listId) const;
    void ExchangeColour(CDataExchange* exchange, int id, COLORREF& colour);

    CColourPicker m_colour;
};

class CDataPage : public CChartPage
{
public:
    CDataPage(ChartSettings& settings, std::function<void()> apply);

    bool OnInitDialog() override;
    bool OnApply() override;

    DECLARE_MESSAGE_MAP()

private:
    void DoDataExchange(CDataExchange* exchange) override;
    void FillLists() override;
    void EnableControls() override;
    void FillTree();
    void CollectRows();
    void OnSeriesChosen(NMHDR*, LRESULT*);
    void OnSeriesChecked(NMHDR*, LRESULT*);
    void OnVerticalAxisChosen();

    ChartSettings& m_settings;
    std::function<void()> m_apply;
    CXHtmlTree m_tree;
    std::map<HTREEITEM, DataRow*> m_items;
    DataRow* m_current = nullptr;
};

class CAixsPage : public CChartPage
{
public:
    explicit CAixsPage(std::span<ChartAxisSettings> axes);

    bool OnSetActive() override;

    DECLARE_MESSAGE_MAP()

private:
    void DoDataExchange(CDataExchange* exchange) override;
    void FillLists() override;
    void EnableControls() override;
    void OnAxisChosen();

    std::span<ChartAxisSettings> m_axes;
    int m_side = CChartCtrl::LeftAxis; // whose values the controls hold
};

class CFaceCfgPage : public CChartPage
{
public:
    explicit CFaceCfgPage(ChartFaceSettings& face);

private:
    void DoDataExchange(CDataExchange* exchange) override;
    void FillLists() override;
    void EnableControls() override;

    ChartFaceSettings& m_face;
};

class CZeroLinePage : public CChartPage
{
public:
    explicit CZeroLinePage(ZeroLineSettings& zeroLine);

private:
    void DoDataExchange(CDataExchange* exchange) override;
    void FillLists() override;
    void EnableControls() override;

    ZeroLineSettings& m_zeroLine;
};

class CChartParamCfg : public CPropertySheet
{
public:
    // The settings are handed back on OK and Apply, and whenever a series is clicked or checked.
    CChartParamCfg(CWnd* parent, ChartSettings settings, std::function<void(const ChartSettings&)> apply);

private:
    ChartSettings m_settings;
    CDataPage m_dataPage;
    CAixsPage m_axisPage { m_settings.Axes };
    CFaceCfgPage m_facePage { m_settings.Face };
    CZeroLinePage m_zeroLinePage { m_settings.ZeroLine };
};
