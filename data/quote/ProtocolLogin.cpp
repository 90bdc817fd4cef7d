// Signing in to the main host, and what the terminal fetches before it shows anything.

#include "data/quote/AccountCaches.h"
#include "data/quote/HostChoice.h"
#include "data/quote/MainConfig.h"
#include "data/quote/OemOptions.h"
#include "data/quote/ProtocolLists.h"
#include "data/quote/UserRights.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/LinkState.h"
#include "data/store/settings/SettingsFile.h"
#include "data/store/ShellServices.h"
#include "data/store/table/HostClock.h"
#include "modules/wire/ReplyLimits.h"
#include "platform/base/Base.h"
#include "platform/base/UserFiles.h"

#include <ctime>
#include <utility>

namespace
{

// A host without accounts, such as the local one, names behind its last field what everybody may see.
constexpr size_t OpenRightsAt = 189, OpenRightsLength = 16;
// Yields what follows the key: "RIGHTS=ab" gives "ab". A field that does not begin with the key
// gives an empty string, the same as a key with nothing behind it.
std::string ReadOpenRights(const std::string& field)
{
    constexpr std::string_view key = "RIGHTS=";
    return field.starts_with(key) ? field.substr(key.size()) : "";
}

constexpr char MainConfiguration[] = "Revazez.dll";
constexpr size_t NoticeTitleBytes = 30;

// The name is joined without a separator, so g_strHomePath has to end in one.
std::string MainConfigurationPath() { return g_strHomePath + MainConfiguration; }
// Gates two decoders: while this is false, DecodeSessionKeys leaves m_serialB and the note as they
// are, and DecodeCode4 cannot answer 2.
bool HasHostNotes() { return ini::GetInt(MainConfigurationPath(), "Version", "HasNote") != 0; }

// A text field of a reply: up to its first zero byte, whole characters.
std::string ReadText(CByteReader reader, size_t at, size_t longest)
{
    // The reader is taken by value, so the offset counts from where the caller's reader stands and
    // that one does not move.
    reader.Skip(at);
    const auto field = reader.Rest().substr(0, longest);
    return std::string(text::Cut(field.substr(0, field.find('\0')), longest));
}

// Fixed offsets can be read in any order, because each call skips ahead in a copy of its own. For
// the same reason a read past the end does not show in the caller's Ok().
template <typename Value>
Value ReadAt(CByteReader reader, size_t at)
{
    reader.Skip(at);
    return reader.Read<Value>();
}

// The host's calendar and clock, which the terminal follows.
void FollowHostClock(const CByteReader& body)
{
    // std::tm counts years from 1900 and months from 0, so year 2024 and month 5 of the reply
    // become 124 and 4. The reply has the day before the month and the minute before the hour, and
    // byte 7 is passed over.
    std::tm parts {};
    parts.tm_year = ReadAt<std::uint16_t>(body, 1) - 1900;
    parts.tm_mday = ReadAt<std::uint8_t>(body, 3);
    parts.tm_mon = ReadAt<std::uint8_t>(body, 4) - 1;
    parts.tm_min = ReadAt<std::uint8_t>(body, 5);
    parts.tm_hour = ReadAt<std::uint8_t>(body, 6);
    parts.tm_sec = ReadAt<std::uint8_t>(body, 8);
    FollowHostTime(parts);
}

// Addresses from a host are opened in the browser; anything else could start a program.
bool OpenHostLink(const std::string& address)
{
    const auto lower = text::Lower(address);
    if (!g_shell.open || !(lower.starts_with("http://") || lower.starts_with("https://")))
        return false;
    g_shell.open(address);
    return true;
}

// A null notice replaces the content with nothing, so that an earlier notice does not outlast a
// reply without one.
void RefreshNoticeFile(const UrgentNoticeRecord* notice)
{
    files::CreateFolder(g_strUserPath + "tmp");
    files::Replace(g_strUserPath + "tmp\\urgent.dat",
        notice ? std::string_view(reinterpret_cast<const char*>(notice), sizeof *notice) : std::string_view());
}

// Compares six raw bytes, because the codes in the reply have no closing zero. The first match
// wins; null tells the caller to pass over the entry.
CodeRecord* FindRow(std::span<CodeRecord> rows, const char* code)
{
    const auto found = std::find_if(rows.begin(), rows.end(), [&](const CodeRecord& row) { return std::memcmp(row.code, code, 6) == 0; });
    return found == rows.end() ? nullptr : &*found;
}

} // namespace

