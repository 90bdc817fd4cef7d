#pragma once

// The local bars of an instrument as lines of text, for other programs.

#include "data/records/Records.h"

#include <span>
#include <string>

struct BarExportOptions
{
    int separator = 2;  // of BarSeparators
    int dateFormat = 0; // of BarDateFormats
    bool hasTitle = true;
    bool isAdjusted = true; // for ex-rights, so that the latest prices stay
};

struct BarSeparator
{
    const char* name;
    char character;
};
constexpr BarSeparator BarSeparators[] = { { "逗号(,)", ',' }, { "分号(;)", ';' }, { "TAB(\\t)", '\t' }, { "空格( )", ' ' } };
constexpr std::string_view BarDateFormats[] = {
    "MM/DD/YYYY", "YYYY/MM/DD", "DD/MM/YYYY", "MM-DD-YYYY", "YYYY-MM-DD", "DD-MM-YYYY", "MMDDYYYY", "YYYYMMDD", "DDMMYYYY",
};

std::string MakeBarExport(const CodeRecord& code, int period, const BarExportOptions& options); // day or 5-minute bars; without any: empty
