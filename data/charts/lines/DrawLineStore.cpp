/*
 * Keeps the drawn lines in one vector of fixed-size records, which the file holds as raw bytes. A
 * table leads from market and code to positions in that vector, so whatever removes or moves
 * records must call Renumber. Deleting only sets a record's index to -1; Save removes such records
 * through Compact before it writes. m_isChanged marks changes still to be saved, and the stamp
 * shows whether the file changed since it was last read or written.
 */
#include "data/charts/lines/DrawLineStore.h"

#include "data/charts/lines/DrawTool.h"
#include "data/store/LifeStep.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/SettingsFile.h"
#include "data/store/table/TradingTime.h"
#include "platform/base/DesktopPath.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/base/UserFiles.h"

#include <algorithm>
#include <cstring>

CDrawLineStore g_drawLines;

namespace
{

const SettingsFile lineFile([] { g_drawLines.Load(); }, [] { return g_drawLines.SaveChanges(); });
// The lines of intraday charts must go before saving, or they would be written too.
const LifeStep savesLines(LifeStep::BeforeExit, 50, [] {
    g_drawLines.KeepChartPeriods();
    g_drawLines.SaveChanges();
});

// The market goes in front as one char, so that the same code in two markets gives two keys.
std::string KeyOf(int market, std::string_view code) { return static_cast<char>(market) + std::string(code); }

bool IsKnown(const DrawLineRecord& line) { return GetToolPointCount(line.tool) > 0; }

void Mend(DrawLineRecord& line)
{
    // A field read from the file may be full to its last byte; the zero ends it as a string.
    line.code[sizeof line.code - 1] = 0;
    line.indicator[sizeof line.indicator - 1] = 0;
    if (IsTextTool(line.tool))
        line.text[sizeof line.text - 1] = 0;
    // Load erases records with a negative index, so mending has to come before that.
    if (line.isDeleted)
        line.index = -1;
}

} // namespace

// ---- The file

CDrawLineStore::Stamp CDrawLineStore::GetStamp() const
{
    // With an error code a missing file throws nothing and still gives a stamp that can be
    // compared.
    std::error_code isMissing;
    return { std::filesystem::last_write_time(files::NativePath(m_path), isMissing), files::GetSize(m_path) };
}

void CDrawLineStore::Load()
{
    m_path = g_strUserPath + "line.dat";
    // Taken before reading: if the file is written in between, the stamp is already out of date
    // and ReadAnew loads again.
    m_stamp = GetStamp();
    m_records.clear();
    const std::uint64_t size = files::GetSize(m_path);
    // Part of a record at the end is not counted, and the cap keeps a damaged, huge file from
    // asking for endless memory.
    const auto count = static_cast<int>(std::min<std::uint64_t>(size / sizeof(DrawLineRecord), MostDrawnLines));
    if (CFile file(m_path, CFile::modeRead); file.IsOpen() && Reserve(count)) {
        m_records.resize(static_cast<size_t>(count));
        // Cuts the vector down to the whole records that were really read.
        m_records.resize(file.Read(m_records.data(), m_records.size() * sizeof(DrawLineRecord)) / sizeof(DrawLineRecord));
    }

    if (!m_records.empty() && std::ranges::none_of(m_records, IsKnown)) {
        m_records.clear();
        userfiles::Read(m_path, [](std::string_view) { return false; }); // moves it aside, and the user hears of it
    }
    // A cut record, a short read, more lines than the limit or an unknown tool all mean that the
    // file holds something memory does not. Save then moves it aside before it writes.
    const bool isWhole = m_records.size() * sizeof(DrawLineRecord) == size && std::ranges::all_of(m_records, IsKnown);
    m_isFileInTheWay = !isWhole && files::Exists(m_path);
    if (m_records.empty() && m_isFileInTheWay)
        ShowMessageBox(0, "画线文件不能读取!\n" + ShowPath(m_path), MB_ICONWARNING);

    std::ranges::for_each(m_records, Mend);
    std::erase_if(m_records, [](const DrawLineRecord& line) { return line.index < 0 || !IsValidPeriod(line.period); });
    Renumber();
    // Renumber has set the flag, but reading alone is no reason to save.
    m_isChanged = false;
}

bool CDrawLineStore::Save()
{
    if (m_path.empty())
        return true;
    Compact();
    // If moving aside fails, the flag stays, the next line does not call Replace, and the old file
    // is left as it is with the changes still pending.
    m_isFileInTheWay = m_isFileInTheWay && !userfiles::MoveAside(m_path);
    const std::string_view bytes(reinterpret_cast<const char*>(m_records.data()), m_records.size() * sizeof(DrawLineRecord));
    m_isChanged = m_isFileInTheWay || !files::Replace(m_path, bytes);
    // Without the new stamp ReadAnew would take this write for someone else's.
    if (!m_isChanged)
        m_stamp = GetStamp();
    return !m_isChanged;
}