int CQuoteProtocol::RequestLogin(std::string_view user, std::string_view password)
{
    wire::LoginRequest request { wire::TypeLogin, 2, 2, {}, {} };
    text::SetField(request.user, user);
    text::SetField(request.password, password);
    return Send(0, request);
}

int CQuoteProtocol::RequestLoginAlt(std::string_view first, std::string_view second)
{
    wire::LoginAltRequest request { wire::TypeLoginAlt, {}, {}, {} };
    text::SetField(request.first, first);
    text::SetField(request.second, second);
    return Send(0, request);
}

int CQuoteProtocol::RequestServerInfo()
{
    const char body[] = { static_cast<char>(wire::TypeServerInfo), 0, static_cast<char>(g_bLevel2Login ? advancedUser.loginKind : 1) };
    return SendBody(0, body, sizeof body);
}

int CQuoteProtocol::RequestRemoteConfig() { return Send<std::uint16_t>(0, wire::TypeRemoteConfig); }
int CQuoteProtocol::RequestSessionKeys() { return Send<std::uint16_t>(0, wire::TypeSessionKeys); }
int CQuoteProtocol::RequestCode4() { return Send<std::uint16_t>(0, wire::TypeSerials); }

int CQuoteProtocol::RequestCode10()
{
    // DecodeLoginReply sets this option, so the login reply has to be decoded before this
    // question. Without the option the request is the bare type.
    if (!g_HostOptions.urgentNotice)
        return Send<std::uint16_t>(0, wire::TypeNoticeShort);
    wire::NoticeRequest request { wire::TypeNotice, {} };
    // Branch 12 goes out as "0012". Without a valid login record the field stays zeroed.
    if (g_oemOptions.FormatAndUseYYBID && g_loginRecord.isValid)
        text::SetField(request.branch, text::Format("%04d", int { g_loginRecord.branch }));
    return Send(0, request);
}

wire::PassInfoRequest MakeUpgradeQuestion(std::string_view user)
{
    wire::PassInfoRequest request {};
    request.type = wire::TypePassInfo;
    text::SetField(request.user, user);
    request.version = static_cast<float>(text::ToDouble(ProgramVersion));
    // The setting counts from 1 and the request from 0: a setting of 3 goes out as 2.
    request.upgradeKind = static_cast<std::uint8_t>(g_mainConfig.upgradeInformation - 1);
    text::SetField(request.account, sizeof request.account, g_mainConfig.brokerProduct, false);
    return request;
}

int CQuoteProtocol::RequestPassInfo(std::string_view user, float version)
{
    // The common question comes first because the lines below overwrite parts of it: the version
    // in each case, the account with a Level 2 login. The field two stays zero in the common
    // question and is set only here.
    wire::PassInfoRequest request = MakeUpgradeQuestion(user);
    request.version = version;
    if (g_bLevel2Login) {
        constexpr std::uint8_t AdvancedUpgrades = 4, AdvancedMark = 84;
        // The upgrade kind depends on the engine as well, whereas mark, byte and account are
        // replaced for each Level 2 login.
        if (HasAdvancedEngine())
            request.upgradeKind = AdvancedUpgrades;
        request.advancedMark = AdvancedMark;
        request.advancedByte = advancedUser.mark;
        text::SetField(request.account, sizeof request.account, advancedUser.name, false);
    }
    request.two = 2;
    return Send(0, request);
}

