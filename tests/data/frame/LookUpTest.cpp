#include "data/frame/Links.h"
#include "data/frame/OptionPage.h"

#include <gtest/gtest.h>

TEST(LinkCommands, TheLongestPrefixWinsInAnyCaseAndGetsTheRestAsItIs)
{
    std::string ran;
    const LinkCommand topic("topic", [&ran](std::string_view rest) { ran = "topic:" + std::string(rest); });
    const LinkCommand fundTopic("topicjj_", [&ran](std::string_view rest) { ran = "fund:" + std::string(rest); });
    using Case = std::pair<std::string, std::string>;
    for (const auto& [command, expected] :
        { Case { "TopicJJ_Ab基金", "fund:Ab基金" }, { "topicjj", "topic:jj" }, { "topic", "topic:" }, { "topi", "" }, { "", "" } }) {
        ran.clear();
        EXPECT_EQ(LinkCommand::Run(command), !expected.empty()) << command;
        EXPECT_EQ(ran, expected);
    }
}

TEST(OptionPages, ComeInTheirOrderWithoutThoseOfOtherEditions)
{
    const OptionPage last(30, [] { return std::make_unique<CPropertyPage>(0, "last"); });
    const OptionPage absent(20, [] { return nullptr; });
    const OptionPage first(10, [] { return std::make_unique<CPropertyPage>(0, "first"); });
    const auto pages = OptionPage::MakeAll();
    ASSERT_EQ(pages.size(), 2u);
    EXPECT_EQ(pages[0]->GetTitle(), "first");
    EXPECT_EQ(pages[1]->GetTitle(), "last");
}
