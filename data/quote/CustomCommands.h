#pragma once

// The edition's own commands, which the keyboard wizard offers by their numbers, and the network areas: regions by which the
// host lists are filtered, so that each user sees the hosts meant for his network.

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

struct CustomCommandEntry
{
    std::string code; // its number, never "0"
    std::string title;
    std::string target; // what it opens: a web address where it begins with "http"
    std::string matchText1;
    std::string matchText2;
};

struct NetworkArea
{
    std::int16_t id;
    std::string name;
    std::string description;
};

class CCustomCmdList
{
public:
    // 0 only when an edition that needs its command file can't read it: the program doesn't start then.
    int Load(int loadAreas, int edition = 0);

    int GetCount() const { return static_cast<int>(m_commands.size()); }
    const CustomCommandEntry* GetItem(int index) const;
    const CustomCommandEntry* FindByTarget(std::string_view text) const;
    const CustomCommandEntry* FindByFields(std::string_view target, std::string_view text4, std::string_view text5) const;

    int GetAreaCount() const { return static_cast<int>(m_areas.size()); }
    const NetworkArea* GetArea(int index) const;
    const NetworkArea* FindArea(int id) const; // by its low 16 bits
    int GetAreaIndex(int id) const;            // 0 when there is none

    // Whether a host with this list of area numbers ("1,3") may be used in an area.
    bool IsHostInArea(int area, std::string_view hostAreas) const;

private:
    void LoadAreas();

    std::vector<CustomCommandEntry> m_commands;
    std::vector<NetworkArea> m_areas;
};
inline CCustomCmdList g_customCommands;

// The keyboard wizard offers those that open a web address, under this number and their place in the list.
bool IsWebCommand(const CustomCommandEntry& command);

// The user's area; -1: not chosen yet.
inline int g_currentArea = -1;
void ReadCurrentArea();
bool ChooseArea(int id); // keeps it for the next start
