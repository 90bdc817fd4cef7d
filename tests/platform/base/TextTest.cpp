#include "platform/base/Text.h"

#include <gtest/gtest.h>

TEST(Text, LiteralsAreGbk)
{
    EXPECT_EQ(std::string_view("自选股").size(), 6u);
}
