#pragma once

// A rule of screening as a library in the folder "plugin". It exports four functions:
//
//     extern "C" void GetCopyRightInfo(PluginInfo* info);
//     extern "C" void RegisterDataInterface(ModuleDataCallback data);
//     extern "C" int InputInfoThenCalc1(...); // over the newest bars
//     extern "C" int InputInfoThenCalc2(...); // over a span of days

#include "modules/api/ModuleCallbacks.h"

constexpr int MostPluginParameters = 4;

struct [[gnu::packed]] PluginParameter
{
    char name[14];
    std::int32_t minimum;
    std::int32_t maximum;
    std::int32_t standard;
    std::int32_t spare;
};

struct [[gnu::packed]] PluginInfo
{
    char name[80];
    char designer[30];
    char target[430]; // what it looks for
    std::int16_t parameterCount;
    PluginParameter parameters[MostPluginParameters];
};
static_assert(sizeof(PluginInfo) == 662);

// The code is the beginning of the instrument's record, the period a type of the data callback. Not 0: a hit.
using PluginCalcNewest = int (*)(char* code, short market, int* parameters, short period, int barCount, int isAdjusted, int spare);
using PluginCalcSpan = int (*)(
    char* code, short market, int* parameters, short period, tag_NTime from, tag_NTime to, int isAdjusted, int spare);
