// The host's lists of Hong Kong instruments, and the links between an underlying and its warrants.

#include "data/store/blocks/SystemBlocks.h"

#include "data/records/ExtendedMarkets.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/LinkState.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/NumberText.h"
#include "data/store/ShellServices.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <tuple>
#include <utility>

constexpr std::string_view IndexWarrantName = "恒指";

static bool IsFull(const IndexList& found, int maximum) { return found.size() >= static_cast<size_t>(std::max(maximum, 0)); }

template <typename Fits>
static void AppendExtended(IndexList& found, int maximum, Fits fits)
{
    for (int i = 0; i < g_stockTable->GetCount(ExtendedCount) && !IsFull(found, maximum); ++i) {
        const CodeRecord* record = g_stockTable->GetCodeRecord(FirstExtendedIndex + i);
        if (record && fits(*record))
            found.push_back(record->index);
    }
}

bool HasHongKongWarrants() { return g_UserRights.hongKong != 0; }

// hkblock.dat: a line "#name" opens a list.

static std::vector<std::string> ReadLines(const char* name)
{
    std::vector<std::string> lines;
    CFile file(g_strUserPath + "hq_cache\\" + name, CFile::modeRead | CFile::typeText);
    for (std::string line; file.IsOpen() && file.ReadString(line);)
        lines.push_back(line);
    return lines;
}

// Menus and titles ask often, so the file is read again only after it has changed.
std::vector<std::string> GetHkBlockNames()
{
    constexpr size_t longestName = 20;
    static std::vector<std::string> names;
    static std::tuple<std::string, std::uint64_t, std::time_t> readFrom;
    const files::Entry file = files::GetEntry(g_strUserPath + "hq_cache\\hkblock.dat").value_or(files::Entry());
    const std::tuple current(g_strUserPath, file.size, file.modified);
    if (std::exchange(readFrom, current) == current)
        return names;
    names.clear();
    for (const std::string& line : ReadLines("hkblock.dat")) {
        if (line.starts_with('#'))
            names.emplace_back(text::Cut(text::Trim(std::string_view(line).substr(1)), longestName));
    }
    return names;
}

static void AppendHkMember(IndexList& found, std::string_view line, int maximum)
{
    const auto fields = SplitString(line, 3, ",\r\n");
    if (fields.empty() || fields[0].empty())
        return;
    const std::string& code = fields[0];
    for (int market : { HongKongMainBoard, HongKongGrowthBoard, HongKongWarrantMarket }) {
        if (AppendCode(found, code, market, maximum))
            return;
    }
    const size_t pattern = code.find('?');
    if (pattern != std::string::npos) {
        const std::string_view prefix = std::string_view(code).substr(0, pattern);
        AppendExtended(found, maximum,
            [prefix](const CodeRecord& record) { return record.kind == HongKongClass && text::Field(record.code).starts_with(prefix); });
    }
}

IndexList GetHkBlockCodes(int list, int maximum)
{
    IndexList found;
    const std::vector<std::string> lines = ReadLines("hkblock.dat");
    auto line = lines.begin();
    int number = -1;
    for (; line != lines.end() && number < list; ++line)
        number += line->starts_with('#');
    if (list < 0 || number < list || !g_state.hasExtendedMarkets)
        return found;

    const std::string_view name = text::Trim(std::string_view(*(line - 1)).substr(1));
    const auto appendWarrants = [&](auto fits) {
        AppendExtended(found, maximum, [&](const CodeRecord& record) { return record.market == HongKongWarrantMarket && fits(record); });
        return found;
    };
    if (name == "恒指权证")
        return appendWarrants([](const CodeRecord& record) { return text::Field(record.name).starts_with(IndexWarrantName); });
    if (name == "股本权证")
        return appendWarrants([](const CodeRecord& record) { return record.industry == '3' || record.industry == '4'; });
    if (name == "新上市权证")
        return appendWarrants([](const CodeRecord& record) { return record.listingDate >= g_state.tradingDate; });

    for (; line != lines.end() && !line->starts_with('#') && !IsFull(found, maximum); ++line)
        AppendHkMember(found, *line, maximum);
    return found;
}

// linktable.txt: an underlying, then its warrants; codes compare by their numbers.

static std::vector<int> ReadLinkLine(std::string_view line)
{
    std::vector<int> numbers;
    for (const std::string& field : SplitString(line, 500, ":,|\r\n"))
        numbers.push_back(text::ToInt(field));
    return numbers;
}

static IndexList GetWarrantsOf(int number, int maximum)
{
    IndexList found;
    for (const std::string& line : ReadLines("linktable.txt")) {
        const std::vector<int> numbers = ReadLinkLine(line);
        if (numbers.empty() || numbers[0] != number)
            continue;
        for (size_t i = 1; i < numbers.size(); ++i)
            AppendCode(found, text::Format("%05d", numbers[i]), HongKongWarrantMarket, maximum);
        break;
    }
    return found;
}

static IndexList GetUnderlyingOf(CodeRecord& warrant, int maximum)
{
    // A warrant has no net profit: the field keeps the index of the underlying once that was found.
    if (warrant.finance.netProfit > 0)
        return { static_cast<std::int16_t>(warrant.finance.netProfit) };
    IndexList found;
    const int number = text::ToInt(text::Field(warrant.code));
    for (const std::string& line : ReadLines("linktable.txt")) {
        const std::vector<int> numbers = ReadLinkLine(line);
        if (numbers.size() < 2 || std::find(numbers.begin() + 1, numbers.end(), number) == numbers.end())
            continue;
        for (int market : { HongKongMainBoard, HongKongGrowthBoard, HongKongTrustMarket }) {
            if (!AppendCode(found, text::Format("%05d", numbers[0]), market, maximum))
                continue;
            warrant.finance.netProfit = found.front();
            break;
        }
        break;
    }
    return found;
}

IndexList GetLinkedCodes(int index, int maximum)
{
    if (index == -1 && g_shell.activeIndex)
        index = g_shell.activeIndex();
    CodeRecord* record = g_stockTable->GetCodeRecord(index);
    if (!record)
        return {};
    if (record->market == HongKongMainBoard || record->market == HongKongGrowthBoard || record->market == HongKongTrustMarket)
        return GetWarrantsOf(text::ToInt(text::Field(record->code)), maximum);
    if (record->market != HongKongWarrantMarket)
        return {};
    if (!text::Field(record->name).starts_with(IndexWarrantName))
        return GetUnderlyingOf(*record, maximum);
    IndexList found;
    AppendCode(found, "HSI", HongKongIndexMarket, maximum);
    return found;
}
