// The second half of the configuration tables: indexes, rules of the market, signals.

#include "data/store/reference/ConfigTables.h"

#include "data/store/settings/GlobalState.h"
#include "data/store/NumberText.h"
#include "data/store/table/StockTable.h"
#include "data/store/blocks/SystemBlocks.h"
#include "data/store/table/TradingTime.h"
#include "platform/base/Files.h"
#include "platform/base/Ini.h"
#include "platform/base/Reader.h"
#include "platform/base/Text.h"

#include <algorithm>

// The fields of one line between "|", from 1.
class CFields
{
public:
    explicit CFields(std::string_view line) : m_fields(text::Split(TrimBlank(line), '|')) {}
    std::string_view Text(size_t number) const { return number <= m_fields.size() ? m_fields[number - 1] : std::string_view(); }
    int Int(size_t number) const { return text::ToInt(text::Trim(Text(number))); }
    float Float(size_t number) const { return static_cast<float>(text::ToDouble(text::Trim(Text(number)))); }

private:
    std::vector<std::string_view> m_fields;
};

template <typename Handle>
static void EachLine(const std::string& path, Handle handle)
{
    CFile file(path, CFile::modeRead | CFile::typeText);
    for (std::string line; file.IsOpen() && file.ReadString(line);) {
        if (!text::Trim(line).empty())
            handle(CFields(line));
    }
}

// Indexes

static void SetIndexBase(const CFields& line)
{
    CodeRecord* record = g_stockTable->FindCodeRecord(line.Text(2), line.Int(1));
    CodeExtraRecord* extra = record ? g_stockTable->GetCodeExtra(record->market, record->index) : nullptr;
    if (!extra)
        return;
    record->finance.totalShares = line.Float(3);
    record->floatShares = line.Float(4);
    for (int i = 0; i < 3; ++i)
        extra->indexBase[i] = line.Float(5 + i);
}

void CConfigTables::LoadIndexFiles()
{
    const std::string folder = g_strUserPath + "hq_cache\\";
    EachLine(folder + "qzvzsbase.cfg", SetIndexBase);

    m_indexes.clear();
    EachLine(folder + "qzvzs.cfg", [this](const CFields& line) {
        IndexConfigRecord index;
        text::SetField(index.name, line.Text(1));
        text::SetField(index.code, line.Text(2));
        index.type = static_cast<std::int16_t>(line.Int(3));
        index.fourth = static_cast<std::int16_t>(line.Int(4));
        index.fifth = static_cast<std::uint8_t>(line.Int(5));
        if (index.type == 1 || index.type == 3)
            index.memberNumber = line.Int(6);
        else
            text::SetField(index.memberText, text::Trim(line.Text(6)));
        m_indexes.push_back(index);
    });

    m_importedIndexes.clear();
    EachLine(folder + "importzs.cfg", [this](const CFields& line) {
        ImportedIndexEntry index;
        text::SetField(index.code, line.Text(1));
        index.second = line.Int(2);
        index.sampleCount = static_cast<std::int16_t>(line.Int(3));
        index.averagePrice = line.Float(4);
        index.averageCapital = line.Float(5);
        index.marketValue = line.Float(6);
        index.share = line.Float(7);
        index.staticEarningsRatio = line.Float(8);
        m_importedIndexes.push_back(index);
    });
}

const IndexConfigRecord* CConfigTables::GetIndexConfig(int position) const
{
    return position >= 0 && position < GetIndexConfigCount() ? &m_indexes[position] : nullptr;
}

const IndexConfigRecord* CConfigTables::FindIndexConfig(std::string_view code) const
{
    const auto found =
        std::find_if(m_indexes.begin(), m_indexes.end(), [code](const IndexConfigRecord& index) { return code == index.code; });
    return found == m_indexes.end() ? nullptr : &*found;
}

const ImportedIndexEntry* CConfigTables::FindImportedIndex(std::string_view code) const
{
    const auto found = std::find_if(
        m_importedIndexes.begin(), m_importedIndexes.end(), [code](const ImportedIndexEntry& index) { return code == index.code; });
    return found == m_importedIndexes.end() ? nullptr : &*found;
}

