#pragma once

// "权息资料": a company's figures, capital changes and former names as one text, out of what the terminal has stored.
// Its columns are made of blanks and count bytes.

#include "data/records/Records.h"
#include "data/records/ReferenceRecords.h"

#include <string>

std::string BuildFinanceSummary(const CodeRecord& code);
std::string FormatCapitalChange(const GbbqRecord& change); // one line, without its end

std::string DrawTextRule(int length);     // so many characters
std::string GetF10Footer(int ruleLength); // the host's lines below every text; empty when it has none
