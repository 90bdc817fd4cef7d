#pragma once

// The user's blocks: favourites ("ZXG"), condition stocks ("TJG") and up to 400 of his own, each a file of instrument
// keys in blocknew. Block numbers: 0 favourites, 1 condition stocks, 2 + i entry i of the block table.

#include "data/records/Records.h"
#include "data/store/table/StockTable.h"
#include "platform/base/Types.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

constexpr int FavoritesBlock = 0;
constexpr int ConditionBlock = 1;
constexpr int FirstOwnBlock = 2;
constexpr int UserBlockMaximum = 400;
constexpr int BlockCodeMaximum = 8000;

struct UserBlock
{
    std::string name;
    std::string abbreviation; // the file's name
    std::string rest;         // bytes of its record that nobody reads
};
extern std::vector<UserBlock> g_userBlocks;

constexpr int BlockColorSlotCount = 8;
struct BlockColorSlot
{
    std::string name;
    COLORREF color = 0;
    std::string rest;
};
extern BlockColorSlot g_blockColors[BlockColorSlotCount];

// The block table and the colours with which blocks mark their instruments.
void LoadBlockConfig();
bool SaveBlockConfig(); // tells the user when it fails
void LoadBlockColors();
bool SaveBlockColors();

std::string GetUserBlockAbbr(int block);
std::string GetUserBlockName(int block);
int FindUserBlockByName(std::string_view name);              // -1 when there is none
bool IsDynamicBlock(std::string_view abbreviation);          // computed, without a file
std::string GetBlockFileName(std::string_view abbreviation); // empty where it can't name a file
std::string GetInstrumentKey(const CodeRecord* record);      // "1600000", "31#00700"

// In the order of the file; what the table doesn't know is left out.
IndexList GetBlockCodes(int block, int maximum = BlockCodeMaximum);

// Reads what the three tests below look at.
void LoadUserBlocks();
bool IsCodeInFavorites(const CodeRecord* record);
bool IsCodeInBigVolBlock(const CodeRecord* record);
COLORREF GetCodeBlockColor(const CodeRecord* record, COLORREF missing, int currentCategory = -1);

// Whoever writes a block or the table announces it, as all changes below do. Pages read blocks anew once for all that is written in a row.
void AnnounceBlockChange();
inline std::function<void()> g_onBlocksChanged;

// Changes. The table index is the block number less 2: -2 favourites, -1 condition stocks.
bool AddCodeToBlock(int block, std::string_view code, int market);
struct BlockFilling
{
    bool showsInGrid = false;
    bool clearsFirst = false;
};
bool AddCodesToBlock(std::span<const std::int16_t> indexes, int tableIndex, BlockFilling how = {}); // false: it is as before
bool AddCodesToBlockAsk(int tableIndex, bool& clearFirst); // true when the block holds something already
bool RemoveCodeFromBlock(int category, int tableIndex, int index, bool showMessages = true);
void OfferRemoveFromOtherBlocks(int block, std::string_view code, int market);
void SwapCodesInBlock(int block, int first, int second);
void MoveCodeInBlock(int block, int moved, int target);
bool WriteBlockCodes(int block, std::span<const std::int16_t> indexes); // lines that the table doesn't know are kept

// Commands of context menus
void AddCodeToFavorites(int index);
void ShowUserBlockInGrid(int tableIndex);
void ShowWhichBlocksDlg(int index);
void OpenAddToBlockDlgFor(int index);
void SendCodeToQj(int index);
