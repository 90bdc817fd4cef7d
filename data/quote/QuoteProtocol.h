#pragma once

// What is asked of the two quote hosts and how their replies are read.
//
// One request: take an id for the asking window (MakeRequestId), then Ask({ id, tag }) and an encoder. It gives 1 when the
// request was accepted, else 0: ask again on the next refresh. Units and dialogs get their ids from CUnit::Ask and
// TakeDialogRequestId. One reply: inside the handling of
// WM_QUOTE_REPLY compare the id and the tag in g_replies[channel].header with one's own and call the decoder; it reads the
// channel's buffer, never more than the room handed in, and writes quotes into the stock table. User-interface thread only.

#include "data/quote/QuoteConnection.h"
#include "data/quote/ReplyRecords.h"
#include "data/quote/Unpackers.h"
#include "data/store/table/StockTable.h"
#include "data/store/table/TradingTime.h"

#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// Whose request an id is: bits 10-15.
enum WindowKind : std::uint16_t {
    KindFrame = 0,
    KindActiveView = 1,
    KindComView = 2,
    KindActiveView3 = 3,
    KindF10View = 4,
    KindNewsView = 5,
    KindLoginDlg = 6,
    KindRefreshQuotesDlg = 7,
    KindComView2 = 8,
    KindMultiUnitDlg = 9,
    KindOnlineCountDlg = 10,
    KindRefreshJobDlg = 11,
    KindUnitTabDlg = 12,
    KindDownloadDlg = 14,
    KindZstStatDlg = 15,
    KindUpdateDataDlg = 16,
    KindDsConnectDlg = 18,
    KindBrokerSeatDlg = 19,
};
std::uint16_t MakeRequestId(std::uint16_t* counter, int kind); // the counter keeps the id
constexpr int GetRequestTargetKind(std::uint16_t id) { return id >> 10 & 63; }

// Tags of page units: (unit + 1) x 256 + sub-code. Below 256 lie the system's own.
constexpr std::uint16_t PackReplyTag(int unit, int sub) { return static_cast<std::uint16_t>((unit + 1) * 256 + sub); }
constexpr void UnpackReplyTag(std::uint16_t tag, int* unit, int* sub)
{
    const auto value = static_cast<std::int16_t>(tag);
    *unit = value / 256 - 1;
    *sub = value % 256;
}

// The server-information reply, as far as the login compares it with the local code tables.
struct ServerInfo
{
    bool isAccepted = false;
    int tableDate[2] = {};       // Shenzhen, Shanghai; yyyymmdd
    int tableTime[2] = {};       // hhmmss
    bool hasOtherNotice = false; // than when the terminal last heard of it
};

// What an advanced (Level-2) login adds to requests; the login fills it from the user-data module.
struct AdvancedUser
{
    std::uint8_t loginKind = 1;
    std::uint8_t mark = 0;
    std::uint16_t value = 0;
    std::string name;
    std::string password;
};

// Whoever asks for upgrades, at the login or later.
wire::PassInfoRequest MakeUpgradeQuestion(std::string_view user);

// A category of the host's messages, and a note that it names.
struct RemoteMessageKind
{
    std::string name;
    int kind; // 117 one text, 124 a list
};
struct HostNote
{
    std::string id;
    std::string fileName;
};

// What the reply decoders tell the rooms above.
struct ProtocolEvents
{
    std::function<void()> statusQuotesChanged; // an instrument of the status window was delivered
};

// What is asked of the order flow of many instruments at once.
enum FlowBatch : int { BatchOfHeaders, BatchOfRecords, BatchOfHistory };

class CQuoteProtocol
{
public:
    int Init(); // 0 without the main connection
    void Destroy();

    ProtocolEvents events;
    AdvancedUser advancedUser;

    // Login and session (main host)
    int RequestLogin(std::string_view user, std::string_view password);
    int RequestLoginAlt(std::string_view first, std::string_view second);
    int RequestServerInfo();
    int RequestRemoteConfig();
    int RequestCode10(); // the urgent notice
    int RequestSessionKeys();
    int RequestPassInfo(std::string_view user, float version);
    int RequestCodeTableCount(int market, int date);
    int RequestCodeTablePage(int market, int start);
    int RequestFinanceBase(std::span<const wire::ListItem> items);
    int RequestCapitalChangeBase(std::span<const wire::ListItem> items);
    int RequestCode4();

