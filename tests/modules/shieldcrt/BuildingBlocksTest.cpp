/*
 * Checks a cipher, a block pool, text helpers and a cache of resource strings, each by itself and
 * mostly against fixed answers. The tests share no fixture. The string cache is installed for the
 * whole program, so its test takes it out again at the end.
 */
#include "modules/shieldcrt/BlockPool.h"
#include "modules/shieldcrt/DesCipher.h"
#include "modules/shieldcrt/ResStringCache.h"
#include "modules/shieldcrt/TextFields.h"
#include "platform/base/ModuleStrings.h"

#include <gtest/gtest.h>

TEST(Des, GivesThePublishedVectors)
{
    struct Case
    {
        std::uint64_t key, plain, cipher;
    };
    for (const auto& [key, plain, cipher] : { Case { 0x133457799BBCDFF1, 0x0123456789ABCDEF, 0x85E813540F0AB405 },
             Case { 0x0101010101010101, 0x8000000000000000, 0x95F8A5E5DD31D900 },
             Case { 0x7CA110454A1A6E57, 0x01A1D6D039776742, 0x690F5B0D9A26939B } }) {
        EXPECT_EQ(CDesSchedule(key, false).Apply(plain), cipher);
        EXPECT_EQ(CDesSchedule(key, true).Apply(cipher), plain);
    }

    // The chain of sixteen steps that is known to show every single fault of a table.
    std::uint64_t block = 0x9474B8E8C73BCA7D;
    // Even steps encipher and odd ones decipher, with the block serving as key and as data, so one
    // wrong bit spreads through all later steps.
    for (int step = 0; step < 16; ++step)
        block = CDesSchedule(block, step % 2).Apply(block);
    EXPECT_EQ(block, 0x1B1A2DDB4C642438u);
}

TEST(DesCipher, WorksWholeGroupsUnderThePassPhrase)
{
    const auto encipher = [](const char* phrase, std::string bytes) {
        // Only whole groups of 24 bytes, three blocks of 8, are accepted. Three bytes are refused
        // and left as they were; zero bytes count as whole.
        EXPECT_EQ(CDesCipher(phrase, 3).Encrypt(bytes.data(), bytes.size()), bytes.size() % 24 == 0);
        return bytes;
    };
    const std::string group = "twenty-four bytes of XML", phrase = "a pass phrase of more than one chunk";
    std::string twice = encipher(phrase.c_str(), group + group);
    // Equal groups give equal results, so no group depends on the one before it.
    EXPECT_EQ(twice.substr(0, 24), twice.substr(24));
    EXPECT_NE(encipher((phrase + "!").c_str(), group), twice.substr(24));
    EXPECT_NE(encipher(phrase.c_str(), "T" + group.substr(1)).substr(16), twice.substr(40)); // the first byte reaches the last block
    // 0xE1 is 0x61, the letter a, with its top bit set; that bit has no effect on the key.
    EXPECT_EQ(encipher("\xE1", group), encipher("a", group));
    EXPECT_EQ(encipher("a", "odd"), "odd");
    EXPECT_EQ(encipher("", ""), "");
    CDesCipher(phrase.c_str(), 3).Process(CDesCipher::Decipher, twice.data(), twice.size());
    EXPECT_EQ(twice, group + group);
}

TEST(BlockPool, HandsOutAChunkInOrderAndFreedBlocksLast)
{
    CBlockPool pool(1, 128, 16, true);
    char* const first = static_cast<char*>(pool.Alloc());
    pool.Free(first);
    // The freed first block goes behind the 127 that were never used, and comes back only after
    // them.
    for (int block = 1; block < 128; ++block)
        ASSERT_EQ(pool.Alloc(), first + 16 * block);
    EXPECT_EQ(pool.Alloc(), first);
    const auto further = reinterpret_cast<std::uintptr_t>(pool.Alloc());
    // The subtraction is unsigned: a chunk at a lower address wraps to a huge number and passes
    // too. Only an address inside the first 2048 bytes fails.
    EXPECT_GE(further - reinterpret_cast<std::uintptr_t>(first), 128u * 16);

    CBlockPool plain(1, 128, 16, false);
    // memset returns the block it filled, so the pool gets it back with every byte overwritten.
    plain.Free(std::memset(plain.Alloc(), 1, 16));
}

TEST(TextFields, ReadSwitchesAndLists)
{
    for (const auto& [text, isOn] : { std::pair { "yEs", true }, { "True", true }, { "1", true }, { "01", false }, { "", false } })
        EXPECT_EQ(ParseBool(text), isOn) << text;
    EXPECT_FALSE(ParseBool(nullptr));
    // The commas are at 1 and 3. A start of -1, at the end (5) or beyond it (6) finds nothing.
    for (const auto& [from, found] : { std::pair { -1, -1 }, { 0, 1 }, { 2, 3 }, { 5, -1 }, { 6, -1 } })
        EXPECT_EQ(FindCharFrom("a,b,c", ',', from), found) << from;
    EXPECT_EQ(CountChar("a,,b,", ','), 3);
    char field[4];
    // Fields count from 1, and 0 is taken as 1. Four bytes hold three characters and the null, so
    // "longer" is cut to "lon".
    for (const auto& [index, found] : { std::pair { 0, "a" }, { 1, "a" }, { 2, "" }, { 3, "lon" }, { 4, "" } })
        EXPECT_STREQ(GetField("a,,longer", field, sizeof field, index, ','), found) << index;
}

TEST(ResStringCache, KeepsTextsInPlaceUntilItIsFullOrReset)
{
    static const modules::CStrings own("Own.dll", { { 5, "five" }, { 261, "another" }, { 6, "six" } });
    static const modules::CStrings other("Other.dll", { { 5, "cinq" } });
    static const modules::CRegistration loadable("Other.dll", { { "Entry", nullptr } });
    EXPECT_STREQ(GetResString(5), "");

    CResStringCache cache;
    // Of the 11 characters "five" takes 5 with its null and the cut "anot" another 5, which leaves
    // no room for "six".
    InstallResStringCache(&cache, GetModuleHandle("Own.dll"), 11);
    const char* five = GetResString(5);
    EXPECT_STREQ(GetResString(99), "");
    EXPECT_STREQ(GetResString(261), "anot");
    EXPECT_STREQ(GetResString(6), "");
    EXPECT_EQ(GetResString(5), five);
    EXPECT_STREQ(five, "five");

    cache.UseLibrary("Other.dll");
    EXPECT_EQ(GetResString(5), five);
    // The new library starts the cache afresh in the same memory, so the old pointer now reads the
    // new text.
    EXPECT_STREQ(five, "cinq");
    ResetResStrings(nullptr);
    EXPECT_FALSE(FreeLibrary(GetModuleHandle("Other.dll"))); // the cache has let go of it
    cache.UseLibrary("Missing.dll");
    // A library that cannot be loaded leaves the texts of Own.dll in use, and the emptied cache
    // has room for "six" again.
    EXPECT_STREQ(GetResString(6), "six");
    // The cache is a local object, so the program must not keep a pointer to it.
    InstallResStringCache(nullptr, nullptr, 0);
}
