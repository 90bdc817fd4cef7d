/*
 * Runs the store's file helpers, start of programs, message titles and instrument marks against
 * real files in a temporary folder. A CTableFolder comes first in the tests, or in the pass of a
 * loop, because it points g_strUserPath and g_strHomePath into that folder and resets the global
 * state; paths built before it would lead elsewhere. The tests then lay out files through it, call
 * the store and look at what is left on disk. Its destructor resets the state again, so flags and
 * callbacks set here need no undoing.
 */
#include "data/store/StoreFiles.h"

#include "data/store/settings/GlobalState.h"
#include "data/store/blocks/Marks.h"
#include "data/store/ShellServices.h"
#include "data/store/ZipReader.h"
#include "modules/utilkit/ZipWriter.h"
#include "platform/base/Clock.h"
#include "platform/base/Files.h"
#include "tests/data/store/TableFolder.h"

#include <gtest/gtest.h>

#include <fstream>
#include <thread>

TEST(StoreFiles, TreesAreCopiedAndEmptied)
{
    CTableFolder folder;
    folder.Write("a\\one.txt", "1");
    folder.Write("a\\deep\\two.txt", "2");
    folder.Write("a\\.hidden", "3");
    // The source is made read-only so that the check of b\one.txt below shows that the flag does
    // not travel with the copy.
    files::SetReadOnly(g_strUserPath + "a\\one.txt", true);
    files::CreateFolder(g_strUserPath + "b");
    CopyDirTree(g_strUserPath + "a\\", g_strUserPath + "b\\", false);
    EXPECT_FALSE(files::Exists(g_strUserPath + "b\\deep"));
    // This second copy goes over a destination that the first, without subfolders, has already
    // been through.
    CopyDirTree(g_strUserPath + "a\\", g_strUserPath + "b\\", true);
    EXPECT_EQ(folder.Read("b\\deep\\two.txt"), "2");
    EXPECT_FALSE(files::Exists(g_strUserPath + "b\\.hidden"));
    EXPECT_FALSE(files::GetEntry(g_strUserPath + "b\\one.txt")->isReadOnly);

    // The pattern is in capitals and the files are not, so case must not matter; the deeper
    // two.txt shows that subfolders are left alone.
    DeleteFilesByPattern(g_strUserPath + "b\\", "*.TXT");
    EXPECT_FALSE(files::Exists(g_strUserPath + "b\\one.txt"));
    EXPECT_TRUE(files::Exists(g_strUserPath + "b\\deep\\two.txt"));
    // The folder itself stays and loses its contents, here also when the path has no backslash at
    // its end.
    DeleteDirTree(g_strUserPath + "b");
    EXPECT_TRUE(files::IsFolder(g_strUserPath + "b"));
    EXPECT_TRUE(files::Find(g_strUserPath + "b\\*.*").empty());

    EXPECT_EQ(GetFileMD5(g_strUserPath + "a\\deep\\two.txt").size(), 32u);
    EXPECT_EQ(GetFileMD5(g_strUserPath + "none"), "");
    files::SetModified(g_strUserPath + "a\\deep\\two.txt", clocks::Now() - 9 * 60);
    EXPECT_TRUE(IsFileRecent(g_strUserPath + "a\\deep\\two.txt", 10));
    // 65 minutes are one hour and 5 minutes: a comparison of the minutes alone would find 5 and
    // take the file for recent.
    for (const int minutes : { -65, 65 }) { // also of a time to come
        files::SetModified(g_strUserPath + "a\\deep\\two.txt", clocks::Now() + minutes * 60);
        EXPECT_FALSE(IsFileRecent(g_strUserPath + "a\\deep\\two.txt", 10)) << minutes;
    }
    EXPECT_FALSE(IsFileRecent(g_strUserPath + "none", 10));
}

