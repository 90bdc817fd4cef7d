#include "data/grids/funds/FundHoldDlg.h"

#include "data/controls/PieChartCtrl.h"
#include "data/frame/FrameCommand.h"
#include "data/grids/GridRow.h"
#include "data/grids/funds/FundFigures.h"
#include "data/ids/FrameCommands.h"
#include "data/manage/InstrumentListCtrl.h"
#include "data/manage/transfer/UpdateDataDlg.h"
#include "data/pages/UnitView.h"
#include "data/store/NumberText.h"
#include "data/store/ShellServices.h"
#include "data/store/table/DsMarkets.h"
#include "modules/api/IsGiven.h"
#include "platform/base/SinglePrecision.h"
#include "platform/base/Text.h"
#include "platform/ui/KeyGuard.h"

#include <cmath>

namespace
{

constexpr COLORREF sliceColors[FundHoldingMaximum] = {
    RGB(230, 20, 20), RGB(232, 175, 20), RGB(43, 61, 6), RGB(54, 205, 39), RGB(39, 205, 164),
    RGB(39, 148, 205), RGB(27, 69, 228), RGB(136, 27, 228), RGB(202, 27, 228), RGB(128, 128, 128),
};
constexpr COLORREF restColor = RGB(0, 0, 255), sliceTextColor = RGB(255, 255, 255);
constexpr int fullCircle = 360;

std::string Percent(double value) { return HasValue(value) ? FormatDecimals(value, 2) : "--"; }

void ShowForActiveInstrument(CWnd& frame, int command)
{
    const CodeRecord* record = RecordOf(GetActiveViewCodeIndex());
    if (!record)
        return;
    const bool isOfFund = command == CommandFundHoldings;
    // The tables of holdings name codes without their market. An index or a fund may have the same code as a share and must not be
    // shown that share's holders.
    const bool isNamesake = g_stockTable->FindCodeRecordAnyMarket(text::Field(record->code)) != record;
    if (isOfFund ? IsHkOrHgRecord(record) : isNamesake) {
        ShowMessageBox(frame.m_hWnd, "该品种无持仓股数据!", MB_OK | MB_ICONWARNING);
        return;
    }
    const std::string code(text::Field(record->code));
    UpdateFundArchiveOnce();
    ShowFundHoldings(&frame, isOfFund ? CFundHoldDlg::OfFund : CFundHoldDlg::OfInstrument, code);
}

const FrameCommand showsHoldings({ CommandFundHolders, CommandFundHoldings }, ShowForActiveInstrument);

} // namespace

void ShowFundHoldings(CWnd* owner, CFundHoldDlg::Mode mode, std::string_view code, std::string_view name)
{
    CFundHoldDlg dialog(owner);
    dialog.m_mode = mode;
    dialog.m_code = code;
    dialog.m_name = name;
    dialog.DoModal();
}

BEGIN_MESSAGE_MAP(CFundHoldDlg, CDialog)
    ON_NOTIFY(LVN_COLUMNCLICK, List, OnTitleClick)
    ON_NOTIFY(LVN_ITEMCHANGED, List, OnChosen)
END_MESSAGE_MAP()

bool CFundHoldDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    m_pie = dynamic_cast<CPieChartCtrl*>(GetDlgItem(Pie));
    if (!m_pie)
        return true;
    g_stockTable->LoadFundHoldings();
    SetWindowText((m_name.empty() ? m_code : m_name) + (m_mode == OfFund ? "主要持有下列品种" : "在以下基金的最新十大持股中出现"));
    m_mode == OfFund ? ShowHoldings() : ShowHolders();
    m_list.SetExtendedStyle(LVS_EX_FULLROWSELECT | LVS_EX_GRIDLINES);
    return true;
}

// Nothing can be typed here: a code is for the page.
bool CFundHoldDlg::PreTranslateMessage(MSG* message)
{
    const std::optional<char> typed = GetWizardCharacter(*message);
    if (!typed)
        return CDialog::PreTranslateMessage(message);
    EndDialog(IDCANCEL);
    TypeBehind({ &*typed, 1 });
    return true;
}

