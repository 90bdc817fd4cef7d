#include "qzvframe/common/ChartParamCfg.h"

namespace
{

enum Page { DataPage = 2700, AxisPage = 2705, FacePage = 2706, ZeroLinePage = 2707 };

enum DataControl { TypeList = 3024, VerticalAxisList = 3025, HorizontalAxisList = 3026, UniformBox = 3079, SeriesTree = 50001 };

enum AxisControl {
    DisplayModeList = 3027,
    AxisTypeList = 3028,
    AxisList = 3029,
    MinimumEdit = 3030,
    AxisLabelEdit = 3031,
    PointCountEdit = 3032,
    MaximumEdit = 3033,
    StepModeList = 3034,
    StepEdit = 3036,
    VisibleBox = 3038,
    AutomaticBox = 3040,
    InvertedBox = 3042,
    GridBox = 3044,
};

enum FaceControl {
    PanBox = 3046,
    ZoomBox = 3048,
    SubtitleEdit = 3050,
    TitleEdit = 3052,
    LegendBox = 3054,
    LegendSideList = 3056,
    LegendLeftEdit = 3057,
    LegendTopEdit = 3058,
    LegendDirectionList = 3059,
};

enum ZeroLineControl { ZeroLineBox = 3060, ZeroStyleList = 3061, ZeroAxisList = 3062, ZeroWidthEdit = 3063 };

constexpr int ColourButton = 3080; // on each page that has one

constexpr int LongestLabel = 200, LongestLimit = 50, LongestStep = 9, LongestTitle = 100, LongestWidth = 20;
constexpr int FarthestLegend = 2000;

void ExchangeText(CDataExchange* exchange, int id, std::string& text, int longest)
{
    DDX_Text(exchange, id, text);
    DDV_MaxChars(exchange, text, longest);
}

} // namespace

// ---- What the pages share

bool CChartPage::OnInitDialog()
{
    FillLists();
    CPropertyPage::OnInitDialog();
    EnableControls();
    return true;
}

bool CChartPage::OnCommand(WPARAM wParam, LPARAM lParam)
{
    const bool isHandled = CPropertyPage::OnCommand(wParam, lParam);
    const int code = HIWORD(wParam);
    if (IsWindowVisible() && (code == BN_CLICKED || code == CBN_SELCHANGE || code == EN_CHANGE)) {
        SetModified();
        EnableControls();
    }
    return isHandled;
}

LRESULT CChartPage::WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    if (message == CPN_SELENDOK)
        SetModified();
    return CPropertyPage::WindowProc(message, wParam, lParam);
}

void CChartPage::FillList(int id, std::initializer_list<const char*> entries)
{
    auto& list = dynamic_cast<CComboBox&>(*GetDlgItem(id));
    for (const char* entry : entries)
        list.AddString(entry);
    list.SetCurSel(0);
}

int CChartPage::ChoiceOf(int listId) const { return dynamic_cast<CComboBox&>(*GetDlgItem(listId)).GetCurSel(); }

void CChartPage::ExchangeColour(CDataExchange* exchange, int id, COLORREF& colour)
{
    DDX_Control(exchange, id, m_colour);
    if (exchange->m_bSaveAndValidate)
        colour = m_colour.GetColour();
    else
        m_colour.SetColour(colour);
}

// ---- Series

BEGIN_MESSAGE_MAP(CDataPage, CChartPage)
    ON_NOTIFY(TVN_SELCHANGED, SeriesTree, OnSeriesChosen)
    ON_NOTIFY(XTN_CHECKED, SeriesTree, OnSeriesChecked)
    ON_CBN_SELCHANGE(VerticalAxisList, OnVerticalAxisChosen)
END_MESSAGE_MAP()

CDataPage::CDataPage(ChartSettings& settings, std::function<void()> apply)
    : CChartPage(DataPage), m_settings(settings), m_apply(std::move(apply))
{}

bool CDataPage::OnInitDialog()
{
    CChartPage::OnInitDialog();
    FillTree();
    return true;
}

// This page opens first, so it is there for every Apply and OK.
bool CDataPage::OnApply()
{
    m_apply();
    return CChartPage::OnApply();
}

void CDataPage::DoDataExchange(CDataExchange* exchange)
{
    constexpr int NoChoice = -1;
    DataRow none { .RightAxis = NoChoice, .TopAxis = NoChoice, .Type = NoChoice };
    DataRow& row = m_current ? *m_current : none;
    DDX_Control(exchange, SeriesTree, m_tree);
    DDX_CBIndex(exchange, TypeList, row.Type);
    DDX_CBIndex(exchange, VerticalAxisList, row.RightAxis);
    DDX_CBIndex(exchange, HorizontalAxisList, row.TopAxis);
    ExchangeColour(exchange, ColourButton, row.Colour);
    if (exchange->m_bSaveAndValidate)
        CollectRows();
}

