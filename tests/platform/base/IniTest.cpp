#include "platform/base/Files.h"
#include "platform/base/Ini.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <sys/wait.h>
#include <unistd.h>

#include <fstream>

TEST(Ini, ReadsWhatPeopleWrite)
{
    const CTemporaryFolder folder;
    const std::string file = folder / "user.ini";
    ASSERT_TRUE(files::Replace(file,
        "; key=comment\r\nloose=1\r\n[ Other ]\r\n Name = \"平安 银行\" \r\nnumber=12abc\r\nEmpty=\r\nNAME=second\r\nno key\r\n"
        "[誠[乕]\r\nk='x\r\n[other]\r\nnew=1\r\n[broken\r\nlast=2"));

    EXPECT_EQ(ini::GetText(file, "OTHER", "name"), "平安 银行");
    EXPECT_EQ(ini::GetInt(folder / "USER.INI", "other", "Number", 5), 12);
    EXPECT_EQ(ini::GetInt(file, "other", "empty", 5), 5);
    EXPECT_EQ(ini::GetText(file, "other", "empty", "x"), "");
    EXPECT_TRUE(ini::Has(file, "other", "empty"));
    EXPECT_EQ(ini::GetText(file, "誠[乕", "k"), "'x");
    EXPECT_FALSE(ini::Has(file, "other", "new")); // the first section of a name counts
    EXPECT_FALSE(ini::Has(file, "", "loose"));
    EXPECT_EQ(ini::Sections(file), (std::vector<std::string> { "Other", "誠[乕" }));
    EXPECT_EQ(ini::Entries(file, "other").size(), 4u);

    char buffer[6];
    EXPECT_EQ(GetPrivateProfileString("other", "name", "", buffer, sizeof buffer, file.c_str()), 5u);
    EXPECT_STREQ(buffer, "平安 ");
    EXPECT_EQ(GetPrivateProfileString("other", nullptr, "自选股", buffer, sizeof buffer, file.c_str()), 4u);
    EXPECT_STREQ(buffer, "自选");
    EXPECT_EQ(GetPrivateProfileInt("other", "missing", -1, nullptr), -1);
}

TEST(Ini, ChangesOneLineAndKeepsTheRest)
{
    struct Case
    {
        const char* before;
        const char* section;
        const char* key;
        const char* value;
        const char* after;
    };
    for (const auto& [before, section, key, value, after] : {
             Case { "", "a", "k", "1", "[a]\r\nk=1\r\n" },
             Case { "; x\r\n[A]\r\n K = old \r\njunk\r\n\r\n[b]\r\nk=2", "a", "k", "1", "; x\r\n[A]\r\n K =1\r\njunk\r\n\r\n[b]\r\nk=2" },
             Case { "[a]\r\nx=1\r\n\r\n[b]", "a", "k", "1", "[a]\r\nx=1\r\nk=1\r\n\r\n[b]" },
             Case { "[a]\nx=1", "a", "k", "1", "[a]\nx=1\nk=1\n" },
             Case { "[a]", "a", "k", "1", "[a]\r\nk=1\r\n" },
             Case { "[a]\r\nx=1", "b", "k", "1", "[a]\r\nx=1\r\n[b]\r\nk=1\r\n" },
             Case { "[a]\r\nk=1\r\nx=2\r\nK=3\r\n", "a", "k", nullptr, "[a]\r\nx=2\r\n" },
             Case { "[a]\r\nk=1\r\n[b]\r\nk=1\r\n[A]\r\n", "a", nullptr, nullptr, "[b]\r\nk=1\r\n" },
             Case { "[a]\r\nk=\"1\"\r\n", "a", "k", "1\r\n[evil]", "[a]\r\nk=1  [evil]\r\n" },
         })
    {
        const CTemporaryFolder folder;
        const std::string file = folder / "user.ini";
        ASSERT_TRUE(files::Replace(file, before));
        EXPECT_TRUE(WritePrivateProfileString(section, key, value, file.c_str())) << before;
        EXPECT_EQ(files::Read(file), after) << before;
    }
}

