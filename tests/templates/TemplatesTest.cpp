// Every dialog of the program, whichever room it belongs to.

#include "platform/ui/Dialog.h"

#include <gtest/gtest.h>

TEST(Templates, HaveNoFaults)
{
    for (const std::string& problem : templates::Problems())
        ADD_FAILURE() << text::ToUtf8(problem);
}

TEST(Templates, ShowAllTheirControlsWhole)
{
    EXPECT_FALSE(templates::DialogIds().empty());
    for (const int id : templates::DialogIds())
        for (const std::string& fault : templates::LayoutFaults(id))
            ADD_FAILURE() << text::ToUtf8(fault);
}
