#pragma once

// What the program hands to the messaging module goes through a file.

#include <cstdint>

struct [[gnu::packed]] QjSwapRecord
{
    enum Type : std::int32_t { Instruments = 1, OrderForm, Formula, Layout };
    Type type;
    char path[256]; // of a formula or layout
    std::int32_t textLength;
    char text[2058];
};
static_assert(sizeof(QjSwapRecord) == 2322);

int SendQjSwapFile(const QjSwapRecord& record); // the module's answer; 0 without it
