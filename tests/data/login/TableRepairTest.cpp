// Whatever happened to the tables or to the login that fetched them, the next login brings them up to date.

#include "data/store/ZipReader.h"
#include "data/store/table/StockTable.h"
#include "modules/utilkit/ZipWriter.h"
#include "tests/data/login/LoginSession.h"

#include <gtest/gtest.h>

#include <sys/stat.h>

#include <fstream>
#include <map>

namespace
{

using Files = std::map<std::string, std::string>;

class TableRepair : public testing::Test
{
protected:
    static std::string Cache() { return g_strUserPath + "hq_cache\\"; }

    static Files ReadCache()
    {
        Files all;
        for (const files::Entry& entry : files::Find(Cache() + "*")) {
            if (const auto bytes = files::Read(Cache() + entry.name))
                all[entry.name] = *bytes;
        }
        return all;
    }
    static void WriteCache(const Files& all)
    {
        files::DeleteFolder(Cache());
        files::CreateFolder(Cache());
        for (const auto& [name, bytes] : all)
            files::Replace(Cache() + name, bytes);
    }

    // Rows of a table that was mended stand in another order, and the versions in the code tables follow what was due.
    static std::string DifferencesTo(const Files& whole)
    {
        std::string names;
        const Files now = ReadCache();
        for (const auto& [name, bytes] : whole) {
            if (!now.contains(name) || now.at(name).size() != bytes.size())
                names += name + " ";
        }
        return names;
    }

    // Whether it fetched the code tables.
    bool SignIn()
    {
        const int before = session.host.RequestCount(wire::TypeCodeTablePage);
        CLoginDlg dialog;
        dialog.isUnattended = true;
        EXPECT_EQ(dialog.DoModal(), IDOK) << text::ToUtf8(dialog.GetStatusText());
        return session.host.RequestCount(wire::TypeCodeTablePage) > before;
    }

    static bool CanStart()
    {
        g_stockTable = std::make_unique<CStockTable>();
        const bool isLoaded = g_stockTable->LoadCodeTables(false);
        g_stockTable = std::make_unique<CStockTable>();
        return isLoaded;
    }

    CTemporaryFolder hostFiles;
    CLoginSession session { { .isSmall = true, .folder = hostFiles.Path() } };
};

} // namespace

TEST_F(TableRepair, ACutOrEmptiedTableIsFetchedAgain)
{
    SignIn();
    const Files whole = ReadCache();
    const std::string unpacked = ListExtractedFiles(Cache() + "zhb.zip", "").at(0).path;
    const struct { std::string name; size_t keptPercent; } cases[] = {
        { "base.dbf", 0 }, { "base.dbf", 50 }, { "gbbq", 0 }, { "gbbq", 50 }, { "gbbq.map", 50 }, { "szex.tnf", 50 }, { "block_gn.dat", 50 },
        { "qzvhy.cfg", 0 }, { "zhb.zip", 50 }, { unpacked, 50 }, { "tables.lst", 50 },
    };
    for (const auto& [name, keptPercent] : cases) {
        const std::string& bytes = whole.at(name);
        files::Replace(Cache() + name, bytes.substr(0, bytes.size() * keptPercent / 100));
        SignIn();
        EXPECT_EQ(DifferencesTo(whole), "") << name << " " << keptPercent;
    }
    EXPECT_FALSE(SignIn());
}

TEST_F(TableRepair, NewsComeWithEachLoginAndLeaveTheTablesCurrent)
{
    SignIn();
    for (const char* news : { "早评", "今日收评" }) {
        CZipWriter writer;
        writer.Add("news301.txt", news);
        files::Replace(hostFiles / "zhb.zip", writer.Finish());
        EXPECT_FALSE(SignIn()) << news;
        EXPECT_EQ(files::Read(Cache() + "news301.txt"), news);
    }
}

