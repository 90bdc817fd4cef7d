/*
 * Shows the trades of one instrument in a window of its own that stays open beside its owner, one
 * row per record in the order given. Open creates the dialog and hands it to KeepWithWindow. The
 * rows are filled while Create runs, so title and records must already be set by the constructor.
 */
#include "data/formula/test/ProfitDetailDlg.h"

#include "data/formula/test/TestLists.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/StockTable.h"
#include "platform/base/Text.h"

namespace
{

// The order must match that of Columns below, since these values serve as column numbers when the
// rows are filled.
enum Column { TimeColumn, KindColumn, PriceColumn, VolumeColumn, ProfitColumn };
constexpr TestColumn Columns[] = { { "时间", 120 }, { "类型", 60 }, { "价格(元)", 60 }, { "交易量(股)", 80 }, { "收益(元)", 80 } };

const char* GetKindName(int kind)
{
    switch (kind) {
    case TestTradeRecord::ConditionMet: return "满足条件";
    case TestTradeRecord::Buy: return "买入";
    case TestTradeRecord::Sell: return "卖出";
    default: return "清仓";
    }
}

// Funds and B shares move by tenths of a cent. Beside such a price cut to cents, the profit would look wrong.
std::string FormatEventPrice(const TestTradeRecord& record)
{
    constexpr int cents = 2;
    const int decimals = GetPriceDecimals(g_stockTable->GetCodeRecord(record.instrument));
    // At least two decimals, more if the instrument's prices have them: a price of 1.234 with
    // three decimals isn't cut to 1.23.
    return text::Format("%.*f", std::max(decimals, cents), static_cast<double>(record.price));
}

// As wide as the date alone.
std::string FormatEventTime(const TestTradeRecord& record)
{
    // Midnight stands for a record without a time, which gets the date alone. 9:35 on 5 March 2024
    // becomes "24-03-05 09:35".
    if (record.hour == 0 && record.minute == 0)
        return FormatEventDate(record);
    return text::Format("%02d-%02d-%02d %02d:%02d", record.year % 100, record.month, record.day, record.hour, record.minute);
}

} // namespace

std::string FormatEventDate(const TestTradeRecord& record) { return text::Format("%d年%d月%d日", record.year, record.month, record.day); }

CProfitDetailDlg::CProfitDetailDlg(CWnd* owner, std::string title, TestTradeRecords records)
    : CDialog(IDD, owner), m_title(std::move(title)), m_records(std::move(records))
{}

void CProfitDetailDlg::Open(CWnd* owner, std::string title, TestTradeRecords records)
{
    auto dialog = std::make_unique<CProfitDetailDlg>(owner, std::move(title), std::move(records));
    // If creation fails, the unique_ptr destroys the dialog on return. Otherwise ownership passes
    // on below, and the dialog outlives this call.
    if (!dialog->Create(IDD, owner))
        return;
    dialog->ShowWindow(SW_SHOW);
    KeepWithWindow(std::move(dialog));
}

void CProfitDetailDlg::DoDataExchange(CDataExchange* exchange) { DDX_Control(exchange, EventList, m_list); }

bool CProfitDetailDlg::OnInitDialog()
{
    // The base class attaches m_list through DoDataExchange, so the list can't be used before this
    // call.
    CDialog::OnInitDialog();
    m_list.SetExtendedStyle(LVS_EX_FULLROWSELECT | LVS_EX_GRIDLINES);
    for (const TestColumn& column : Columns)
        AppendColumn(m_list, column);
    SetRowIcon(m_list, InstrumentIcon);
    SetWindowText(m_title + "交易明细");
    FillRows();
    return true;
}

void CProfitDetailDlg::FillRows()
{
    for (const TestTradeRecord& record : m_records) {
        const int row = m_list.InsertItem(m_list.GetItemCount(), FormatEventTime(record), 0);
        m_list.SetItemText(row, KindColumn, GetKindName(record.kind));
        m_list.SetItemText(row, PriceColumn, FormatEventPrice(record));
        // A volume of zero leaves its cell empty, and so does a profit smaller than Negligible in
        // either direction, instead of showing a zero.
        if (record.volume != 0)
            m_list.SetItemText(row, VolumeColumn, std::to_string(record.volume));
        if (std::fabs(record.profit) >= Negligible)
            m_list.SetItemText(row, ProfitColumn, text::Format("%.2f", static_cast<double>(record.profit)));
    }
}
