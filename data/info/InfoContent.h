#pragma once

// Where the texts of news lie on the web, and the titles that roll.

#include "modules/api/NewsClient.h"
#include "modules/api/TitleRecord.h"

#include <array>
#include <string>
#include <vector>

void ReadContentPath();
std::string BuildInfoContentUrl(const TitleRecord& item); // its origin is outside

constexpr int RollGroupCount = 5;
constexpr int MostRollTitles = 30; // of a group
inline std::array<std::vector<ext_info_title>, RollGroupCount> RollTitleGroups;

// The titles of all groups, by how fast their group rolls.
inline std::vector<ext_info_title> InfoTitleList, SlowInfoTitleList;
void IndexInfoContentItems();
