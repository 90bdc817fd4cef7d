/*
 * Checks how settings files are read, changed line by line, and kept whole when something goes
 * wrong. Each test works on real files, because much of what counts lies between programs: changes
 * made behind the reader's back, writers killed midway, two processes writing at once, folders
 * without write permission. The tests go through the ini functions and the calls named after the
 * Windows ones, and compare the complete bytes afterwards, so that comments, blank lines and line
 * ends of others are covered too.
 */
#include "platform/base/Files.h"
#include "platform/base/Ini.h"
#include "platform/base/Text.h"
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
    // An empty value is no number, so the default counts; as text, below, it is a value of its own
    // and wins over the default.
    EXPECT_EQ(ini::GetInt(file, "other", "empty", 5), 5);
    EXPECT_EQ(ini::GetText(file, "other", "empty", "x"), "");
    EXPECT_TRUE(ini::Has(file, "other", "empty"));
    // A single quote mark without its partner stays part of the value.
    EXPECT_EQ(ini::GetText(file, "誠[乕", "k"), "'x");
    EXPECT_FALSE(ini::Has(file, "other", "new")); // the first section of a name counts
    EXPECT_FALSE(ini::Has(file, "", "loose"));
    // The repeated section is listed once, under its first spelling, and a line without the
    // closing bracket starts no section.
    EXPECT_EQ(ini::Sections(file), (std::vector<std::string> { "Other", "誠[乕" }));
    // Name, number and Empty: the second NAME is shadowed by the first, and a line without an
    // equals sign is no entry.
    EXPECT_EQ(ini::Entries(file, "other").size(), 3u);

    char buffer[6];
    // Five bytes fit beside the end: two characters and the blank.
    EXPECT_EQ(GetPrivateProfileString("other", "name", "", buffer, sizeof buffer, file.c_str()), 5u);
    EXPECT_STREQ(buffer, "平安 ");
    // A null key gives the default, which is cut by the same rule: the fifth byte would be half of
    // 股, so four remain.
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
    // A changed line keeps its key's spelling and the blanks before the equals sign. A new key
    // goes before the blank lines that end its section, with the line ends the file already uses.
    // A null value deletes the key with its repetitions, a null key every section of that name.
    // Line breaks in a value become blanks, so that it cannot open a section of its own.
    for (const auto& [before, section, key, value, after] : {
             Case { "", "a", "k", "1", "[a]\r\nk=1\r\n" },
             Case { "; x\r\n[A]\r\n K = old \r\njunk\r\n\r\n[b]\r\nk=2", "a", "k", "1", "; x\r\n[A]\r\n K =1\r\njunk\r\n\r\n[b]\r\nk=2" },
             Case { "[a]\r\nx=1\r\n\r\n[b]", "a", "k", "1", "[a]\r\nx=1\r\nk=1\r\n\r\n[b]" },
             Case { "[a]\nx=1", "a", "k", "1", "[a]\nx=1\nk=1\n" },
             Case { "[a]", "a", "k", "1", "[a]\r\nk=1\r\n" },
             Case { "[a]\r\nx=1", "b", "k", "1", "[a]\r\nx=1\r\n[b]\r\nk=1\r\n" },
             Case { "[a]\r\nk=1\r\nx=2\r\nK=3\r\n", "a", "k", nullptr, "[a]\r\nx=2\r\n" },
             Case { "[a]\r\nk=1\r\n[b]\r\nk=1\r\n[A]\r\n", "a", nullptr, nullptr, "[b]\r\nk=1\r\n" },
             Case { "[x\xD5]\r\nk=1\r\n", "x\xD5", "k", "2", "[x\xD5]\r\nk=2\r\n" }, // a name cut within a character
             Case { "[a]\r\nk=\"1\"\r\n", "a", "k", "1\r\n[evil]", "[a]\r\nk=1  [evil]\r\n" },
         }) {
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
    // Asked before the file exists; the absence may not be remembered either.
    EXPECT_EQ(ini::GetInt(file, "a", "k", -1), -1);
    for (int value = 0; value < 50; ++value) // same size, same moment
    {
        std::ofstream(folder.Native() / "user.ini", std::ios::trunc) << "[a]\nk=" << value % 10 << "\n";
        EXPECT_EQ(ini::GetInt(file, "a", "k", -1), value % 10);
    }
    // Many reads without a change, so that a remembered answer has every chance to settle before
    // the file is replaced.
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
            // The end of the inner batch must not write, since the outer one on the same file is
            // still open.
            ini::CBatch inner(file);
            EXPECT_TRUE(ini::SetInt(file, "a", "mine", 2));
        }
        // Pending changes are already seen by readers of this process, though the file on the disk
        // is untouched.
        EXPECT_EQ(ini::GetInt(file, "a", "mine"), 2);
        EXPECT_EQ(files::Read(file), "[a]\r\nk=1\r\n");
        // Another program changes k in the meantime. Commit applies only the recorded change to
        // the file as it now is: k stays 3 and mine is added.
        ASSERT_TRUE(files::Replace(file, "[a]\r\nk=3\r\n"));
        EXPECT_TRUE(outer.Commit());
    }
    EXPECT_EQ(files::Read(file), "[a]\r\nk=3\r\nmine=2\r\n");
}

