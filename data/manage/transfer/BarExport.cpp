#include "data/manage/transfer/BarExport.h"

#include "data/store/history/BarAdjustment.h"
#include "data/store/history/BarFiles.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/StockTable.h"
#include "platform/base/Text.h"

#include <charconv>
#include <cmath>

namespace
{

constexpr int FirstDate = 18000101, LastDate = 22000101;
constexpr int AmountDecimals = 3;
constexpr size_t LongestNumber = 24, LongestLine = 8 * LongestNumber, UsualLine = 72;

// Millions of lines go through these, so they do without printf. Each returns where its text ends.

char* PutDigits(char* at, unsigned value, int count)
{
    for (int place = count - 1; place >= 0; --place, value /= 10)
        at[place] = static_cast<char>('0' + value % 10);
    return at + count;
}

// As "%.2f" or "%.3f": a float times 1000 is exact in a double, so the rounding is the same.
template <int Decimals>
char* PutNumber(char* at, float value)
{
    constexpr unsigned scale = Decimals == 3 ? 1000 : 100;
    constexpr float largest = 1e15f; // only damaged files hold more
    const std::int64_t units = std::abs(value) < largest ? std::llrint(static_cast<double>(value) * scale) : 0;
    if (units < 0)
        *at++ = '-';
    const auto size = static_cast<std::uint64_t>(std::abs(units));
    at = std::to_chars(at, at + LongestNumber, size / scale).ptr;
    *at++ = '.';
    return PutDigits(at, static_cast<unsigned>(size % scale), Decimals);
}

class CDateWriter
{
public:
    explicit CDateWriter(std::string_view format)
        : m_format(format), m_year(format.find('Y')), m_month(format.find('M')), m_day(format.find('D'))
    {}

    char* Put(char* at, unsigned date) const
    {
        std::ranges::copy(m_format, at);
        PutDigits(at + m_year, date / 10000, 4);
        PutDigits(at + m_month, date / 100, 2);
        PutDigits(at + m_day, date, 2);
        return at + m_format.size();
    }

private:
    std::string_view m_format;
    size_t m_year, m_month, m_day;
};

std::string MakeTitle(const CodeRecord& code, bool hasTime)
{
    const std::string instrument = std::string(text::Field(code.code)) + " " + std::string(text::Field(code.name));
    return instrument + (hasTime ? " 5分钟线\r\n" : " 日线\r\n") + text::Format("%10s\t", "日期")
        + (hasTime ? text::Format("%8s\t", "时间") : "")
        + text::Format("%8s\t%8s\t%8s\t%8s\t%10s\t%10s\r\n", "开盘", "最高", "最低", "收盘", "成交量", "成交额");
}

} // namespace

std::string MakeBarExport(const CodeRecord& code, int period, const BarExportOptions& options)
{
    std::vector<DayRecord> bars = g_stockTable->ReadDataFile(&code, g_stockTable->GetLocalRecordCount(&code, period), period);
    if (bars.empty())
        return {};
    if (options.isAdjusted)
        bars.resize(g_stockTable->GetHistory(&code, bars, 0, static_cast<int>(bars.size()) - 1, AdjustForward, period));

    const bool hasTime = period == Period5Minutes;
    const char separator = BarSeparators[options.separator].character;
    const CDateWriter dates(BarDateFormats[options.dateFormat]);
    const bool hasThreeDecimals = GetPriceDecimals(&code) == 3;

    std::string lines = options.hasTitle ? MakeTitle(code, hasTime) : std::string();
    lines.reserve(lines.size() + bars.size() * UsualLine);
    for (const DayRecord& bar : bars) {
        const int date = hasTime ? MinuteDateToInt(bar.dateWord) : bar.date;
        if (date < FirstDate || date > LastDate)
            continue;
        char line[LongestLine];
        char* at = dates.Put(line, static_cast<unsigned>(date));
        *at++ = separator;
        if (hasTime) {
            at = PutDigits(at, bar.minute / 60 * 100 + bar.minute % 60, 4);
            *at++ = separator;
        }
        for (const float price : { float { bar.open }, float { bar.high }, float { bar.low }, float { bar.close } }) {
            at = hasThreeDecimals ? PutNumber<3>(at, price) : PutNumber<2>(at, price);
            *at++ = separator;
        }
        at = std::to_chars(at, at + LongestNumber, std::uint32_t { bar.volume }).ptr;
        *at++ = separator;
        at = PutNumber<AmountDecimals>(at, bar.amount);
        *at++ = '\r';
        *at++ = '\n';
        lines.append(line, static_cast<size_t>(at - line));
    }
    return lines;
}
