#pragma once

#include "data/shell/settings/SettingRowsPage.h"

constexpr std::string_view HomePageTitle = "首页", SpreadPageTitle = "套利";

struct PlainPage
{
    std::string_view title;
    std::span<const SettingRow> rows;
};
std::span<const PlainPage> GetPlainPages(); // also those that this edition lacks
