// The trade client's files of accounts, as it writes them: enciphered, for one installation, and not for ever.

#include "data/quote/AccountCaches.h"
#include "data/quote/OemOptions.h"
#include "data/store/settings/GlobalState.h"
#include "modules/utilkit/Blowfish.h"
#include "platform/base/Ini.h"
#include "tests/MorningClock.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace
{

// Writes account files the way the client keeps them, enciphered in a temporary user folder, and
// loads them back to see which ones are accepted. SetUp points the global folders there and clears
// the options and the login, so nothing carries over from another test. WriteAccount lays out a
// plain account by byte position and Write enciphers it; after that the tests call the loaders and
// TakeTradeSwitches.
class AccountCaches : public testing::Test
{
protected:
    void SetUp() override
    {
        SetFolders(m_folder / "install", m_folder / "user");
        files::CreateFolder(g_strHomePath);
        files::CreateFolder(g_strUserPath);
        g_oemOptions = {};
        g_loginRecord = {};
    }

    static void Write(const char* name, std::string plain)
    {
        constexpr std::string_view key = "vrn_pqlw482gadget";
        // Encrypt works in place, which is why the text comes by value. Blowfish takes blocks of
        // eight bytes, and both files here are whole blocks: 344 bytes are 43 of them, 1312 are
        // 164.
        CBlowfish(key.data(), static_cast<std::int16_t>(key.size())).Encrypt(plain.data(), static_cast<std::uint32_t>(plain.size()));
        ASSERT_TRUE(files::Replace(g_strUserPath + name, plain));
    }
    static void WriteAccount(int date, const std::string& folder)
    {
        std::string plain(344, '\0');
        plain.replace(11, 2, "42");
        plain.replace(32, 9, "880012345");
        plain.replace(77, folder.size(), folder);
        plain[170] = plain[182] = 1;
        std::memcpy(plain.data() + 174, &date, sizeof date);
        Write("clcache.dat", plain);
    }

    CMorningClock m_clock;
    CTemporaryFolder m_folder;
};

} // namespace

TEST_F(AccountCaches, AreTakenFromThisInstallationWhileTheyAreYoung)
{
    const int yesterday = AddDays(clocks::Today(), -1);
    struct Case
    {
        int span, date;
        std::string folder;
        int isRead;
    };
    // A file's age must be less than the span: one day old fails with 1 and passes with 2. The
    // folder is compared without regard to case. Even a span of 999 doesn't admit a file 201 days
    // old, and 20261399 is no date.
    for (const auto& [span, date, folder, isRead] : { Case { 1, yesterday, g_strHomePath, 0 },
             Case { 2, yesterday, text::Upper(g_strHomePath), 1 }, Case { 2, yesterday, "\\other\\", 0 },
             Case { 999, AddDays(yesterday, -200), g_strHomePath, 0 }, Case { 80, 20261399, g_strHomePath, 0 } }) {
        ini::SetInt(g_strHomePath + "Revazez.dll", "UserHost", "ReVerifySpan", span);
        WriteAccount(date, folder);
        LoginRecord record;
        EXPECT_EQ(LoadClCacheAccount(record), isRead) << span << " " << date << " " << folder;
        EXPECT_EQ(record.isValid, isRead);
        EXPECT_EQ(text::Field(record.account), isRead ? "880012345" : "");
        EXPECT_EQ(record.branch, isRead ? 42 : 0);
    }
}

TEST_F(AccountCaches, GiveHoldingsOnlyToTheirAccount)
{
    std::string holdings(1024 + 3 * 96, '\0');
    for (const size_t at : { 0u, 1u, 2u })
        holdings.replace(1024 + at * 96, 6, "60000" + std::to_string(at));
    WriteAccount(clocks::Today(), g_strHomePath);
    Write("cccache.dat", holdings);
    TakeTradeSwitches();
    EXPECT_TRUE(TradeQueryEnabled && TradeDetailEnabled);
    // Room for two of the three rows: the loader stops at the room it gets, while
    // GetCachedHoldings has all three.
    CcCacheRecord two[2];
    EXPECT_EQ(LoadCcCacheAccounts(two), 2);
    EXPECT_EQ(text::Field(two[1].code), "600001");
    EXPECT_EQ(GetCachedHoldings().size(), 3u);
    files::Replace(g_strUserPath + "cccache.dat", "short");
    EXPECT_EQ(LoadCcCacheAccounts(two), 0);

    g_oemOptions.NoJY = 1;
    files::Delete(g_strUserPath + "clcache.dat");
    // The option is set and the account file is gone before the switches are taken again; by the
    // end the holdings file is deleted too.
    TakeTradeSwitches();
    EXPECT_FALSE(TradeQueryEnabled || TradeDetailEnabled);
    EXPECT_EQ(LoadCcCacheAccounts(two), 0);
    EXPECT_FALSE(files::Exists(g_strUserPath + "cccache.dat")); // nobody's any more
}

TEST_F(AccountCaches, KeepTheLevelOfServiceEnciphered)
{
    OtCacheRecord record {}, read;
    text::SetField(record.text, "880012345-gold");
    EXPECT_EQ(SaveOtCacheRecord(record), 1);
    // A missing file would pass here as empty text; the load that follows shows that it is there.
    EXPECT_EQ(files::Read(g_strUserPath + "otcache.dat").value_or("").find("gold"), std::string::npos);
    EXPECT_EQ(LoadOtCacheRecord(read), 1);
    EXPECT_EQ(text::Field(read.text), "880012345-gold");
}