    int DecodeLoginAccepted();
    int DecodeLoginAltReply(int* result, std::string* text, int* mode);
    ServerInfo DecodeLoginReply();
    int DecodeRemoteConfig();
    int DecodeCode10();
    int DecodeSessionKeys();
    int DecodePassInfo(std::string* errorText, bool quiet = false);
    int DecodeCodeTableCount();
    int DecodeCodeTablePage(std::vector<wire::CodeListEntry>* entries); // appends; the number of entries
    int DecodeFinanceBase(std::span<CodeRecord> shenzhen, std::span<CodeRecord> shanghai, std::vector<CodeRecord*>* stored = nullptr);
    // Merges into the local file and marks the instruments as current. 0 when the file can't be written: it is then unchanged.
    int MergeCapitalChangeBase(int* count, std::span<CodeRecord> shenzhen, std::span<CodeRecord> shanghai);
    int DecodeCode4(); // 0 nothing new, 1 a new urgent notice, 2 a new host note

    const std::vector<std::string>& GetSignOnHosts() const { return m_signOnHosts; }
    const std::vector<RemoteMessageKind>& GetMessageKinds() const { return m_messageKinds; }
    const HostNote& GetHostNote() const { return m_hostNote; }

    // Quotes, pages and lists (main host)
    int RequestSingleQuote(const CodeRecord* code);
    int RequestQuotes(std::span<const wire::ListItem> items);
    int RequestSortedPage(int category, int column, int firstRow, int count, int order);
    int RequestQuoteList(std::span<const wire::ListItem> items);
    int RequestOrderQueue(std::span<const wire::StampedItem> items, bool withSessionByte);
    int RequestBatchCodeData(std::span<const std::int16_t> indexes, int mode); // a FlowBatch
    int RequestCode4029(std::span<const wire::ListItem> items);
    int RequestRanking(int kind, int count, const std::uint8_t* nineKinds = nullptr);

    int DecodeQuotes(std::span<DeliveredQuote> out);
    int DecodeSingleQuote(const CodeRecord* code, QuoteRecord* quote, QuoteDepthRecord* depth);
    int DecodeQuoteList(std::span<DeliveredListQuote> out);
    int DecodeOrderQueue(std::span<DeliveredQueue> out);
    int DecodeBatchCodeData(int type, std::vector<std::int16_t>* indexes = nullptr, int room = 30000);
    int DecodeCode4029();
    int DecodeRanking(std::span<RankingGroup, 9> groups);

    // One instrument's day (main host). The minute request is served from the local cache when that holds all minutes:
    // 1 with the count unchanged; else it is sent and the count becomes -1.
    int RequestMinuteData(
        const CodeRecord* code, int* minuteCount = nullptr, ZstMinuteRecord* minutes = nullptr, const SessionTable* table = nullptr);
    int RequestHistoryMinuteData(const CodeRecord* code, int date);
    int RequestIntradayAux1306(const CodeRecord* code) { return RequestAux(wire::TypePriceTable, code); }
    int RequestIntradayAux1307(const CodeRecord* code) { return RequestAux(wire::TypeForces, code); }
    int RequestIntradayAux1308(const CodeRecord* code) { return RequestAux(wire::TypeMinuteValues, code); }
    int RequestIntradayAux1322(const CodeRecord* code) { return RequestAux(wire::TypePivots, code); }
    int RequestIntradayAux1380(const CodeRecord* code) { return RequestAux(wire::TypeAux1380, code); }
    int RequestIntradayAux1381(const CodeRecord* code) { return RequestAux(wire::TypeAux1381, code); }
    int RequestIntradayAux1391(const CodeRecord* code) { return RequestAux(wire::TypeFlowMinutesC, code); }
    int RequestIntradayAux1392(const CodeRecord* code) { return RequestAux(wire::TypeFlowMinutesB, code); }
    int RequestIntradayAux1393(const CodeRecord* code) { return RequestAux(wire::TypeFlowMinutesA, code); }
    int RequestIntradayAux1394(const CodeRecord* code) { return RequestAux(wire::TypeFlowRecord, code); }
    int RequestIntradayAux1385(const CodeRecord* code, int first = 0, int count = 500);
    int RequestCode4024(const CodeRecord* code, int date);
    int RequestTradeDetail(const CodeRecord* code, int start, int count, int otherKind = 1);
    int RequestHistoryTradeDetail(const CodeRecord* code, int date, int start, int count);
    int RequestBidAskDetail(const CodeRecord* code, int start, int count);
    int RequestHistoryBidAskDetail(const CodeRecord* code, int date, int start, int count);
    int RequestCode1360(const CodeRecord* code, std::uint32_t value); // how many trades there are
    int RequestTickTrades(const CodeRecord* code, std::uint32_t start, int count, bool fromNewest);
    int RequestCode1365(const CodeRecord* code, std::uint32_t value); // how many orders there are
    int RequestTickOrders(const CodeRecord* code, std::uint32_t start, int count, bool fromNewest);

