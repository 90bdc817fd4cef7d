#pragma once

// Exchange-traded funds: which codes they have, the code that carries their running net value, the index they follow.

#include "data/records/Records.h"

#include <span>

struct EtfEntry
{
    int market;
    char code[7];
    char name[17];
    char valueCode[7]; // empty: the fund's own quote carries the value
    char indexCode[7];
};
const EtfEntry* FindEtf(const CodeRecord* record);

bool IsEtfCode(const CodeRecord* record);

// Funds whose minutes and trade details come with their net value.
bool IsCheapListedFund(const CodeRecord* record);
