#pragma once

// The shares that the stock window can show. Its lists name one by its display text, "600000.[沅浦银行]".

#include "modules/api/ReportKit.h"

#include <map>

class CEdit;

constexpr int MostStocks = 20;

struct StockEntry
{
    std::string securityId; // empty for a code that the report library doesn't know
    std::string code;
    std::string name;
};

std::string DisplayText(std::string_view code, std::string_view name);
std::string CodeOf(std::string_view displayText);

class CStockCodes
{
public:
    void Load(); // the tables may be newer than the last time

    std::string TextOfToday(const std::string& displayText) const; // the share may have got another name since
    StockEntry EntryOf(std::string_view displayText) const;

    // The user has begun to type into this edit: the terminal's keyboard wizard takes over, and the edit is emptied. The display
    // text of the choice; empty when there is none, or it is no share, which the user is told.
    std::string PickTyped(CEdit& edit) const;

private:
    std::map<std::string, tagSECUMAIN, std::less<>> m_securities; // by code
};
