#pragma once

#include "data/records/ExchangeTradedFunds.h"

const EtfEntry* FindEtf(const CodeRecord* record);

bool IsEtfCode(const CodeRecord* record);

// Funds whose minutes and trade details come with their net value.
bool IsCheapListedFund(const CodeRecord* record);
