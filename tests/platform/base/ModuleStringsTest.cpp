/*
 * Registers one module and three string tables as globals, then checks that a number is looked up
 * only in the table of the module asked: 100 gives a different text for each.
 */
#include "platform/base/ModuleStrings.h"

#include <gtest/gtest.h>

namespace
{

void Entry() {}
const modules::CRegistration g_module("English.dll", { modules::Export("Entry", Entry) });
const modules::CStrings g_english("English.dll", { { 100, "Quotes" } });
const modules::CStrings g_linked("Linked.dll", { { 100, "报价" } });
const modules::CStrings g_own("", { { 100, "行情" }, { 101, "关于" } });

TEST(ModuleStrings, EachModuleHasItsOwnTextForANumber)
{
    const HMODULE english = LoadLibrary("ENGLISH.DLL");
    EXPECT_EQ(GetModuleHandle("english"), english);
    EXPECT_EQ(LoadString(english, 100), "Quotes");
    // 101 stands in g_own alone; a module without it answers empty instead of borrowing.
    EXPECT_EQ(LoadString(english, 101), "");
    EXPECT_EQ(LoadString(GetModuleHandle("Linked.dll"), 100), "报价");
    EXPECT_EQ(LoadString(nullptr, 100), "行情");
    EXPECT_EQ(LoadString(&english, 100), ""); // no module
    EXPECT_FALSE(GetModuleHandle("Missing.dll"));
    FreeLibrary(english);
}

} // namespace
