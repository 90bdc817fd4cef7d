/*
 * Cache files in the user's folder are read into fixed records, with one cipher for the account,
 * its rights and holdings and another for the level of service. TakeTradeSwitches fills
 * g_loginRecord and derives the two trade switches from it. That record has to be loaded before
 * the lists of rights and holdings are read, because ReadRecords deletes their file while the
 * record is not valid. The column rights in zjzh.dat are searched as they stand, without a cipher.
 */
#include "data/quote/AccountCaches.h"

#include "data/quote/OemOptions.h"
#include "data/store/LifeStep.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/MainSettings.h"
#include "data/store/table/TradingTime.h"
#include "modules/utilkit/Blowfish.h"
#include "modules/utilkit/Keys.h"
#include "platform/base/Base.h"
#include "platform/base/Text.h"

namespace
{

constexpr std::uint64_t longestCache = 1 << 20;

std::string PathOf(const char* name) { return g_strUserPath + name; }

CBlowfish MakeCipher(const std::string& key) { return { key.data(), static_cast<std::int16_t>(key.size()) }; }
CBlowfish AccountCipher() { return MakeCipher(GetAccountCacheKey()); }
CBlowfish RecordCipher() { return MakeCipher(GetCipherKey("AccountRecord", "m5qp_sandoz4")); }

// A longer file is accepted and only its front is used. A missing or short file leaves the record
// as it was, but a failed decryption does not, since the bytes are copied in first.
template <typename Record>
bool ReadWhole(const char* name, const CBlowfish& cipher, Record& record)
{
    const auto bytes = files::Read(PathOf(name), longestCache);
    if (!bytes || bytes->size() < sizeof record)
        return false;
    std::memcpy(&record, bytes->data(), sizeof record);
    return cipher.Decrypt(&record, sizeof record) != 0;
}

// Behind the head lie records of one size.
template <typename Record>
int ReadRecords(const char* name, std::span<Record> records, ZxCacheHead* head)
{
    if (!g_loginRecord.isValid) { // the account that the file belongs to is no longer signed in
        files::Delete(PathOf(name));
        return 0;
    }
    auto bytes = files::Read(PathOf(name), longestCache);
    if (!bytes || bytes->size() < sizeof(ZxCacheHead))
        return 0;
    constexpr size_t block = 8;
    // Blowfish works on blocks of 8 bytes, so an incomplete block at the end is left out. Of 1061
    // bytes, 1056 are deciphered.
    AccountCipher().Decrypt(bytes->data(), static_cast<std::uint32_t>(bytes->size() / block * block));
    if (head)
        std::memcpy(head, bytes->data(), sizeof *head);
    // Only whole records count, and no more than the caller has room for. 1061 bytes less the head
    // of 1024 leave 37, which make two records of 16.
    const size_t count = std::min((bytes->size() - sizeof(ZxCacheHead)) / sizeof(Record), records.size());
    if (count)
        std::memcpy(records.data(), bytes->data() + sizeof(ZxCacheHead), count * sizeof(Record));
    return static_cast<int>(count);
}

bool IsTradeLoggedIn() { return g_shell.isTradeLoggedIn && g_shell.isTradeLoggedIn(); }

} // namespace

AccountCacheSwitches ReadAccountCacheSwitches()
{
    return { g_oemOptions.NoCacheRight != 0, GetEditionNumber("UserHost", "ClearAccounts") != 0,
        std::clamp(GetEditionNumber("UserHost", "ReVerifySpan", 80), 1, 100) };
}

void ClearAccountCaches()
{
    if (!ReadAccountCacheSwitches().clearsAtStart)
        return;
    for (const char* name : { "clcache.dat", "zxcache.dat", "cccache.dat", "info_cache\\zjzh.dat" })
        files::Delete(PathOf(name));
}

