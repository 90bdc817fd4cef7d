#pragma once

// The units of a layout that belong to one group show the same instrument and change it together.

#include <array>
#include <string>

// Groups are numbered from 0; six more stand for good at an index each.
enum UnitGroup : int {
    Csi300Group = -6,
    SmallBoardGroup,
    GrowthBoardGroup,
    HangSengGroup,
    ShanghaiGroup,
    ShenzhenGroup,
    FirstUserGroup,
    ReservedGroup = 19, // of the charts that play the favourites; its pages never turn
};
constexpr int UserGroupCount = 20;

constexpr bool IsUserGroup(int group) { return group >= FirstUserGroup && group < UserGroupCount; }
int GetGroupOfChartStyle(int type, int style); // where a chart of an index or of the favourites belongs; others: the first user group

// Charts that step through the favourites: all of them, the odd or the even ones.
enum PlayOrder { NotPlaying = -1, PlayAll, PlayOdd, PlayEven, PlayOrderCount };
PlayOrder GetPlayOrder(int type, int style);

// "1_600000" for each user group. What no table knows at present stays as it is, for the day its market is back.
using GroupTexts = std::array<std::string, UserGroupCount>;

class CUnitGroups
{
public:
    void Load(const GroupTexts& texts);
    const GroupTexts& GetTexts() const { return m_texts; }
    void LookUp(); // the instruments have other numbers, or more of them are known
    bool MissesExtendedCode() const;

    int GetCode(int group) const; // a global index; -1: an index that isn't listed
    void SetCode(int group, int index);
    void TurnPages(); // each takes the next instrument of the table

    int GetSource(int group) const { return IsUserGroup(group) ? GroupSource[group] : -1; }
    void SetSource(int group, int slot);

    void StartPlaying(PlayOrder order);
    bool PlayOn();                            // false while nothing plays
    int GetPlayedCode(PlayOrder order) const; // -1: there are too few favourites

private:
    GroupTexts m_texts;
    std::array<int, UserGroupCount> GroupCodes {};
    std::array<int, UserGroupCount> GroupSource {}; // the slot of the list that chose the instrument last
    std::array<int, PlayOrderCount> PlayPos { -1, -1, -1 };
};
