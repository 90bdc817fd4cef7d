// What the user's blocks hold: files with one instrument key in a line. Lines that no table resolves stay where they are:
// the extended markets may not have been loaded yet.

#include "data/store/blocks/UserBlocks.h"

#include "data/records/ExtendedMarkets.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/ShellServices.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/base/UserFiles.h"

#include <algorithm>
#include <unordered_set>
#include <utility>

struct BlockLine
{
    std::string_view key; // trimmed; may be empty
    size_t start;         // within the file
    size_t next;
};

static std::vector<BlockLine> SplitLines(std::string_view bytes)
{
    std::vector<BlockLine> lines;
    for (size_t start = 0; start < bytes.size();) {
        const size_t end = std::min(bytes.find('\n', start), bytes.size());
        const size_t next = std::min(end + 1, bytes.size());
        lines.push_back({ text::Trim(bytes.substr(start, end - start)), start, next });
        start = next;
    }
    return lines;
}

struct BlockFile
{
    std::string path;
    std::string bytes;
    std::vector<BlockLine> lines;
};

// What the file holds, with the changes that could not be written yet.
static std::optional<std::string> ReadBlockBytes(const std::string& path)
{
    return path.empty() ? std::nullopt : userfiles::Read(path, [](std::string_view) { return true; });
}

// A file that is there but can't be read has no path: it must not be written back empty.
static BlockFile ReadBlock(int block)
{
    BlockFile file { GetBlockFileName(GetUserBlockAbbr(block)), {}, {} };
    if (auto bytes = ReadBlockBytes(file.path))
        file.bytes = std::move(*bytes);
    else if (files::Exists(file.path))
        file.path.clear();
    file.lines = SplitLines(file.bytes);
    return file;
}

// A change holds even if the disk refuses it: it is written with the settings once there is room, and these tell the user.
static bool WriteBlock(const std::string& path, std::string_view bytes)
{
    if (path.empty() || !files::CreateFolder(g_strUserPath + "blocknew"))
        return false;
    userfiles::Write(path, bytes);
    AnnounceBlockChange();
    return true;
}

// Reading

static IndexList GetDynamicBlockCodes(std::string_view abbreviation, int maximum)
{
    const std::string_view product = abbreviation.substr(1);
    IndexList found;
    for (int i = 0; i < g_stockTable->GetCount(ExtendedCount) && found.size() < static_cast<size_t>(maximum); ++i) {
        const CodeRecord* record = g_stockTable->GetCodeRecord(FirstExtendedIndex + i);
        if (!record || record->kind != FuturesClass)
            continue;
        const std::string_view code = text::Field(record->code);
        if (code.size() <= product.size() || !text::EqualNoCase(code.substr(0, product.size()), product))
            continue;
        const char after = code[product.size()];
        if ((after >= '0' && after <= '9') || after == 'L')
            found.push_back(record->index);
    }
    return found;
}

IndexList GetBlockCodes(int block, int maximum)
{
    const std::string abbreviation = GetUserBlockAbbr(block);
    if (maximum <= 0)
        return {};
    if (IsDynamicBlock(abbreviation))
        return GetDynamicBlockCodes(abbreviation, maximum);

    IndexList found;
    for (const BlockFile file = ReadBlock(block); const BlockLine& line : file.lines) {
        if (found.size() >= static_cast<size_t>(maximum))
            break;
        const int index = line.key.empty() ? -1 : g_stockTable->GetIndexByKey(line.key);
        if (index >= 0)
            found.push_back(static_cast<std::int16_t>(index));
    }
    return found;
}

// What the tests for marks and colours look at

using KeySet = std::unordered_set<std::string>;
static KeySet s_favorites;
static KeySet s_bigVolume;
static KeySet s_colored[BlockColorSlotCount];

static std::string MakeKey(int market, std::string_view code)
{
    return std::to_string(market) + (market > Shanghai ? "#" : "") + std::string(code);
}

std::string GetInstrumentKey(const CodeRecord* record)
{
    return record ? MakeKey(record->market, text::Field(record->code)) : std::string();
}

static KeySet ReadKeys(const std::string& path)
{
    KeySet keys;
    const std::string bytes = ReadBlockBytes(path).value_or(std::string());
    for (const BlockLine& line : SplitLines(bytes)) {
        const CodeRecord* record = line.key.empty() ? nullptr : g_stockTable->FindCodeRecordByKey(line.key);
        if (record && keys.size() < BlockCodeMaximum)
            keys.insert(GetInstrumentKey(record));
    }
    return keys;
}

