#pragma once

// The basic data (F10) of every instrument, written from the figures that the market has for it.

#include "quotehost/TradingDay.h"

#include <string>
#include <vector>

struct TextSection
{
    std::string title;
    std::string text;
};
enum TextSource { CompanySource, TradingSource, TextSourceCount };
constexpr const char* TextSourceNames[TextSourceCount] = { "基本资料", "交易数据" };

std::vector<TextSection> CompanyTexts(const CTradingDay& day, const CInstrumentDay& instrument, int source = CompanySource);
