#pragma once

// The branches of business that companies belong to, with their codes in the three classifications of the program.

#include <span>
#include <string>

struct Industry
{
    const char* name;
    int group;             // position in IndustryGroups()
    const char* authority; // class by letter and number, as the authority writes it
    const char* words[3];  // what its companies call themselves
};

// Position + 1 is the industry number of the base data.
std::span<const Industry> Industries();
std::span<const char* const> IndustryGroups();

// "T1203" of the program's own classification, "T120301" for one of its two halves.
std::string OwnClassCode(int industry, int half = 0);
// "130300", "130301" of the second classification.
std::string SecondClassCode(int industry, int half = 0);
// 1227 for "C27".
int AuthorityNumber(const char* code);

std::span<const char* const> Regions(); // position + 1 is the region number
