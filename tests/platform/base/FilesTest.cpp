/*
 * Exercises the file layer on a real temporary folder: finding paths in any case, replacing,
 * moving and copying files, and the CFile stream on top. Paths given to it are GBK with
 * backslashes, while folder.Native() goes round the layer and shows or changes what truly lies on
 * the disk. Several tests use that to play another program, or kill a forked writer midway, and
 * then check through the layer that no content was lost.
 */
#include "platform/base/Files.h"
#include "platform/base/Steps.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <sys/stat.h>
#include <sys/wait.h>

#include <csignal>
#include <fstream>
#include <functional>
#include <thread>

TEST(Files, PathsAreFoundInAnyCase)
{
    const CTemporaryFolder folder;
    // The second byte of 誠 in GBK is 0x5C, the backslash. A path split byte by byte would break
    // within the name.
    ASSERT_TRUE(files::CreateFolder(folder / "T0002\\誠信Block"));
    ASSERT_TRUE(files::Replace(folder / "T0002\\誠信Block\\Zxg.blk", "1600000"));

    EXPECT_EQ(files::Read(folder / "t0002\\誠信BLOCK\\ZXG.BLK"), "1600000");
    EXPECT_TRUE(files::IsFolder(folder / "t0002\\"));
    // On the disk the name is UTF-8. The literal is in two parts because the B of Block is a
    // hexadecimal digit and would be drawn into the escape before it.
    EXPECT_TRUE(std::filesystem::exists(folder.Native() / "T0002"
        / "\xE8\xAA\xA0\xE4\xBF\xA1"
          "Block"));

    // Made by others, after the folder was looked through.
    EXPECT_FALSE(files::Exists(folder / "T0002\\LATER.dat"));
    // The name was just looked up in vain; that answer may not be remembered once the file is
    // there.
    std::ofstream(folder.Native() / "T0002" / "later.dat") << "x";
    EXPECT_TRUE(files::Exists(folder / "T0002\\LATER.dat"));
    // The native path carries the spelling found on the disk, so the way back gives later.dat and
    // not LATER.dat.
    EXPECT_EQ(files::FromNativePath(files::NativePath(folder / "T0002\\LATER.dat")), folder / "T0002\\later.dat");

    ASSERT_TRUE(files::Delete(folder / "T0002\\LATER.DAT"));
    EXPECT_FALSE(files::Exists(folder / "T0002\\later.dat"));
    EXPECT_FALSE(files::LastErrorText().empty());
    EXPECT_TRUE(files::NativePath("").empty());
}

TEST(Files, OfSeveralStepsTheFirstFailureIsTold)
{
    const CTemporaryFolder folder;
    files::CSteps steps;
    steps.Take(files::Replace(folder / "", "x")); // a folder
    const std::string why = files::LastErrorText();
    steps.Take(files::Replace(folder / "good", "x"));
    steps.Take(files::Replace(folder / "missing\\file", "x"));
    // The third step has overwritten the text of the first failure. AreDone brings it back, so it
    // has to be called before the text is read.
    EXPECT_NE(files::LastErrorText(), why);
    EXPECT_FALSE(steps.AreDone());
    EXPECT_EQ(files::LastErrorText(), why);
}

TEST(Files, WildcardsKnowWholeCharacters)
{
    const CTemporaryFolder folder;
    for (const char* name : { "a.CAH", "b.cah", "誠.cah", "noext", "c.cah.bak" })
        ASSERT_TRUE(files::Replace(folder / name, "x"));
    std::ofstream(folder.Native() / "..\\elsewhere.cah") << "no path leads to it"; // but with it elsewhere
    const auto names = [&](std::string_view mask) {
        std::string all;
        for (const auto& entry : files::Find(folder / mask))
            all += entry.name + " ";
        return all;
    };
    EXPECT_EQ(names("*.cah"), "a.CAH b.cah 誠.cah ");
    // 誠 has two bytes but counts as one character for the question mark.
    EXPECT_EQ(names("?.CAH"), "a.CAH b.cah 誠.cah ");
    // This mask also takes names without a dot, such as noext.
    EXPECT_EQ(names("*.*"), "a.CAH b.cah c.cah.bak noext 誠.cah ");
    EXPECT_EQ(names("*a*b*k"), "c.cah.bak ");
    EXPECT_EQ(names("missing\\*.*"), "");
}

TEST(Files, NamesFromOutsideStayInTheirFolder)
{
    // Separators, drive colons, control characters and names made only of dots or blanks are
    // refused with an empty path. Dots within a name, as in 1..2 below, are fine.
    for (const char* name : { "", "..", ".", " ", "a\\b", "a/b", "..\\x", "C:x", "a\nb", "a\x7F" })
        EXPECT_EQ(files::SafePath("x\\", name), "") << name;
    EXPECT_EQ(files::SafePath("x", "誠.dat"), "x\\誠.dat");
    EXPECT_EQ(files::SafePath("誠", "1..2"), "誠\\1..2");
}

