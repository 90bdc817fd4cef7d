#pragma once

// One table of the report engine, as it lies in its file. Rows are cut into cells only when a query looks at them.

#include <string>
#include <string_view>
#include <vector>

class CDataTable
{
public:
    explicit CDataTable(std::string text);
    CDataTable(const CDataTable&) = delete;
    CDataTable& operator=(const CDataTable&) = delete;

    const std::vector<std::string_view>& Fields() const { return m_fields; }
    int ColumnOf(std::string_view field) const; // -1: there is none

    size_t RowCount() const { return m_rows.size(); }
    std::string_view Cell(size_t row, int column) const; // empty behind the end of a short row

private:
    std::string m_text;
    std::vector<std::string_view> m_fields;
    std::vector<std::string_view> m_rows;
};
