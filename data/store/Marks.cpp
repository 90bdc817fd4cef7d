#include "data/store/Marks.h"

#include "data/store/GlobalState.h"
#include "data/store/StockTable.h"
#include "platform/base/Ini.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <unordered_map>

static std::string MarkFile() { return g_strUserPath + "mark.dat"; }

static std::string MarkKey(const CodeRecord& record)
{
    const std::string code(text::Field(record.code));
    return text::Format(record.index >= FirstExtendedIndex ? "%02d#%s" : "%02d%s", record.market, code.c_str());
}

// The INI's names don't know letter case.
static std::unordered_map<std::string, int> ReadMarks()
{
    std::unordered_map<std::string, int> marks;
    for (const ini::Entry& entry : ini::Entries(MarkFile(), "MARK"))
        marks.emplace(text::Upper(entry.key), std::clamp(text::ToInt(entry.value), 0, TextMark));
    return marks;
}

static void SetMark(CodeRecord& record, const std::unordered_map<std::string, int>& marks)
{
    const auto found = marks.empty() ? marks.end() : marks.find(text::Upper(MarkKey(record)));
    record.mark = static_cast<std::uint8_t>(found == marks.end() ? 0 : found->second);
}

void CStockTable::LoadMarks()
{
    const auto marks = ReadMarks();
    for (MarketRows& rows : m_markets)
    {
        for (int row = 0; row < rows.codeCount; ++row)
            SetMark(rows.codes[row], marks);
    }
}

void CStockTable::LoadDsMarks()
{
    const auto marks = ReadMarks();
    for (CodeRecord& record : m_dsCodes)
        SetMark(record, marks);
}

void WriteCodeMark(CodeRecord* record, int mark)
{
    if (!record)
        return;
    record->mark = static_cast<std::uint8_t>(std::clamp(mark, 0, TextMark));
    ini::SetInt(MarkFile(), "MARK", MarkKey(*record), record->mark);
}

void WriteCodeTip(CodeRecord* record, std::string_view tip)
{
    if (!record)
        return;
    WriteCodeMark(record, TextMark);
    ini::SetText(MarkFile(), "TIP", MarkKey(*record), text::Replace(tip, "\r\n", "#$"));
}

std::optional<std::string> GetCodeTipText(const CodeRecord* record, bool withHeader)
{
    if (!record || record->mark != TextMark)
        return std::nullopt;
    const std::string tip = text::Replace(ini::GetText(MarkFile(), "TIP", MarkKey(*record), text::Field(record->name)), "#$", "\r\n");
    if (!withHeader)
        return tip;
    return std::string(text::Field(record->name)) + "(" + std::string(text::Field(record->code)) + ")标记文字(选中品种按Ctrl+Q修改)\r\n" + tip;
}

const char* GetMarkSymbol(int mark)
{
    constexpr const char* Symbols[] = { "", "①", "②", "③", "④", "⑤", "⑥", "T" };
    return mark > 0 && mark <= TextMark ? Symbols[mark] : "";
}