TEST(Ini, SeesWhatOthersWrote)
{
    const CTemporaryFolder folder;
    const std::string file = folder / "user.ini";
    EXPECT_EQ(ini::GetInt(file, "a", "k", -1), -1);
    for (int value = 0; value < 50; ++value) // same size, same moment
    {
        std::ofstream(folder.Native() / "user.ini", std::ios::trunc) << "[a]\nk=" << value % 10 << "\n";
        EXPECT_EQ(ini::GetInt(file, "a", "k", -1), value % 10);
    }
    for (int reads = 0; reads < 1000; ++reads)
        ini::GetInt(file, "a", "k");
    ASSERT_TRUE(files::Replace(file, "[a]\nk=new\n"));
    EXPECT_EQ(ini::GetText(file, "a", "k"), "new");
    ASSERT_TRUE(files::Delete(file));
    EXPECT_FALSE(ini::Has(file, "a", "k"));
}

TEST(Ini, ABatchIsWrittenOnceAndKeepsForeignChanges)
{
    const CTemporaryFolder folder;
    const std::string file = folder / "user.ini";
    ASSERT_TRUE(files::Replace(file, "[a]\r\nk=1\r\n"));
    {
        ini::CBatch outer(file);
        {
            ini::CBatch inner(file);
            EXPECT_TRUE(ini::SetInt(file, "a", "mine", 2));
        }
        EXPECT_EQ(ini::GetInt(file, "a", "mine"), 2);
        EXPECT_EQ(files::Read(file), "[a]\r\nk=1\r\n");
        ASSERT_TRUE(files::Replace(file, "[a]\r\nk=3\r\n"));
        EXPECT_TRUE(outer.Commit());
    }
    EXPECT_EQ(files::Read(file), "[a]\r\nk=3\r\nmine=2\r\n");
}

TEST(Ini, AFileThatCannotBeWrittenStaysAsItIs)
{
    const CTemporaryFolder folder;
    const std::string file = folder / "user.ini";
    const std::string before = "[a]\r\nk=1\r\n";
    ASSERT_TRUE(files::Replace(file, before));
    std::filesystem::permissions(folder.Native(), std::filesystem::perms(0555));

    const uid_t user = geteuid();
    ASSERT_EQ(seteuid(user == 0 ? 65534 : user), 0); // root may write everywhere
    EXPECT_FALSE(ini::SetText(file, "a", "k", "2"));
    EXPECT_EQ(ini::GetText(file, "a", "k"), "1");
    EXPECT_FALSE(ini::SetText(folder / "new.ini", "a", "k", "2"));
    {
        ini::CBatch batch(file);
        EXPECT_TRUE(ini::SetText(file, "a", "k", "2"));
        EXPECT_FALSE(batch.Commit());
    }
    ASSERT_EQ(seteuid(user), 0);
    EXPECT_EQ(files::Read(file), before);
    std::filesystem::permissions(folder.Native(), std::filesystem::perms(0755));

    // Names that would end up as something else.
    EXPECT_FALSE(ini::SetText(file, "a", "k=x", "2"));
    EXPECT_FALSE(ini::SetText(file, "a", "[b]", "2"));
    EXPECT_FALSE(ini::SetText(file, "", "k", "2"));
    EXPECT_FALSE(ini::SetText(file, "a]\r\n[b", "k", "2"));
    EXPECT_EQ(files::Read(file), before);
    EXPECT_FALSE(ini::SetText(folder.Path(), "a", "k", "2")); // a folder is no file
}

TEST(Ini, DamagedFilesKeepEveryByte)
{
    unsigned random = 1;
    const auto next = [&] { return random = random * 1664525 + 1013904223, random >> 16; };
    const std::string pieces[] = { "[a]", "[", "]", "=", "\r", "\n", "\r\n", std::string(1, '\0'), "\xFF", "\xD5", "\\", "\"", "k=1", ";", " ", std::string(5000, 'x') };
    const CTemporaryFolder folder;
    const std::string file = folder / "user.ini";
    for (int round = 0; round < 300; ++round)
    {
        std::string bytes;
        for (unsigned count = next() % 30; count > 0; --count)
            bytes += pieces[next() % std::size(pieces)];
        ASSERT_TRUE(files::Replace(file, bytes));
        for (const std::string& section : ini::Sections(file))
            for (const ini::Entry& entry : ini::Entries(file, section))
                EXPECT_TRUE(ini::Has(file, section, entry.key));

        ASSERT_TRUE(ini::SetText(file, "new section", "new key", "new value"));
        EXPECT_EQ(ini::GetText(file, "new section", "new key"), "new value");
        EXPECT_TRUE(files::Read(file)->starts_with(bytes)) << "round " << round;
    }
}