bool CConfigTables::IsCodeInIndexConfig(const CodeRecord* record, const IndexConfigRecord* index) const
{
    const int codeIndex = record && index ? g_stockTable->GetGlobalIndex(record) : -1;
    if (codeIndex < 0)
        return false;
    const CodeExtraRecord* extra = g_stockTable->GetCodeExtra(record->market, record->index);
    const std::string_view member = index->memberText;
    switch (index->type) {
    case 1: return record->industry == index->memberNumber;
    case 2: return extra && !member.empty() && text::Field(extra->industryCode).starts_with(member);
    case 3: return record->region == index->memberNumber;
    case 4: return IsInConceptBlock(member, codeIndex);
    case 5: return IsInStyleBlock(member, codeIndex);
    case 8: return extra && !member.empty() && text::Field(extra->secondClassCode).starts_with(member.substr(0, 4));
    default: return false;
    }
}

void CConfigTables::LoadRules()
{
    const std::string file = g_strUserPath + "hq_cache\\hqrule.dat";
    m_growthBoardLimit = static_cast<float>(text::ToDouble(ini::GetText(file, "RULE", "CYBZDRatio", "0.10")));
    m_threeDecimalBonds = ini::GetInt(file, "RULE", "SHGZ_XS3") != 0;
}

// Signals

static std::vector<ExternSignalRecord> ReadSignals(const char* name)
{
    std::vector<ExternSignalRecord> signals;
    EachLine(g_strUserPath + "signals\\" + name, [&signals](const CFields& line) {
        ExternSignalRecord signal;
        signal.market = static_cast<std::uint8_t>(line.Int(1));
        text::SetField(signal.code, line.Text(2));
        signal.number = line.Int(3);
        text::SetField(signal.text, line.Text(4));
        signal.value = line.Float(5);
        signals.push_back(signal);
    });
    return signals;
}

void CConfigTables::LoadExternSignals()
{
    m_signalsLoaded = true;
    m_systemSignals = ReadSignals("extern_sys.txt");
    m_userSignals = ReadSignals("extern_user.txt");
}

bool CConfigTables::GetExternSignal(const CodeRecord* record, bool system, int number, float& value, std::string& text)
{
    if (!record)
        return false;
    if (!m_signalsLoaded)
        LoadExternSignals();
    for (const ExternSignalRecord& signal : system ? m_systemSignals : m_userSignals) {
        if (signal.number != number || signal.market != record->market || text::Field(record->code) != signal.code)
            continue;
        value = signal.value;
        text = signal.text;
        return true;
    }
    return false;
}

CConfigTables::SignalSlot& CConfigTables::LoadUserSignals(int number, int market, std::string_view code)
{
    auto slot = std::find_if(m_signalSlots.begin(), m_signalSlots.end(),
        [&](const SignalSlot& used) { return used.number == number && used.market == market && used.code == code; });
    if (slot == m_signalSlots.end() || slot->code.empty()) {
        slot = std::min_element(
            m_signalSlots.begin(), m_signalSlots.end(), [](const SignalSlot& a, const SignalSlot& b) { return a.lastUse < b.lastUse; });
        *slot = { number, market, std::string(code), 0, {} };
    }
    slot->lastUse = GetTimeHHMMSS();
    if (!slot->records.empty())
        return *slot;

    // The code may come from outside: it names a file only where it can.
    const std::string name = text::Format("%d_%s.dat", market, slot->code.c_str());
    const std::string path = files::SafePath(g_strUserPath + text::Format("signals\\signals_user_%d\\", number), name);
    const auto bytes = path.empty() ? std::nullopt : files::Read(path);
    if (bytes && bytes->size() % sizeof(UserSignalRecord) == 0) {
        slot->records.resize(bytes->size() / sizeof(UserSignalRecord));
        CByteReader(*bytes).ReadRecords(slot->records.size(), std::span(slot->records));
    }
    return *slot;
}

std::vector<UserSignalRecord> CConfigTables::GetUserSignals(const CodeRecord* record, int number, int firstDate, int lastDate, int maximum)
{
    std::vector<UserSignalRecord> found;
    if (!record || !record->code[0])
        return found;
    for (const UserSignalRecord& signal : LoadUserSignals(number, record->market, text::Field(record->code)).records) {
        if (signal.date >= firstDate && signal.date <= lastDate && found.size() < static_cast<size_t>(std::max(maximum, 0)))
            found.push_back(signal);
    }
    return found;
}

void CConfigTables::FreeUserSignals()
{
    for (SignalSlot& slot : m_signalSlots)
        slot.records.clear();
    m_signalsLoaded = false;
}
