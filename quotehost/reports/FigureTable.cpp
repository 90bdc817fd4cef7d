/*
 * Turns cells, figures and indicator places into the text of report files. Tables are lines of
 * cells parted by tabs under a head of field names, and CFigureTable builds its rows and files
 * from these functions. The indicator list grows element by element in one string, which File
 * wraps in its XML frame without using it up.
 */
#include "quotehost/reports/FigureTable.h"

#include "modules/api/ReportTables.h"
#include "platform/base/Decimals.h"
#include "platform/base/Text.h"

#include <cmath>

namespace
{

std::string AttributesText(const CIndicatorFile::Attributes& attributes)
{
    std::string all;
    for (const auto& [name, value] : attributes)
        all += text::Format(" %s=\"%s\"", name, text::Replace(text::Replace(value, ">", "&gt;"), "<", "&lt;").c_str());
    return all;
}

} // namespace

std::string FieldName(int field) { return text::Format("T%03d", field); }

// This is where NoFigure becomes an empty cell; an infinite value ends the same way.
std::string FigureText(double value, int decimals) { return std::isfinite(value) ? text::Fixed(value, decimals) : std::string(); }

std::string RowText(std::initializer_list<std::string_view> cells)
{
    std::string row;
    for (const std::string_view cell : cells)
        row.append(cell) += '\t';
    // The tab after the last cell becomes the line end, which CFigureTable turns back into a tab
    // when figures follow. At least one cell is needed, as an empty string has no last character.
    row.back() = '\n';
    return row;
}

std::string HeadText(std::span<const int> fields)
{
    std::string head;
    for (const int field : fields)
        head += FieldName(field) + '\t';
    head.back() = '\n';
    return head;
}

CMarketFiles::NamedFile TableFile(int table, std::string text)
{
    return { text::Replace(ReportTableFolder, "\\", "/") + std::to_string(table) + ".txt", std::move(text) };
}

void CIndicatorFile::Add(std::span<const IndicatorPlace> places, const Attributes& further)
{
    for (const IndicatorPlace& place : places) {
        const Attributes common = {
            { "key", place.name },
            { "title", place.name },
            { "table", std::to_string(place.table) },
            { "field", FieldName(place.field) },
            { "type", std::to_string(static_cast<int>(place.type)) },
            { "keyField", FieldName(1) },
            { "decimals", std::to_string(place.decimals) },
        };
        // The common attributes go first, since their positions count; further ones follow in the
        // order given.
        m_elements += "    <Index" + AttributesText(common) + AttributesText(further) + "/>\r\n";
    }
}

void CIndicatorFile::AddGroup(std::string_view title, std::span<const IndicatorPlace> places, const Attributes& further)
{
    m_elements += "  <Group" + AttributesText({ { "name", std::string(title) }, { "open", "1" } }) + ">\r\n";
    Add(places, further);
    m_elements += "  </Group>\r\n";
}

CMarketFiles::NamedFile CIndicatorFile::File(std::string name) const
{
    const std::string declaration = "<?xml version=\"1.0\" encoding=\"GB2312\" standalone=\"yes\" ?>\r\n";
    return { std::move(name), declaration + "<Indexes>\r\n" + m_elements + "</Indexes>\r\n" };
}