int CQuoteProtocol::RequestCodeTableCount(int market, int date)
{
    return Send(
        0, wire::CodeCountRequest { wire::TypeCodeTableCount, static_cast<std::uint16_t>(market), static_cast<std::uint32_t>(date) });
}

// The start row travels in 16 bits, so 65535 is the last row that can be asked for.
int CQuoteProtocol::RequestCodeTablePage(int market, int start)
{
    return Send(
        0, wire::CodePageRequest { wire::TypeCodeTablePage, static_cast<std::uint16_t>(market), static_cast<std::uint16_t>(start) });
}

int CQuoteProtocol::RequestFinanceBase(std::span<const wire::ListItem> items)
{
    // The count in the head is taken after Fitting. Taken before, it could announce items that are
    // not sent.
    items = Fitting(items, sizeof(wire::ListHead));
    return SendList(0, wire::ListHead { wire::TypeFinanceBase, static_cast<std::uint16_t>(items.size()) }, items);
}

int CQuoteProtocol::RequestCapitalChangeBase(std::span<const wire::ListItem> items)
{
    items = Fitting(items, sizeof(wire::ListHead));
    return SendList(0, wire::ListHead { wire::TypeCapitalChangeBase, static_cast<std::uint16_t>(items.size()) }, items);
}

int CQuoteProtocol::DecodeLoginAccepted()
{
    auto body = Body(0);
    // Zero is the accepting answer, so Ok() has to confirm that the byte was really there. An
    // empty body must not count as a login.
    return body.Read<std::uint8_t>() == 0 && body.Ok();
}

int CQuoteProtocol::DecodeLoginAltReply(int* result, std::string* text, int* mode)
{
    const auto body = Body(0);
    *result = ReadAt<std::uint8_t>(body, 0);
    *text = ReadText(body, 1, 48);
    *mode = ReadAt<std::uint8_t>(body, 51);

    // Cleared for each reply, so that a reply with another mode does not leave the hosts of an
    // earlier one standing.
    m_signOnHosts.clear();
    if (*mode == 1) {
        auto names = body;
        names.Skip(52);
        // The count stands at byte 52 and the names follow from 54, each of the same length. The
        // count is the host's word only: the loop ends at the first name that is not wholly there
        // and keeps those before it.
        for (size_t left = names.Read<std::uint16_t>(); left > 0; --left) {
            const auto name = names.ReadBytes(wire::SignOnHostName);
            if (!names.Ok())
                break;
            m_signOnHosts.emplace_back(name.substr(0, name.find('\0')));
        }
    }
    return 1;
}

