#include "data/layouts/UnitGroups.h"

#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "tests/MadeMarket.h"

#include <gtest/gtest.h>

#include <set>

namespace
{

TEST(UnitGroups, EachBeginsWithAnInstrumentOfItsOwn)
{
    CMadeMarket market;
    const std::string codes = market.UserFile("hq_cache\\shex.tnf");
    files::Replace(codes, text::Replace(files::Read(codes).value(), "600000", "600801"));
    ASSERT_TRUE(market.Load());
    CUnitGroups groups;
    groups.Load({});

    std::set<int> shown;
    for (int group = 0; group < UserGroupCount; ++group)
        shown.insert(groups.GetCode(group));
    EXPECT_EQ(shown.size(), UserGroupCount + 0u);
}

} // namespace