// A pack of layouts may bring links in their place; the user may keep a folder elsewhere himself.
TEST(StoreFiles, FoldersThatAreFilledAndEmptiedLeadOnlyToOnesOfTheSameName)
{
    // The three targets are a folder of another name, one of the link's own name, and one that
    // does not exist.
    for (const std::string target : { "Documents", "cache", "not there yet" }) {
        CTableFolder folder;
        const std::filesystem::path place = files::NativePath(g_strUserPath);
        folder.Write("elsewhere\\Documents\\x", "his");
        folder.Write("elsewhere\\cache\\x", "old");
        std::filesystem::create_directory_symlink(place / "elsewhere" / target, place / "cache");
        DeleteDirTree(g_strUserPath + "cache\\");
        EXPECT_EQ(folder.Read("elsewhere\\Documents\\x"), "his") << target;
        EXPECT_EQ(folder.Read("cache\\x"), "") << target;
        // A link to a folder that is also called cache is kept and the folder behind it emptied;
        // the other links are removed themselves, with nothing behind them touched.
        EXPECT_EQ(std::filesystem::is_symlink(place / "cache"), target == "cache") << target;

        // For a link, remove_all takes away the link and not its target, so the next half starts
        // with the place free and his file still there.
        std::filesystem::remove_all(place / "cache");
        std::filesystem::create_directory_symlink(place / "elsewhere" / target, place / "cache");
        CZipWriter writer;
        writer.Add("x", "theirs");
        folder.Write("a.zip", writer.Finish());
        EXPECT_TRUE(ExtractZipToFolder(g_strUserPath + "a.zip", g_strUserPath + "cache\\")) << target;
        EXPECT_EQ(folder.Read("elsewhere\\Documents\\x"), "his") << target;
        EXPECT_EQ(folder.Read("cache\\x"), "theirs") << target;
    }
    CTableFolder folder;
    // Nothing has been written yet in this new folder, and a link can't be made where its parent
    // folder is missing.
    files::CreateFolder(g_strUserPath);
    const std::filesystem::path link = files::NativePath(g_strUserPath) / "cache";
    // The target can't be reached, but its last name is cache as well, so the link must outlive
    // the deletion.
    std::filesystem::create_directory_symlink("/unplugged/cache", link);
    DeleteDirTree(g_strUserPath + "cache\\");
    EXPECT_TRUE(std::filesystem::is_symlink(link));
}

TEST(StoreFiles, ClearingTheWayOfTablesRemovesNothingOfOtherFolders)
{
    for (const std::string target : { "Documents", "hq_cache" }) {
        CTableFolder folder;
        const std::filesystem::path place = files::NativePath(g_strUserPath), link = place / "hq_cache";
        folder.Write("elsewhere\\" + target + "\\sz.tcu\\x", "his");
        folder.Write("elsewhere\\" + target + "\\gbbq", "table");
        // Whatever stands at hq_cache has to go first, as making a link throws when the name is
        // taken.
        std::filesystem::remove_all(link);
        std::filesystem::create_directory_symlink(place / "elsewhere" / target, link);
        ClearTheWayOfTables();
        // For the link to a folder of the same name, sz.tcu is cleared away and gbbq stays
        // readable through the link. For Documents the link goes instead, so gbbq is no longer
        // found under hq_cache while his file stays where it was.
        const bool isOwn = target == "hq_cache";
        EXPECT_EQ(folder.Read("elsewhere\\" + target + "\\sz.tcu\\x"), isOwn ? "" : "his");
        EXPECT_EQ(folder.Read("hq_cache\\gbbq"), isOwn ? "table" : "");
        EXPECT_EQ(std::filesystem::is_symlink(link), isOwn);
    }
}

TEST(StoreFiles, WhatTheUserKeepsAmongTheTablesIsMovedOutAndNeverLost)
{
    CTableFolder folder;
    // The expected place is also the content of the file, so a read proves that this round's
    // folder arrived there.
    for (const std::string place : { "hq_cache.moved\\sz.tcu", "hq_cache.moved\\sz.tcu.2" }) { // the second time the name is taken
        folder.Write("hq_cache\\sz.tcu\\deep\\x", place);
        ClearTheWayOfTables();
        EXPECT_FALSE(files::Exists(g_strUserPath + "hq_cache\\sz.tcu"));
        EXPECT_EQ(folder.Read(place + "\\deep\\x"), place);
    }
    files::DeleteFolder(g_strUserPath + "hq_cache.moved");
    // A plain file now holds the name of the folder that things are moved to. The move can't be
    // done, and the user's folder must then stay among the tables.
    folder.Write("hq_cache.moved", "no folder");
    folder.Write("hq_cache\\sz.tcu\\x", "his");
    ClearTheWayOfTables();
    EXPECT_EQ(folder.Read("hq_cache\\sz.tcu\\x"), "his");
}

// The path keeps its case, arguments stay whole, and nothing is read by a shell.
TEST(StoreFiles, ProgramsStartInTheirFolder)
{
    CTableFolder folder;
    // The script uses bare file names, so out.txt appears beside it only if the program was
    // started in its own folder. Renaming the finished out.new keeps the loop below from reading a
    // half-written file.
    folder.Write("Tool 1\\Start.sh", "#!/bin/sh\nprintf '%s|' \"$@\" > out.new && mv out.new out.txt\n");
    EXPECT_FALSE(RunProgram(g_strUserPath + "Tool 1\\none"));
    std::filesystem::permissions(files::NativePath(g_strUserPath + "Tool 1\\Start.sh"), std::filesystem::perms::owner_all);
    ASSERT_TRUE(RunProgram(g_strUserPath + "Tool 1\\Start.sh", { "a b", "$(id); c", "中文" }));
    std::string written;
    // The program runs on its own, so its result is polled for: 3000 waits of 10 ms, at least 30
    // seconds before giving up.
    for (int i = 0; i < 3000 && written.empty(); ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        written = folder.Read("Tool 1\\out.txt");
    }
    EXPECT_EQ(written, "a b|$(id); c|\xE4\xB8\xAD\xE6\x96\x87|");
}

