#include "data/store/blocks/Marks.h"

#include "data/store/settings/FastIni.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/ShellServices.h"
#include "data/store/table/StockTable.h"
#include "platform/base/Files.h"
#include "platform/base/Ini.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <span>

static std::string MarkFile() { return g_strUserPath + "mark.dat"; }

static std::string MarkKey(const CodeRecord& record)
{
    const std::string code(text::Field(record.code));
    return text::Format(record.index >= FirstExtendedIndex ? "%02d#%s" : "%02d%s", record.market, code.c_str());
}

// Without a file no instrument has a mark, whatever the code tables remember.
static void SetMarks(std::span<CodeRecord> records, const CFastIni& marks, bool isLoaded)
{
    for (CodeRecord& record : records)
        record.mark = static_cast<std::uint8_t>(isLoaded ? std::clamp(marks.GetProfileInt("MARK", MarkKey(record), 0), 0, TextMark) : 0);
}

void CStockTable::LoadMarks()
{
    CFastIni marks(1);
    const bool isLoaded = marks.Load(MarkFile());
    for (MarketRows& rows : m_markets)
        SetMarks(std::span(rows.codes).first(static_cast<size_t>(rows.codeCount)), marks, isLoaded);
}

void CStockTable::LoadDsMarks()
{
    CFastIni marks(1);
    const bool isLoaded = marks.Load(MarkFile());
    SetMarks(m_dsCodes, marks, isLoaded);
}

static bool WriteMark(CodeRecord& record, int mark, std::optional<std::string_view> tip)
{
    ini::CBatch batch(MarkFile());
    const bool isTaken = ini::SetInt(MarkFile(), "MARK", MarkKey(record), mark)
        && (!tip || ini::SetText(MarkFile(), "TIP", MarkKey(record), text::Replace(*tip, "\r\n", "#$")));
    if (!batch.Commit() || !isTaken) {
        ShowMessageBox(0, "标记不能存盘!\n" + files::LastErrorText(), MB_ICONWARNING);
        return false;
    }
    record.mark = static_cast<std::uint8_t>(mark);
    return true;
}

bool WriteCodeMark(CodeRecord* record, int mark) { return record && WriteMark(*record, std::clamp(mark, 0, TextMark), {}); }

bool WriteCodeTip(CodeRecord* record, std::string_view tip) { return record && WriteMark(*record, TextMark, tip); }

std::optional<std::string> GetCodeTipText(const CodeRecord* record, bool withHeader)
{
    if (!record || record->mark != TextMark)
        return std::nullopt;
    const std::string tip = text::Replace(ini::GetText(MarkFile(), "TIP", MarkKey(*record), text::Field(record->name)), "#$", "\r\n");
    if (!withHeader)
        return tip;
    return std::string(text::Field(record->name)) + "(" + std::string(text::Field(record->code)) + ")标记文字(选中品种按Ctrl+Q修改)\r\n"
        + tip;
}

const char* GetMarkSymbol(int mark)
{
    constexpr const char* Symbols[] = { "", "①", "②", "③", "④", "⑤", "⑥", "T" };
    return mark > 0 && mark <= TextMark ? Symbols[mark] : "";
}