    // Each gives the number of records; minutes at most the 240 of a day. Past days also hand out their previous close.
    int DecodeMinuteData(const CodeRecord* code, std::span<ZstMinuteRecord> minutes);
    int DecodeHistoryMinuteData(const CodeRecord* code, std::span<ZstMinuteRecord> minutes, float* previousClose, int date);
    int DecodeIntradayAux1306(const CodeRecord* code, std::span<PriceVolumeRow> rows);
    int DecodeCode4024(const CodeRecord* code, std::span<PriceVolumeRow> rows, float* previousClose);
    int DecodeIntradayAux1307(std::span<ZstMinuteRecord> minutes);
    int DecodeIntradayAux1308(const CodeRecord* code, std::span<float> values);
    int DecodeIntradayAux1322(CodeRecord* code); // 1 when the pivot values are in the record
    int DecodeIntradayAux1385(std::span<ZstAuctionRecord> records);
    int DecodeIntradayAux1380(std::span<ZstFlowRecord> records);
    int DecodeIntradayAux1381(std::span<ZstFlowRecord> records);
    int DecodeIntradayAux1391(std::span<FlowStatRecord> records);
    int DecodeIntradayAux1392(std::span<FlowStatRecord> records);
    int DecodeIntradayAux1393(std::span<FlowStatRecord> records);
    int DecodeIntradayAux1394(FlowStatRecord* record);
    int DecodeTradeDetail(const CodeRecord* code, std::span<TickRecord> ticks);
    int DecodeHistoryTradeDetail(const CodeRecord* code, std::span<TickRecord> ticks, float* previousClose);
    int DecodeBidAskDetail(const CodeRecord* code, std::span<BidAskDetailRecord> records);
    int DecodeHistoryBidAskDetail(const CodeRecord* code, std::span<BidAskDetailRecord> records, float* previousClose);
    int DecodeTickTradeState(const CodeRecord* code, std::uint32_t* total); // 1 when the reply is this instrument's
    int DecodeTickTrades(const CodeRecord* code, std::span<TickTradeRecord> trades, std::uint32_t* nextStart);
    int DecodeTickOrders(const CodeRecord* code, std::span<TickOrderRecord> orders, std::uint32_t* nextStart);

    // Bars and packs (main host). With bars to fill, a request may be served locally: the number of bars; 0 when it was
    // sent, -1 when it was refused.
    int RequestBars(const CodeRecord* code, int offset, int count, int period, int periodValue, std::span<DayRecord> bars = {});
    int RequestBarsDownload(const CodeRecord* code, int from, int to, int period);
    int RequestCode4043(std::uint32_t date, std::uint32_t offset, std::uint32_t count, int kind); // statistics of all instruments on a day
    int RequestExdayCache(const CodeRecord* code, int days);                                      // 1 also when the local cache is current

    int DecodeBars(const CodeRecord* code, std::span<DayRecord> bars, int period, int offset);
    int DecodeBarsDownload(const CodeRecord* code);
    int DecodeCode4043(int* kind, std::uint32_t* total, std::uint32_t* length, std::span<char> buffer);
    int DecodeExdayCache();