TEST(Files, MovesAndCopiesLoseNothing)
{
    const CTemporaryFolder folder;
    ASSERT_TRUE(files::Replace(folder / "a", "1"));
    ASSERT_TRUE(files::Replace(folder / "b", "2"));
    // B is the existing file b in another case, so moving there would destroy it.
    EXPECT_FALSE(files::Move(folder / "a", folder / "B"));
    EXPECT_FALSE(files::Copy(folder / "a", folder / "b", false));
    EXPECT_EQ(files::Read(folder / "b"), "2");

    // Here both names mean the same file: only its spelling changes, which is no clash.
    EXPECT_TRUE(files::Move(folder / "a", folder / "A"));
    EXPECT_TRUE(std::filesystem::exists(folder.Native() / "A"));
    ASSERT_TRUE(files::SetModified(folder / "a", 1'000'000'000));
    EXPECT_TRUE(files::Copy(folder / "a", folder / "b"));
    EXPECT_EQ(files::Read(folder / "b"), "1");
    EXPECT_EQ(files::GetEntry(folder / "b")->modified, 1'000'000'000);
    // Opening the target for writing first would empty the source.
    EXPECT_TRUE(files::Copy(folder / "a", folder / "A")); // onto itself
    EXPECT_EQ(files::Read(folder / "a"), "1");
}

// The user may keep his settings elsewhere. A link in somebody's pack would lead them into any other file.
TEST(Files, ALinkLeadsOnlyToAFileOfTheSameName)
{
    const CTemporaryFolder folder;
    files::CreateFolder(folder / "elsewhere");
    // The first link leads to a file also called user.ini and is followed, so the new text lands
    // there. The second leads to other and must be replaced itself, leaving its target with the
    // old text.
    for (const char* name : { "user.ini", "other" }) {
        files::Replace(folder / ("elsewhere\\" + std::string(name)), "old");
        std::filesystem::remove(folder.Native() / "user.ini");
        std::filesystem::create_symlink(folder.Native() / "elsewhere" / name, folder.Native() / "user.ini");
        ASSERT_TRUE(files::Replace(folder / "user.ini", "new"));
        EXPECT_EQ(files::Read(folder / "user.ini"), "new");
    }
    EXPECT_EQ(files::Read(folder / "elsewhere\\user.ini"), "new");
    EXPECT_EQ(files::Read(folder / "elsewhere\\other"), "old");
}

TEST(Files, AKilledWriterLeavesTheOldFileOrTheNewOne)
{
    const CTemporaryFolder folder;
    const std::string path = folder / "a.dat", contents[] = { std::string(300'000, '1'), std::string(200'000, '2') };
    ASSERT_TRUE(files::Replace(path, contents[0]));
    for (int round = 0; round < 50; ++round) {
        // Only the child, for which fork returns 0, enters the loop below, and it never leaves it.
        // The parent goes straight on to the sleep.
        const pid_t writer = fork();
        for (int i = 1; writer == 0; ++i)
            files::Replace(path, contents[i % 2]);
        std::this_thread::sleep_for(std::chrono::microseconds(200 * round)); // so that it dies at another step each time
        kill(writer, SIGKILL);
        // The writer must be gone before the file is read, or it could still change between the
        // two comparisons.
        waitpid(writer, nullptr, 0);
        ASSERT_TRUE(files::Read(path) == contents[0] || files::Read(path) == contents[1]) << round;
    }
    EXPECT_TRUE(files::Replace(path, "next")) << "what the killed ones left beside it is in nobody's way";
    EXPECT_EQ(files::Find(folder / "*.*").size(), 1u);
}

TEST(Files, NoPipeLinkOrFolderIsInTheWayOfWriting)
{
    const CTemporaryFolder folder;
    const std::filesystem::path beside = folder.Native() / ".a.dat.new";
    // Opening a pipe for writing waits for a reader, a link would send the bytes into b, and a
    // folder cannot be opened for writing at all.
    const std::function<void()> obstacles[] = { [&] { mkfifo(beside.c_str(), 0600); },
        [&] { std::filesystem::create_symlink("b", beside); }, [&] { std::filesystem::create_directory(beside); } };
    for (const auto& putInTheWay : obstacles) {
        putInTheWay();
        EXPECT_TRUE(files::Replace(folder / "a.dat", "x"));
    }
    // A second entry would mean that the link was followed and b was made.
    EXPECT_EQ(files::Find(folder / "*.*").size(), 1u);
}

TEST(Files, ReadOnlyFilesAreKept)
{
    const CTemporaryFolder folder;
    ASSERT_TRUE(files::Replace(folder / "a", "1"));
    ASSERT_TRUE(files::SetReadOnly(folder / "a", true));
    EXPECT_TRUE(files::GetEntry(folder / "a")->isReadOnly);
    EXPECT_FALSE(files::Replace(folder / "a", "2"));
    EXPECT_FALSE(files::Delete(folder / "a"));
    // Even modeCreate may not empty a file that is read-only.
    EXPECT_FALSE(CFile().Open(folder / "a", CFile::modeCreate | CFile::modeWrite));
    EXPECT_EQ(files::Read(folder / "a"), "1");
    EXPECT_TRUE(files::SetReadOnly(folder / "a", false));
    EXPECT_TRUE(files::Replace(folder / "a", "2"));
    // The second argument is the largest size accepted: one byte is too much for 0 and just right
    // for 1.
    EXPECT_FALSE(files::Read(folder / "a", 0));
    EXPECT_EQ(files::Read(folder / "a", 1), "2");
}

TEST(File, TextModeCountsTheBytesOfTheFile)
{
    const CTemporaryFolder folder;
    const std::string path = folder / "zxg.blk";
    {
        CFile file(path, CFile::modeCreate | CFile::modeReadWrite | CFile::typeText);
        ASSERT_TRUE(file.Write("1600000\n0000001\n"));
        // Each line has seven digits and a line feed, written as two bytes: 2 * 9 = 18. Positions
        // count the bytes on the disk, so the second line starts at 9.
        EXPECT_EQ(file.GetPosition(), 18);
        EXPECT_EQ(file.GetLength(), 18);

        // The second line is replaced by a shorter one and the file cut behind it.
        EXPECT_EQ(file.Seek(9, CFile::begin), 9);
        EXPECT_TRUE(file.Write("x\n"));
        EXPECT_TRUE(file.SetLength(file.GetPosition()));

        file.Seek(0, CFile::begin);
        char bytes[32];
        // Reading takes the carriage returns out again.
        EXPECT_EQ(std::string(bytes, file.Read(bytes, sizeof bytes)), "1600000\nx\n");
        EXPECT_TRUE(file.Close());
    }
    EXPECT_EQ(files::Read(path), "1600000\r\nx\r\n");
}

TEST(File, ReadsAndWritesInTurns)
{
    const CTemporaryFolder folder;
    const std::string path = folder / "records.dat";
    CFile file(path, CFile::modeCreate | CFile::modeReadWrite);
    for (int record = 0; record < 50'000; ++record)
        ASSERT_TRUE(file.WriteRecord(record));

    int record = 0;
    // For 20'000 the record is read, -20'000 is written over record 20'001, and the next read
    // gives 20'002. For 49'999 the write makes the file one record longer, the read behind it
    // fails, and the old value stays in record.
    for (const int wanted : { 49'999, 0, 20'000, 30'000, 1'100 }) {
        file.Seek(wanted * 4, CFile::begin);
        ASSERT_TRUE(file.ReadRecord(record));
        EXPECT_EQ(record, wanted);
        const int changed = -wanted;
        ASSERT_TRUE(file.WriteRecord(changed)); // over the next one
        ASSERT_TRUE(file.ReadRecord(record) || wanted == 49'999);
        EXPECT_EQ(record, wanted == 49'999 ? wanted : wanted + 2);
    }
    file.Seek(-4, CFile::end);
    ASSERT_TRUE(file.ReadRecord(record));
    EXPECT_EQ(record, -49'999);
    EXPECT_FALSE(file.ReadRecord(record));

    std::vector<int> all(60'000);
    file.Seek(0, CFile::begin);
    EXPECT_EQ(file.Read(all.data(), all.size() * 4), 50'001u * 4);
    EXPECT_EQ(all[20'001], -20'000);

    CFile again(path, CFile::modeCreate | CFile::modeNoTruncate | CFile::modeReadWrite);
    EXPECT_EQ(again.GetLength(), 50'001 * 4);
    EXPECT_FALSE(CFile().Open(folder.Path(), CFile::modeRead));
    EXPECT_FALSE(CFile().Open(folder / "missing", CFile::modeReadWrite));
}

TEST(File, LinesEndAsTheyLike)
{
    const CTemporaryFolder folder;
    const std::string longLine(100'000, 'x');
    ASSERT_TRUE(files::Replace(folder / "lines", "a\r\n\nb\rc\n" + longLine));
    CFile file(folder / "lines", CFile::modeRead);
    std::string line;
    // A carriage return belongs to the line end only before a line feed; alone it stays in the
    // text. The last line counts without any end.
    for (const std::string& wanted : { std::string("a"), std::string(), std::string("b\rc"), longLine }) {
        ASSERT_TRUE(file.ReadString(line));
        EXPECT_EQ(line, wanted);
    }
    EXPECT_FALSE(file.ReadString(line));
}
