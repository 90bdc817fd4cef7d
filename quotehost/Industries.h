#pragma once

// The branches of business that companies belong to, with their codes in the three classifications of the program.

#include <span>
#include <string>

constexpr int WordsOfIndustry = 3;

struct Industry
{
    const char* name;
    int group;                          // position in IndustryGroups()
    const char* authority;              // class by letter and number, as the authority writes it
    const char* words[WordsOfIndustry]; // what its companies call themselves
};

// Position + 1 is the industry number of the base data.
std::span<const Industry> Industries();
std::span<const char* const> IndustryGroups();

// Classifications have three levels. The market's industries are not divided: each has one branch of its own name.
// "T1203" of the program's own classification, "T120301" for its branch.
std::string OwnClassCode(int industry, bool isBranch);
// "130300", "130301" of the second classification.
std::string SecondClassCode(int industry, bool isBranch);
// "T12" and "130000" of the groups that these belong to.
std::string OwnGroupCode(int group);
std::string SecondGroupCode(int group);
// 1227 for "C27".
int AuthorityNumber(const char* code);

std::span<const char* const> Regions(); // position + 1 is the region number