ServerInfo CQuoteProtocol::DecodeLoginReply()
{
    const auto body = Body(0);
    const auto byteAt = [&](size_t at) { return ReadAt<std::uint8_t>(body, at); };
    const auto dateAt = [&](size_t at) { return ReadAt<std::int32_t>(body, at); };
    ServerInfo info;
    info.isAccepted = body.Left() > 0 && byteAt(0) == 0;
    // Dates and times alternate in the reply: the first pair is at 42 and 46, the second at 50 and
    // 54.
    info.tableDate[0] = dateAt(42);
    info.tableDate[1] = dateAt(50);
    info.tableTime[0] = dateAt(46);
    info.tableTime[1] = dateAt(54);
    // A refused login ends here, with the table dates and times filled in. Host options, clock,
    // session tables and rights change only after an accepted one.
    if (!info.isAccepted)
        return info;

    auto& host = g_HostOptions;
    host.closedDay = byteAt(41) == 1;
    // Zero stands for a date that fails the check.
    host.tradingDate = IsValidDate(info.tableDate[Shanghai]) ? info.tableDate[Shanghai] : 0;
    FollowHostClock(body);
    SetSessionTable(Shenzhen, ReadAt<SessionTable>(body, 9));
    SetSessionTable(Shanghai, ReadAt<SessionTable>(body, 25));

    // For modes = 0x38, bits 3, 4 and 5 are set, which gives push rights, the second code set and
    // altMinuteCodes. With 0x20 alone altMinuteCodes is on but the second code set is off, as that
    // needs both bits of 0x30.
    const int offers = byteAt(58), push = byteAt(59), modes = byteAt(60);
    host.popularity = offers & 1;
    host.signalService = offers >> 1 & 1;
    host.push = push & 1;
    host.altMinuteCodes = modes >> 5 & 1;
    host.secondCodeSet = (modes & 0x30) == 0x30;
    host.secondCodeSetPush = host.secondCodeSet && host.push;
    // With a Level 2 login pushRights and g_UserRights keep what they had; this reply does not
    // touch them.
    if (!g_bLevel2Login) {
        host.pushRights = modes >> 3 & 1;
        g_UserRights.shanghaiPush = g_UserRights.shenzhenPush = host.push && host.pushRights;
        GrantOpenRights(ReadOpenRights(ReadText(body, OpenRightsAt, OpenRightsLength)));
    }
    host.summedTradesFirst = !g_bLevel2Login && host.push && host.pushRights;
    // The exchange stores the new serial and hands back the old one, so a lower serial counts as
    // another notice just as a higher one does.
    const int serial = static_cast<std::int8_t>(byteAt(61));
    info.hasOtherNotice = std::exchange(m_serialA, serial) != serial;

    // Read as a signed byte: 200 becomes -56. Whatever lies outside 1 to 3 falls back to one
    // source, which also bounds the loop below.
    const int sources = static_cast<std::int8_t>(byteAt(64));
    host.sourceCount = sources >= 1 && sources <= 3 ? sources : 1;
    host.urgentNotice = byteAt(65);
    host.hostName = ReadText(body, 68, 20);
    for (int i = 0; i < host.sourceCount; ++i) {
        // Three names of ten bytes lie at 159, 169 and 179: a '#' as mark, then nine bytes of
        // text. Without the mark the name is emptied, so that none stays from an earlier host.
        const auto at = 159 + 10 * static_cast<size_t>(i);
        host.sourceNames[i] = byteAt(at) == '#' ? ReadText(body, at + 1, 9) : std::string();
    }
    // The flag is set only when the link was really opened. Later logins then leave the browser
    // alone, while a failed attempt may be repeated.
    if (byteAt(67) && !m_hasOpenedHostLink)
        m_hasOpenedHostLink = OpenHostLink(ReadText(body, 89, 70));
    return info;
}

int CQuoteProtocol::DecodeRemoteConfig()
{
    constexpr size_t Kept = 12, NameKept = 17;
    auto names = Body(0);
    // An entry takes a name and a two-byte kind, but they lie apart: first all names, then all
    // kinds. The count is clipped by the size of both together.
    const size_t count = names.ClipCount(names.Read<std::uint16_t>(), wire::NewsCategoryName + 2);
    auto kinds = names;
    // Skips by the full count and not by the number kept: with 20 entries the kinds begin behind
    // 20 names, though only 12 are used.
    kinds.Skip(count * wire::NewsCategoryName);
    m_messageKinds.clear();
    for (size_t i = 0; i < std::min(count, Kept); ++i) {
        const auto field = names.ReadBytes(wire::NewsCategoryName);
        const auto name = text::TrimRight(text::Cut(field.substr(0, field.find('\0')), NameKept));
        // Any kind other than the single text is taken as a list of titles. The kind is read for
        // each kept name, which keeps the two readers in step.
        const bool isSingle = kinds.Read<std::uint16_t>() == wire::NewsSingleText;
        m_messageKinds.push_back({ std::string(name), isSingle ? wire::NewsSingleText : wire::NewsTitleList });
    }
    return 1;
}

