#include "data/store/reference/FinanceBase.h"

#include "data/records/FinanceTable.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/ShellServices.h"
#include "data/store/table/StockTable.h"
#include "modules/api/IsGiven.h"
#include "modules/xbasetable/XbaseTable.h"
#include "platform/base/Text.h"

#include <cmath>
#include <unordered_map>

constexpr float WholeYear = 12;

// The table has money in thousands, the program in ten thousands.
constexpr int FirstMoneyFigure = 7;
constexpr int LastMoneyFigure = 27;

template <typename Handle>
static void EachRecord(Handle handle)
{
    const int count = g_stockTable->GetCount(MainCount);
    for (int index = 0; index < count; ++index)
        handle(*g_stockTable->GetCodeRecord(index));
}

void ResetBaseFields(CodeRecord& record)
{
    record.amountFactor = 1;
    record.reportMonths = WholeYear;
    record.flowHeaderTime = record.flowRecordTime = 0;
    record.alarmState = record.secondAlarmState = 0;
    record.activity = record.activityRest = 0;
}

void ResetBaseFields()
{
    EachRecord([](CodeRecord& record) { ResetBaseFields(record); });
}

// The columns of the table that a file really has.
class CFinanceRows
{
public:
    explicit CFinanceRows(const CXbaseTable& table) : m_table(table)
    {
        for (int i = 0; i < FinanceFigureCount; ++i)
            m_figures[i] = table.FindColumn(FinanceColumns[FirstFinanceFigure + i].name);
    }

    void Read(int row, CodeRecord& record) const
    {
        const auto number = [&](int column) { return static_cast<float>(text::ToDouble(m_table.GetField(row, column))); };
        const auto integer = [&](int column) { return text::ToInt(m_table.GetField(row, column)); };
        record.floatShares = number(m_floatShares);
        record.financeDate = integer(m_date);
        record.listingDate = integer(m_listed);
        record.region = static_cast<std::int16_t>(integer(m_region));
        record.industry = static_cast<std::int16_t>(integer(m_industry));
        const float months = number(m_months);
        record.reportMonths = IsGiven(months) ? months : WholeYear;
        for (int i = 0; i < FinanceFigureCount; ++i)
            record.figures[i] = number(m_figures[i]) * (i >= FirstMoneyFigure && i <= LastMoneyFigure ? 0.1f : 1.0f);
    }

    CodeRecord* FindRecord(int row) const
    {
        const int market = m_market < 0 ? -1 : text::ToInt(m_table.GetText(row, m_market));
        CodeRecord* record = g_stockTable->FindCodeRecord(text::Trim(m_table.GetText(row, m_code)), market);
        return record && record->market <= Shanghai ? record : nullptr;
    }

private:
    const CXbaseTable& m_table;
    int m_code = m_table.FindColumn("GPDM"), m_market = m_table.FindColumn("SC"), m_floatShares = m_table.FindColumn("LTAG");
    int m_date = m_table.FindColumn("GXRQ"), m_listed = m_table.FindColumn("SSDATE"), m_region = m_table.FindColumn("DY");
    int m_industry = m_table.FindColumn("HY"), m_months = m_table.FindColumn("ZBNB");
    int m_figures[FinanceFigureCount];
};

// In percent. The table has last year's figure, still in thousands, where the record keeps the growth.
static float Growth(float current, float lastYear)
{
    lastYear *= 0.1f;
    if (!IsGiven(std::fabs(lastYear)) || !IsGiven(std::fabs(current)))
        return 0;
    return (current - lastYear) * 100 / (IsGiven(lastYear) ? lastYear : std::fabs(current));
}

