#pragma once

// The arithmetic of the user's composites: days of the members, weighted, summed and chained into one series.

#include "data/records/HistoryRecords.h"
#include "data/store/own/LocalCodeStore.h"
#include "data/records/ReferenceRecords.h"

#include <span>
#include <vector>

// A calendar day of one member, or of the sum of all.
struct CompositeDayWork
{
    std::int32_t date = 0;
    double open = 0;
    double high = 0;
    double low = 0;
    double close = 0;
    double prevClose = 0;
    double volume = 0; // in lots: bars of shares count otherwise than those of bonds
    double amount = 0;
    double floatShares = 0;
    double totalShares = 0;
    double weight = 1; // what the prices of a member are multiplied by
    int advancing = 0; // members, in the sum only
    int declining = 0;
};

// Every calendar day from a little before the base date until today. Empty for dates that make no sense.
std::vector<CompositeDayWork> MakeCompositeCalendar(int baseDate, int today);

// Puts a member's bars into its calendar. Days without trade carry the last close; the first bars don't count.
void FillMemberDays(const CodeRecord& member, std::span<const DayRecord> bars, int excludedDays, std::span<CompositeDayWork> days);

// Share counts by day, previous closes adjusted for ex-rights, and the weighting.
void AdjustCompositeMember(
    const CompositeCodeRecord& composite, const CodeRecord& member, std::span<CompositeDayWork> days, std::span<const GbbqRecord> changes);

void AddMember(std::span<const CompositeDayWork> member, std::span<CompositeDayWork> sum);

// The composite's rows from the first trading day after the base date on. Days are chained, so that members that come and
// go don't make the series jump; of the sum only these trading days are left.
std::vector<StoredDayRecord> MakeCompositeBars(const CompositeCodeRecord& composite, std::vector<CompositeDayWork>& sum);