static std::vector<std::string> KeysOf(std::span<const std::int16_t> indexes)
{
    std::vector<std::string> keys;
    for (int index : indexes) {
        if (const CodeRecord* record = g_stockTable->GetCodeRecord(index))
            keys.push_back(GetInstrumentKey(record));
    }
    return keys;
}

void LoadUserBlocks()
{
    for (int i = 0; i < BlockColorSlotCount; ++i) {
        const int block = g_blockColors[i].name.empty() ? -1 : FindUserBlockByName(g_blockColors[i].name);
        const std::vector<std::string> keys = KeysOf(block < 0 ? IndexList() : GetBlockCodes(block));
        s_colored[i] = KeySet(keys.begin(), keys.end());
    }
    s_bigVolume = ReadKeys(GetBlockFileName(g_state.bigVolumeBlock));
    const KeySet before = std::exchange(s_favorites, ReadKeys(GetBlockFileName("ZXG")));
    if (s_favorites != before && g_shell.favoritesChanged)
        g_shell.favoritesChanged();
}

void AnnounceBlockChange()
{
    LoadUserBlocks();
    g_state.RaiseBlockChange();
    if (g_onBlocksChanged)
        g_onBlocksChanged();
}

bool IsCodeInFavorites(const CodeRecord* record) { return record && s_favorites.contains(GetInstrumentKey(record)); }
bool IsCodeInBigVolBlock(const CodeRecord* record) { return record && s_bigVolume.contains(GetInstrumentKey(record)); }

COLORREF GetCodeBlockColor(const CodeRecord* record, COLORREF missing, int currentCategory)
{
    if (!record)
        return missing;
    const std::string key = GetInstrumentKey(record);
    for (int i = 0; i < BlockColorSlotCount; ++i) {
        const bool hasColor = g_blockColors[i].color != 0; // black until the user chooses one: names would vanish on dark ground
        const bool isOnScreen = currentCategory == CategoryFavorites && g_blockColors[i].name == "自选股";
        if (hasColor && !isOnScreen && s_colored[i].contains(key))
            return g_blockColors[i].color;
    }
    return missing;
}

// Changes

// The file without the instrument's first line; true when there was one.
static bool RemoveLine(BlockFile& file, std::string_view code, int market)
{
    const auto found = std::find_if(file.lines.begin(), file.lines.end(), [&](const BlockLine& line) {
        const InstrumentKey parts = ParseInstrumentKey(line.key);
        return parts.market == market && parts.code == code;
    });
    if (found == file.lines.end())
        return false;

    std::string bytes = file.bytes.substr(0, found->start);
    for (auto line = found + 1; line != file.lines.end(); ++line)
        bytes.append(line->key).append("\r\n");
    file.bytes = std::move(bytes);
    file.lines = SplitLines(file.bytes);
    return true;
}

static bool RefuseDynamicBlock(int block, std::string_view message, bool show = true)
{
    if (!IsDynamicBlock(GetUserBlockAbbr(block)))
        return false;
    if (show)
        ShowMessageBox(0, message, MB_ICONWARNING);
    return true;
}

bool AddCodeToBlock(int block, std::string_view code, int market)
{
    if (RefuseDynamicBlock(block, "该板块是动态板块，不能增加股票!"))
        return false;
    if (market > Shanghai && !g_stockTable->IsDsCode(market, code))
        return false; // no list could show it

    BlockFile file = ReadBlock(block);
    RemoveLine(file, code, market);
    if (!file.bytes.ends_with('\n'))
        file.bytes += "\r\n";
    file.bytes += MakeKey(market, code);
    if (!WriteBlock(file.path, file.bytes)) {
        ShowMessageBox(0, "不能打开板块股文件!", MB_ICONWARNING);
        return false;
    }
    if (g_state.askOtherBlocks && block >= FirstOwnBlock)
        OfferRemoveFromOtherBlocks(block, code, market);
    return true;
}