// A process that changes a large file over and over is killed at moments all through its work.
TEST(Ini, AKilledWriterLeavesTheOldOrTheNewFile)
{
    const CTemporaryFolder folder;
    const std::string file = folder / "user.ini";
    const std::string values[] = { std::string(300'000, 'a'), std::string(200'000, 'b') };
    ASSERT_TRUE(files::Replace(file, "[a]\r\nk=" + values[0] + "\r\n; end"));

    for (int round = 0; round < 25; ++round) {
        const pid_t writer = fork();
        if (writer == 0)
            for (size_t turn = 1;; ++turn)
                ini::SetText(file, "a", "k", values[turn % 2]);
        // The delays run from 1 to 17.8 milliseconds, so that the kill falls at different steps of
        // the writing.
        usleep(static_cast<useconds_t>(1000 + round * 700));
        kill(writer, SIGKILL);
        waitpid(writer, nullptr, 0);
        const auto left = files::Read(file);
        // The closing comment shows that the file is whole; a cut one would lack it.
        ASSERT_TRUE(left == "[a]\r\nk=" + values[0] + "\r\n; end" || left == "[a]\r\nk=" + values[1] + "\r\n; end") << "round " << round;
    }
    EXPECT_TRUE(ini::SetText(file, "a", "k", "after"));
    // Counted natively, so a leftover of a killed writer would show here: the write above must
    // have cleared it away.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.Native()), {}), 1);
}

TEST(Ini, TwoProgramsLoseNothingOfEachOther)
{
    const CTemporaryFolder folder;
    const std::string file = folder / "user.ini";
    constexpr int keys = 40;
    // From here both processes run the same loop on the same file; other is 0 only in the child.
    const pid_t other = fork();
    for (int key = 0; key < keys; ++key)
        ini::SetInt(file, "a", text::Format("%s%d", other ? "mine" : "others", key), key);
    // The child leaves without destructors. Otherwise its copy of folder would clean up the
    // directory while the parent still uses it.
    if (other == 0)
        _exit(0);
    waitpid(other, nullptr, 0);
    EXPECT_EQ(ini::Entries(file, "a").size(), 2u * keys);
}

TEST(Ini, AFileThatCannotBeWrittenStaysAsItIs)
{
    const CTemporaryFolder folder;
    const std::string file = folder / "user.ini";
    const std::string before = "[a]\r\nk=1\r\n";
    ASSERT_TRUE(files::Replace(file, before));
    // The file itself stays writable; what is refused is making or renaming anything in its
    // folder.
    std::filesystem::permissions(folder.Native(), std::filesystem::perms(0555));

    const uid_t user = geteuid();
    // For an ordinary user this changes nothing; root takes on an id without rights until the
    // check is over.
    ASSERT_EQ(seteuid(user == 0 ? 65534 : user), 0); // root may write everywhere
    EXPECT_FALSE(ini::SetText(file, "a", "k", "2"));
    EXPECT_EQ(ini::GetText(file, "a", "k"), "1");
    EXPECT_FALSE(ini::SetText(folder / "new.ini", "a", "k", "2"));
    {
        ini::CBatch batch(file);
        // Within a batch a change is only recorded and so succeeds; the failure comes out at
        // Commit.
        EXPECT_TRUE(ini::SetText(file, "a", "k", "2"));
        EXPECT_FALSE(batch.Commit());
    }
    ASSERT_EQ(seteuid(user), 0);
    EXPECT_EQ(files::Read(file), before);
    // Without the write permission the temporary folder could not be emptied at the end.
    std::filesystem::permissions(folder.Native(), std::filesystem::perms(0755));

    // Names that would end up as something else.
    EXPECT_FALSE(ini::SetText(file, "a", "k=x", "2"));
    // Written out, the key above would give k=x=2, read back as k with the value x=2, and this one
    // would look like a section.
    EXPECT_FALSE(ini::SetText(file, "a", "[b]", "2"));
    EXPECT_FALSE(ini::SetText(file, "", "k", "2"));
    EXPECT_FALSE(ini::SetText(file, "a]\r\n[b", "k", "2"));
    EXPECT_EQ(files::Read(file), before);
    EXPECT_FALSE(ini::SetText(folder.Path(), "a", "k", "2")); // a folder is no file
}

