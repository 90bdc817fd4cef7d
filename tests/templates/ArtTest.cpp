// Every icon and picture of the program, whichever room declares it.

#include "platform/ui/Art.h"

#include <gtest/gtest.h>

TEST(Art, HasNoFaults)
{
    for (const std::string& problem : ArtProblems())
        ADD_FAILURE() << problem;
    for (const int id : Pictures::All())
        EXPECT_TRUE(CBitmap().LoadBitmap(id)) << id;
}
