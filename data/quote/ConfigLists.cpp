/*
 * Settings and small text files are turned into lists in memory. Seats, companies and shortcuts
 * live in maps that a reload replaces, and providers in g_infoProviders, while an information tree
 * is read anew for each call. ReadFields does the line splitting for seats, companies and
 * shortcuts, and its callers decide which rows count. The static objects register the loaders, so
 * seats are read as a step of loading the stock table.
 */
#include "data/quote/ConfigLists.h"

#include "data/quote/SettingsSource.h"
#include "data/store/StoreFiles.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/SettingsFile.h"
#include "data/store/table/StockTable.h"
#include "platform/base/Base.h"

#include <map>
#include <unordered_map>

namespace
{

constexpr int entryRoom = 30, nodeRoom = 100;
constexpr size_t nameBuffer = 28, nodeNameBuffer = 48, nodeUrlBuffer = 198;

std::unordered_map<int, BrokerSeat> g_seats;
std::unordered_map<int, BrokerCompany> g_companies;
// The transparent comparison lets FindShortcutString search by a string_view without building a
// string. The order of the map is also that of the saved file.
std::map<std::string, ShortcutString, std::less<>> g_shortcuts;

std::string SeatFile() { return g_strUserPath + "hq_cache\\brkseat.dat"; }
std::string CompanyFile() { return g_strUserPath + "hq_cache\\brkcomp.dat"; }

std::vector<InfoProviderLists::Entry> ReadProviders(const CSettingsSource& from, const std::string& section, const char* metaPrefix)
{
    std::vector<InfoProviderLists::Entry> entries;
    // Without a stored count one entry is still read, and its name falls back to "***". A count of
    // 45 is cut to 30, a negative one to 0.
    const int count = std::clamp(from.Number(section.c_str(), section + "_num", 1), 0, entryRoom);
    for (int i = 1; i <= count; ++i) {
        const std::string number = text::Format("_%02d", i);
        entries.push_back({ static_cast<std::int16_t>(from.Number(section.c_str(), section + "id" + number)),
            from.Text(section.c_str(), section + "str" + number, nameBuffer, "***"),
            metaPrefix && from.Number(section.c_str(), metaPrefix + number) });
    }
    return entries;
}

// Lines of at most four fields between commas or bars. The file's rows replace the old ones; without the file these stay.
template <typename Take>
bool ReadFields(const std::string& path, const std::function<void()>& clear, Take take)
{
    constexpr size_t longestLine = 254, mostFields = 4;
    CFile file(path, CFile::modeRead | CFile::typeText);
    if (!file.IsOpen())
        return false;
    clear();
    for (std::string line; file.ReadString(line);) {
        // Bars become commas so that one split serves both separators. The fields are views into
        // this string, so take has to copy what it wants to keep.
        const std::string plain = text::Replace(text::Cut(line, longestLine), "|", ",");
        auto fields = text::Split(plain, ',');
        // This only shortens. A line with fewer fields stays short, which is why NumberAt and
        // TextAt test the position.
        fields.resize(std::min(fields.size(), mostFields));
        take(fields, line.size());
    }
    return true;
}

using Fields = std::vector<std::string_view>;
// The substitute stands for an absent field only; one that is present but blank still goes through
// ToInt.
int NumberAt(const Fields& fields, size_t at, int missing) { return at < fields.size() ? text::ToInt(text::Trim(fields[at])) : missing; }
std::string TextAt(const Fields& fields, size_t at, size_t longest)
{
    return at < fields.size() ? std::string(text::Cut(text::Trim(fields[at]), longest)) : std::string();
}

} // namespace

