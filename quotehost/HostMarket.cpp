/*
 * Turns the host's clock into a board of quotes and keeps what is slow to make. Board() asks
 * MomentOf() which day, night and second to show, then reuses the last board, the trading day or
 * the whole market as far as they still fit. DayOf() and DayStatistics() work from the board that
 * the caller passes in, not from the newest one. Boards and packs of statistics have a lock each,
 * so making one kind doesn't hold up the other.
 */
#include "quotehost/HostMarket.h"

#include "quotehost/Flows.h"
#include "quotehost/Parallel.h"

namespace
{

constexpr int DayBegins = SecondOf(8, 0);           // from here on the board shows the new day
constexpr int DaysAhead = 20;                       // that the indexes of one market cover
constexpr std::chrono::milliseconds BoardLife(100); // however fast the clock runs

} // namespace

CHostMarket::CHostMarket(std::uint64_t seed, bool isSmall, const CHostClock& clock)
    : m_settings { .seed = seed, .isSmall = isSmall }, m_clock(clock)
{
    // m_market is still null here, so this call also sets the date of the settings and makes the
    // market.
    Board();
}

CHostMarket::TradingMoment CHostMarket::MomentOf(const HostTime& now) const
{
    constexpr int FirstDay = 1; // with a day before it
    const bool isTradingDay = m_calendar.IsTradingDay(now.date);
    const int day = std::max(m_calendar.DayOf(now.date), FirstDay);
    // Until NightBegins the night still belongs to the day before: at 10:00 on day 7 the result is
    // day 7 with night 6.
    if (isTradingDay && now.second >= DayBegins)
        return { day, std::max(now.second < NightBegins ? day - 1 : day, FirstDay), now.second };
    // The trade of the evening goes on after midnight; then the market rests, over a weekend as well.
    const int last = std::max(isTradingDay ? day - 1 : day, FirstDay);
    // Only the first night runs on: 01:00 on the Saturday after a trading Friday gives
    // SecondsOfClock + 3600. From 08:00 on, and on all of Sunday, the second stands still, so
    // Board() can return the same board.
    const bool isFirstNight = AddDays(m_calendar.DateOf(last), 1) == now.date;
    return { last, last, SecondsOfClock + (isFirstNight ? std::min(now.second, DayBegins - 1) : DayBegins - 1) };
}

std::shared_ptr<const CQuoteBoard> CHostMarket::Board()
{
    const auto [day, dayOfNight, second] = MomentOf(m_clock.Now());
    const std::lock_guard guard(m_lock);
    const bool isSameDay = m_day && m_day->Day() == day && m_day->DayOfNight() == dayOfNight;
    if (m_board && isSameDay) {
        // Negative when the clock was set back; then a new board is made.
        const int ahead = second - m_board->Second();
        const bool isYoung = std::chrono::steady_clock::now() - m_madeAt < BoardLife;
        if (ahead == 0 || (ahead > 0 && isYoung && m_clock.Speed() > 1))
            return m_board;
    }
    if (!isSameDay) {
        // A market made for day 100 serves days 100 to 120; any other day needs a new one.
        if (!m_market || day < m_market->Calendar().DayOf(m_settings.date)
            || day > m_market->Calendar().DayOf(m_settings.date) + DaysAhead) {
            m_settings.date = m_calendar.DateOf(day);
            m_market = std::make_shared<CMarket>(m_settings);
        }
        // The day is built on the market, so both live and die together: whoever holds the day
        // also holds its market, even after m_market has been replaced.
        struct Keeper
        {
            std::shared_ptr<const CMarket> market;
            CTradingDay day;
        };
        const auto keeper = std::make_shared<Keeper>(m_market, CTradingDay(*m_market, day, dayOfNight));
        m_day = std::shared_ptr<const CTradingDay>(keeper, &keeper->day);
    }
    m_madeAt = std::chrono::steady_clock::now();
    return m_board = std::make_shared<CQuoteBoard>(m_day, second);
}

std::unique_ptr<CInstrumentDay> CHostMarket::DayOf(const CQuoteBoard& board, const Instrument& instrument, int date)
{
    const auto& market = board.Day().Market();
    const int day = market.Calendar().DayOf(date);
    const auto* today = board.Day().Find(instrument.number);
    if (!today || day < 0 || !market.Calendar().IsTradingDay(date) || !market.IsListed(instrument, day) || day > today->Bar().day)
        return nullptr;
    return std::make_unique<CInstrumentDay>(market, instrument, day);
}

std::shared_ptr<const std::string> CHostMarket::DayStatistics(const CQuoteBoard& board, int marketNumber, int date)
{
    constexpr size_t KeptPacks = 8;
    const auto& market = board.Day().Market();
    const int day = market.Calendar().DayOf(date);
    constexpr int closeOfTrade = 15 * 3600;
    // Before 15:00 the current day isn't complete, so the day before is the newest. Seconds run on
    // past midnight, so at night the day still counts as closed.
    const int newest = board.Day().Day() - (board.Second() < closeOfTrade);
    if (!market.Calendar().IsTradingDay(date) || day > newest)
        return nullptr;
    // Held while a pack is made: a second client that asks for the same one waits and then finds
    // it.
    const std::lock_guard guard(m_packLock);
    for (const auto& pack : m_packs)
        if (pack.market == marketNumber && pack.date == date)
            return pack.bytes;

    std::vector<const Instrument*> shares;
    for (const auto& it : market.All())
        if (it.market == marketNumber && (it.kind == InstrumentKind::Share || it.kind == InstrumentKind::ForeignShare)
            && market.IsListed(it, day))
            shares.push_back(&it);
    std::vector<ExdayRecord> records(shares.size());
    // Each call writes only its own record, so the records need no lock and keep the order of the
    // shares.
    InParallel(static_cast<int>(shares.size()), [&](int i) {
        const auto& it = *shares[static_cast<size_t>(i)];
        records[static_cast<size_t>(i)] = DayStatisticsOf(market, it, market.HistoryOf(it, day).bars.back());
    });
    auto bytes = std::make_shared<const std::string>(reinterpret_cast<const char*>(records.data()), records.size() * sizeof(ExdayRecord));
    m_packs.push_back({ marketNumber, date, bytes });
    if (m_packs.size() > KeptPacks)
        m_packs.pop_front();
    return bytes;
}
