/*
 * Keeps the user's marks in the code records and in mark.dat. A change goes into the record and
 * into s_owedMarks first, then WriteOwedMarks tries to bring all owed marks to the file and
 * forgets them once that succeeds. Loading and reading ask the owed marks before the file, so a
 * refused write doesn't bring an old mark back.
 */
#include "data/store/blocks/Marks.h"

#include "data/store/settings/FastIni.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/SettingsFile.h"
#include "data/store/table/StockTable.h"
#include "platform/base/Ini.h"
#include "platform/base/IniDocument.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <map>
#include <span>

static std::string MarkFile() { return g_strUserPath + "mark.dat"; }

static std::string MarkKey(const CodeRecord& record)
{
    const std::string code(text::Field(record.code));
    // Market 0 with code 000001 gives "00000001", an extended instrument of market 31 with code
    // 00700 gives "31#00700". The file is searched by these keys, so another format would lose the
    // marks already stored.
    return text::Format(record.index >= FirstExtendedIndex ? "%02d#%s" : "%02d%s", record.market, code.c_str());
}

// A mark that could not be written yet, as the disk refused it. Kept by the instrument's key.
struct OwedMark
{
    int mark = 0;
    // Without a value, the text in the file is left as it is.
    std::optional<std::string> tip; // as the file keeps it
};
static std::map<std::string, OwedMark> s_owedMarks;

static const OwedMark* FindOwedMark(const CodeRecord& record)
{
    // The test for an empty map saves building a key for each record while the tables load.
    const auto found = s_owedMarks.empty() ? s_owedMarks.end() : s_owedMarks.find(MarkKey(record));
    return found == s_owedMarks.end() ? nullptr : &found->second;
}

static bool WriteOwedMarks()
{
    if (s_owedMarks.empty())
        return true;
    ini::CBatch batch(MarkFile());
    bool areTaken = true;
    // &= doesn't stop at a failure, so each mark is tried. Within one mark, the text is written
    // just when the number was accepted.
    for (const auto& [key, owed] : s_owedMarks)
        areTaken &=
            ini::SetInt(MarkFile(), "MARK", key, owed.mark) && (!owed.tip || ini::SetText(MarkFile(), "TIP", key, ini::Quoted(*owed.tip)));
    // After any failure the whole map stays. Writing a mark again that did reach the file does no
    // harm, as it sets the same value.
    if (!batch.Commit() || !areTaken)
        return false;
    s_owedMarks.clear();
    return true;
}

static const SettingsFile markFile([] { s_owedMarks.clear(); }, WriteOwedMarks);

// Without a file no instrument has a mark, whatever the code tables remember.
static void SetMarks(std::span<CodeRecord> records, const CFastIni& marks, bool isLoaded)
{
    for (CodeRecord& record : records) {
        // Clamps before the cast to a byte: a stored 12 becomes 7, a negative number 0.
        const int stored = isLoaded ? std::clamp(marks.GetProfileInt("MARK", MarkKey(record), 0), 0, TextMark) : 0;
        const OwedMark* owed = FindOwedMark(record);
        record.mark = static_cast<std::uint8_t>(owed ? owed->mark : stored);
    }
}

void CStockTable::LoadMarks()
{
    CFastIni marks(1);
    const bool isLoaded = marks.Load(MarkFile());
    // Only the first codeCount rows take part, as the vector may be longer than that.
    for (MarketRows& rows : m_markets)
        SetMarks(std::span(rows.codes).first(static_cast<size_t>(rows.codeCount)), marks, isLoaded);
}

void CStockTable::LoadDsMarks()
{
    CFastIni marks(1);
    const bool isLoaded = marks.Load(MarkFile());
    SetMarks(m_dsCodes, marks, isLoaded);
}

// Returns the owed entry so that WriteCodeTip can add its text. The reference ends when
// WriteOwedMarks clears the map. A text that is still owed survives a change of the number.
static OwedMark& SetMark(CodeRecord& record, int mark)
{
    mark = std::clamp(mark, 0, TextMark);
    record.mark = static_cast<std::uint8_t>(mark);
    OwedMark& owed = s_owedMarks[MarkKey(record)];
    owed.mark = mark;
    return owed;
}

bool WriteCodeMark(CodeRecord* record, int mark)
{
    if (!record)
        return false;
    SetMark(*record, mark);
    WriteOwedMarks();
    return true;
}

bool WriteCodeTip(CodeRecord* record, std::string_view tip)
{
    if (!record)
        return false;
    // An entry of the file is a single line, so line breaks are stored as "#$": two lines a and b
    // become "a#$b". GetCodeTipText turns them back.
    SetMark(*record, TextMark).tip = text::Replace(tip, "\r\n", "#$");
    WriteOwedMarks();
    return true;
}

void WriteCodeMarks(std::span<const std::int16_t> indexes, int mark)
{
    for (const int index : indexes) {
        if (CodeRecord* record = g_stockTable->GetCodeRecord(index))
            SetMark(*record, mark);
    }
    WriteOwedMarks();
}

std::optional<std::string> GetCodeTipText(const CodeRecord* record, bool withHeader)
{
    constexpr size_t longestTip = 1000;
    if (!record || record->mark != TextMark)
        return std::nullopt;
    const OwedMark* owed = FindOwedMark(*record);
    // An owed text comes first, then the file, and the instrument's name where neither has one.
    const std::string kept = owed && owed->tip ? *owed->tip : ini::GetText(MarkFile(), "TIP", MarkKey(*record), text::Field(record->name));
    const std::string tip = text::Replace(kept, "#$", "\r\n");
    if (!withHeader)
        return tip;
    return std::string(text::Field(record->name)) + "(" + std::string(text::Field(record->code)) + ")标记文字(选中品种按Ctrl+Q修改)\r\n"
        + std::string(text::Cut(tip, longestTip));
}

const char* GetMarkSymbol(int mark)
{
    constexpr const char* Symbols[] = { "", "①", "②", "③", "④", "⑤", "⑥", "T" };
    // The mark is the position in the table, so the table needs TextMark + 1 entries. Marks
    // outside 1 to 7 give an empty string.
    return mark > 0 && mark <= TextMark ? Symbols[mark] : "";
}
