#pragma once

// What refers to an instrument over time: its global index is another one as soon as the user adds an instrument of his own.

#include "data/records/Records.h"
#include "platform/base/Text.h"

#include <compare>
#include <string>

struct InstrumentId
{
    int market = 0;
    std::string code;
    auto operator<=>(const InstrumentId&) const = default;
};

inline InstrumentId IdOf(const CodeRecord& code) { return { code.market, std::string(text::Field(code.code)) }; }
