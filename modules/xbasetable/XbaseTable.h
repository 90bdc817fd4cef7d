#pragma once

// Tables in dBase III format, read whole and written back whole. Column names are found in any letter case.

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

class CXbaseTable
{
public:
    struct Column
    {
        std::string name;      // up to 10 bytes
        char type = 'C';       // 'C' text, 'N' number, 'D' date yyyymmdd, 'L' yes or no
        std::uint8_t size = 0; // bytes
        std::uint8_t decimals = 0;
        std::uint16_t at = 0; // within a row; counted by the table
    };

    // What a damaged file announces but doesn't hold is left out. False when it is no table at all; then this one is empty.
    bool Open(std::string_view path);
    bool Parse(std::string bytes);
    static bool IsWhole(std::string_view path); // the file holds all the rows that it announces

    // An empty table of these columns, to be filled; false when they don't make one.
    bool Create(const std::vector<Column>& columns);

    const std::vector<Column>& Columns() const { return m_columns; }
    int FindColumn(std::string_view name) const; // -1 when there is none
    int RowCount() const { return m_rowSize ? static_cast<int>(m_rows.size() / m_rowSize) : 0; }
    bool IsDeleted(int row) const;

    // Without the blanks that fill the field; empty for a row or column that isn't there.
    std::string_view GetField(int row, int column) const; // with its blanks: enough for numbers
    std::string_view GetText(int row, int column) const;
    std::string_view GetText(int row, std::string_view column) const { return GetText(row, FindColumn(column)); }

    // Text is cut to its column at a whole character. A number loses decimals to fit; one that still doesn't is refused.
    bool SetText(int row, int column, std::string_view text);
    bool SetNumber(int row, int column, double number);
    int AppendRow(); // blank; returns its number

    std::string Bytes() const;
    bool Save(std::string_view path) const; // the old or the new file is there at any moment, whole

private:
    char* FieldAt(int row, int column);

    std::string m_header; // as read, with the columns' descriptions
    std::vector<Column> m_columns;
    std::string m_rows;
    size_t m_rowSize = 0;
};