// The buffer needs maxCount slots of 30 bytes, because a count that is absent, not positive or too
// large is replaced by maxCount. Slot 3 begins at byte 60.
int LoadStringList(char* buffer, std::string_view keyPrefix, const char* section, int maxCount, const char* countKey, std::string_view path)
{
    const CSettingsSource from(path);
    int count = from.Number(section, countKey);
    if (count <= 0 || count > maxCount)
        count = maxCount;
    for (int i = 1; i <= count; ++i) {
        std::string value = from.Text(section, std::string(keyPrefix) + text::Format("%02d", i), StringSlot);
        // Keys without the leading zero are accepted too: "PREFIX1" is tried when "PREFIX01" is
        // empty. From 10 on both spellings are the same.
        if (value.empty())
            value = from.Text(section, std::string(keyPrefix) + std::to_string(i), StringSlot);
        // The value ends at the first control character. The cast matters where char is signed:
        // bytes from 128 up, as in Chinese text, would be negative and end it too.
        const auto end = std::ranges::find_if(value, [](char byte) { return static_cast<unsigned char>(byte) < 32; });
        text::SetField(buffer + static_cast<size_t>(i - 1) * StringSlot, StringSlot, std::string_view(value.begin(), end));
    }
    return std::max(count, 0);
}

void SaveStringList(
    const char* buffer, std::string_view keyPrefix, const char* section, int count, const char* countKey, std::string_view path)
{
    ini::CBatch batch(path);
    ini::SetText(path, section, countKey, text::Format("%02d", count));
    for (int i = 1; i <= count; ++i)
        ini::SetText(path, section, std::string(keyPrefix) + text::Format("%02d", i),
            text::Field(buffer + static_cast<size_t>(i - 1) * StringSlot, StringSlot));
}

void LoadInfoProviderLists()
{
    const CSettingsSource from(FindInfoSettings().path);
    auto& lists = g_infoProviders;
    lists.companies = ReadProviders(from, "company", "ismeta");
    lists.branches = ReadProviders(from, "branch", nullptr);
    lists.expandAllTree = from.Number("Gn", "ExpandAllTree", 1);
    // The first key has no number and the others count from 2: rollinfo_slow, rollinfo_slow2, up
    // to rollinfo_slow5.
    for (int i = 0; i < 5; ++i)
        lists.rollInfoSlow[i] = from.Number("Gn", i == 0 ? "rollinfo_slow" : "rollinfo_slow" + std::to_string(i + 1));
    lists.statusBarShow = from.Text("Gn", "statusbar_show", 198);
    lists.meta2StartMeta = from.Number("Gn", "Meta2_StartMeta");
}

InfoTreeRecord LoadInfoTree(int treeNumber, int rightsLevel)
{
    // Looked up once for the whole tree, so that the origin noted in each node is that of the file
    // it was read from.
    const InfoFile file = FindInfoSettings();
    const CSettingsSource from(file.path);
    const std::string name = "infotree_" + std::to_string(treeNumber);
    const char* section = name.c_str();
    InfoTreeRecord nodes;
    const int count = std::clamp(from.Number(section, "node_num"), 0, nodeRoom);
    for (int i = 1; i <= count; ++i) {
        const std::string number = text::Format("_%02d", i);
        const int right = from.Number(section, "nodeqx" + number);
        // At level 2 a node of right 3 is left out, one of right 2 appears with "*" behind its
        // name, and those of right 1 or 0 appear plain.
        if (right > rightsLevel)
            continue;
        nodes.push_back({ static_cast<std::int16_t>(from.Number(section, "noderid" + number)),
            from.Text(section, "nodestr" + number, nodeNameBuffer, "***") + (right > 1 ? "*" : ""),
            from.Text(section, "nodeurl" + number, nodeUrlBuffer), from.Number(section, "nodeopenie" + number),
            from.Text(section, "nodefile" + number, nodeNameBuffer), right, file.origin });
    }
    return nodes;
}

std::vector<BrokerSeat> ReadBrokerSeats()
{
    std::vector<BrokerSeat> seats;
    // The seat number stands in the third field and its company in the first: "5,x,123" is seat
    // 123 of company 5. Rows without a seat number are dropped.
    const auto take = [&](const Fields& fields, size_t) {
        if (const int seat = NumberAt(fields, 2, -1); seat >= 0)
            seats.push_back({ seat, NumberAt(fields, 0, 0) });
    };
    ReadFields(
        SeatFile(), [] {}, take);
    return seats;
}

