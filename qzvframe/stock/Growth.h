#pragma once

// How a figure has grown: against the year before, the quarter before, or a fixed period.

#include <array>
#include <string>
#include <vector>

// In the order of a template's fields.
enum GrowthKind { YearGrowth, YearRate, QuarterGrowth, QuarterRate, FixedGrowth, FixedRate, GrowthKindCount };

struct GrowthChoices
{
    std::array<bool, GrowthKindCount> isOn {};
    std::string basePeriod;
    bool hasSum = false;
    bool hasAverage = false;

    std::vector<GrowthKind> Kinds() const; // those that are on, in the order of their rows
    bool UsesBase() const { return isOn[FixedGrowth] || isOn[FixedRate]; }

    std::vector<std::string> ToFields() const;
    void TakeFields(const std::vector<std::string>& fields); // another number of fields than ToFields gives changes nothing
};

constexpr bool IsAgainstBase(GrowthKind kind) { return kind == FixedGrowth || kind == FixedRate; }

// A row's name while it is still empty, and once it has values.
std::string GrowthLabel(const std::string& indicator, GrowthKind kind);
std::string GrowthName(const std::string& indicator, GrowthKind kind);

std::string YearBefore(const std::string& period);
std::string ReferencePeriod(GrowthKind kind, const std::string& period, const std::string& basePeriod);
std::string GrowthText(GrowthKind kind, const std::string& current, const std::string& reference);
