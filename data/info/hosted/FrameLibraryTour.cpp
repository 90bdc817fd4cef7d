// The tour through the financial windows. They lie in a library of their own, so they are worked by the ids of their controls.

#include "data/bridge/OutsideModules.h"
#include "data/frame/TourStop.h"
#include "data/info/hosted/FrameLibraryViews.h"
#include "data/pages/PageServices.h"
#include "data/pages/ViewList.h"
#include "data/store/settings/GlobalState.h"
#include "platform/base/Files.h"
#include "platform/ui/Dib.h"
#include "platform/ui/FindInside.h"
#include "platform/ui/PropertySheet.h"

#include <utility>

namespace
{

struct WindowIds
{
    int indicatorTree;
    int fetchButton;
    int grid;
    int chartCommand = 0;
    int chartSettingsButton = 0;
};
constexpr WindowIds FundIds { 20005, 20011, 20001 };
constexpr WindowIds SectorComparisonIds { 30022, 30003, 30013 };
constexpr WindowIds SectorStatementIds { 40025, 40020, 40013, 40019, 40010 };
constexpr WindowIds ShareIds { 10004, 10025, 10019, 10022, 10032 };

constexpr int SectorTree = 40001, DefaultParametersBox = 30018;
constexpr int ShareCodeEdit = 10017, MultiShareBox = 10012;

// A page for the time of one stop. It keeps its files in a folder of the tour's own, so that the user's choices stay as they are.
class CVisitedPage
{
public:
    CVisitedPage(CTour& tour, const char* kind, int command, const WindowIds& ids) : m_tour(tour), m_kind(kind), m_ids(ids)
    {
        InitDataEngineOnce();
        Close();
        const std::string users = std::exchange(g_strTemplatePath, m_folder);
        tour.Command(command);
        g_strTemplatePath = users;
        m_page = g_viewList.ActiveView() ? g_viewList.ActiveView()->m_hWnd : 0;
        tour.WaitUntil([&] { return Find<CTreeCtrl>(ids.indicatorTree) != nullptr; }); // the first time it waits for its tables
    }

    ~CVisitedPage()
    {
        Close();
        files::DeleteFolder(m_folder);
    }

    template <typename Control>
    Control* Find(int id) const
    {
        const CWnd* page = CWnd::FromHandle(m_page);
        return page ? FindInside<Control>(*page, id) : nullptr;
    }

    bool Press(int id)
    {
        CButton* button = Find<CButton>(id);
        if (button)
            m_tour.robot.Click(*button);
        return button != nullptr;
    }

    // With a double click on each.
    bool Choose(int treeId, std::initializer_list<const char*> texts)
    {
        CTreeCtrl* tree = Find<CTreeCtrl>(treeId);
        return tree && std::ranges::all_of(texts, [&](const char* text) {
            CRect place;
            if (!m_tour.WaitUntil([&] { return FindItem(*tree, text) != nullptr; }))
                return false;
            tree->EnsureVisible(FindItem(*tree, text));
            tree->GetItemRect(FindItem(*tree, text), &place, true);
            m_tour.robot.DoubleClick(*tree, place.CenterPoint());
            return true;
        });
    }

    bool Fetch(std::initializer_list<const char*> indicators)
    {
        if (!Choose(m_ids.indicatorTree, indicators))
            return false;
        m_tour.robot.Rest();
        const std::string withoutFigures = GridPixels();
        const bool showsFigures = Press(m_ids.fetchButton) && m_tour.WaitUntil([&] { return GridPixels() != withoutFigures; });
        m_tour.Picture();
        return showsFigures;
    }

    // The sheet opens only over a chart that has series.
    bool ShowChart()
    {
        CWnd* grid = Find<CWnd>(m_ids.grid);
        if (!grid)
            return false;
        grid->GetParent()->SendMessage(WM_COMMAND, static_cast<WPARAM>(m_ids.chartCommand));
        m_tour.Picture("chart");
        return m_tour.InDialog<CPropertySheet>([this] { Press(m_ids.chartSettingsButton); });
    }

private:
    void Close()
    {
        CloseViewByName(m_kind);
        m_tour.robot.Rest();
    }

    std::string GridPixels() const
    {
        constexpr int trueColor = 24;
        CBitmap picture;
        if (CWnd* grid = Find<CWnd>(m_ids.grid))
            m_tour.robot.TakePicture(*grid, &picture);
        return GetDIBits(picture, trueColor).value_or(DibPixels()).rows;
    }

    CTour& m_tour;
    const char* m_kind;
    const WindowIds& m_ids;
    const std::string m_folder = g_strTemplatePath + "tour\\";
    HWND m_page = 0;
};

const TourStop fundStop(270, "financial-funds", [](CTour& tour) {
    CVisitedPage page(tour, "JJAdv", CommandFundScreening, FundIds);
    return page.Fetch({ "最新单位净值(元)", "近一年收益率(%)", "近一年最大回撤(%)", "基金规模(亿元)", "基金管理人" });
});

const TourStop sectorComparisonStop(271, "financial-sectors", [](CTour& tour) {
    CVisitedPage page(tour, "BKAdv", CommandSectorComparison, SectorComparisonIds);
    return page.Choose(SectorTree, { "金融行业", "房地产", "钢铁行业", "电力行业", "煤炭行业" }) && page.Press(DefaultParametersBox)
        && page.Fetch({ "营业收入(亿元)", "净利润(亿元)", "净资产收益率(%)", "总市值(亿元)", "市盈率(倍)" });
});

const TourStop sectorStatementStop(272, "financial-sector-years", [](CTour& tour) {
    CVisitedPage page(tour, "BKCwzb", CommandSectorStatements, SectorStatementIds);
    return page.Choose(SectorTree, { "金融行业", "钢铁行业" }) && page.Fetch({ "净资产收益率(%)", "营业收入(亿元)", "净利润(亿元)" })
        && page.ShowChart();
});

const TourStop shareStop(273, "financial-shares", [](CTour& tour) {
    CVisitedPage page(tour, "Cwzb", CommandShareStatements, ShareIds);
    CEdit* code = page.Find<CEdit>(ShareCodeEdit);
    if (!code)
        return false;
    for (const char* share : { "600000", "601398" }) {
        code->SetFocus();
        tour.Find(share);
    }
    return page.Press(MultiShareBox) && page.Fetch({ "净资产收益率(%)", "营业收入(万元)", "净利润(万元)", "每股收益(元)" })
        && page.ShowChart();
});

} // namespace