void CDataPage::FillLists()
{
    FillList(TypeList, { "固线图", "线状图", "柱状图", "点状图", "面积图" });
    FillList(VerticalAxisList, { "左轴", "右轴" });
    FillList(HorizontalAxisList, { "下轴", "上轴" });
}

void CDataPage::EnableControls()
{
    for (const int id : std::array<int, 4> { TypeList, VerticalAxisList, HorizontalAxisList, ColourButton })
        EnableDlgItem(id, m_current != nullptr);
}

void CDataPage::FillTree()
{
    m_tree.Initialize(true);
    std::map<std::string, HTREEITEM> indicators;
    for (DataRow& row : m_settings.Rows) {
        HTREEITEM& indicator = indicators[row.Indicator];
        if (!indicator)
            indicator = m_tree.InsertItem(row.Indicator);
        const HTREEITEM item = m_tree.InsertItem(row.Subject, indicator);
        m_tree.SetCheck(item, row.Shown);
        m_items[item] = &row;
    }
    m_tree.Expand(m_tree.GetRootItem(), TVE_EXPAND);
}

void CDataPage::CollectRows()
{
    for (const auto& [item, row] : m_items) {
        row->Shown = m_tree.GetCheck(item);
        if (!m_current || !IsDlgButtonChecked(UniformBox))
            continue;
        row->Type = m_current->Type;
        row->RightAxis = m_current->RightAxis;
        row->TopAxis = m_current->TopAxis;
    }
}

void CDataPage::OnSeriesChosen(NMHDR*, LRESULT*)
{
    UpdateData(true);
    const auto found = m_items.find(m_tree.GetSelectedItem());
    m_current = found == m_items.end() ? nullptr : found->second;
    UpdateData(false);
    CollectRows();
    EnableControls();
    m_apply();
}

void CDataPage::OnSeriesChecked(NMHDR*, LRESULT*)
{
    UpdateData(true);
    m_apply();
}

// Without its own axis in view, the series would be read against the figures of the other.
void CDataPage::OnVerticalAxisChosen()
{
    if (ChoiceOf(VerticalAxisList) > 0)
        m_settings.Axes[CChartCtrl::RightAxis].Visible = true;
}

// ---- Axes

BEGIN_MESSAGE_MAP(CAixsPage, CChartPage)
    ON_CBN_SELCHANGE(AxisList, OnAxisChosen)
END_MESSAGE_MAP()

CAixsPage::CAixsPage(std::span<ChartAxisSettings> axes) : CChartPage(AxisPage), m_axes(axes) {}

bool CAixsPage::OnSetActive()
{
    UpdateData(false); // the page of the series may have turned an axis on
    return CChartPage::OnSetActive();
}

void CAixsPage::DoDataExchange(CDataExchange* exchange)
{
    ChartAxisSettings& axis = m_axes[static_cast<size_t>(m_side)];
    DDX_Check(exchange, VisibleBox, axis.Visible);
    DDX_Check(exchange, InvertedBox, axis.Inverted);
    DDX_Check(exchange, AutomaticBox, axis.Automatic);
    DDX_Check(exchange, GridBox, axis.GridVisible);
    ExchangeText(exchange, AxisLabelEdit, axis.LabelText, LongestLabel);
    ExchangeText(exchange, MinimumEdit, axis.MinText, LongestLimit);
    ExchangeText(exchange, MaximumEdit, axis.MaxText, LongestLimit);
    ExchangeText(exchange, StepEdit, axis.StepText, LongestStep);
    DDX_CBIndex(exchange, DisplayModeList, axis.DisplayMode);
    DDX_CBIndex(exchange, StepModeList, axis.StepMode);
    DDX_Text(exchange, PointCountEdit, axis.PointCountText);
}

void CAixsPage::FillLists()
{
    FillList(AxisList, { "左轴", "下轴", "右轴", "上轴" });
    FillList(AxisTypeList, { "标准", "对数" });
    FillList(DisplayModeList, { "10个", "全部", "自定义" });
    FillList(StepModeList, { "默认1", "10 : 1", "自定义" });
}