    // Files, notices and basic information (main host)
    int RequestFileInfo(std::string_view name);
    int RequestFileChunk(std::string_view name, std::uint32_t offset);
    int RequestNoticeList(int category, int start);
    int RequestNoticeText(int category, int item);
    int RequestCode706(int category, int item, std::uint32_t offset);
    int RequestF10Search(std::string_view code, int value);
    int RequestF10Download(std::string_view code, int value, int date);
    int RequestF10Categories(std::string_view code, int market, int source);
    int RequestF10Text(std::string_view code, int market, int category, std::string_view fileName, int offset, int length, int source);

    int DecodeFileInfo(int* flag, std::string* digest); // the size
    int DecodeFileChunk(std::string* data);             // appends; the number of bytes that came
    int DecodeTextReply(std::string* text);             // the number in front of the text
    int DecodeF10Categories();
    int DecodeF10Text(std::string* text);
    std::span<const F10CategoryEntry> GetF10Categories() const { return m_f10Categories; }

    // Events, popularity, ranking lists and signals (main host)
    int RequestHostStatus(int market, int firstNumber, int count = 100);
    int RequestOnlineCount();
    int RequestRankingList(
        int kind, int value, int a, int b, std::string_view code, std::string_view firstDate, std::string_view secondDate);
    int RequestSignals(int date, int key, int count = 500);

    int DecodeHostStatus(std::span<DeepWarnRecord> records); // without room: how many there are
    int DecodeOnlineCount(OnlineFigures* figures, std::string* explanation);
    int DecodeRankingList(std::span<TitleRecord> records, int* value);
    int DecodeSignals(std::span<char> buffer, std::uint32_t* nextKey, std::uint32_t* more);

    // The second host
    int RequestExtLogin();
    int RequestExt9200();                               // host information; keeps the link alive
    int RequestExt9204();                               // markets
    int RequestExt9205(std::uint32_t first, int count); // code table
    int RequestExt9203(std::uint32_t first, int count); // trading times
    int RequestExt9210(const CodeRecord* code);
    int RequestExtQuotes(std::span<const wire::ExtInstrument> items, bool newForm = false);
    int RequestExt9216(int kind, int a, int b, int c, int d); // a sorted page: market, column, first row, count, order
    int RequestExtTradeDetail(const CodeRecord* code, std::uint32_t start, int count);
    int RequestExtHistoryTradeDetail(const CodeRecord* code, int date, std::uint32_t start, int count);
    int RequestExtTickChartData(const CodeRecord* code, int date, std::uint32_t start, int count);
    int RequestExtMinuteData(const CodeRecord* code, int* minuteCount = nullptr, ZstMinuteRecord* minutes = nullptr,
        const SessionTable* table = nullptr, int cacheStamp = 0);
    int RequestExtHistoryMinuteData(const CodeRecord* code, int date);
    int RequestExtBars(const CodeRecord* code, int period, int periodValue, int offset, int count, std::span<DayRecord> bars = {});
    int RequestExtBarsDownload(const CodeRecord* code, int from, int to, int period);
    int RequestExt9217(const CodeRecord* code);               // price table
    int RequestExt9218(const CodeRecord* code, int a, int b); // broker queues
    int RequestExt9420(int seat);
    int RequestExt9225(int market, int count); // rankings
    int RequestExt9304(std::string_view name);
    int RequestExt9305(std::string_view name, std::uint32_t offset);
    int RequestExtF10Categories(std::string_view code, int market, int source);
    int RequestExtF10Text(std::string_view code, int market, int category, std::string_view fileName, int offset, int length, int source);
    int RequestExtRankingList(int kind, int value, int a, int b, std::string_view first, std::string_view second, std::string_view third);

