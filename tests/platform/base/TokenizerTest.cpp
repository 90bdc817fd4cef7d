/*
 * Takes a text apart token by token, where each call moves on, then gives the same object new text
 * and delimiters.
 */
#include "platform/base/Tokenizer.h"

#include <gtest/gtest.h>

TEST(Tokenizer, ReadsQuotedTextsNumbersAndTruths)
{
    // The quoted ';' doesn't split, and the comma in 1,5 is a decimal mark.
    CTokenizer tokens("\"x;\";y;1,5;TRUE;0;yes;seven", ";");
    EXPECT_EQ(tokens.NextQuotedToken(true), "x;");
    EXPECT_EQ(tokens.NextToken(), "y");
    EXPECT_EQ(tokens.NextFloat(), 1.5f);
    EXPECT_TRUE(tokens.NextBool(false));
    EXPECT_FALSE(tokens.NextBool(true));
    EXPECT_TRUE(tokens.NextBool(true));
    EXPECT_EQ(tokens.NextInt(-1), -1);
    EXPECT_EQ(tokens.NextQuotedToken(true, "end"), "end");

    tokens.SetText("2,5|-7;8");
    tokens.SetDelimiters("|");
    EXPECT_EQ(tokens.NextFloat(), 2.5f);
    EXPECT_EQ(tokens.NextInt(), -7);
    EXPECT_FALSE(tokens.HasMoreTokens());
}
