#include "modules/shieldcrt/XmlProfile.h"

#include "modules/shieldcrt/LiteXml.h"
#include "platform/ui/Robot.h"

#include <gtest/gtest.h>

TEST(XmlProfile, ReadsDefaultsForWhatIsMissingAndCreatesOnlyWhileStoring)
{
    CLiteXml doc;
    const CXmlProfile reading(&doc, CXmlProfile::Loading), writing(&doc, CXmlProfile::Storing);
    int number = 0;
    char word[4];
    EXPECT_FALSE(reading.GetSection("a").GetChild("b").ReadInt("n", &number, 7));
    EXPECT_EQ(number, 7);
    EXPECT_FALSE(reading.GetSection("a").ReadString("w", word, sizeof word, "default"));
    EXPECT_STREQ(word, "def");
    EXPECT_FALSE(doc.FindPath("//a"));
    EXPECT_TRUE(reading.GetSection("forced", CXmlProfileNode::CreateAlways).IsValid());

    writing.GetSection("a").WriteInt("n", -12345);
    writing.GetSection("a").GetChild("s").GetChild("k").WriteText("Val", "yEs");
    EXPECT_TRUE(reading.GetSection("A").ExchangeInt("N", &number, 7));
    EXPECT_EQ(number, -12345);
    EXPECT_TRUE(reading.GetSection("a").ReadString("n", word, 0));
    EXPECT_STREQ(word, "def");
    bool isOn = false;
    EXPECT_TRUE(reading.GetSection("a").ReadValBool("s", "k", &isOn, false) && isOn);

    writing.GetSection("a").WriteText("n", (std::string(258, '0') + "12").c_str());
    reading.GetSection("a").ReadInt("n", &number, 0);
    EXPECT_EQ(number, 1);
}

TEST(XmlProfile, MarksOrRemovesAValueThatEqualsItsDefault)
{
    for (const auto& [flags, stored] : { std::pair<int, const char*> { 0, "5" }, { 1, "[default]" }, { 2, nullptr } }) {
        CLiteXml doc;
        const CXmlProfile writing(&doc, CXmlProfile::Storing, flags), reading(&doc, CXmlProfile::Loading, flags);
        int value = 5;
        writing.GetRoot().WriteInt("n", 9);
        writing.GetRoot().ExchangeInt("n", &value, 5);
        EXPECT_STREQ(doc.GetAttrText(doc.GetRootElement(), "n"), stored);
        writing.GetRoot().WriteText("n", "[DeFault]");
        EXPECT_EQ(reading.GetRoot().ReadInt("n", &value, 3), flags == 0);
        EXPECT_EQ(value, flags == 0 ? 0 : 3);
    }
}

TEST(XmlProfile, WalksAndReplacesLists)
{
    CLiteXml doc;
    int order = 0;
    for (const char* name : { "ITEM", "other", "item" })
        doc.SetAttr(doc.AddChild(doc.GetRootElement(), name, XNODE_EMPTY, XADD_ALWAYS), "n", std::to_string(++order).c_str());
    const CXmlProfile reading(&doc, CXmlProfile::Loading);
    const auto walk = [&](const char* name) {
        std::vector<int> numbers;
        const CXmlNodeIterator items = reading.GetRoot().GetChildren(name);
        for (XmlNode* position = items.GetHeadPosition(); position;)
            items.GetNext(&position).ReadInt("n", &numbers.emplace_back(), 0);
        EXPECT_EQ(items.GetCount(), std::ssize(numbers));
        return numbers;
    };
    EXPECT_EQ(walk("ITEM"), (std::vector { 1, 3 }));
    EXPECT_EQ(walk("IT*"), (std::vector { 1 }));
    CXmlProfile(&doc, CXmlProfile::Storing).GetRoot().GetChildren("ITEM", 3);
    EXPECT_EQ(walk(""), (std::vector { 2, 0, 0, 0 }));
}

TEST(XmlProfile, MatchesWildcardsOverTheWholeText)
{
    for (const auto& [text, pattern, matches] : { std::tuple { "", "*", true }, { "", "?", false }, { "abcbcd", "a*bcd", true },
             { "abcbc", "a*bcd", false }, { "ab", "a", false }, { "ab", "A*", false }, { "a国b", "a?b**", true } })
        EXPECT_EQ(MatchWildcard(text, pattern), matches) << pattern;
}

TEST(XmlProfile, ReportsADocumentWithoutRootAndGoesOn)
{
    CLiteXml doc;
    doc.DeleteNode(CLiteXml::WholeTopLevel());
    CRobot robot;
    std::string shown;
    robot.Later([&] {
        CWnd* box = CWnd::GetActiveWindow();
        shown = box->GetWindowText();
        for (CWnd* child = box->GetFirstChild(); child; child = child->GetNextSibling())
            shown += child->GetWindowText();
        robot.Key(VK_RETURN);
    });
    EXPECT_FALSE(CXmlProfile(&doc, CXmlProfile::Storing).GetSection("a").IsValid());
    EXPECT_TRUE(shown.starts_with("CLIBVERIFYFILE:shieldcrt/src/litexml/xmlprofile LINE:"));
    EXPECT_NE(shown.find(" EXCEPTION: m_hRoot!=NULL"), std::string::npos);
}
