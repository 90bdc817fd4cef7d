#pragma once

// The user's blocks and composites are numbered by their places, which move when he deletes or moves another one. This finds one again.

#include "data/manage/CategoryNames.h"

class COwnBlock
{
public:
    static bool IsOwn(const CategoryChoice& list);
    static bool IsSame(const CategoryChoice& list, std::string_view name, const CategoryChoice& other, std::string_view otherName);
    void Remember(const CategoryChoice& list);
    CategoryChoice Follow(CategoryChoice list); // where it stands after the table of blocks has changed; {} once it is deleted

private:
    std::string m_name; // empty for any other list
    size_t m_count = 0; // of the user's blocks, or of his composites
};
