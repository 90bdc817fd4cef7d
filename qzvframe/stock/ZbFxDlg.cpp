#include "qzvframe/stock/ZbFxDlg.h"

#include "platform/base/Text.h"
#include "qzvframe/common/ReportPeriod.h"

namespace
{

constexpr int GrowthDialog = 2708;

enum Control {
    FirstGrowthBox = 3064, // one for each kind, in their order
    FixedGrowthBox = 3068,
    FixedRateBox = 3069,
    BaseYearPicker = 3070,
    BaseQuarterList = 3071,
    AverageBox = 3072,
    SumBox = 3073,
};

constexpr const char* QuarterTexts[] = { "一季度", "中   报", "三季度", "年   报" };
constexpr int NewYearsDay = 101, FirstYear = 1990;

constexpr int DateIn(int year) { return year * 10000 + NewYearsDay; }

} // namespace

BEGIN_MESSAGE_MAP(CZbFxDlg, CDialog)
    ON_BN_CLICKED(FixedGrowthBox, EnableBasePeriod)
    ON_BN_CLICKED(FixedRateBox, EnableBasePeriod)
END_MESSAGE_MAP()

CZbFxDlg::CZbFxDlg(CWnd* parent, GrowthChoices choices) : CDialog(GrowthDialog, parent), Choices(std::move(choices)) {}

void CZbFxDlg::DoDataExchange(CDataExchange* exchange)
{
    DDX_Control(exchange, BaseYearPicker, m_baseYear);
    DDX_Control(exchange, BaseQuarterList, m_baseQuarter);
    DDX_Check(exchange, SumBox, Choices.hasSum);
    DDX_Check(exchange, AverageBox, Choices.hasAverage);
    for (int kind = 0; kind < GrowthKindCount; ++kind)
        DDX_Check(exchange, FirstGrowthBox + kind, Choices.isOn[kind]);
}

bool CZbFxDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    m_baseYear.SetFormat("yyyy");
    m_baseYear.SetDate(DateIn(Choices.basePeriod.empty() ? CurrentYear() : text::ToInt(PeriodYear(Choices.basePeriod))));
    m_baseYear.SetDateRange(DateIn(FirstYear), DateIn(CurrentYear()));
    for (int quarter = 0; quarter < std::ssize(QuarterTexts); ++quarter) {
        m_baseQuarter.AddString(QuarterTexts[quarter]);
        if (quarter == 0 || Choices.basePeriod.ends_with(ReportQuarters[quarter].end))
            m_baseQuarter.SetCurSel(quarter);
    }
    EnableBasePeriod();
    return true;
}

void CZbFxDlg::OnOK()
{
    Choices.basePeriod = PeriodYear(std::to_string(m_baseYear.GetDate())) + ReportQuarters.at(m_baseQuarter.GetCurSel()).end;
    CDialog::OnOK();
}

void CZbFxDlg::EnableBasePeriod()
{
    const bool isUsed = IsDlgButtonChecked(FixedGrowthBox) || IsDlgButtonChecked(FixedRateBox);
    m_baseYear.EnableWindow(isUsed);
    m_baseQuarter.EnableWindow(isUsed);
}