void CFundHoldDlg::ShowHoldings()
{
    using enum CFigureListCtrl::Content;
    m_pie->SetTitle("基金十大持股情况");
    m_list.TakeOver(List, this,
        { { "序号", 60 }, { "品种代码", 84, Text }, { "品种名称", 120, Text }, { "本期数量", 110 }, { "占基金%", 90 },
            { "上期数量", 110 } });
    const FundBaseRecord* fund = FindFundBase(m_code);
    if (!fund || !IsGiven(fund->size))
        return;
    std::vector<CFigureListCtrl::Row> rows;
    for (const FundHolding& holding : FindFundHoldings(m_code)) {
        const CodeRecord* record = g_stockTable->FindCodeRecordAnyMarket(holding.code);
        const std::string name(record ? text::Field(record->name) : holding.code);
        const double percent = holding.value * 100.0 / fund->size;
        const int place = static_cast<int>(rows.size());
        rows.push_back({ { std::to_string(place + 1), holding.code, name, FormatDecimals(WithoutNoise(holding.shares), 1), Percent(percent),
                             FormatDecimals(WithoutNoise(holding.previousShares), 1) },
            place });
        AddSlice(name, percent);
    }
    if (!rows.empty())
        AddRest();
    m_list.Show(std::move(rows));
}

void CFundHoldDlg::ShowHolders()
{
    using enum CFigureListCtrl::Content;
    constexpr int mostNamed = 9, capitalColumn = 3;
    m_pie->SetTitle("重仓持股基金情况\r\n(以列表中列出的持股总数为基准)");
    m_list.TakeOver(List, this,
        { { "序号", 56 }, { "基金名称", 110, Text }, { "本期持股(万)", 104 }, { "占上市公司%", 104 }, { "占基金净值%", 100 },
            { "上期持股(万)", 104 } },
        { CFigureListCtrl::FundIcon });
    const std::vector<FundHolderEntry> holders = ListFundHolders(m_code);
    double total = 0;
    for (const FundHolderEntry& holder : holders)
        total += holder.shares;
    std::vector<CFigureListCtrl::Row> rows;
    for (const FundHolderEntry& holder : holders) {
        const int place = static_cast<int>(rows.size());
        rows.push_back({ { std::to_string(place + 1), holder.name, FormatDecimals(holder.shares / Wan, 2), Percent(holder.percentOfCapital),
                             Percent(holder.percentOfAssets), FormatDecimals(holder.previousShares / Wan, 2) },
            place });
        if (place < mostNamed && IsGiven(total))
            AddSlice(holder.name, holder.shares * 100 / total);
    }
    if (std::ssize(holders) > mostNamed && IsGiven(total))
        AddRest();
    m_list.Show(std::move(rows), capitalColumn);
}

// ---- The pie

void CFundHoldDlg::AddSlice(const std::string& name, double percent)
{
    const double part = percent > 0 ? std::min(percent, 100.0) : 0;
    const int degrees = std::min(static_cast<int>(std::lround(part * fullCircle / 100)), fullCircle - m_degreesShown);
    m_percentShown += part;
    m_degreesShown += degrees;
    const Slice& slice = m_slices.emplace_back(name + (m_mode == OfFund ? "  " : " ") + Percent(percent) + "%", degrees);
    m_pie->AddSlice(sliceColors[m_namedSlices++], sliceTextColor, slice.degrees, slice.label);
}

void CFundHoldDlg::AddRest()
{
    const char* name = m_mode == OfFund ? "其它  " : "其它 ";
    const Slice& slice = m_slices.emplace_back(name + Percent(std::max(0.0, 100 - m_percentShown)) + "%", fullCircle - m_degreesShown);
    m_pie->AddSlice(restColor, sliceTextColor, slice.degrees, slice.label);
}

void CFundHoldDlg::OnChosen(NMHDR*, LRESULT*)
{
    if (const int place = m_list.GetSelectedData(); place < m_namedSlices)
        m_pie->SetSelected(place);
}
