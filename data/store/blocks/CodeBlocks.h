#pragma once

// From an instrument to its blocks and to what is related to it, and from a block index to its members.

#include "data/records/Records.h"
#include "data/records/ReferenceRecords.h"
#include "data/store/table/StockTable.h"

#include <string>
#include <string_view>
#include <vector>

struct CodeBlockRecord
{
    enum : int { RelatedInstruments = -10, Constituents = -11 };
    std::string name;
    int count = 0;   // instruments that the block lists
    int blockId = 0; // see BlockCategories.h, or one of the two above
};

// With the flag: a first record for the related instruments, and no classes, styles or indexes.
std::vector<CodeBlockRecord> GetCodeBlocks(int index, bool withRelated);
IndexList GetRelatedInstruments(int index, int maximum = 8000);

IndexList GetBlockIndexMembers(std::string_view code, int maximum = 8000, std::string* name = nullptr);
int FindBlockIndexCategory(std::string_view code); // block id that lists the same, -1 when there is none
bool IsConfigIndexCode(std::string_view code);
IndexList GetCompositeMembersByCode(std::string_view code, int maximum = 8000);

// Funds
IndexList GetFundHoldingCodes(const CodeRecord* fund, int maximum = 8000);
IndexList GetSameCompanyFundCodes(const CodeRecord* fund, int maximum = 8000);
IndexList GetFundsListedNear(const CodeRecord* fund, int maximum = 8000);

// The trade client
IndexList GetTradeHeldAndOrderedCodes();
int GetTradeAccountCount();
IndexList GetTradeOrderListCodes(); // one for each order that was last asked for, -1 for an unknown instrument