bool UnpackUrgentNotice(CByteReader reader, UrgentNoticeRecord& notice)
{
    notice = {};
    if (reader.Read<std::uint8_t>() != 1)
        return false;
    notice.value = reader.Read<std::uint32_t>();
    const size_t titleAt = reader.Read<std::uint16_t>();
    const size_t titleLength = reader.Read<std::uint16_t>();
    const size_t textLength = reader.Read<std::uint16_t>();
    const auto area = reader.Rest();
    // substr throws when the start lies behind the end, hence the check. A start exactly at the
    // end passes and gives an empty title.
    if (!reader.Ok() || titleAt > area.size())
        return false;
    const auto title = area.substr(titleAt, titleLength);
    text::SetField(notice.title, text::Cut(title, NoticeTitleBytes));
    // The text follows the title as received, not the title as shortened for the record. With
    // titleAt 0, a title of 40 bytes and a text of 50, the text begins at byte 40 although the
    // title is cut to 30.
    text::SetField(notice.text, text::Cut(area.substr(titleAt + title.size()).substr(0, textLength), wire::UrgentNoticeText));
    return true;
}

int CQuoteProtocol::DecodeCode10()
{
    UrgentNoticeRecord notice;
    RefreshNoticeFile(UnpackUrgentNotice(Body(0), notice) ? &notice : nullptr);
    return 1;
}

int CQuoteProtocol::DecodeSessionKeys()
{
    const auto body = Body(0);
    // The note counts only when the reply begins with four zero bytes and a 1; otherwise the
    // serial, the note and noLimitCodes stay as they were.
    if (HasHostNotes() && body.Left() > 4 && ReadAt<std::uint32_t>(body, 0) == 0 && ReadAt<std::uint8_t>(body, 4) == 1) {
        m_serialB = ReadAt<std::int8_t>(body, 5);
        m_hostNote.id = ReadText(body, 6, 32);
        m_hostNote.fileName = ReadText(body, 39, 30);
        // The name comes from the host. One that fails the check is emptied, while the id of the
        // note stays.
        if (!files::IsSafeName(m_hostNote.fileName))
            m_hostNote.fileName.clear();
        g_HostOptions.noLimitCodes = ReadText(body, 70, 100);
    }
    // Taken from each reply, with or without a note. RequestOrderQueue can append m_s5 to its
    // list.
    m_s4 = ReadAt<std::uint8_t>(body, 171);
    m_s5 = ReadAt<std::uint8_t>(body, 172);
    return 1;
}

bool UnpackPassInfo(CByteReader reader, PendingUpgradeRecord& upgrade)
{
    upgrade = {};
    if (ReadAt<std::uint8_t>(reader, 0) == 0)
        return false;
    upgrade.last = ReadAt<std::uint8_t>(reader, 1);
    upgrade.version = ReadAt<float>(reader, 54);
    // A version below 0.001 means that none is offered, and the flag then stays 0 whatever byte 53
    // says.
    upgrade.flag = upgrade.version < 0.001f ? 0 : ReadAt<std::uint8_t>(reader, 53);
    // One byte less than the array, so that the closing zero has room. CheckNeedAutoUpFile turns
    // down records whose fields lack it.
    text::SetField(upgrade.text, ReadText(reader, 58, sizeof upgrade.text - 1));
    text::SetField(upgrade.notice, ReadText(reader, 178, sizeof upgrade.notice - 1));
    return true;
}

int CQuoteProtocol::DecodePassInfo(std::string* errorText, bool quiet)
{
    const auto body = Body(0);
    PendingUpgradeRecord upgrade;
    const bool accepted = UnpackPassInfo(body, upgrade);
    if (!accepted && errorText)
        *errorText = ReadText(body, 3, 255);
    // A refusal or a quiet question replaces the pending upgrade by an empty one, in memory and in
    // the file, so that an older offer does not come back. The return value still tells whether
    // the host accepted.
    g_pendingUpgrade = accepted && !quiet ? upgrade : PendingUpgradeRecord {};
    SaveNeedAutoUpFile(g_pendingUpgrade);
    return accepted;
}

