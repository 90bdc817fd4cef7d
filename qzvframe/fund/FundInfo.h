/*
 * Carries one fund's fields as text from ReadFunds to CJijinWnd's class filter.
 */
#pragma once

#include <string>

struct FundInfoRecord
{
    std::string id;
    std::string code;
    std::string shortName;
    std::string category;
    std::string investmentType;
    std::string investmentStyle;
    std::string founded;
    std::string manager;
};
