#pragma once

// The characters of GBK in Unicode: what the conversions in Text.h are made of.

constexpr int GbkLeads = 126;
constexpr int GbkTrails = 190;

extern const char16_t GbkTable[GbkLeads * GbkTrails + 1];
