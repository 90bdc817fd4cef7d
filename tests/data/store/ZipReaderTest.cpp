#include "data/store/ZipReader.h"
#include "modules/utilkit/ZipWriter.h"
#include "platform/base/Text.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <fstream>
#include <random>

namespace
{

constexpr std::uint32_t Noon = (2024 - 1980) << 25 | 1 << 21 | 2 << 16 | 12 << 11; // 2024-01-02 12:00

std::string LongText()
{
    std::string text;
    for (int line = 0; line < 20'000; ++line)
        text += text::Format("%d,%d\r\n", line, line * line % 1009);
    return text;
}

std::string MakeArchive(std::string_view comment = {})
{
    CZipWriter writer;
    writer.Add("股本\\Base.dat", LongText(), true, Noon);
    writer.Add("empty/", "", false);
    writer.Add("NewHost.lst", "[HQHOST]", false);
    std::string archive = writer.Finish(comment);
    constexpr size_t attributesAt = 38, readOnly = 1;
    for (size_t at = archive.find("PK\1\2"); at != archive.npos; at = archive.find("PK\1\2", at + 1))
        archive[at + attributesAt] = readOnly;
    return archive;
}

int ErrorOf(const std::function<void()>& action)
{
    try {
        action();
    } catch (const CZipError& error) {
        return error.GetCode();
    }
    return 0;
}

} // namespace

TEST(ZipReader, UnpacksFoldersTimesAndFlags)
{
    const CTemporaryFolder folder;
    // A long comment behind the archive, a program before it.
    ASSERT_TRUE(files::Replace(folder / "a.zip", std::string(5000, 'x') + MakeArchive(std::string(60'000, 'c'))));
    ASSERT_TRUE(files::CreateFolder(folder / "out"));
    ASSERT_TRUE(files::Replace(folder / "out\\newhost.lst", "old"));
    ASSERT_TRUE(files::SetReadOnly(folder / "out\\newhost.lst", true));

    bool hosts = false;
    ASSERT_TRUE(ExtractZipToFolder(folder / "A.ZIP", folder / "out", &hosts));
    EXPECT_TRUE(hosts);
    EXPECT_EQ(files::Read(folder / "out\\股本\\base.dat"), LongText());
    EXPECT_EQ(files::Read(folder / "out\\newhost.lst"), "[HQHOST]");
    EXPECT_FALSE(files::GetEntry(folder / "out\\newhost.lst")->isReadOnly) << "the program will want to replace it";
    EXPECT_TRUE(files::IsFolder(folder / "out\\empty"));
    std::tm noon {};
    noon.tm_year = 124, noon.tm_mday = 2, noon.tm_hour = 12, noon.tm_isdst = -1;
    EXPECT_EQ(files::GetEntry(folder / "out\\股本\\base.dat")->modified, std::mktime(&noon));
}

TEST(ZipReader, ReadsInPiecesOfAnySize)
{
    const CTemporaryFolder folder;
    ASSERT_TRUE(files::Replace(folder / "a.zip", MakeArchive()));
    CZipReader archive(folder / "a.zip");
    int entries = 1;
    while (archive.GoToNextEntry())
        ++entries;
    EXPECT_EQ(entries, 3);
    archive.GoToFirstEntry();
    for (const size_t size : { 1u, 1000u, 1'000'000u }) {
        archive.OpenEntry();
        std::string all, piece(size, '\0');
        while (const size_t read = archive.ReadEntry(piece.data(), size))
            all.append(piece, 0, read);
        EXPECT_EQ(all, LongText());
        archive.CloseEntry();
    }
    EXPECT_EQ(ErrorOf([&] { archive.ReadEntry(nullptr, 0); }), CZipError::NoEntry);
    EXPECT_TRUE(archive.GoToNextEntry());
    EXPECT_TRUE(archive.GoToNextEntry());
    EXPECT_FALSE(archive.GoToNextEntry());
    EXPECT_EQ(archive.GetEntryInfo().name, "NewHost.lst");
}

TEST(ZipReader, NamesThatLeadOutUnpackNothing)
{
    for (const char* name :
        { "../x", "a/../../x", "a\\..\\x", "/x", "\\x", "C:\\x", "C:x", "a//x", "a\nb", "", "..", "a/..\\../x", "a/C:/x", "\\\\host\\x" }) {
        const CTemporaryFolder folder;
        CZipWriter writer;
        writer.Add("good", "1");
        writer.Add(name, "2");
        ASSERT_TRUE(files::Replace(folder / "a.zip", writer.Finish()));
        EXPECT_FALSE(ExtractZipToFolder(folder / "a.zip", folder / "in\\out")) << name;
        EXPECT_FALSE(files::Exists(folder / "in")) << name;
        EXPECT_FALSE(files::Exists(folder / "x")) << name;
    }
}

TEST(ZipReader, LinksInTheFolderAreNotFollowed)
{
    for (const char* name : { "file", "FILE", "folder/x", "Folder\\below\\x", "dangling" }) {
        const CTemporaryFolder folder;
        ASSERT_TRUE(files::CreateFolder(folder / "out") && files::CreateFolder(folder / "elsewhere")
            && files::Replace(folder / "elsewhere\\x", "his"));
        std::filesystem::create_symlink("../elsewhere/x", folder.Native() / "out/file");
        std::filesystem::create_symlink("../elsewhere", folder.Native() / "out/folder");
        std::filesystem::create_symlink("../elsewhere/y", folder.Native() / "out/dangling");
        CZipWriter writer;
        writer.Add(name, "theirs");
        ASSERT_TRUE(files::Replace(folder / "a.zip", writer.Finish()));
        EXPECT_FALSE(ExtractZipToFolder(folder / "a.zip", folder / "out")) << name;
        EXPECT_EQ(files::Read(folder / "elsewhere\\x"), "his") << name;
        EXPECT_EQ(files::Find(folder / "elsewhere\\*.*").size(), 1u) << name;
    }
}

TEST(ZipReader, ADamagedEntryLeavesTheOldFile)
{
    const CTemporaryFolder folder;
    CZipWriter writer;
    writer.Add("a", "new text", false);
    std::string archive = writer.Finish();
    archive[archive.find("new text")] = 'N';
    ASSERT_TRUE(files::Replace(folder / "a.zip", archive));
    ASSERT_TRUE(files::Replace(folder / "a", "old text"));
    EXPECT_FALSE(ExtractZipToFolder(folder / "a.zip", folder.Path()));
    EXPECT_EQ(files::Read(folder / "a"), "old text");

    const auto errorOfArchive = [&](std::string_view bytes) {
        files::Replace(folder / "a.zip", bytes);
        return ErrorOf([&] {
            CZipReader reader(folder / "a.zip");
            reader.OpenEntry();
        });
    };
    EXPECT_EQ(errorOfArchive(""), CZipError::BadArchive);
    EXPECT_EQ(errorOfArchive(CZipWriter().Finish()), CZipError::BadArchive);
    std::string method12 = archive;
    method12[8] = method12[archive.find("PK\x01\x02") + 10] = 12;
    EXPECT_EQ(errorOfArchive(method12), CZipError::BadArchive);
    EXPECT_EQ(ErrorOf([&] { CZipReader reader(folder / "missing.zip"); }), CZipError::FileError);
}

TEST(ZipReader, MutatedArchivesStayInBounds)
{
    CZipWriter writer;
    writer.Add("folder/a.txt", LongText().substr(0, 3000), true);
    writer.Add("b.txt", "stored", false);
    const std::string good = writer.Finish("comment");
    const CTemporaryFolder folder;
    std::mt19937 random(11);
    int unpacked = 0;
    for (int round = 0; round < 1500; ++round) {
        std::string bytes = good;
        const size_t directory = good.find("PK\x01\x02");
        for (unsigned change = random() % 3 + 1; change > 0; --change) {
            const size_t at = random() % 2 ? directory + random() % (good.size() - directory) : random() % good.size();
            bytes[at] = static_cast<char>(random() % 4 ? random() : 0xFF);
        }
        if (random() % 8 == 0)
            bytes.resize(random() % bytes.size());
        std::ofstream(folder.Native() / "a.zip", std::ios::binary) << bytes;
        if (ExtractZipToFolder(folder / "a.zip", folder / "out")) {
            ++unpacked;
            files::DeleteFolder(folder / "out");
        }
    }
    EXPECT_GT(unpacked, 50);
    for (const auto& entry : files::Find(folder / "*.*"))
        EXPECT_TRUE(entry.name == "a.zip" || entry.name == "out") << entry.name;
}

TEST(ZipReader, ADotStandsForTheFolderItself)
{
    const CTemporaryFolder folder;
    CZipWriter writer;
    for (const char* name : { "./", "./a.txt", "b/./c.txt" })
        writer.Add(name, "", false);
    ASSERT_TRUE(files::Replace(folder / "a.zip", writer.Finish()));
    ASSERT_TRUE(ExtractZipToFolder(folder / "a.zip", folder / "out"));
    EXPECT_TRUE(files::Exists(folder / "out\\a.txt") && files::Exists(folder / "out\\b\\c.txt"));
}
