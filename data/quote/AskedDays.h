#pragma once

#include <climits>

// The days that bars of the local history were asked for last, by link. A reply takes the place of all stored days between its
// first and its last one, so a single bar with a wrong date would cost years.
struct AskedDays
{
    int first = 0; // yyyymmdd
    int last = INT_MAX;

    bool Hold(int date) const { return date >= first && date <= last; }
};
inline AskedDays g_askedDays[2];
