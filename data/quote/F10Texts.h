#pragma once

// The basic data of an instrument are one long text. The host sends it whole, or the category that the list names.

#include "data/quote/ReplyRecords.h"
#include "modules/wire/ReplyLimits.h"

#include <string_view>

constexpr size_t LongestF10Text = 128 * wire::CompanyTextPiece; // of a category, whatever length a host announces

std::string_view GetTextOfCategory(std::string_view all, const F10CategoryEntry& category); // empty where "all" breaks off before its end
