// Five years of day bars of all A shares: from the local host into the files, and from there into text.

#include "bench/Compare.h"
#include "data/manage/transfer/BarExport.h"
#include "data/manage/transfer/HistoryDownload.h"
#include "data/quote/DialogRequests.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/history/BarFiles.h"
#include "platform/base/Base.h"
#include "tests/data/grids/LiveMarket.h"

namespace
{

// Compares the program's download of day bars with a bare loop that sends the same requests, then
// the export as text with the writing of texts made beforehand. The bare loop runs on messages:
// Ask sends one request, its reply is stored and prompts the next, and Run waits until the count
// is full. Both downloads begin with emptied folders, and a last full download supplies the bars
// for the export.
constexpr std::pair<int, int> passes[] = { { 20211225, 20251225 }, { 20251226, 20261224 } };
constexpr unsigned Patience = 600000;

void ForgetHistory()
{
    for (const char* market : { "sh", "sz" }) {
        files::DeleteFolder(g_strHistoryPath + market + "\\lday");
        files::CreateFolder(g_strHistoryPath + market + "\\lday");
    }
}

// The same requests, with each reply put at the end of its file as it is.
class CBareDownload : public CWnd
{
public:
    explicit CBareDownload(IndexList shares) : m_shares(std::move(shares)) { Create("BareDownload", "", WS_POPUP, {}, nullptr, 0); }

    void Run()
    {
        // The same object runs in more than one round, so the count starts again.
        m_done = 0;
        Ask();
        CRobot().WaitUntil([this] { return IsOver(); }, Patience);
    }

private:
    bool IsOver() const { return m_done == m_shares.size() * std::size(passes); }
    // All shares pass once for the first range and then again for the second. With 3 shares,
    // m_done 4 is share 1 (4 % 3) in pass 1 (4 / 3).
    const CodeRecord& Share() const { return *g_stockTable->GetCodeRecord(m_shares[m_done % m_shares.size()]); }

    void Ask()
    {
        constexpr int tag = 135;
        const auto [from, to] = passes[m_done / m_shares.size()];
        if (!::Ask({ TakeDialogRequestId(m_hWnd, KindDownloadDlg), tag })->RequestBarsDownload(&Share(), from, to, PeriodDay))
            std::abort();
    }

    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        if (message != WM_QUOTE_REPLY)
            return CWnd::WindowProc(message, wParam, lParam);
        // The second pass adds to the file of the first, so an existing file is opened without
        // being cut.
        CFile file(GetDayFileName(Share().market, Share().code), CFile::modeWrite | CFile::modeCreate | CFile::modeNoTruncate);
        file.SeekToEnd();
        file.Write(g_replies[0].Reader().Rest());
        // Share() and Ask() go by this count, so it moves on only after the reply is in its
        // share's file.
        ++m_done;
        if (!IsOver())
            Ask();
        return 0;
    }

    IndexList m_shares;
    size_t m_done = 0;
};

void Download(const IndexList& shares)
{
    DownloadOrder order;
    // One order covers both passes, from the start of the first to the end of the second.
    order.items[DayBars] = { .instruments = shares, .from = passes[0].first, .to = passes[1].second };
    CHistoryDownload download;
    download.onEnd = [](bool isComplete) {
        if (!isComplete)
            std::abort();
    };
    download.Start(order);
    CRobot().WaitUntil([&] { return !download.IsRunning(); }, Patience);
}

} // namespace

int main()
{
    CLiveMarket market;
    if (!market.Connect())
        return 2;
    const IndexList shares = GetCategoryCodes(-1, CategoryAShares);
    CBareDownload bare(shares);
    bench::CReport report;
    report.Compare(
        "download of five years of day bars", 1.5, [&] { ForgetHistory(), Download(shares); }, [&] { ForgetHistory(), bare.Run(); });

    // The bare loop leaves replies as they came, so the export needs a proper download again.
    ForgetHistory();
    Download(shares);
    std::map<int, std::string> texts;
    for (const int share : shares)
        texts[share] = MakeBarExport(*g_stockTable->GetCodeRecord(share), PeriodDay, {});
    const auto forAll = [&](auto textOf) {
        for (const int share : shares) {
            const CodeRecord& code = *g_stockTable->GetCodeRecord(share);
            files::Replace(market.UserFile(code.code), textOf(share, code));
        }
    };
    const auto exported = [](int, const CodeRecord& code) { return MakeBarExport(code, PeriodDay, {}); };
    // Reads the bars and writes a finished text, so that the difference to the export is the
    // making of the text. The view points into texts, which outlives the call.
    const auto ready = [&](int share, const CodeRecord& code) {
        bench::Keep(files::Read(GetDayFileName(code.market, code.code)));
        return std::string_view(texts[share]);
    };
    return report
        .Compare(
            "export of all day bars", 3, [&] { forAll(exported); }, [&] { forAll(ready); })
        .Result();
}