std::vector<BrokerCompany> ReadBrokerCompanies()
{
    constexpr size_t longestShortName = 20, longestFullName = 60;
    std::vector<BrokerCompany> companies;
    const auto take = [&](const Fields& fields, size_t) {
        if (const int company = NumberAt(fields, 0, -1); company >= 0)
            companies.push_back({ company, TextAt(fields, 1, longestShortName), TextAt(fields, 2, longestFullName) });
    };
    ReadFields(
        CompanyFile(), [] {}, take);
    return companies;
}

// Both files are tested by themselves, so new seats may be joined with the companies known before.
// If a number occurs twice, the later row wins.
void LoadBrokerSeats()
{
    if (!files::Exists(SeatFile()))
        return; // what is known stays
    g_seats.clear();
    for (const BrokerSeat& seat : ReadBrokerSeats())
        g_seats[seat.number] = seat;
    if (!files::Exists(CompanyFile()))
        return;
    g_companies.clear();
    for (const BrokerCompany& company : ReadBrokerCompanies())
        g_companies[company.number] = company;
}

static const bool loadsSeats =
    CStockTable::AddLoadStep(CStockTable::LoadStage::ExtendedMarkets, 30, [](CStockTable&) { LoadBrokerSeats(); });

// An unknown seat and a seat of an unknown company end alike: 0, with both strings untouched.
// Either pointer may be null if that name is not wanted.
int FindBrokerSeatCompany(int seatId, std::string* shortName, std::string* fullName)
{
    const auto seat = g_seats.find(seatId);
    const auto company = seat == g_seats.end() ? g_companies.end() : g_companies.find(seat->second.company);
    if (company == g_companies.end())
        return 0;
    if (shortName)
        *shortName = company->second.shortName;
    if (fullName)
        *fullName = company->second.fullName;
    return 1;
}

void LoadShortcutStrings()
{
    constexpr size_t shortestLine = 5;
    ReadFields(
        g_strUserPath + "shortcut.dat", [] { g_shortcuts.clear(); },
        [](const Fields& fields, size_t length) {
            // The length is that of the uncut line, and five bytes are just enough for a row such
            // as "a,1,b". The key is not trimmed, so blanks in it count in a search.
            if (length < shortestLine || fields[0].empty())
                return;
            const std::string key(fields[0]);
            g_shortcuts[key] = { key, static_cast<std::uint8_t>(NumberAt(fields, 1, 0)), TextAt(fields, 2, 6) };
        });
}

bool SaveShortcutStrings()
{
    std::string lines;
    for (const auto& [key, shortcut] : g_shortcuts)
        lines += text::Format("%s,%d,%s\r\n", key.c_str(), shortcut.market, shortcut.code.c_str());
    return files::Replace(g_strUserPath + "shortcut.dat", lines);
}

// The pointer leads into the map and is good only until the shortcuts are loaded or set again.
const ShortcutString* FindShortcutString(std::string_view text)
{
    const auto found = g_shortcuts.find(text);
    return found == g_shortcuts.end() ? nullptr : &found->second;
}

void SetShortcutStrings(std::vector<ShortcutString> shortcuts)
{
    g_shortcuts.clear();
    for (auto& shortcut : shortcuts) {
        // The key is copied before the shortcut is moved away, text included. Of two shortcuts
        // with the same text the later one stays.
        const std::string key = shortcut.text;
        g_shortcuts[key] = std::move(shortcut);
    }
}

std::vector<ShortcutString> GetShortcutStrings()
{
    std::vector<ShortcutString> all;
    for (const auto& [key, shortcut] : g_shortcuts)
        all.push_back(shortcut);
    return all;
}

static const SettingsFile providerFile(LoadInfoProviderLists);
static const SettingsFile shortcutFile(LoadShortcutStrings);