static std::string NeedAutoUpFile() { return g_strUserPath + "tmp\\needautoup.dat"; }

void CheckNeedAutoUpFile()
{
    // A text as long as its array has no closing zero, so the record cannot be one that
    // UnpackPassInfo filled.
    userfiles::ReadRecord<PendingUpgradeRecord>(NeedAutoUpFile(), [](const PendingUpgradeRecord& record) {
        return text::Field(record.text).size() < sizeof record.text && text::Field(record.notice).size() < sizeof record.notice;
    });
}

bool SaveNeedAutoUpFile(const PendingUpgradeRecord& record)
{
    files::CreateFolder(g_strUserPath + "tmp");
    return files::Replace(NeedAutoUpFile(), { reinterpret_cast<const char*>(&record), sizeof record });
}

int CQuoteProtocol::DecodeCodeTableCount() { return Body(0).Read<std::uint16_t>(); }

int CQuoteProtocol::DecodeCodeTablePage(std::vector<wire::CodeListEntry>* entries)
{
    auto body = Body(0);
    // Clipped to what the body can hold. The entries are appended, so several pages can be
    // gathered in one vector, and the result is the number of this page alone.
    const size_t count = body.ClipCount(body.Read<std::uint16_t>(), sizeof(wire::CodeListEntry));
    for (size_t i = 0; i < count; ++i)
        entries->push_back(body.Read<wire::CodeListEntry>());
    return static_cast<int>(count);
}

int CQuoteProtocol::DecodeFinanceBase(std::span<CodeRecord> shenzhen, std::span<CodeRecord> shanghai, std::vector<CodeRecord*>* stored)
{
    struct [[gnu::packed]] Entry
    {
        wire::ListItem instrument;
        float floatShares;
        // Copied in one piece over the members of CodeRecord from region up to flowHeaderTime.
        // Their order and sizes are therefore the layout of the reply.
        char figures[offsetof(CodeRecord, flowHeaderTime) - offsetof(CodeRecord, region)];
    };
    // 7 bytes of instrument, 4 of floatShares and 132 of figures. A member added inside the copied
    // range of CodeRecord stops the build here instead of shifting each entry.
    static_assert(sizeof(Entry) == 143);

    auto body = Body(0);
    const size_t count = body.ClipCount(body.Read<std::uint16_t>(), sizeof(Entry));
    for (size_t i = 0; i < count; ++i) {
        const auto entry = body.Read<Entry>();
        auto* row = FindRow(entry.instrument.market == Shenzhen ? shenzhen : shanghai, entry.instrument.code);
        if (!row)
            continue;
        row->floatShares = entry.floatShares;
        std::memcpy(reinterpret_cast<char*>(row) + offsetof(CodeRecord, region), entry.figures, sizeof entry.figures);
        if (stored)
            stored->push_back(row);
    }
    // Counts the entries read, including those without a row. Only stored tells which rows
    // changed, and its pointers are valid no longer than the caller's rows.
    return static_cast<int>(count);
}

int CQuoteProtocol::DecodeCode4()
{
    auto body = Body(0);
    const int serialA = body.Read<std::uint16_t>();
    const int serialB = body.Read<std::uint16_t>();
    // With 5 and 3 stored, a reply of 6 and 4 gives 2, one of 6 and 3 gives 1, and one of 5 and 3
    // gives 0. In the first case both serials are stored, so the same pair asked again gives 0.
    if (HasHostNotes() && serialB > m_serialB) {
        m_serialA = serialA;
        m_serialB = serialB;
        return 2;
    }
    if (serialA <= m_serialA)
        return 0;
    m_serialA = serialA;
    return 1;
}

static const SettingsFile upgradeFile(CheckNeedAutoUpFile);