static void Correct(CodeRecord& record)
{
    FinanceFigures& finance = record.finance;
    finance.profitGrowth = Growth(finance.netProfit, finance.profitGrowth);
    finance.revenueGrowth = Growth(finance.mainRevenue, finance.revenueGrowth);
    finance.longTermLiabilities = 0;
    finance.longTermInvestment *= 10; // holds the number of shareholders, which was scaled like money
    if (!IsGiven(record.floatShares))
        record.floatShares = 0;
    if (!IsGiven(finance.totalShares))
        finance.totalShares = 0;
    if (!IsBondKind(GetCodeKind(record.market, record.code)))
        return;
    record.region = record.industry = 0;
    record.financeDate = record.listingDate = 0;
    finance = {};
    record.reportMonths = 0;
}

void LoadBaseDbf()
{
    const std::string path = g_strUserPath + "hq_cache\\base.dbf";
    CXbaseTable table;
    if (!table.Open(path)) {
        files::Delete(path); // the next login brings it anew
        ShowMessageBox(0, "打开base.dbf文件失败!", MB_ICONWARNING);
        return;
    }
    EachRecord([](CodeRecord& record) { record.floatShares = 0; });
    const CFinanceRows rows(table);
    for (int row = 0; row < table.RowCount(); ++row) {
        CodeRecord* record = table.IsDeleted(row) ? nullptr : rows.FindRecord(row);
        if (record && !IsGiven(record->floatShares)) // the first row of an instrument counts
            rows.Read(row, *record);
    }
    EachRecord(Correct);
}

static const bool s_isRegistered = CStockTable::AddLoadStep(CStockTable::LoadStage::CodeTables, 10, [](CStockTable&) {
    ResetBaseFields();
    LoadBaseDbf();
});

// Saving

static std::string InstrumentOf(std::string_view market, std::string_view code)
{
    return std::string(market.substr(0, 1)) + std::string(code.substr(0, 6));
}

static void CreateBaseTable(CXbaseTable& table)
{
    std::vector<CXbaseTable::Column> columns;
    for (const auto& [name, type, size, decimals] : FinanceColumns)
        columns.push_back({ name, type, size, decimals });
    table.Create(columns);
}

bool SaveBaseDbfRows(std::span<const CodeRecord* const> records)
{
    const std::string path = g_strUserPath + "hq_cache\\base.dbf";
    CXbaseTable table;
    if (!table.Open(path))
        CreateBaseTable(table);
    const int market = table.FindColumn("SC"), code = table.FindColumn("GPDM");
    std::unordered_map<std::string, int> rows;
    for (int row = 0; row < table.RowCount(); ++row) {
        if (!table.IsDeleted(row))
            rows.emplace(InstrumentOf(table.GetText(row, market), text::Trim(table.GetText(row, code))), row);
    }
    int figures[FinanceFigureCount];
    for (int i = 0; i < FinanceFigureCount; ++i)
        figures[i] = table.FindColumn(FinanceColumns[FirstFinanceFigure + i].name);
    const int shares = table.FindColumn("LTAG"), date = table.FindColumn("GXRQ"), listed = table.FindColumn("SSDATE"),
              region = table.FindColumn("DY");
    const int industry = table.FindColumn("HY"), months = table.FindColumn("ZBNB");

    for (const CodeRecord* record : records) {
        const std::string number = std::to_string(record->market);
        const auto [found, isNew] = rows.emplace(InstrumentOf(number, text::Field(record->code)), -1);
        if (isNew) {
            found->second = table.AppendRow();
            table.SetText(found->second, market, number);
            table.SetText(found->second, code, text::Field(record->code));
        }
        const int row = found->second;
        table.SetNumber(row, shares, record->floatShares);
        table.SetNumber(row, date, record->financeDate);
        table.SetNumber(row, listed, record->listingDate);
        table.SetNumber(row, region, record->region);
        table.SetNumber(row, industry, record->industry);
        table.SetNumber(row, months, record->reportMonths);
        for (int i = 0; i < FinanceFigureCount; ++i)
            table.SetNumber(row, figures[i], record->figures[i]);
    }
    return table.Save(path);
}