TEST_F(TableRepair, WhateverStandsInTheirPlaceTheTablesComeAnew)
{
    namespace fs = std::filesystem;
    SignIn();
    ASSERT_TRUE(CanStart());
    const Files whole = ReadCache();
    const fs::path cache = files::NativePath(Cache());
    ASSERT_TRUE(files::Replace(hostFiles / "his", "his"));
    const std::pair<const char*, std::function<void(const fs::path&)>> damages[] = {
        { "a folder", [](const fs::path& place) { fs::create_directories(place / "full"); } },
        { "a pipe", [](const fs::path& place) { ::mkfifo(place.c_str(), 0600); } },
        { "a link to a folder", [&](const fs::path& place) { fs::create_symlink(hostFiles.Native(), place); } },
        { "a link to a file", [&](const fs::path& place) { fs::create_symlink(hostFiles.Native() / "his", place); } },
        { "other bytes", [](const fs::path& place) { std::ofstream(place) << "other bytes"; } },
        { "a file without rights", [](const fs::path& place) { ::mknod(place.c_str(), S_IFREG, 0); } },
    };
    for (const auto& [what, put] : damages) {
        for (const auto& [name, bytes] : whole) {
            fs::remove(cache / name);
            put(cache / name);
            put(cache / ("." + name + ".new"));
        }
        EXPECT_TRUE(SignIn()) << what;
        EXPECT_TRUE(CanStart()) << what;
        EXPECT_EQ(DifferencesTo(whole), "") << what;
        EXPECT_EQ(files::Read(hostFiles / "his"), "his") << what;
    }
}

TEST_F(TableRepair, NoHostKeepsTheProgramFromStarting)
{
    SignIn();
    std::string table = *files::Read(Cache() + "szex.tnf");
    table[sizeof(TnfHeader) + 5] = 0; // the first code has five characters: no program starts with that
    CZipWriter writer;
    for (const char* name : { "sz.tcu/x", "sh.th2/", ".szex.tnf.new/x" })
        writer.Add(name, "");
    writer.Add("szex.tnf", table);
    files::Replace(hostFiles / "zhb.zip", writer.Finish());
    files::Delete(Cache() + "block_gn.dat");
    session.host.SetBehaviour({ .cutFile = "block_gn.dat" }); // without it the login doesn't put its own table over the archive's
    CLoginDlg refused;
    refused.isUnattended = true;
    EXPECT_EQ(refused.DoModal(), CLoginDlg::Offline);
    for (const files::Entry& entry : files::Find(Cache() + "*"))
        EXPECT_FALSE(entry.isFolder) << entry.name;

    files::Delete(hostFiles / "zhb.zip");
    session.host.SetBehaviour({});
    EXPECT_TRUE(SignIn());
    EXPECT_TRUE(CanStart());
}

TEST_F(TableRepair, TheInstallationsOldFiguresDoNotPassForTheHosts)
{
    SignIn();
    const int asked = session.host.RequestCount(wire::TypeFinanceBase);
    files::Move(Cache() + "base.dbf", g_strHomePath + "base.dbf");
    SignIn();
    EXPECT_EQ(session.host.RequestCount(wire::TypeFinanceBase), 2 * asked);
}

TEST_F(TableRepair, ALoginThatWasKilledIsMadeUpFor)
{
    SignIn();
    const Files whole = ReadCache();
    for (const std::uint16_t type : { wire::TypeFileChunk, wire::TypeFinanceBase, wire::TypeCapitalChangeBase }) {
        WriteCache({});
        session.host.SetBehaviour({ .silentTypes = { type } });
        const int asked = session.host.RequestCount(type);
        Files left; // by a program that has no time to tidy up
        CLoginDlg killed;
        session.Run(killed, [&] {
            session.Press(killed, IDOK);
            EXPECT_TRUE(session.robot.WaitUntil([&] { return session.host.RequestCount(type) > asked; }, 60000));
            left = ReadCache();
        });
        WriteCache(left);
        session.host.SetBehaviour({});
        SignIn();
        EXPECT_EQ(DifferencesTo(whole), "") << type;
    }
}

TEST_F(TableRepair, AFileThatCameCutIsAskedForAtTheNextLogin)
{
    session.host.SetBehaviour({ .cutFile = "block_gn.dat" });
    SignIn();
    EXPECT_FALSE(files::Exists(Cache() + "block_gn.dat"));
    session.host.SetBehaviour({});
    SignIn();
    EXPECT_TRUE(files::Exists(Cache() + "block_gn.dat"));
    EXPECT_FALSE(SignIn());
}

TEST_F(TableRepair, CapitalChangesThatNobodyAskedForAreNoProgress)
{
    const auto reply = [](const wire::CWireWriter& body) {
        g_replies[0].header = {};
        g_replies[0].header.unpackedLength = static_cast<std::uint16_t>(body.Bytes().size());
        g_replies[0].isPlain = false;
        std::ranges::copy(body.Bytes(), g_replies[0].body);
    };
    wire::CWireWriter other;
    other.Put<std::uint16_t>(1);
    other.Put(wire::ListItem { Shanghai, { '6', '0', '0', '0', '0', '0' } });
    other.Put<std::uint16_t>(0);
    reply(other);
    EXPECT_EQ(CTableRefresh().TakeCapitalChanges(), CTableRefresh::Merged::Nothing);
}
