#include "modules/reportkit/DataEngine.h"

#include "modules/reportkit/Query.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <thread>
#include <unordered_set>

namespace
{

constexpr std::string_view EmptyChoice = "-1";
constexpr size_t ProgressSteps = 10;
constexpr std::chrono::milliseconds Pause(50);

// A query with the places of its fields in one table.
class CTableScan
{
public:
    CTableScan(const CDataTable& table, const Query& query, std::span<const FilterPair> filters) : m_table(table), m_query(query)
    {
        for (const FilterPair& filter : filters)
            m_filters.push_back({ Find(text::Format("T%03d", filter.field)), ValuesOf(filter.values) });
        for (const QueryCondition& condition : query.conditions)
            m_conditions.push_back({ Find(condition.field), &condition });
        for (const std::string& field : query.fields)
            m_selected.push_back(Find(field));
        for (size_t column = 0; query.fields.empty() && column < table.Fields().size(); ++column)
            m_selected.push_back(static_cast<int>(column));
        if (!query.orderField.empty())
            m_orderColumn = Find(query.orderField);
    }

    const std::string& MissingField() const { return m_missingField; }
    const std::vector<int>& Selected() const { return m_selected; }

    std::vector<size_t> Rows(const CDataEngine::Progress& progress) const
    {
        std::vector<size_t> rows;
        size_t row = 0;
        for (size_t step = 1; step <= ProgressSteps; ++step) {
            for (const size_t end = m_table.RowCount() * step / ProgressSteps; row < end; ++row) {
                if (Matches(row))
                    rows.push_back(row);
            }
            if (progress && !progress(static_cast<int>(100 * step / ProgressSteps)))
                return {};
        }
        if (m_orderColumn >= 0)
            Sort(rows);
        if (m_query.page)
            KeepPage(rows, *m_query.page);
        return rows;
    }

private:
    struct Filter
    {
        int column;
        std::unordered_set<std::string_view> values;
    };
    struct Condition
    {
        int column;
        const QueryCondition* test;
    };

    static std::unordered_set<std::string_view> ValuesOf(std::string_view list)
    {
        if (list == EmptyChoice)
            return {};
        const auto pieces = text::Split(list, ',');
        std::unordered_set<std::string_view> values(pieces.begin(), pieces.end());
        values.erase("");
        return values;
    }

    static void KeepPage(std::vector<size_t>& rows, const Query::Page& page)
    {
        rows.erase(rows.begin(), rows.begin() + static_cast<std::ptrdiff_t>(std::min(page.index * page.rows, rows.size())));
        rows.resize(std::min(page.rows, rows.size()));
    }

    int Find(const std::string& field)
    {
        const int column = m_table.ColumnOf(field);
        if (column < 0)
            m_missingField = field;
        return column;
    }

    bool Matches(size_t row) const
    {
        for (const Condition& condition : m_conditions) {
            if (!condition.test->IsMetBy(m_table.Cell(row, condition.column)))
                return false;
        }
        return std::ranges::all_of(
            m_filters, [&](const Filter& filter) { return filter.values.contains(m_table.Cell(row, filter.column)); });
    }

    // Texts by their bytes, then numbers by their value.
    void Sort(std::vector<size_t>& rows) const
    {
        const auto keyOf = [this](size_t row) {
            const std::string_view cell = m_table.Cell(row, m_orderColumn);
            return std::pair(NumberIn(cell), cell);
        };
        if (m_query.isDescending)
            std::ranges::stable_sort(rows, std::greater(), keyOf);
        else
            std::ranges::stable_sort(rows, std::less(), keyOf);
    }

    const CDataTable& m_table;
    const Query& m_query;
    std::vector<Filter> m_filters;
    std::vector<Condition> m_conditions;
    std::vector<int> m_selected;
    int m_orderColumn = -1;
    std::string m_missingField;
};

} // namespace

QueryAnswer CDataEngine::Ask(std::string_view queryText, std::span<const FilterPair> filters, const Progress& progress)
{
    if (progress && !Wait(progress))
        return {};
    const std::optional<Query> query = ParseQuery(queryText);
    if (!query)
        return { .failure = "查询语句不合法: " + std::string(queryText) };
    const auto table = Open(query->table);
    if (!table)
        return { .failure = text::Format("无法读取数据表%d", query->table) };
    const CTableScan scan(*table, *query, filters);
    if (!scan.MissingField().empty())
        return { .failure = text::Format("数据表%d没有字段%s", query->table, scan.MissingField().c_str()) };
    return { table, scan.Rows(progress), scan.Selected() };
}

bool CDataEngine::Wait(const Progress& progress)
{
    for (; m_patience > 0; m_patience -= Pause.count()) {
        if (!progress(0))
            return false;
        std::this_thread::sleep_for(Pause);
    }
    return true;
}

std::string CDataEngine::PathOf(int number) const
{
    const std::string name = std::to_string(number) + ".txt";
    const auto delivered = files::GetEntry(m_folders[0] + name), fetched = files::GetEntry(m_folders[1] + name);
    const bool isNewer = !m_folders[1].empty() && fetched && (!delivered || fetched->modified >= delivered->modified);
    return m_folders[isNewer] + name;
}

std::vector<int> CDataEngine::Numbers() const
{
    std::vector<int> numbers;
    for (const files::Entry& file : files::Find(m_folders[0] + "*.txt")) {
        if (const int number = text::ToInt(file.name); file.name == std::to_string(number) + ".txt")
            numbers.push_back(number);
    }
    return numbers;
}

std::shared_ptr<const CDataTable> CDataEngine::Open(int number)
{
    const std::string path = PathOf(number);
    const std::optional<files::Entry> file = files::GetEntry(path);
    if (!file)
        return nullptr;

    const std::lock_guard guard(m_lock);
    KeptTable& kept = m_tables[number];
    if (kept.table && kept.path == path && kept.file.size == file->size && kept.file.modified == file->modified)
        return kept.table;
    std::optional<std::string> bytes = files::Read(path);
    kept = { path, *file, bytes ? std::make_shared<const CDataTable>(std::move(*bytes)) : nullptr };
    return kept.table;
}
