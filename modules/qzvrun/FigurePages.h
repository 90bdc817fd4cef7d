#pragma once

// What the pages about the instrument in front say, as HTML: all of it comes from the terminal's own figures.

#include "modules/api/MarketReader.h"

std::string DescribeInstrument(const CMarketReader& market);
std::string DescribeIndustry(const CMarketReader& market); // the instrument among those of its industry
std::string DescribeDay(const CMarketReader& market);