bool RemoveCodeFromBlock(int category, int tableIndex, int index, bool showMessages)
{
    const bool isFile = category == CategoryBlocks || category == CategoryFavorites || category == CategoryCondition;
    const CodeRecord* record = g_stockTable->GetCodeRecord(index);
    if (!isFile || !record)
        return false;
    const int block = category == CategoryFavorites ? FavoritesBlock
        : category == CategoryCondition             ? ConditionBlock
                                                    : tableIndex + FirstOwnBlock;
    if (RefuseDynamicBlock(block, "该板块是动态板块，不能删除股票!", showMessages))
        return false;

    BlockFile file = ReadBlock(block);
    const bool isRemoved = RemoveLine(file, text::Field(record->code), record->market);
    if (isRemoved && !WriteBlock(file.path, file.bytes)) {
        if (showMessages)
            ShowMessageBox(0, "不能打开板块文件!", MB_ICONWARNING);
        return false;
    }
    return isRemoved;
}

void OfferRemoveFromOtherBlocks(int block, std::string_view code, int market)
{
    const int index = g_stockTable->GetCodeIndex(code, market);
    if (index < 0)
        return;
    for (int entry = 0; entry < static_cast<int>(g_userBlocks.size()); ++entry) {
        if (entry + FirstOwnBlock == block)
            continue;
        const IndexList codes = GetBlockCodes(entry + FirstOwnBlock);
        if (std::find(codes.begin(), codes.end(), index) == codes.end())
            continue;
        const std::string& name = g_userBlocks[entry].name;
        const std::string question =
            "该股已存在于板块'" + name + "'中,是否将品种'" + g_stockTable->GetNameByIndex(index) + "'从板块'" + name + "'中删除?";
        if (ShowMessageBox(0, question, MB_ICONQUESTION | MB_YESNO) == IDYES)
            RemoveCodeFromBlock(CategoryBlocks, entry, index);
    }
}

// The instruments at the end of the block, in their order; those that it held already leave their old places.
static bool WriteKeys(int block, const std::vector<std::string>& keys, bool clearFirst)
{
    const BlockFile file = ReadBlock(block);
    const KeySet added(keys.begin(), keys.end());
    std::string bytes;
    for (const BlockLine& line : clearFirst ? std::vector<BlockLine>() : file.lines) {
        const InstrumentKey parts = ParseInstrumentKey(line.key);
        if (!line.key.empty() && !added.contains(MakeKey(parts.market, parts.code)))
            bytes.append(line.key).append("\r\n");
    }
    for (const std::string& key : keys)
        bytes.append(key).append("\r\n");
    return WriteBlock(file.path, bytes);
}

bool AddCodesToBlock(std::span<const std::int16_t> indexes, int tableIndex, BlockFilling how)
{
    const int block = tableIndex + FirstOwnBlock;
    const std::vector<std::string> keys = KeysOf(indexes);
    if (RefuseDynamicBlock(block, "该板块是动态板块，不能增加股票!") || (keys.empty() && !how.clearsFirst))
        return false;
    if (!WriteKeys(block, keys, how.clearsFirst)) {
        ShowMessageBox(0, "存盘错误,不能存为板块!可能无写权限或系统资源不足!", MB_ICONWARNING);
        return false;
    }
    if (how.showsInGrid)
        ShowUserBlockInGrid(tableIndex);
    return true;
}

bool AddCodesToBlockAsk(int tableIndex, bool& clearFirst)
{
    if (tableIndex + FirstOwnBlock < 0)
        return false;
    const BlockFile file = ReadBlock(tableIndex + FirstOwnBlock);
    if (std::all_of(file.lines.begin(), file.lines.end(), [](const BlockLine& line) { return line.key.empty(); }))
        return false;
    // Other blocks mostly hold an earlier result; these the user has chosen one by one.
    const std::uint32_t lit = tableIndex + FirstOwnBlock == FavoritesBlock ? std::uint32_t { MB_DEFBUTTON2 } : 0;
    clearFirst =
        ShowMessageBox(0,
            "检测到这个板块内容不为空.\r\n\r\n按[确认]先清空此板块,再将选择的品种加到此板块.\r\n按[取消]保留原有内容,将选择的品种附加到此板块.\r\n",
            MB_ICONWARNING | MB_OKCANCEL | lit)
        == IDOK;
    return true;
}

