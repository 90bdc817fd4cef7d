/*
 * Saves a table of lines and tabs either as it stands or as a spreadsheet in XML, depending on the
 * ending of the path. For a sheet the text is split into rows and cells, and each cell is judged
 * to be a number or a text. The XML is put together in GBK like other text in memory and becomes
 * UTF-8 in one step at the end.
 */
#include "platform/base/Sheet.h"

#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/base/XmlText.h"

#include <charconv>

namespace
{

constexpr char xmlHead[] = R"(<?xml version="1.0" encoding="UTF-8"?>
<?mso-application progid="Excel.Sheet"?>
<Workbook xmlns="urn:schemas-microsoft-com:office:spreadsheet" xmlns:ss="urn:schemas-microsoft-com:office:spreadsheet">
)";

// The whole text has to be a plain decimal: 12.5 and -0.5 pass, 1e5 and 12% don't. A leading zero
// without a point marks a code, so 000001 stays a text and keeps its zeros.
std::optional<double> NumberIn(std::string_view text)
{
    const std::string_view digits = text.substr(text.starts_with('-'));
    const bool isCode = digits.size() > 1 && digits[0] == '0' && digits[1] != '.';
    double number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number, std::chars_format::fixed);
    const bool isNumber =
        !digits.empty() && digits[0] >= '0' && digits[0] <= '9' && error == std::errc() && end == text.data() + text.size();
    return isNumber && !isCode ? std::optional(number) : std::nullopt;
}

SheetCell CellOf(std::string_view written)
{
    constexpr std::string_view begin = "=\"";
    const std::string_view shown = text::Trim(written);
    if (shown.size() > begin.size() && shown.starts_with(begin) && shown.ends_with('"'))
        return { text::Replace(shown.substr(begin.size(), shown.size() - begin.size() - 1), "\"\"", "\""), {} };
    return { std::string(shown), NumberIn(shown) };
}

} // namespace

std::string MakeSheet(std::string_view name, const std::vector<std::vector<SheetCell>>& rows)
{
    std::string xml = std::string(xmlHead) + "<Worksheet ss:Name=\"" + EscapeXml(name) + "\"><Table>\n";
    for (const auto& cells : rows) {
        xml += "<Row>";
        for (const SheetCell& cell : cells) {
            // Fifteen digits leave out the binary remainder: a sum of 0.30000000000000004 is
            // written as 0.3.
            const std::string value = cell.number ? text::Format("%.15g", *cell.number) : EscapeXml(cell.text);
            const std::string type = cell.number ? "Number" : "String";
            // An empty cell is written too, else the cells after it would move one column to the
            // left.
            xml += value.empty() ? "<Cell/>" : "<Cell><Data ss:Type=\"" + type + "\">" + value + "</Data></Cell>";
        }
        xml += "</Row>\n";
    }
    return text::ToUtf8(xml + "</Table></Worksheet>\n</Workbook>\n");
}

bool WriteTable(std::string_view path, std::string_view table)
{
    if (!text::Lower(path).ends_with(".xls"))
        return files::Replace(path, table);
    std::vector<std::vector<SheetCell>> rows;
    for (const std::string_view line : text::Split(text::TrimRight(table), '\n')) {
        std::vector<SheetCell>& row = rows.emplace_back();
        // Trimming takes the \r of a line end, and with it the empty cells at the end of the row.
        for (const std::string_view cell : text::Split(text::TrimRight(line), '\t'))
            row.push_back(CellOf(cell));
    }
    return files::Replace(path, MakeSheet("数据", rows));
}