bool CDrawLineStore::ReadAnew()
{
    // Changes not yet saved would be lost by loading, so they keep the file from being read.
    if (m_path.empty() || m_isChanged || GetStamp() == m_stamp)
        return false;
    // Lines of intraday charts last one run, so loading leaves them out.
    std::vector<DrawLineRecord> ofIntraday;
    std::ranges::copy_if(m_records, std::back_inserter(ofIntraday),
        [](const DrawLineRecord& line) { return line.index >= 0 && line.period == IntradayLinePeriod; });
    Load();
    // Load has already numbered its own records; the ones added behind them need Renumber to be
    // found.
    m_records.insert(m_records.end(), ofIntraday.begin(), ofIntraday.end());
    Renumber();
    m_isChanged = false;
    return true;
}

void CDrawLineStore::SaveOrWarn(HWND owner)
{
    if (!Save())
        ShowMessageBox(owner, "画线不能存盘!\n" + files::LastErrorText(), MB_ICONWARNING);
}

// ---- The lines

std::span<const int> CDrawLineStore::GetPositions(const CodeRecord& code) const
{
    // The span looks into m_positions, so it must not be kept across Add or Renumber. It also
    // lists lines marked as deleted, whose index is -1.
    const auto found = m_positions.find(KeyOf(code.market, text::Field(code.code)));
    return found == m_positions.end() ? std::span<const int>() : found->second;
}

int CDrawLineStore::Find(const DrawLineRecord& line) const
{
    const auto found = m_positions.find(KeyOf(line.market, GetLineCode(line)));
    for (const int position : found == m_positions.end() ? std::span<const int>() : found->second) {
        DrawLineRecord same = m_records[static_cast<size_t>(position)];
        // The index only tells the position, which may differ between two stores, so it is evened
        // out before all bytes are compared.
        same.index = line.index;
        if (std::memcmp(&same, &line, sizeof line) == 0)
            return position;
    }
    return -1;
}

bool CDrawLineStore::Reserve(int count)
{
    constexpr size_t spare = 200;
    try {
        // Room for an eighth more and 200 saves growing at each new line: a count of 800 reserves
        // 800 + 100 + 200 = 1100.
        if (static_cast<size_t>(count) > m_records.capacity())
            m_records.reserve(static_cast<size_t>(count + count / 8) + spare);
        return true;
    } catch (const std::bad_alloc&) {
        return false;
    }
}

bool CDrawLineStore::Add(const DrawLineRecord& line)
{
    const int position = GetCount();
    if (position >= MostDrawnLines || !Reserve(position + 1)) {
        ShowMessageBox(
            0, position >= MostDrawnLines ? "不能再画新的线了,已经有60万根线了,清理一下!" : "添加画线时内存不足!", MB_ICONWARNING);
        return false;
    }
    m_records.push_back(line);
    // Earlier positions stay as they are, so the index and the table are extended here without
    // Renumber.
    m_records.back().index = position;
    m_positions[KeyOf(line.market, GetLineCode(line))].push_back(position);
    m_isChanged = true;
    return true;
}

// The line stays with its instrument.
void CDrawLineStore::Replace(int position, const DrawLineRecord& line)
{
    // The table is not touched, so another market or code would leave the line under its old key.
    // The index comes from the given record too, and a negative one would mark the line as
    // deleted.
    m_records[static_cast<size_t>(position)] = line;
    m_isChanged = true;
}

void CDrawLineStore::ReplaceAll(std::vector<DrawLineRecord> lines)
{
    m_records = std::move(lines);
    Renumber();
}

void CDrawLineStore::MarkDeleted(int position)
{
    if (position >= GetCount())
        return;
    // A negative position means all lines. The records stay in place, so positions remain right
    // until Compact.
    const std::span<DrawLineRecord> all = m_records;
    for (DrawLineRecord& line : position < 0 ? all : all.subspan(static_cast<size_t>(position), 1))
        line.index = -1;
    m_isChanged = true;
}

void CDrawLineStore::Compact()
{
    // With nothing to remove, neither the generation nor the changed flag is touched.
    if (std::erase_if(m_records, [](const DrawLineRecord& line) { return line.index < 0; }))
        Renumber();
}

void CDrawLineStore::KeepChartPeriods()
{
    if (std::erase_if(m_records, [](const DrawLineRecord& line) { return line.index < 0 || !IsValidPeriod(line.period); }))
        Renumber();
}

void CDrawLineStore::Renumber()
{
    m_positions.clear();
    int position = 0;
    for (DrawLineRecord& line : m_records) {
        // Each record gets a new index, even one marked with -1, so marked records must be erased
        // before this or they come back.
        line.index = position;
        m_positions[KeyOf(line.market, GetLineCode(line))].push_back(position++);
    }
    // Goes up whenever positions may have moved; Add, Replace and MarkDeleted leave it alone.
    ++m_generation;
    m_isChanged = true;
}
