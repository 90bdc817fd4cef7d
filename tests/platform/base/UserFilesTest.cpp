/*
 * Checks that no user data is lost when a file is damaged or the disk is full. Reading puts
 * damaged content aside in a .bad file before a later write can cover it, and a refused write is
 * remembered until WriteOwed succeeds. This memory belongs to the process, so the fixture clears
 * it around each test.
 */
#include "platform/base/Ini.h"
#include "platform/base/UserFiles.h"
#include "tests/FullDisk.h"
#include "tests/TemporaryFolder.h"

namespace
{

struct UserFiles : testing::Test
{
    UserFiles() { userfiles::Forget(); }
    ~UserFiles() override { userfiles::Forget(); }

    CTemporaryFolder folder;
    const std::string path = folder / "a.dat";
};

TEST_F(UserFiles, NoDamageTakesThePlaceOfAnEarlierOne)
{
    // The third damage equals the first and needs no further copy, which leaves three files: a.dat
    // and two .bad ones.
    for (const char* damaged : { "first", "second", "first" }) {
        files::Replace(path, damaged);
        EXPECT_FALSE(userfiles::ReadRecords<std::int32_t>(path, 10));
        EXPECT_TRUE(userfiles::Write(path, "good"));
    }
    EXPECT_EQ(files::Read(path + ".bad"), "first");
    EXPECT_EQ(files::Read(path + ".2.bad"), "second");
    EXPECT_EQ(files::Find(folder / "*.*").size(), 3u);
}

TEST_F(UserFiles, TextCountsUnlessItIsOtherBytes)
{
    const struct
    {
        std::string bytes;
        // counts means the text is used, isKept that a copy was put aside. Both hold for a file
        // whose last line has no end.
        bool counts, isKept;
    } cases[] = {
        { "", true, false },
        { "[a]", true, false },
        { "[a]\r\n名=值\r\n", true, false },
        { "[a]\r\nb=pasted\f\r\n", true, false },
        { "[a]\r\nb=1\r\nc", true, true },
        { std::string("[a]\r\n\0\r\n", 8), false, true },
        { "\xFF\xFF\n", false, true },
        { "\1\2\3\4\5\n", false, true },
    };
    for (const auto& [bytes, counts, isKept] : cases) {
        files::Delete(path + ".bad");
        files::Replace(path, bytes);
        EXPECT_EQ(userfiles::ReadText(path).has_value(), counts) << bytes;
        EXPECT_EQ(files::Read(path + ".bad") == bytes, isKept) << bytes;
        EXPECT_EQ(userfiles::TakeDamaged().empty(), counts) << bytes;
    }
}

TEST_F(UserFiles, WhatCouldNotBeCopiedIsMovedBeforeItIsWrittenOver)
{
    files::Replace(path, "12345678");
    {
        const CFullDisk full;
        // Eight bytes are two records, but only one is allowed. The surplus one can't be copied to
        // the full disk, so the next write has to move the whole file.
        EXPECT_EQ(userfiles::ReadRecords<std::int32_t>(path, 1)->size(), 1u);
    }
    EXPECT_TRUE(userfiles::Write(path, "1234"));
    EXPECT_EQ(files::Read(path + ".bad"), "12345678");
}

TEST_F(UserFiles, WhatTheDiskRefusesIsOwed)
{
    ASSERT_TRUE(userfiles::Write(path, "old\n"));
    {
        const CFullDisk full;
        EXPECT_FALSE(userfiles::Write(path, "new\n"));
        EXPECT_FALSE(userfiles::WriteOwed());
        EXPECT_EQ(files::Read(path), "old\n");
        // Readers get the owed text, although the file still holds the old one.
        EXPECT_EQ(userfiles::ReadText(path), "new\n");
    }
    EXPECT_TRUE(userfiles::WriteOwed());
    EXPECT_EQ(files::Read(path), "new\n");
}

// After many looks without news a settings file is believed for a moment. What it failed to write must not count as written.
TEST_F(UserFiles, AKeyThatTheDiskRefusedIsRefusedAgain)
{
    ASSERT_TRUE(ini::SetInt(path, "a", "b", 1) && files::SetModified(path, 1000));
    int taken = 0;
    {
        const CFullDisk full;
        for (int round = 0; round < 20; ++round) {
            for (int look = 0; look < 20; ++look)
                ini::GetInt(path, "a", "b");
            // Each success adds one. The looks before it bring the file back into the state where
            // it is believed, so every round tests the refusal anew.
            taken += ini::SetInt(path, "a", "b", 2);
        }
    }
    EXPECT_EQ(taken, 0);
}

} // namespace