// A host may send any file, and the user's own may have grown.
TEST(Ini, AFileThatIsNoSettingsFileByItsSizeIsNeitherReadNorLost)
{
    const CTemporaryFolder folder;
    const std::string file = folder / "user.ini";
    // Some three million line breaks are too much, while two notes of seven million bytes each are
    // accepted below: the number of bytes alone does not decide.
    const std::string large = "[a]\r\nk=1\r\n" + std::string(3 << 20, '\n');
    ASSERT_TRUE(files::Replace(file, large));
    EXPECT_EQ(ini::GetInt(file, "a", "k", -1), -1);
    EXPECT_FALSE(ini::SetInt(file, "a", "k", 2));
    EXPECT_TRUE(files::Read(file) == large);

    ASSERT_TRUE(files::Replace(file, "[a]\r\nk=1\r\n"));
    const std::string note(7'000'000, 'x');
    EXPECT_TRUE(ini::SetText(file, "a", "first", note) && ini::SetText(file, "a", "second", note));
    // Refused before anything is written, so the two earlier notes and later small changes still
    // work.
    EXPECT_FALSE(ini::SetText(file, "a", "third", note)); // it could not be read any more
    EXPECT_TRUE(ini::SetInt(file, "a", "k", 2));
    EXPECT_EQ(ini::GetText(file, "a", "second"), note);
}

TEST(Ini, WhatTheUserMayNotWriteHeKeepsForHimself)
{
    const CTemporaryFolder folder;
    ASSERT_TRUE(files::CreateFolder(folder / "install"));
    const std::string file = folder / "install\\Hosts.ini";
    const std::string before = "[host]\r\nName=\" a\"\r\nWeight=3\r\nPort=1\r\n";
    ASSERT_TRUE(files::Replace(file, before));
    ASSERT_TRUE(files::SetReadOnly(file, true));
    // From now on changes to files below the first folder that cannot be written there are kept
    // below the second. The setting holds for the whole process and is taken back at the end.
    ini::SetOverlayFolder(folder / "Install\\", folder / "user\\");

    EXPECT_TRUE(ini::SetText(file, "HOST", "name", "\" b \""));
    // A deletion has to be recorded as well, or Weight=3 of the installed file would show through
    // again.
    EXPECT_TRUE(ini::DeleteKey(file, "host", "weight"));
    EXPECT_TRUE(ini::SetText(file, "new", "k", "1"));
    EXPECT_EQ(files::Read(file), before);
    const std::string otherCase = folder / "INSTALL\\HOSTS.INI";
    // Both spellings of the path must lead to the same kept changes.
    for (const std::string& name : { file, otherCase }) {
        EXPECT_EQ(ini::GetText(name, "host", "Name"), " b ");
        EXPECT_EQ(ini::GetInt(name, "host", "Weight", -1), -1);
        EXPECT_EQ(ini::GetInt(name, "host", "Port"), 1);
        EXPECT_EQ(ini::Sections(name), (std::vector<std::string> { "host", "new" }));
    }

    // A new version of the program brings a new file: his changes stay upon it.
    ASSERT_TRUE(files::SetReadOnly(file, false));
    ASSERT_TRUE(files::Replace(file, "[host]\r\nName=c\r\nPort=2\r\n"));
    EXPECT_EQ(ini::GetText(file, "host", "Name"), " b ");
    EXPECT_EQ(ini::GetInt(file, "host", "Port"), 2);

    // As soon as he may write there, one file holds everything.
    EXPECT_TRUE(ini::SetInt(file, "host", "Port", 3));
    // Port is the new change; the name and the section come from the kept ones. The quotes are
    // written so that the blanks around b survive.
    EXPECT_EQ(files::Read(file), "[host]\r\nName=\" b \"\r\nPort=3\r\n[new]\r\nk=1\r\n");
    // Once merged, the kept file must go, or its old values would cover later changes.
    EXPECT_TRUE(files::Find(folder / "user\\*.*").empty());
    ini::SetOverlayFolder("", "");
}

TEST(Ini, DamagedFilesKeepEveryByte)
{
    unsigned random = 1;
    // The sequence is the same in each run. Its upper bits are used, because the low bits of such
    // a generator repeat after a few steps.
    const auto next = [&] { return random = random * 1664525 + 1013904223, random >> 16; };
    const std::string pieces[] = { "[a]", "[", "]", "=", "\r", "\n", "\r\n", std::string(1, '\0'), "\xFF", "\xD5", "\\", "\"", "k=1", ";",
        " ", std::string(5000, 'x') };
    const CTemporaryFolder folder;
    const std::string file = folder / "user.ini";
    for (int round = 0; round < 300; ++round) {
        std::string bytes;
        for (unsigned count = next() % 30; count > 0; --count)
            bytes += pieces[next() % std::size(pieces)];
        ASSERT_TRUE(files::Replace(file, bytes));
        // Whatever is listed must also be found by its name, however odd the bytes.
        for (const std::string& section : ini::Sections(file))
            for (const ini::Entry& entry : ini::Entries(file, section))
                EXPECT_TRUE(ini::Has(file, section, entry.key));

        ASSERT_TRUE(ini::SetText(file, "new section", "new key", "new value"));
        EXPECT_EQ(ini::GetText(file, "new section", "new key"), "new value");
        // The new section goes behind everything else, so the damaged bytes must be its exact
        // beginning, even when they end within a line or a character.
        EXPECT_TRUE(files::Read(file)->starts_with(bytes)) << "round " << round;
    }
}
