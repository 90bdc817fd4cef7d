#pragma once

// Names that no company bears: an invented place and a line of business, 8 bytes at most.

#include "quotehost/Chance.h"

#include <string>
#include <unordered_set>

class CNameMaker
{
public:
    explicit CNameMaker(std::uint64_t seed) : m_chance(seed) {}

    std::string Company(int industry, int word); // by its place among the words of the industry
    std::string Place();                         // two characters
    std::string Person();

private:
    CChance m_chance;
    std::unordered_set<std::string> m_used;
};