TEST(StoreFiles, DataFoldersAreMadeOnce)
{
    CTableFolder folder;
    EXPECT_EQ(CreateDataFolders(), 1);
    // Folders that are already there count as success too.
    EXPECT_EQ(CreateDataFolders(), 1);
    EXPECT_TRUE(files::IsFolder(g_strHomePath + "figs\\cwzb"));
    EXPECT_TRUE(files::IsFolder(g_strHomePath + "T0001\\adv_user\\py"));
}

TEST(StoreFiles, MessagesCarryTheProductTitle)
{
    CTableFolder folder;
    std::string shown;
    // Takes the place of the recorder that the folder installed, which does not keep captions.
    g_shell.messageBox = [&shown](HWND, std::string_view, std::uint32_t, std::string_view caption) {
        shown = caption;
        return static_cast<int>(IDOK);
    };
    // With false the given caption is passed over for a default title; with true it is used, and
    // an empty one is replaced by another default.
    for (auto [own, caption, wanted] : { std::tuple { false, "X", "QzvW" }, { true, "X", "X" }, { true, "", "Quelmar" } }) {
        ShowMessageBox(0, "text", MB_OK, own, caption);
        EXPECT_EQ(shown, wanted);
    }
    EXPECT_FALSE(CheckTerminalMode());
    g_state.terminalMode = g_state.traditionalChinese = true;
    EXPECT_TRUE(CheckTerminalMode() && CheckTradChineseEdition());
}

TEST(Marks, StayWithTheirInstruments)
{
    CTableFolder folder;
    folder.WriteCodes({ { 0, "300001", "特锐德" }, { 1, "600036" } });
    folder.WriteExtended({ { 47, "股指期货" } }, { { 47, "IF1206" } });
    ASSERT_TRUE(folder.Load(true));
    WriteCodeMark(Find("0300001"), 3);
    WriteCodeMark(Find("1600036"), 6);
    // Setting 0 leaves a line with =0 in mark.dat instead of removing it.
    WriteCodeMark(Find("1600036"), 0);
    WriteCodeTip(Find("47#IF1206"), "一行\r\n二行");
    // The file writes the market in two digits, so key 0300001 becomes 00300001. The tip alone has
    // set mark 7, and its line break is stored as #$ to keep the text on one line.
    EXPECT_EQ(folder.Read("mark.dat"), "[MARK]\r\n00300001=3\r\n01600036=0\r\n47#IF1206=7\r\n[TIP]\r\n47#IF1206=一行#$二行\r\n");

    // Load builds a new table, so the marks found next were read from mark.dat and not left in old
    // records.
    ASSERT_TRUE(folder.Load(true));
    EXPECT_EQ(Find("0300001")->mark, 3);
    EXPECT_EQ(Find("1600036")->mark, 0);
    EXPECT_EQ(GetCodeTipText(Find("47#IF1206")), "一行\r\n二行");
    EXPECT_EQ(GetCodeTipText(Find("47#IF1206"), true), "IF1206(IF1206)标记文字(选中品种按Ctrl+Q修改)\r\n一行\r\n二行");
    EXPECT_EQ(GetCodeTipText(Find("0300001")), std::nullopt);
    WriteCodeMark(Find("0300001"), TextMark); // without a text: the name
    EXPECT_EQ(GetCodeTipText(Find("0300001")), "特锐德");
    // Quotes and a blank at the end are easily lost in reading an ini file; they must come back
    // unchanged.
    WriteCodeTip(Find("0300001"), "\"强势\" ");
    EXPECT_EQ(GetCodeTipText(Find("0300001")), "\"强势\" ");

    // The leading 1 makes the length odd. Where a character takes two bytes, 999 = 1 + 2 * 499, so
    // the shortened tip ends on a whole character.
    std::string notes = "1";
    while (notes.size() < 5000)
        notes += "涨";
    WriteCodeTip(Find("0300001"), notes);
    EXPECT_EQ(GetCodeTipText(Find("0300001")), notes);
    EXPECT_TRUE(GetCodeTipText(Find("0300001"), true)->ends_with("\r\n" + notes.substr(0, 999))) << "a tip shows the beginning";
}