void CAixsPage::EnableControls()
{
    const bool isHorizontal = IsHorizontalAxis(m_side);
    const bool isByHand = !IsDlgButtonChecked(AutomaticBox);
    EnableDlgItem(MinimumEdit, isByHand && !isHorizontal);
    EnableDlgItem(MaximumEdit, isByHand && !isHorizontal);
    EnableDlgItem(StepEdit, isHorizontal ? ChoiceOf(StepModeList) == ChartAxisSettings::CustomStep : isByHand);
    EnableDlgItem(DisplayModeList, isHorizontal);
    EnableDlgItem(StepModeList, isHorizontal);
    EnableDlgItem(PointCountEdit, isHorizontal && ChoiceOf(DisplayModeList) == ChartAxisSettings::CustomCount);
}

void CAixsPage::OnAxisChosen()
{
    UpdateData(true);
    m_side = ChoiceOf(AxisList);
    UpdateData(false);
}

// ---- Appearance

CFaceCfgPage::CFaceCfgPage(ChartFaceSettings& face) : CChartPage(FacePage), m_face(face) { m_colour.OfferSchemeColor(); }

void CFaceCfgPage::DoDataExchange(CDataExchange* exchange)
{
    DDX_Check(exchange, LegendBox, m_face.LegendShown);
    DDX_CBIndex(exchange, LegendSideList, m_face.LegendSide);
    DDX_CBIndex(exchange, LegendDirectionList, m_face.LegendHorizontal);
    DDX_Text(exchange, LegendLeftEdit, m_face.LegendX);
    DDV_MinMaxInt(exchange, m_face.LegendX, 0, FarthestLegend);
    DDX_Text(exchange, LegendTopEdit, m_face.LegendY);
    DDV_MinMaxInt(exchange, m_face.LegendY, 0, FarthestLegend);
    ExchangeText(exchange, TitleEdit, m_face.Title, LongestTitle);
    ExchangeText(exchange, SubtitleEdit, m_face.Subtitle, LongestTitle);
    DDX_Check(exchange, PanBox, m_face.PanEnabled);
    DDX_Check(exchange, ZoomBox, m_face.ZoomEnabled);
    ExchangeColour(exchange, ColourButton, m_face.BackColour);
}

void CFaceCfgPage::FillLists()
{
    FillList(LegendSideList, { "右边", "左边", "上边", "下边", "自定义" });
    FillList(LegendDirectionList, { "垂直", "水平" });
}

void CFaceCfgPage::EnableControls()
{
    const bool hasLegend = IsDlgButtonChecked(LegendBox);
    const bool isPlacedByHand = hasLegend && ChoiceOf(LegendSideList) == ChartFaceSettings::CustomSide;
    EnableDlgItem(LegendSideList, hasLegend);
    EnableDlgItem(LegendDirectionList, hasLegend);
    EnableDlgItem(LegendLeftEdit, isPlacedByHand);
    EnableDlgItem(LegendTopEdit, isPlacedByHand);
}

// ---- Zero line

CZeroLinePage::CZeroLinePage(ZeroLineSettings& zeroLine) : CChartPage(ZeroLinePage), m_zeroLine(zeroLine) { m_colour.OfferSchemeColor(); }

void CZeroLinePage::DoDataExchange(CDataExchange* exchange)
{
    DDX_Check(exchange, ZeroLineBox, m_zeroLine.Shown);
    DDX_CBIndex(exchange, ZeroStyleList, m_zeroLine.Style);
    DDX_CBIndex(exchange, ZeroAxisList, m_zeroLine.Axis);
    ExchangeText(exchange, ZeroWidthEdit, m_zeroLine.Width, LongestWidth);
    ExchangeColour(exchange, ColourButton, m_zeroLine.Colour);
}

void CZeroLinePage::FillLists()
{
    FillList(ZeroStyleList, { "平滑的线", "带点固线", "正方形点", "圆形的点", "三角形点" });
    FillList(ZeroAxisList, { "左轴", "右轴" });
}

void CZeroLinePage::EnableControls()
{
    for (const int id : std::array<int, 4> { ZeroStyleList, ZeroAxisList, ZeroWidthEdit, ColourButton })
        EnableDlgItem(id, IsDlgButtonChecked(ZeroLineBox));
}

// ---- The sheet

CChartParamCfg::CChartParamCfg(CWnd* parent, ChartSettings settings, std::function<void(const ChartSettings&)> apply)
    : CPropertySheet("图形参数配置", parent), m_settings(std::move(settings)), m_dataPage(m_settings, [this, apply] { apply(m_settings); })
{
    AddPage(&m_dataPage);
    AddPage(&m_axisPage);
    AddPage(&m_facePage);
    AddPage(&m_zeroLinePage);
}
