#pragma once

// Finds instruments in running text, such as the clipboard's, by code and by name.

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

class CNameKeyIndex
{
public:
    enum Kind { Code = 1, Name = 2 }; // flags: what to look for

    void AddInstrument(int index, bool withName); // by its global index; leaves out the indexes of the market
    void AddAll(bool withNames);

    struct Match
    {
        int index;
        Kind kind;
    };
    const std::vector<Match>& GetList() const { return m_found; } // each instrument once
    void ClearList() { m_found.clear(); }

    // Looks at one position and says where to go on, always further.
    size_t Find(std::string_view text, unsigned kinds, size_t at);
    void FindAll(std::string_view text, unsigned kinds); // makes the list anew

private:
    size_t AddMatches(std::string_view key, Kind kind); // the key's length when it is known, else 0

    std::unordered_multimap<std::string, int> m_keys[2];
    std::vector<size_t> m_nameSizes; // that occur, the longest first
    std::vector<Match> m_found;
};
