#pragma once

// The categories and blocks that screening goes through. All kinds of screening share one list, kept in user.ini.

#include "data/store/blocks/BlockCategories.h"

using SelectDomainRecord = BlockRef;

constexpr int MostDomains = 100;
constexpr int MostCandidates = 30000;
constexpr int OldestScreeningQuotes = 300; // seconds

std::vector<SelectDomainRecord> LoadSelectDomains(int maximum = MostDomains);
void SaveSelectDomains(std::span<const SelectDomainRecord> domains);

std::vector<SelectDomainRecord> GetScreeningDomains(); // the A shares of both exchanges until the user has chosen