// Reorders the instruments among the lines that hold them; all other lines keep their places.
template <typename Reorder>
static void ReorderBlock(int block, Reorder reorder)
{
    if (IsDynamicBlock(GetUserBlockAbbr(block)))
        return;
    const BlockFile file = ReadBlock(block);
    std::vector<std::string_view> keys;
    std::vector<size_t> places;
    std::vector<int> order;
    for (const BlockLine& line : file.lines) {
        if (line.key.empty())
            continue;
        const int index = order.size() < BlockCodeMaximum ? g_stockTable->GetIndexByKey(line.key) : -1;
        if (index >= 0) {
            places.push_back(keys.size());
            order.push_back(index);
        }
        keys.push_back(line.key);
    }

    std::vector<size_t> moved(order.size());
    for (size_t i = 0; i < moved.size(); ++i)
        moved[i] = i;
    if (!reorder(order, moved))
        return;
    std::vector<std::string_view> result = keys;
    for (size_t i = 0; i < moved.size(); ++i)
        result[places[i]] = keys[places[moved[i]]];
    std::string bytes;
    for (std::string_view key : result)
        bytes.append(key).append("\r\n");
    if (!WriteBlock(file.path, bytes))
        ShowMessageBox(0, "不能打开板块文件!", MB_ICONWARNING);
}

static int FirstPlace(const std::vector<int>& order, int index)
{
    const auto found = std::find(order.begin(), order.end(), index);
    return found == order.end() ? -1 : static_cast<int>(found - order.begin());
}

void SwapCodesInBlock(int block, int first, int second)
{
    if (first == second)
        return;
    ReorderBlock(block, [&](const std::vector<int>& order, std::vector<size_t>& moved) {
        const int a = FirstPlace(order, first), b = FirstPlace(order, second), last = static_cast<int>(order.size()) - 1;
        if (a < 0 || b < 0)
            return false;
        if (a == 0 && b == last)
            std::rotate(moved.begin(), moved.begin() + 1, moved.end());
        else if (a == last && b == 0)
            std::rotate(moved.begin(), moved.end() - 1, moved.end());
        else
            std::swap(moved[a], moved[b]);
        return true;
    });
}

void MoveCodeInBlock(int block, int movedIndex, int target)
{
    if (movedIndex == target)
        return;
    ReorderBlock(block, [&](const std::vector<int>& order, std::vector<size_t>& moved) {
        const int from = FirstPlace(order, movedIndex), before = FirstPlace(order, target);
        if (from < 0 || before < 0)
            return false;
        if (from < before)
            std::rotate(moved.begin() + from, moved.begin() + from + 1, moved.begin() + before);
        else
            std::rotate(moved.begin() + before, moved.begin() + from, moved.begin() + from + 1);
        return true;
    });
}

bool WriteBlockCodes(int block, std::span<const std::int16_t> indexes)
{
    if (IsDynamicBlock(GetUserBlockAbbr(block)))
        return false;
    const BlockFile file = ReadBlock(block);
    std::string bytes;
    for (const std::string& key : KeysOf(indexes))
        bytes.append(key).append("\r\n");
    for (const BlockLine& line : file.lines) {
        if (!line.key.empty() && g_stockTable->GetIndexByKey(line.key) < 0)
            bytes.append(line.key).append("\r\n");
    }
    return WriteBlock(file.path, bytes);
}

// Commands of context menus

void AddCodeToFavorites(int index)
{
    const CodeRecord* record = g_stockTable->GetCodeRecord(index);
    if (record)
        AddCodeToBlock(FavoritesBlock, text::Field(record->code), record->market);
}

void ShowUserBlockInGrid(int tableIndex)
{
    if (g_shell.showInGrid)
        g_shell.showInGrid(tableIndex, CategoryBlocks);
}

static bool IsInstrument(int index) { return g_stockTable->GetCodeRecord(index); }

void ShowWhichBlocksDlg(int index)
{
    if (IsInstrument(index) && g_shell.showWhichBlocks)
        g_shell.showWhichBlocks(index);
}

void OpenAddToBlockDlgFor(int index)
{
    if (IsInstrument(index) && g_shell.openAddToBlock)
        g_shell.openAddToBlock(index);
}

void SendCodeToQj(int index)
{
    if (!IsInstrument(index) || !g_shell.sendToQj)
        return;
    const CodeRecord* record = g_stockTable->GetCodeRecord(index);
    g_shell.sendToQj(record->market, text::Field(record->code));
}
