/*
 * Searches the day bars of many shares for the stretch most like the pattern, in short slices on a
 * window timer so that the dialog can handle other messages in between. OnInitDialog fills
 * m_shares and starts the timer; each OnTimer moves m_next on and collects m_matches. When all
 * shares are done, ShowMatches sorts, trims and lists them. From then on row numbers are indexes
 * into m_matches, which the double click and GetChosen rely on.
 */
#include "modules/qzvdeep/MatchDlg.h"

#include "platform/base/Clock.h"
#include "platform/base/Text.h"

#include <algorithm>

namespace
{

constexpr std::uintptr_t SearchTimer = 1;
constexpr unsigned SearchMilliseconds = 30; // at a time
constexpr short SearchedBars = 1250;        // five years
constexpr size_t ShownMatches = 20;
constexpr size_t AShares = 6; // among the categories

constexpr struct
{
    const char* title;
    int format;
    int width;
} columns[] = {
    { "代码", LVCFMT_LEFT, 66 }, { "名称", LVCFMT_LEFT, 84 }, { "起始日期", LVCFMT_LEFT, 92 }, { "终止日期", LVCFMT_LEFT, 92 },
    { "相似度%", LVCFMT_RIGHT, 72 }, { "其后5日涨幅%", LVCFMT_RIGHT, 104 },
};

// Takes a date as one number: 20240305 gives 2024, 202403 % 100 = 3 and 5, thus 2024/03/05.
std::string FormatDate(int date) { return text::Format("%d/%02d/%02d", date / 10000, date / 100 % 100, date % 100); }

} // namespace

BEGIN_MESSAGE_MAP(CMatchDlg, CDialog)
    ON_WM_TIMER()
    ON_NOTIFY(NM_DBLCLK, MatchList, OnRowDoubleClicked)
END_MESSAGE_MAP()

CMatchDlg::CMatchDlg(const CMarketReader& market, MarketInstrument own, std::span<const CalcBarRecord> pattern, CWnd* parent)
    : CDialog(IDD, parent), m_market(market), m_own(std::move(own)), m_pattern(pattern)
{}

bool CMatchDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    SetWindowText(m_own.name + " 形态匹配");
    m_list.SetExtendedStyle(LVS_EX_FULLROWSELECT);
    int place = 0;
    for (const auto& column : columns)
        m_list.InsertColumn(place++, column.title, column.format, column.width);
    // The timer is not started for such a pattern, so the dialog stays open with an empty list and
    // this hint.
    if (!m_pattern.HasShape()) {
        SetDlgItemText(StateText, "请选择至少3根有涨跌的K线");
        return true;
    }
    // With too few categories m_shares stays empty; IsDone then holds at the first tick, which
    // reports that nothing was found.
    if (std::vector<MarketBlock> categories = m_market.GetBlocks(CMarketReader::Categories); categories.size() > AShares)
        m_shares = std::move(categories[AShares].members);
    SetTimer(SearchTimer, 1);
    return true;
}

void CMatchDlg::OnTimer(std::uintptr_t)
{
    // The time is checked between shares, so one that has been started is always finished, and
    // m_next keeps the place for the next tick. IsDone must be tested before m_shares is indexed.
    for (const std::uint64_t end = GetTickCount() + SearchMilliseconds; !IsDone() && GetTickCount() < end; ++m_next) {
        const MarketInstrument& share = m_shares[m_next];
        const bool isOwn = share.market == m_own.market && share.code == m_own.code;
        // A share with no stretch of positive likeness gives no value and adds no match.
        if (const auto stretch = m_pattern.FindClosest(m_market.GetDayBars<CalcBarRecord>(share, SearchedBars), isOwn))
            m_matches.push_back({ share, *stretch });
    }
    SetDlgItemText(StateText, text::Format("正在匹配... %zu/%zu", m_next, m_shares.size()));
    if (!IsDone())
        return;
    KillTimer(SearchTimer);
    ShowMatches();
}

void CMatchDlg::ShowMatches()
{
    // Best first; equal likeness keeps the order in which the shares were searched.
    std::ranges::stable_sort(m_matches, std::greater(), [](const Match& match) { return match.stretch.likeness; });
    // The minimum makes this only ever shorten the list.
    m_matches.resize(std::min(m_matches.size(), ShownMatches));
    for (const auto& [share, stretch] : m_matches) {
        const int row = m_list.InsertItem(m_list.GetItemCount(), share.code);
        int column = 0;
        // InsertItem has put the code into column 0, so these cells go to columns 1 to 5. A
        // likeness of 0.9731 is shown as 97.31, and a stretch without enough later bars gets
        // dashes.
        for (const std::string& cell : { share.name, FormatDate(stretch.firstDate), FormatDate(stretch.lastDate),
                 text::Format("%.2f", stretch.likeness * 100), stretch.afterward ? text::Format("%.2f", *stretch.afterward) : "--" })
            m_list.SetItemText(row, ++column, cell);
    }
    SetDlgItemText(StateText, m_matches.empty() ? "本地日线中没有相似的走势" : "深沪Ａ股本地日线中收盘价走势最相似的区间");
}

void CMatchDlg::OnRowDoubleClicked(NMHDR*, LRESULT*)
{
    // Gives -1 when no row is selected, and the dialog then stays open.
    const int row = m_list.GetNextItem(-1, LVNI_SELECTED);
    if (row < 0)
        return;
    m_chosen = static_cast<size_t>(row);
    EndDialog(IDOK);
}

std::vector<MarketInstrument> CMatchDlg::GetChosen() const
{
    std::vector<MarketInstrument> shares;
    for (const Match& match : m_matches)
        shares.push_back(match.share);
    // With row 2 chosen out of five, the order becomes 2, 3, 4, 0, 1.
    std::ranges::rotate(shares, shares.begin() + static_cast<std::ptrdiff_t>(m_chosen));
    return shares;
}