// The record is emptied first and becomes valid only at the very end, so a refused cache leaves it
// blank. Where the edition keeps no account the result is 1 although isValid stays 0, so callers
// must not take one for the other.
int LoadClCacheAccount(LoginRecord& record)
{
    record = {};
    const AccountCacheSwitches switches = ReadAccountCacheSwitches();
    if (switches.keepsNone)
        return 1;
    TradeAccountCache cached;
    // With the limit at 80 days an account of 79 days still passes and one of 80 does not. The
    // stored folder must also match the program's own, apart from case.
    if (!ReadWhole("clcache.dat", AccountCipher(), cached) || !IsValidDate(cached.date)
        || DaysBetween(clocks::Today(), cached.date) >= switches.mostDays || !text::EqualNoCase(text::Field(cached.folder), g_strHomePath))
        return 0;
    text::SetField(record.id, text::Field(cached.id));
    text::SetField(record.account, text::Field(cached.account));
    text::SetField(record.personalName, text::Field(cached.personalName));
    text::SetField(record.furtherName, text::Field(cached.furtherName));
    text::SetField(record.qjAccount, text::Field(cached.qjAccount));
    record.branch = static_cast<std::int16_t>(text::ToInt(text::Field(cached.branch)));
    record.kind = cached.kind;
    std::memcpy(record.flags, cached.flags, sizeof record.flags);
    record.canQuery = cached.canQuery;
    record.canSeeDetails = cached.canSeeDetails;
    record.flag59 = cached.flag59;
    if (IsTradeLoggedIn())
        std::memcpy(record.sessionMarks, cached.sessionMarks, sizeof record.sessionMarks);
    record.isValid = 1;
    return 1;
}

// The result of the load needs no check, since a failure leaves canQuery at 0. The options block
// only the two switches; g_loginRecord is filled in either case.
void TakeTradeSwitches()
{
    TradeQueryEnabled = TradeDetailEnabled = 0;
    LoadClCacheAccount(g_loginRecord);
    if (g_oemOptions.NoJY || g_oemOptions.NoPellamJY)
        return;
    TradeQueryEnabled = g_loginRecord.canQuery;
    TradeDetailEnabled = g_loginRecord.canQuery && g_loginRecord.canSeeDetails;
}

int LoadZxCacheAccounts(std::span<ZxCacheRecord> records, ZxCacheHead* head) { return ReadRecords("zxcache.dat", records, head); }
int LoadCcCacheAccounts(std::span<CcCacheRecord> records) { return ReadRecords("cccache.dat", records, nullptr); }

std::vector<ShellServices::TradeCode> GetCachedHoldings()
{
    constexpr size_t room = 8000, longestCode = 8;
    std::vector<CcCacheRecord> records(room);
    // The list is made at full size to give the reader room, then cut to the records that were
    // really read.
    records.resize(static_cast<size_t>(LoadCcCacheAccounts(records)));
    std::vector<ShellServices::TradeCode> codes;
    for (const auto& record : records)
        codes.push_back({ .code = std::string(text::Cut(text::Field(record.code), longestCode)) });
    return codes;
}

int LoadOtCacheRecord(OtCacheRecord& record)
{
    record = {};
    return ReadWhole("otcache.dat", RecordCipher(), record);
}

int SaveOtCacheRecord(OtCacheRecord& record)
{
    RecordCipher().Encrypt(&record, sizeof record);
    // The length is given explicitly because enciphered bytes may contain zeros, which would end a
    // plain string early.
    return files::Replace(PathOf("otcache.dat"), std::string_view(record.text, sizeof record.text));
}

static const LifeStep servesHoldings(LifeStep::AfterSettings, 0, [] { g_shell.tradeCache = GetCachedHoldings; });

// The level is the number behind the dash: "abc-3" gives 3. A text without a dash, as after a
// failed read of a missing file, gives 0.
int GetUserLevel()
{
    OtCacheRecord cached;
    LoadOtCacheRecord(cached);
    const std::string_view text = text::Field(cached.text);
    const size_t dash = text::Find(text, '-');
    return dash == text.npos ? 0 : text::ToInt(text.substr(dash + 1));
}

bool IsColumnCached(int column)
{
    constexpr size_t headSize = 70;
    if (GetEditionNumber("Version", "AllInfoColumns"))
        return true;
    const std::string bytes = files::Read(g_strUserPath + "info_cache\\zjzh.dat").value_or(std::string());
    // Behind 70 bytes of head follow numbers of two bytes each. In a file of 75 bytes those at 70
    // and 72 are compared, and the odd last byte is ignored.
    for (size_t at = headSize; at + sizeof(std::uint16_t) <= bytes.size(); at += sizeof(std::uint16_t)) {
        std::uint16_t granted = 0;
        std::memcpy(&granted, bytes.data() + at, sizeof granted);
        if (granted == column)
            return true;
    }
    return false;
}