    int DecodeExtLogin(std::string* errorText);
    int DecodeExt9200(DsCodeHeader* header);
    int DecodeExt9204();
    int DecodeExt9205(std::vector<DsCodeRecord>* rows); // appends; the number of rows that came
    int DecodeExt9203(std::vector<DsTimeRecord>* rows);
    int DecodeExt9210(QuoteRecord* quote, DsQuoteExtraRecord* extra);
    int DecodeExtQuotes(std::span<wire::ExtInstrument> out);
    int DecodeExtTradeDetail(std::span<TickRecord> ticks);
    int DecodeExtTickChartData(std::span<TickRecord> ticks, float* previousClose, std::uint32_t* openInterest);
    int DecodeExtMinuteData(
        const CodeRecord* code, std::span<ZstMinuteRecord> minutes, const SessionTable* table, int count, int cacheStamp);
    int DecodeExtHistoryMinuteData(
        const CodeRecord* code, std::span<ZstMinuteRecord> minutes, float* previousClose, int date, const SessionTable* table, int count);
    int DecodeExtBars(const CodeRecord* code, std::span<DayRecord> bars, int period, int offset);
    int DecodeExtBarsDownload(const CodeRecord* code);
    int DecodeExt9217(std::span<PriceVolumeRow> rows);
    int DecodeExt9218(std::span<BrokerEntry> first, std::span<BrokerEntry> second, int* firstCount = nullptr, int* secondCount = nullptr);
    int DecodeExt9420(std::span<BrokerQueueRecord> records);
    int DecodeExt9225(std::span<RankingGroup, 9> groups);
    int DecodeExt9304(int* flag, std::string* digest);
    int DecodeExt9305(std::string* data);
    int DecodeExtF10Categories();
    int DecodeExtF10Text(std::string* text);
    int DecodeExtRankingList(std::span<TitleRecord> records, int* value);

private:
    friend class CAsking;

    template <typename Request>
    int Send(int channel, const Request& request)
    {
        return SendBody(channel, &request, sizeof request);
    }
    int SendBody(int channel, const void* body, size_t length);
    template <typename Head, typename Item>
    int SendList(int channel, const Head& head, std::span<const Item> items, std::string_view tail = {});
    int RequestAux(std::uint16_t type, const CodeRecord* code);

    CByteReader Body(int channel) const { return g_replies[channel].Reader(); }
    int DecodeRankingGroups(int channel, std::span<RankingGroup, 9> groups, bool onlyPriced);
    int DecodeCategories(int channel);
    int DecodeText(int channel, std::string* text);
    int DecodeDigest(int channel, int* flag, std::string* digest);
    struct ExtQuoteForm
    {
        bool withDepth = false;
        bool isPartial = false; // of its further figures those alone that have changed
    };
    bool StoreExtQuote(
        CByteReader& reader, const wire::ExtInstrument& item, ExtQuoteForm form, QuoteRecord* quote, DsQuoteExtraRecord* extra);

    const Asker* m_asker = nullptr;   // of this statement's requests
    std::unique_ptr<char[]> m_buffer; // where requests of changing length are built
    std::uint8_t m_s4 = wire::S4;     // chosen by the host for a session
    std::uint8_t m_s5 = wire::S5;
    int m_serialA = 0;
    int m_serialB = 0;
    bool m_hasOpenedHostLink = false; // once in a run: a host must not fill the screen with pages
    HostNote m_hostNote;
    std::vector<std::string> m_signOnHosts;
    std::vector<RemoteMessageKind> m_messageKinds;
    std::vector<F10CategoryEntry> m_f10Categories;
};

inline std::unique_ptr<CQuoteProtocol> g_quoteProtocol;

// The protocol in somebody's name, mostly for one statement: what it requests is answered to him.
//
//     Ask({ m_requestId, seatTag })->RequestExt9420(seat);
class [[nodiscard]] CAsking
{
public:
    explicit CAsking(const Asker& asker);
    ~CAsking();
    CAsking(const CAsking&) = delete;
    CAsking& operator=(const CAsking&) = delete;

    CQuoteProtocol* operator->() const { return g_quoteProtocol.get(); }

private:
    const Asker m_asker;
    const Asker* const m_outer;
};

inline CAsking Ask(const Asker& asker) { return CAsking(asker); }

// How an instrument's numbers lie on the wire.
PriceScale ScaleOf(const CodeRecord* code);
PriceScale ScaleOf(int market, std::string_view code, const CodeRecord* record);

// The host's urgent notice as the notice window reads it; false when there is none.
bool UnpackUrgentNotice(CByteReader reader, UrgentNoticeRecord& notice);
bool UnpackPassInfo(CByteReader reader, PendingUpgradeRecord& upgrade);

inline PendingUpgradeRecord g_pendingUpgrade {};
bool SaveNeedAutoUpFile(const PendingUpgradeRecord& record);
void CheckNeedAutoUpFile(); // moves a damaged file aside, since other programs would take it as it stands
