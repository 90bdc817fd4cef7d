#pragma once

// Quotes and finance figures in the layouts that outside modules read.

#include "data/records/Records.h"

#include <array>

using ModuleQuoteRecord = std::array<char, 161>;
using ModuleFinanceRecord = std::array<char, 201>;
constexpr size_t ModuleBriefQuoteSize = 103;
constexpr size_t ModuleBriefIndexSize = 83;

ModuleQuoteRecord MakeModuleQuote(const CodeRecord* code, const QuoteRecord& quote);
size_t MakeModuleBriefQuote(const CodeRecord* code, const QuoteRecord& quote, char* brief); // bytes written
ModuleFinanceRecord MakeModuleFinance(const CodeRecord& code, const QuoteRecord& quote);
