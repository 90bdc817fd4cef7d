// The patterns that stand in stored addresses for the instrument, the day and the user.

#include "data/bridge/ModuleEntries.h"
#include "data/info/links/LinkOpener.h"
#include "data/info/links/LinkSettings.h"
#include "data/quote/AccountCaches.h"
#include "data/quote/LinkSupervisor.h"
#include "data/quote/MainConfig.h"
#include "data/quote/OemOptions.h"
#include "data/quote/QuoteProtocol.h"
#include "data/quote/TradeAccounts.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/LinkState.h"
#include "data/store/NumberText.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/MainSettings.h"
#include "data/store/table/TradingTime.h"
#include "data/store/UrlEncoder.h"
#include "modules/utilkit/NetCard.h"
#include "modules/utilkit/UtilKit.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/base/WebAddress.h"

#include <algorithm>
#include <optional>

namespace
{

// The brokers' editions that have macros of their own.
enum TradeEdition { EditionA = 1, EditionD = 2, EditionWithUrlParam = 5, EditionB = 7, EditionE = 10 };

bool Has(std::string_view text, std::string_view macro) { return text::Find(text, macro) != text.npos; }

bool Put(std::string& text, std::string_view macro, std::string_view value)
{
    if (!Has(text, macro))
        return false;
    text = text::Replace(text, macro, value);
    return true;
}

std::string Account() { return std::string(text::Field(g_loginRecord.account)); }
std::string AccountOrZeros() { return Account().empty() ? "000000000000" : Account(); }
std::string Branch() { return text::Format("%04d", int { g_loginRecord.branch }); }
std::string AgreedText(const char* key) { return GetEditionText("UrlMacros", key); } // with the broker's web service

std::string Encipher(const std::string& plain, const char* key)
{
    constexpr int room = 1024;
    char enciphered[room] = {}, encoded[room] = {};
    const int length = T_Encrypt(plain.c_str(), static_cast<int>(plain.size()), enciphered, room, 1, key);
    const int encodedLength = T_Encode(enciphered, std::clamp(length, 0, room), encoded, room, 1);
    return { encoded, static_cast<size_t>(std::clamp(encodedLength, 0, room)) };
}

// ---- What every page may know

void PutProgram(std::string& text)
{
    Put(text, "##client_ver##", ProgramVersion);
    Put(text, "##mainexe_ver##", ProgramVersion);
    Put(text, "##whichautoupinfo##", std::to_string(g_mainConfig.upgradeInformation));

    // Today's date, then that of the last trading day: so says the dialog in which users enter their links.
    constexpr struct
    {
        const char* pattern;
        int below;
        int digits;
    } dates[] = { { "YYYYMMDD", 100'000'000, 1 }, { "MMDD", 10'000, 4 }, { "YYMMDD", 1'000'000, 6 } };
    for (const auto& [pattern, below, digits] : dates) {
        Put(text, text::Format("##%s##", pattern), text::Format("%0*d", digits, g_nHostToday % below));
        Put(text, text::Format("#%s#", pattern), text::Format("%0*d", digits, g_state.tradingDate % below));
    }
    Put(text, "##qzvbk##", IsLightScheme() ? "1" : "0");
}

// Sites that want "sz" or "sh" know the Shanghai indexes by the exchange's own codes. Returns the one that stands for "xxxxxx".
std::string PutMarket(std::string& text, const CodeRecord& record)
{
    constexpr std::string_view exchangeCodes[][2] = { { "999999", "000001" }, { "999998", "000002" }, { "999997", "000003" } };
    Put(text, "##SETCODE##", std::to_string(record.market));
    const char* prefix = record.market == Shenzhen ? "sz" : "sh";
    const bool hasPrefix = record.market <= Shanghai && (Put(text, "!!", prefix) || Put(text, "##SC##", prefix));
    std::string_view code = text::Field(record.code);
    for (const auto& [own, atExchange] : exchangeCodes) {
        if (hasPrefix && code == own)
            code = atExchange;
    }
    return std::string(code);
}

// ---- The user

bool PutMemberLogin(std::string& text)
{
    const AdvancedUser member = g_quoteProtocol ? g_quoteProtocol->advancedUser : AdvancedUser();
    if (!Put(text, "qzv_username", member.name))
        return false;
    if (!Put(text, "qzv_md5password", MD5_Text(member.password)))
        Put(text, "qzv_password", member.password);
    return true;
}

std::string Joined(const std::vector<std::string>& codes)
{
    std::string all;
    for (size_t i = 0; i < codes.size(); ++i)
        all += (i ? "," : "") + codes[i];
    return all;
}

// An instrument that the table doesn't know leaves an empty place in the list.
std::string Favorites()
{
    std::vector<std::string> codes;
    CFile file(GetBlockFileName("ZXG"), CFile::modeRead | CFile::typeText);
    for (std::string line; file.IsOpen() && file.ReadString(line);) {
        if (text::Trim(line).empty())
            continue;
        const CodeRecord* record = g_stockTable->FindCodeRecordByKey(text::Trim(line));
        codes.push_back(record ? EncodeQueryValue(text::Field(record->code)) : "");
    }
    return Joined(codes);
}

std::string CachedAccounts()
{
    constexpr size_t most = 100;
    std::vector<CcCacheRecord> records(most);
    records.resize(static_cast<size_t>(std::max(LoadCcCacheAccounts(records), 0)));
    std::vector<std::string> accounts;
    for (const CcCacheRecord& record : records)
        accounts.emplace_back(text::Field(record.code));
    return Joined(accounts);
}

void PutUser(std::string& text)
{
    if (Has(text, "##qjtoken##") && UQJ_GetTgcToken && SignsInToQj()) {
        char token[1024] = {};
        if (UQJ_GetTgcToken(token))
            Put(text, "##qjtoken##", text::Field(token));
    }
    if (g_oemOptions.WebUseInputZjzh ? IsTradeSignedIn() : !Account().empty())
        Put(text, "@@@@@@@@", g_oemOptions.WebUseInputZjzh ? g_tradeAccounts.account : Account());
    Put(text, "qzv_realname_urlcode", UrlFormEncode(text::Field(g_loginRecord.personalName)));
    Put(text, "$$$$", Branch());
    if (Has(text, "###"))
        Put(text, "###", std::to_string(GetUserLevel()));
    if (Has(text, "yyyyyy"))
        Put(text, "yyyyyy", CachedAccounts());
    if (Has(text, "zzzzzz")) // and no more of the user's: a host may list an instrument whose code is a macro
        Put(text, "zzzzzz", Favorites());
}

// ---- The brokers' own. False ends the expansion.

std::optional<std::string> ShortBase64(std::string_view plain)
{
    constexpr size_t kept = 32;
    std::string coded;
    return Base64Encode(plain, coded) ? std::optional(coded.substr(0, kept)) : std::nullopt;
}

bool PutBase64(std::string& text, std::string_view macro, std::string_view plain)
{
    const auto coded = ShortBase64(plain);
    return coded && Put(text, macro, *coded);
}

// The trade client signs the user on to the page and opens it by itself.
void OfferSignOn(std::string& text)
{
    constexpr int signOnRequest = 200;
    constexpr size_t longest = 255;
    char asked[304] = {};
    text::SetField(asked, longest + 1, text);
    int length = 0;
    if (TC_DoPellamGN && TC_DoPellamGN(signOnRequest, asked, sizeof asked, nullptr, &length, 0))
        text.clear();
}

bool PutEditionA(std::string& text)
{
    if (Has(text, "qzv_brkacode")) {
        const auto coded = IsTradeSignedIn() ? ShortBase64(Account()) : std::string();
        if (!coded)
            return false;
        Put(text, "qzv_brkacode1", *coded);
        Put(text, "qzv_brkacode2", IsTradeSignedIn() ? MD5_Text(*coded) : "");
    } else if (Has(text, "qzv_brkassocode")) {
        if (!IsTradeSignedIn()) {
            TellTradeLoginIsMissing();
            return false;
        }
        OfferSignOn(text);
    }
    return true;
}

bool PutEditionB(std::string& text)
{
    if (Has(text, "qzv_brkbcode0") || !Has(text, "qzv_brkbcode"))
        return true;
    if (!Has(text, "qzv_brkbcode1"))
        return PutBase64(text, "qzv_brkbcode", AccountOrZeros() + "|" + AgreedText("BrkbField4") + "|" + AgreedText("BrkbField6"));
    if (IsTradeSignedIn())
        OfferSignOn(text);
    return true;
}

void PutEditionE(std::string& text)
{
    constexpr std::string_view macro = "qzv_brkecode";
    const size_t at = text::Find(text, macro);
    if (at == text.npos || !T_Encrypt || !T_Encode)
        return;
    const int service = std::max(text::ToInt(text.substr(at + macro.size(), 2)), 1);
    const std::string branch = IsTradeSignedIn() ? std::to_string(g_loginRecord.branch) : "";
    SYSTEMTIME now;
    GetServerLocalTime(&now);
    const std::string record = text::Format("T|%-4s|%-12s|%-12.12s|01|%s|%02d|%06d%02d%02d|", branch.c_str(), Account().c_str(),
        GetNetCardStr().c_str(), AgreedText("BrkeProduct").c_str(), service, g_nHostToday % 1'000'000, now.wHour, now.wMinute);
    Put(text, std::string(macro) + text::Format("%02d", service), CUrlEncoder::Encode(Encipher(record, nullptr)));
}

bool PutBroker(std::string& text)
{
    switch (GetTradeEdition()) {
    case EditionA: return PutEditionA(text);
    case EditionB: return PutEditionB(text);
    case EditionD: return !Has(text, "qzv_brkdcode") || PutBase64(text, "qzv_brkdcode", AgreedText("BrkdPrefix") + AccountOrZeros());
    case EditionE: PutEditionE(text); return true;
    case EditionWithUrlParam:
        if (getEncryptParameter && Has(text, "******")) {
            const char* parameter = getEncryptParameter(Branch().c_str(), Account().c_str(), std::to_string(g_loginRecord.kind).c_str());
            Put(text, "******", parameter ? parameter : "");
        }
        return true;
    default: return true;
    }
}

// An address that doesn't fit the module's buffer stays as it is.
void LetModuleChange(std::string& text, decltype(QZV_TransferURL) transfer, const CodeRecord* code)
{
    char buffer[1000];
    if (!transfer || text.size() >= sizeof buffer)
        return;
    text::SetField(buffer, text);
    transfer(buffer, code ? code->market : 0, code ? code->code : "", 0);
    text = text::Field(buffer);
}

} // namespace

void ExpandUrlMacros(std::string& text, const CodeRecord* code, Origin origin)
{
    const bool isOwn = origin == Origin::Own;
    if (isOwn) {
        if (PutMemberLogin(text))
            return;
        if (Has(text, "qzv_secureuser") && T_Encrypt && T_Encode && g_linkSupervisor)
            Put(text, "qzv_secureuser", Encipher(g_linkSupervisor->login.user, AgreedText("SecureUserKey").c_str()));
        Put(text, "##homepath##", g_strHomePath);
        Put(text, "##privatepath##", g_strUserPath);
    }
    PutProgram(text);
    const std::string shown = code ? PutMarket(text, *code) : std::string();
    if (isOwn)
        PutUser(text);
    if (code)
        Put(text, "xxxxxx", EncodeQueryValue(shown)); // after the user's, too
    if (!isOwn || !PutBroker(text))
        return;
    if (UsesBrokerService())
        LetModuleChange(text, QS_TransferURL, code);
    LetModuleChange(text, QZV_TransferURL, code);
}
