/*
 * Keeps the user's trades in a comma-separated file and works out positions from them. Reading
 * turns lines into records sorted by date, and writing replaces the whole file. Summing replays
 * the records in order, one account for each market and code, and credits dividends between the
 * trades, so it depends on the date order that reading sets up.
 */
#include "modules/portfoliobook/InvestmentRecords.h"

#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/base/UserFiles.h"

namespace
{

constexpr std::string_view heading = "日期,市场,代码,数量,价格,费用";
// The order of the heading's columns, which WriteInvestmentRecords must keep too.
enum Field { DateField, MarketField, CodeField, QuantityField, PriceField, FeeField, FieldCount };

std::optional<InvestmentRecord> ReadLine(std::string_view line)
{
    const auto fields = text::Split(line, ',');
    if (fields.size() != FieldCount)
        return {};
    const InvestmentRecord record { text::ToInt(fields[DateField]), text::ToInt(fields[MarketField]), std::string(fields[CodeField]),
        text::ToInt(fields[QuantityField]), text::ToDouble(fields[PriceField]), text::ToDouble(fields[FeeField]) };
    // A price of 0 passes, but a quantity of 0 doesn't: Book relies on that when it divides by
    // what is held. The heading fails here as well, and the caller tells it apart.
    const bool isSound = record.date > 0 && !record.code.empty() && record.quantity != 0 && record.price >= 0 && record.fee >= 0;
    return isSound ? std::optional(record) : std::nullopt;
}

} // namespace

std::vector<InvestmentRecord> ReadInvestmentRecords(const std::string& file)
{
    std::vector<InvestmentRecord> records;
    bool isWhole = true;
    const std::string bytes = files::Read(file).value_or("");
    for (std::string_view line : text::Split(bytes, '\n')) {
        line = text::Trim(line);
        if (const auto record = ReadLine(line))
            records.push_back(*record);
        else
            isWhole &= line.empty() || line == heading;
    }
    // The next write puts out just the records that were understood, so the other lines would be
    // lost without a copy.
    if (!isWhole)
        userfiles::KeepCopy(file);
    // Stable, so trades of one day keep their order in the file; a purchase stays ahead of the
    // sale that needs it.
    std::ranges::stable_sort(records, {}, &InvestmentRecord::date);
    return records;
}

bool WriteInvestmentRecords(const std::string& file, const std::vector<InvestmentRecord>& records)
{
    std::string all = std::string(heading) + "\r\n";
    for (const InvestmentRecord& one : records)
        all += text::Format("%d,%d,%s,%d,%.3f,%.2f\r\n", one.date, one.market, one.code.c_str(), one.quantity, one.price, one.fee);
    return files::CreateFolder(file.substr(0, text::FindLast(file, '\\'))) && files::Replace(file, all);
}

static void Credit(InvestmentPosition& held, const MarketDividend& dividend)
{
    // Cash lowers the cost and is not counted as realized. It is due on the shares held before the
    // new ones are added, so this line has to come first.
    held.cost -= dividend.cash * static_cast<double>(held.quantity);
    held.quantity += dividend.SharesFor(held.quantity);
    held.hasDividends |= held.quantity > 0;
}

static bool Book(InvestmentPosition& held, const InvestmentRecord& record)
{
    if (held.quantity + record.quantity < 0)
        return false;
    const double paid = record.quantity * record.price + record.fee;
    // Buying 100 at 10 with a fee of 5 adds 1005 to the cost. Selling 40 of them at 12 with a fee
    // of 5 gives paid = -475 and change = -402, the average cost of 40; realized grows by 73 and
    // the cost falls to 603. A purchase has change equal to paid and realizes nothing.
    const double change = record.quantity > 0 ? paid : held.cost * record.quantity / static_cast<double>(held.quantity);
    held.realized += change - paid;
    held.cost += change;
    held.quantity += record.quantity;
    return true;
}

std::optional<std::vector<InvestmentPosition>> SumInvestments(
    const std::vector<InvestmentRecord>& records, const DividendsOf& dividendsOf, int today)
{
    struct Account
    {
        InvestmentPosition held;
        std::vector<MarketDividend> dividends;
        size_t credited = 0;

        void CreditUntil(int day)
        {
            // Goes on from where it stopped, so no dividend is credited twice. It stops at the
            // first later date and thus needs the dividends in date order.
            for (; credited < dividends.size() && dividends[credited].date <= day; ++credited)
                Credit(held, dividends[credited]);
        }
    };
    std::vector<Account> accounts;
    for (const InvestmentRecord& record : records) {
        auto account = std::ranges::find_if(
            accounts, [&](const Account& one) { return one.held.market == record.market && one.held.code == record.code; });
        if (account == accounts.end())
            account = accounts.insert(account, Account { { record.market, record.code }, dividendsOf(record.market, record.code) });
        // Before the trade is booked: shares bought on the day of a dividend don't get it, and
        // shares sold that day still do.
        account->CreditUntil(record.date);
        if (!Book(account->held, record))
            return {};
    }
    std::vector<InvestmentPosition> positions;
    for (Account& account : accounts) {
        // Dividends since the last trade.
        account.CreditUntil(today);
        positions.push_back(std::move(account.held));
    }
    return positions;
}
