#pragma once

// A layout as it lies on the disk: the instruments of its groups, and the steps that make its units one after the other.

#include "data/layouts/LayoutTree.h"
#include "data/layouts/UnitGroups.h"

#include <optional>
#include <string>
#include <vector>

constexpr const char* LayoutSection = "DEAFULTGP"; // as it stands in all files
constexpr const char* UrlKey = "Url";              // of the page that a unit shows

// The section of one unit. It moves along with the unit, so that what this installation can't show is written back as it came.
class CStepKeys
{
public:
    bool Has(std::string_view key) const { return Find(key) != nullptr; }
    std::string GetText(std::string_view key) const;
    int GetInt(std::string_view key, int missing = 0) const;
    void SetText(std::string_view key, std::string_view value);
    void SetInt(std::string_view key, int value) { SetText(key, std::to_string(value)); }

    int GetType() const; // BlankUnit for a name that stands for nothing
    int GetStyle() const;
    void SetTypeAndStyle(int type, int style);

    using Entry = std::pair<std::string, std::string>;
    const std::vector<Entry>& GetEntries() const { return m_entries; }
    bool operator==(const CStepKeys&) const = default;

private:
    const Entry* Find(std::string_view key) const;

    std::vector<Entry> m_entries;
};

struct LayoutFileStep
{
    int SplitWhich = -1;
    int HowToSplit = NotSplit;
    float SplitRatio = 100;
    int Group = FirstUserGroup;
    bool Locked = false; // the unit keeps its instrument
    CSize Fixed;
    CStepKeys keys;

    bool operator==(const LayoutFileStep&) const = default;
};

struct LayoutContent
{
    GroupTexts groups;
    std::vector<LayoutFileStep> steps;

    bool operator==(const LayoutContent&) const = default;
};

// Wild values become sound ones. Of more steps than a page has slots, the first one too many is the last that is read.
std::optional<LayoutContent> ReadLayoutFile(const std::string& path);
bool WriteLayoutFile(const std::string& path, const LayoutContent& content); // all other keys stay

std::string GetStepName(int step); // of its section
