#include "modules/reportkit/DataTable.h"

#include "platform/base/Text.h"

#include <algorithm>

// A last line without its end is what is left of a file that was cut: its last figure may lack digits, so it is no row.
CDataTable::CDataTable(std::string text) : m_text(std::move(text))
{
    std::string_view rest = m_text;
    for (size_t end = rest.find('\n'); end != rest.npos; end = rest.find('\n')) {
        std::string_view line = rest.substr(0, end);
        rest.remove_prefix(end + 1);
        if (line.ends_with('\r'))
            line.remove_suffix(1);
        if (line.empty())
            continue;
        if (m_fields.empty())
            m_fields = text::Split(line, '\t');
        else
            m_rows.push_back(line);
    }
}

int CDataTable::ColumnOf(std::string_view field) const
{
    const auto found = std::ranges::find(m_fields, field);
    return found == m_fields.end() ? -1 : static_cast<int>(found - m_fields.begin());
}

std::string_view CDataTable::Cell(size_t row, int column) const
{
    std::string_view rest = m_rows[row];
    for (; column > 0; --column) {
        const size_t tab = rest.find('\t');
        if (tab == rest.npos)
            return {};
        rest.remove_prefix(tab + 1);
    }
    return rest.substr(0, rest.find('\t'));
}
