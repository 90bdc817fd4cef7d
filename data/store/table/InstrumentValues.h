#pragma once

// Figures computed for an instrument, and the names behind the letters and numbers of reference data.

#include "data/records/Records.h"

#include <span>
#include <string>

// The highest or lowest price of a day with this reference price; 0: no limit. Those of a warrant follow from its share's, whose
// reference price for the next day is its last one.
float CalcLimitPrice(const CodeRecord* record, float base, bool up, bool isNextDay = false);

// Global indexes, -1 when there is none
int GetBenchmarkIndex(const CodeRecord* record);
int GetBenchmarkIndexByIndex(int index);
int GetConfiguredIndexOfCode(const CodeRecord* record); // of its industry, else of its first block

// Warrants
int GetWarrantKind(const CodeRecord* record); // 1 call, -1 put, 0 neither
CodeRecord* FindWarrantUnderlying(const CodeRecord* record);
struct WarrantValues
{
    double leverage = 0;
    double intrinsic = 0;
    double premium = 0; // percent
};
WarrantValues CalcWarrantValues(const CodeRecord* record, const QuoteRecord* quote);

// Negates the version of what lies on the disk already, so that it isn't fetched again. For the code lists that the login
// has just received.
void MarkCurrentDataVersions(std::span<CodeRecord> sz, std::span<CodeRecord> sh);

// Names; empty for values that nothing is known of
std::string GetCurrencyCode(int number);
std::string GetExerciseStyleName(char letter);
std::string GetWarrantTypeName(char letter);
std::string GetFundPhaseName(int fundRecord); // its number, from 1
std::string GetFundTypeName(char letter);
std::string GetFundStatusName(char letter);
