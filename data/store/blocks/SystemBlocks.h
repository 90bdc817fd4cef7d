#pragma once

// Blocks that the host delivers: concepts, styles and index members, with the lists derived from them, and the links
// between instruments.

#include "data/records/BlockFileRecords.h"
#include "data/records/Records.h"
#include "data/store/table/StockTable.h"

#include <string>
#include <string_view>
#include <vector>

struct SystemBlock
{
    std::string name;
    IndexList codes; // global indexes
};
extern std::vector<SystemBlock> g_conceptBlocks;   // block_gn.dat
extern std::vector<SystemBlock> g_styleBlocks;     // block_fg.dat
extern std::vector<SystemBlock> g_indexBlocks;     // block_zs.dat
extern std::vector<SystemBlock> g_compositeBlocks; // the user's composite instruments and their members

void LoadConceptBlocks();
int LoadStyleBlocks(); // loads the shares for margin trading as well, and returns their number
int LoadIndexBlocks(); // loads the members of the CSI 300 as well, and returns their number
void BuildCompositeIndexTables();
void ReloadSystemBlocks(); // all four

// By name, without regard to case; -1 or nothing when there is none
int FindConceptBlock(std::string_view name);
int FindStyleBlock(std::string_view name);
int FindIndexBlock(std::string_view name);
int FindCompositeBlock(std::string_view name);
IndexList GetConceptBlockCodesByName(std::string_view name, int maximum = 8000);
IndexList GetStyleBlockCodesByName(std::string_view name, int maximum = 8000);
IndexList GetIndexBlockCodesByName(std::string_view name, int maximum = 8000);
bool IsInConceptBlock(std::string_view name, int index);
bool IsInStyleBlock(std::string_view name, int index);

// By position
IndexList GetConceptBlockCodes(int position, int maximum = 8000);
IndexList GetStyleBlockCodes(int position, int maximum = 8000);
IndexList GetIndexBlockCodes(int position, int maximum = 8000);
IndexList GetCompositeIndexCodes(int position, int maximum = 8000);

bool IsCsi300Member(int index);
bool IsMarginTradeMember(int index);
IndexList GetHShareCompanyCodes(int maximum = 8000);
bool HasHongKongWarrants();                 // their data come with the right to Hong Kong quotes
std::vector<std::string> GetHkBlockNames(); // the lists of hkblock.dat
IndexList GetHkBlockCodes(int list, int maximum = 8000);
IndexList GetLinkedCodes(int index, int maximum = 8000); // -1: of the view in front

int ShowConceptBlockInGrid(std::string_view name); // its position, -1 when there is none
int ShowIndexBlockInGrid(std::string_view name);
