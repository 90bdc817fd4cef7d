// Signing in, and the tables that a terminal fetches before it shows anything.

#include "modules/utilkit/UtilKit.h"
#include "modules/wire/ReplyLimits.h"
#include "platform/base/Text.h"
#include "quotehost/CompanyTexts.h"
#include "quotehost/Finance.h"
#include "quotehost/HostFiles.h"
#include "quotehost/HostRequest.h"
#include "quotehost/Texts.h"

namespace
{

constexpr std::int32_t TableTime = 83000; // hhmmss at which the day's code tables were made
// Goes into a field of 21 bytes in AnswerServerInfo, so a longer name has to be measured in bytes,
// not in characters.
constexpr char HostName[] = "本地行情主站";

void AnswerLogin(HostRequest& request)
{
    // Here 0 lets the terminal in and 1 turns it away; AnswerLoginAlt sends the flag with the
    // opposite sense.
    request.reply.Put<std::uint8_t>(request.behaviour.loginRefusal.empty() ? 0 : 1);
    request.reply.PutField(request.behaviour.loginRefusal, 31);
}

void AnswerLoginAlt(HostRequest& request)
{
    const auto& refusal = request.behaviour.loginRefusal;
    // 1 means accepted. With an empty refusal the text field still follows, so what comes after it
    // keeps its place.
    request.reply.Put<std::uint8_t>(refusal.empty());
    // Cutting to 47 leaves at least one byte of the field of 48 unused by the text.
    request.reply.PutField(text::Cut(refusal, 47), 48);
    request.reply.PutZeros(2);

    const auto& signOnHost = request.behaviour.signOnHost;
    // The presence of a host is told twice, as a byte and as 16 bits, and the name follows only if
    // there is one. The reply is therefore shorter without a host.
    request.reply.Put<std::uint8_t>(!signOnHost.empty());
    request.reply.Put<std::uint16_t>(!signOnHost.empty());
    if (!signOnHost.empty())
        request.reply.PutField(signOnHost, wire::SignOnHostName);
}

// What the terminal may ask for.
struct Modes
{
    std::uint8_t push;
    std::uint8_t codes;
};
// Turns the offer into the two mode bytes of AnswerServerInfo. Ticks gives push 1 and codes 0x08 |
// 0x30 = 0x38, Flows gives push 0 and codes 0x30, and an offer without a case here gets neither.
constexpr Modes ModesOf(HostOffer offer)
{
    constexpr std::uint8_t PushEnforced = 0x08, SecondCodeSet = 0x30; // with it come the alternative minute codes
    switch (offer) {
    case HostOffer::All: return { 1, SecondCodeSet };
    case HostOffer::Ticks: return { 1, PushEnforced | SecondCodeSet };
    case HostOffer::Flows: return { 0, SecondCodeSet };
    default: return { 0, 0 };
    }
}

void AnswerServerInfo(HostRequest& request)
{
    constexpr std::uint8_t Popularity = 1, SignalService = 2;
    auto& reply = request.reply;
    const auto [date, second, hundredths] = request.now;
    reply.Put<std::uint8_t>(request.behaviour.refusesService);
    reply.Put(static_cast<std::uint16_t>(date / 10000));
    // The order is that of the reply, not that of a clock: day, month, minute, hour, hundredths,
    // second. For 20240315 and second 34215 it puts 15, 3, 30, 9, the hundredths and 15.
    for (int part : { date % 100, date / 100 % 100, second / 60 % 60, second / 3600, hundredths, second % 60 })
        reply.Put(static_cast<std::uint8_t>(part));
    // Minutes since midnight, in pairs of opening and closing: 570 to 690 is 9:30 to 11:30, 780 to
    // 900 is 13:00 to 15:00. The pairs of 900 and 900 are empty sessions that fill the four places
    // of a market.
    for (int market = 0; market < 2; ++market)
        for (int minute : { 570, 690, 780, 900, 900, 900, 900, 900 })
            reply.Put(static_cast<std::uint16_t>(minute));
    const auto& day = request.board.Day();
    // Judged by the date of the clock, while the table dates below are those of the board's day;
    // the two can differ.
    reply.Put<std::uint8_t>(request.behaviour.isClosedDay || !day.Market().Calendar().IsTradingDay(date));
    for (int market = 0; market < 2; ++market) {
        reply.Put<std::int32_t>(day.Date());
        reply.Put(TableTime);
    }
    const auto modes = ModesOf(request.behaviour.offer);
    reply.Put<std::uint8_t>(Popularity | SignalService);
    reply.Put(modes.push);
    reply.Put(modes.codes);
    reply.Put(static_cast<std::uint8_t>(request.behaviour.noticeSerial));
    reply.PutZeros(2);
    reply.Put<std::uint8_t>(TextSourceCount);
    reply.Put<std::uint8_t>(1); // notices by the long request
    reply.PutZeros(2);
    reply.PutField(HostName, 21);
    reply.PutZeros(70); // no web address
    for (const char* name : TextSourceNames)
        reply.PutField(std::string("#") + name, 10);
    reply.PutZeros(10); // no third source
    // Stands at the very end, so that leaving it out for the other offers moves no earlier field.
    if (request.behaviour.offer == HostOffer::All)
        reply.PutField("RIGHTS=ABEHS", 16);
}

void AnswerPassInfo(HostRequest& request)
{
    // One byte and 179 zeros make a reply of 180 bytes.
    request.reply.Put<std::uint8_t>(1);
    request.reply.PutZeros(179);
}

struct Category
{
    const char* name;
    std::uint16_t kind;
};
constexpr Category categories[] = { { NewsCategoryNames[0], wire::NewsTitleList }, { NewsCategoryNames[1], wire::NewsTitleList },
    { NewsCategoryNames[2], wire::NewsTitleList }, { NewsCategoryNames[3], wire::NewsSingleText } };

void AnswerRemoteConfig(HostRequest& request)
{
    // The names and the kinds go out as two separate lists, matched by position. Both loops must
    // run over the same table in the same order.
    request.reply.Put(static_cast<std::uint16_t>(std::size(categories)));
    for (const auto& category : categories)
        request.reply.PutField(category.name, wire::NewsCategoryName);
    for (const auto& category : categories)
        request.reply.Put(category.kind);
}

void AnswerNotice(HostRequest& request)
{
    constexpr std::string_view Title = "主站公告";
    const auto& notice = request.behaviour.notice;
    // The 11 zeros are the head of a notice without content: 1 byte of flag, 4 of date, 2 of the
    // zero field and 2 for each of the two lengths. A change to the head below must change this
    // number too.
    if (notice.empty())
        return request.reply.PutZeros(11);
    // Cut before its size is put, so that the length in the head is that of the bytes that follow.
    const auto body = text::Cut(notice, wire::UrgentNoticeText);
    request.reply.Put<std::uint8_t>(1);
    request.reply.Put(static_cast<std::uint32_t>(request.now.date));
    request.reply.Put<std::uint16_t>(0);
    request.reply.Put(static_cast<std::uint16_t>(Title.size()));
    request.reply.Put(static_cast<std::uint16_t>(body.size()));
    request.reply.PutBytes(Title);
    request.reply.PutBytes(body);
}

// A notice that is a page. Terminals that are signed in learn of it by its serial.
constexpr std::string_view PageNoticeName = "notice.mht";
// AnswerSessionKeys and AnswerSerials both ask here, so they agree on whether there is a page.
auto FindPageNotice(HostRequest& request) { return request.files.Find("qzvnote/" + std::string(PageNoticeName), request.board); }

void AnswerSessionKeys(HostRequest& request)
{
    constexpr size_t digestField = 33, nameField = 31, codesField = 101;
    const auto page = FindPageNotice(request);
    const bool hasPage = page != nullptr;
    // Without a page this is 1, and the flag and serial are 0; the digest and name then go out
    // empty but at full width, so the fields behind them don't move.
    request.reply.Put<std::uint32_t>(hasPage ? 0 : 1);
    request.reply.Put<std::uint8_t>(hasPage);
    request.reply.Put<std::uint8_t>(hasPage); // its serial
    request.reply.PutField(hasPage ? MD5_Text(*page) : "", digestField);
    request.reply.PutField(hasPage ? PageNoticeName : "", nameField);
    request.reply.PutZeros(codesField);
    request.reply.Put(wire::S4);
    request.reply.Put(wire::S5);
}

void AnswerSerials(HostRequest& request)
{
    request.reply.Put(static_cast<std::uint16_t>(request.behaviour.noticeSerial));
    // 1 or 0, the same value that AnswerSessionKeys gives as the page's serial. The number before
    // it belongs to the text notice.
    request.reply.Put<std::uint16_t>(FindPageNotice(request) != nullptr);
}

void AnswerCodeCount(HostRequest& request)
{
    const auto asked = request.Read<wire::CodeCountRequest>();
    // Markets 0 and 1 have code tables; a higher number is answered with a count of 0.
    request.reply.Put(static_cast<std::uint16_t>(asked.market <= 1 ? request.board.Day().Market(asked.market).size() : 0));
}

void AnswerCodePage(HostRequest& request)
{
    const auto asked = request.Read<wire::CodePageRequest>();
    // Holds the place of the count until SetCount at the end. The early return for an unknown
    // market leaves it at 0, which is a valid empty page.
    request.reply.Put<std::uint16_t>(0);
    if (asked.market > 1)
        return;
    const auto& board = request.board;
    const auto& market = board.Day().Market();
    const auto all = board.Day().Market(asked.market);
    size_t count = 0;
    // A start at or behind the end of the list gives an empty page. With 2500 instruments and a
    // start of 2400 at most 100 entries follow.
    for (size_t i = asked.first; i < all.size() && count < wire::MaxCodePage; ++i, ++count) {
        const auto& day = *all[i];
        const auto& it = day.Of();
        wire::CodeListEntry entry {};
        text::SetField(entry.code, sizeof entry.code, it.code, false);
        entry.lotSize = static_cast<std::uint16_t>(it.lotSize);
        text::SetField(entry.name, sizeof entry.name, board.Day().NameOf(it), false);
        entry.averageVolume = day.MinuteVolume();
        entry.decimals = static_cast<std::uint8_t>(it.decimals);
        // Bars keep prices as whole steps: a reference of 1234 with a divisor of 100 goes out as
        // 12.34.
        entry.previousClose = static_cast<float>(static_cast<double>(day.Bar().reference) / it.divisor);
        entry.baseDataVersion = FinanceVersion(market, it, board.Day().Day(), day.ChangeCount());
        entry.capitalChangeVersion = day.ChangeCount();
        request.reply.Put(entry);
    }
    request.SetCount(count);
}

void AnswerFinance(HostRequest& request)
{
    const size_t asked = request.Read<wire::ListHead>().count;
    request.reply.Put<std::uint16_t>(0);
    size_t count = 0;
    // Counts the items still to be read, while count holds the entries written. An unknown
    // instrument is passed over: of three items with one unknown, two entries are told. The check
    // for room comes before the item is read.
    for (size_t i = request.body.ClipCount(asked, sizeof(wire::ListItem)); i > 0 && request.HasRoomFor(sizeof(wire::FinanceEntry)); --i) {
        const auto item = request.Read<wire::ListItem>();
        const auto* day = request.Find(item);
        if (!day)
            continue;
        const auto finance = FinanceOf(request.board.Day().Market(), day->Of(), day->Bar());
        wire::FinanceEntry entry { item, finance.floatShares, static_cast<std::int16_t>(finance.region),
            static_cast<std::int16_t>(finance.industry), finance.financeDate, finance.listingDate, {}, finance.reportMonths };
        // Copies as many bytes as the entry's figures take, so both sides must keep the same
        // layout.
        std::memcpy(&entry.figures, finance.figures, sizeof entry.figures);
        request.reply.Put(entry);
        ++count;
    }
    request.SetCount(count);
}

// Every item gets its entry: the client takes an instrument that is missing for one that is still due.
void AnswerCapitalChanges(HostRequest& request)
{
    constexpr size_t Enough = 32000;
    const size_t asked = request.Read<wire::ListHead>().count;
    request.reply.Put<std::uint16_t>(0);
    size_t count = 0;
    const auto& market = request.board.Day().Market();
    for (size_t i = request.body.ClipCount(asked, sizeof(wire::ListItem)); i > 0; --i, ++count) {
        const auto item = request.Read<wire::ListItem>();
        std::vector<GbbqRecord> records;
        // An instrument that isn't found keeps its empty list and is answered with 0 records.
        if (const auto* day = request.Find(item))
            records = CapitalRecords(market, day->Of(), market.HistoryOf(day->Of(), request.board.Day().Day()));
        // Tested with the whole entry (item, 2 bytes of count, records) before anything is put, so
        // an entry is never cut in half. The items behind the first that doesn't fit stay
        // unanswered and uncounted.
        if (request.reply.Size() + sizeof item + 2 + records.size() * sizeof(GbbqRecord) > Enough)
            break;
        request.reply.Put(item);
        request.reply.Put(static_cast<std::uint16_t>(records.size()));
        for (const auto& record : records)
            request.reply.Put(record);
    }
    request.SetCount(count);
}

// The load of a host, and how many clients it can carry.
template <size_t Size>
void AnswerProbe(HostRequest& request)
{
    // The two numbers take 8 bytes, so Size must be at least 8, or the unsigned subtraction below
    // would wrap.
    request.reply.Put<std::int32_t>(1);
    request.reply.Put<std::int32_t>(1000);
    request.reply.PutZeros(Size - 8);
}

// A request type reaches its function through this table, so a new answer needs a line here. The
// probes share one template and differ just in length.
constexpr Answer answers[] = {
    { wire::TypeLogin, AnswerLogin },
    { wire::TypeLoginAlt, AnswerLoginAlt },
    { wire::TypeServerInfo, AnswerServerInfo },
    { wire::TypePassInfo, AnswerPassInfo },
    { wire::TypeRemoteConfig, AnswerRemoteConfig },
    { wire::TypeNotice, AnswerNotice },
    { wire::TypeNoticeShort, AnswerNotice },
    { wire::TypeSessionKeys, AnswerSessionKeys },
    { wire::TypeSerials, AnswerSerials },
    { wire::TypeCodeTableCount, AnswerCodeCount },
    { wire::TypeCodeTablePage, AnswerCodePage },
    { wire::TypeFinanceBase, AnswerFinance },
    { wire::TypeCapitalChangeBase, AnswerCapitalChanges },
    { wire::TypeProbe, AnswerProbe<wire::MainProbeReply> },
    { wire::ExtProbe, AnswerProbe<wire::SecondProbeReply> },
    { wire::TypeExtendedProbe, AnswerProbe<wire::ExtendedProbeReply> },
};

} // namespace

// The span points to a constant of static lifetime, so callers may keep it.
std::span<const Answer> LoginAnswers() { return answers; }
