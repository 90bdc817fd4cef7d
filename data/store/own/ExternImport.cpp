/*
 * Turns a text file of the user's into day bars. ParseLine fills one bar from a line by the
 * layout's field types, and ParseImportFile keeps or drops it, or gives up the whole file. Whether
 * a price of 0 is real can only be told after all lines are read, so dropping empty days and
 * completing missing prices wait until then. Prices are signed numbers kept in unsigned fields and
 * must be converted back before they are compared.
 */
#include "data/store/own/ExternImport.h"

#include "data/store/NumberText.h"
#include "platform/base/Clock.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>
#include <ranges>

namespace
{

constexpr int FieldCount = 10;
constexpr int PriceFactor = 100;
constexpr int OutermostPrice = INT32_MAX; // stands for all that are too large for the file

bool IsDigit(char byte) { return byte >= '0' && byte <= '9'; }

char SeparatorOf(const ExternCodeRecord& layout)
{
    // A choice outside the list falls back to the tab.
    constexpr char separators[] = { ',', ';', '\t', ' ' };
    return layout.separator >= 0 && layout.separator < 4 ? separators[layout.separator] : '\t';
}

bool HasField(const ExternCodeRecord& layout, ImportFieldType type)
{
    return std::ranges::any_of(std::views::iota(0, FieldCount), [&](int i) { return layout.fieldTypes[i] == type; });
}

double VolumeDivisorOf(const ExternCodeRecord& layout)
{
    // An unknown ratio leaves the volume undivided.
    constexpr double divisors[] = { 1, 10, 100, 1000, 10000 };
    return layout.volumeRatio >= 0 && layout.volumeRatio < 5 ? divisors[layout.volumeRatio] : 1;
}

// Rates and differences go below 0.
std::uint32_t ToPrice(double value)
{
    // Rounds away from 0 by cutting off after adding 0.51: 12.345 becomes 1235. The little above
    // one half makes up for products that fall just short of it. The clamp keeps the cast in range
    // and leaves the outermost value as a mark that ParseImportFile looks for.
    const double price = std::clamp<double>(value * PriceFactor + std::copysign(0.51, value), -OutermostPrice, OutermostPrice);
    return static_cast<std::uint32_t>(static_cast<std::int32_t>(price));
}

std::uint32_t ToVolume(double volume) { return volume > 0 ? static_cast<std::uint32_t>(std::min(volume + 0.51, 4294967295.0)) : 0; }

// Spreadsheets write 2009/1/5. Without the zeros only a few days late in the year would be read.
std::string WithLeadingZeros(std::string_view date)
{
    std::string padded;
    for (size_t i = 0; i < date.size(); ++i) {
        // Only a digit without a digit on either side gets a zero, so "20090105" stays as it is.
        const bool isAlone = (i == 0 || !IsDigit(date[i - 1])) && (i + 1 == date.size() || !IsDigit(date[i + 1]));
        if (IsDigit(date[i]) && isAlone)
            padded += '0';
        padded += date[i];
    }
    return padded;
}

// False when the line has no date, or no price: many sources have such lines for holidays.
bool ParseLine(std::string_view line, const ExternCodeRecord& layout, StoredDayRecord& bar)
{
    bool hasPrice = false;
    const std::vector<std::string> fields = SplitQuoted(line, SeparatorOf(layout));
    for (int i = 0; i < std::min<int>(fields.size(), FieldCount); ++i) {
        const double value = text::ToDouble(text::Trim(text::Replace(fields[i], ",", ""))); // 1,177.56
        const bool isPrice = layout.fieldTypes[i] >= OpenField && layout.fieldTypes[i] <= CloseField;
        // Looks for a digit and not at the value: "0.00" is a price, while an empty field or a
        // dash isn't.
        hasPrice |= isPrice && std::ranges::any_of(fields[i], IsDigit);
        switch (layout.fieldTypes[i]) {
        case DateField:
            bar.date = ParseImportDate(WithLeadingZeros(fields[i]), layout.dateFormat);
            if (!bar.date)
                return false;
            break;
        case OpenField: bar.open = ToPrice(value); break;
        case HighField: bar.high = ToPrice(value); break;
        case LowField: bar.low = ToPrice(value); break;
        case CloseField: bar.close = ToPrice(value); break;
        case VolumeField: bar.volume = ToVolume(value / VolumeDivisorOf(layout)); break;
        case AmountField: bar.amount = static_cast<float>(value); break;
        }
    }
    // A layout without a date field ends here as well, since the date stays 0.
    return bar.date != 0 && hasPrice;
}

std::pair<int, int> RangeOf(const StoredDayRecord& bar)
{
    // Compared unsigned, a price below 0 would be larger than all positive ones.
    const auto price = [](std::uint32_t stored) { return static_cast<std::int32_t>(stored); };
    return std::minmax({ price(bar.open), price(bar.high), price(bar.low), price(bar.close) });
}

// Prices that the line doesn't give follow from those that it gives. 0 is a price only where others lie below it.
void CompletePrices(StoredDayRecord& bar, const ExternCodeRecord& layout, bool isZeroGiven)
{
    // A stored 0 may mean a missing field or a real price; it counts as given only if the file
    // goes below 0 and the layout has the field.
    const auto given = [&](std::uint32_t price, ImportFieldType type) {
        const bool isGiven = price || (isZeroGiven && HasField(layout, type));
        return isGiven ? std::optional(static_cast<std::int32_t>(price)) : std::nullopt;
    };
    const auto open = given(bar.open, OpenField), high = given(bar.high, HighField);
    const auto low = given(bar.low, LowField), close = given(bar.close, CloseField);
    // The close falls back on open, high and low in this order, and the open on the close. High
    // and low are then widened to hold both: an open of 1000 and a close of 1200 alone give a high
    // of 1200 and a low of 1000.
    const int last = close ? *close : open ? *open : high ? *high : low.value_or(0);
    const int first = open.value_or(last);
    bar.open = static_cast<std::uint32_t>(first);
    bar.high = static_cast<std::uint32_t>(std::max({ first, last, high.value_or(first) }));
    bar.low = static_cast<std::uint32_t>(std::min({ first, last, low.value_or(first) }));
    bar.close = static_cast<std::uint32_t>(last);
}

// A day that there is only with day and month exchanged: the user has chosen the wrong one of the two forms.
bool IsExchanged(int date)
{
    // 20091305 has month 13, but 20090513 is a valid date, so it counts as exchanged.
    const int month = date / 100 % 100, day = date % 100;
    return month > 12 && IsValidDate(date / 10000 * 10000 + day * 100 + month);
}

} // namespace

int ParseImportDate(std::string_view text, int format)
{
    text = TrimBlank(text);
    if (format == YearMonthDay)
        return text.size() == 8 && std::all_of(text.begin(), text.end(), IsDigit) ? text::ToInt(text) : 0;
    if (format < MonthDayYearSlash || format > YearMonthDay || text.size() < 10)
        return 0;

    // Where year, month and day stand, and the two separators.
    struct Layout
    {
        int year;
        int month;
        int day;
        int separators[2];
    };
    constexpr Layout layouts[] = { { 6, 0, 3, { 2, 5 } }, { 6, 3, 0, { 2, 5 } }, { 0, 5, 8, { 4, 7 } } };
    // The forms with slashes and with dashes share their positions: format 4 takes layout 1, and
    // "05-01-2009" gives 20090105.
    const Layout& layout = layouts[format % 3];
    const char separator = format < MonthDayYearDash ? '/' : '-';
    // Only the first ten characters are looked at, so a time after the date does no harm. Whether
    // the month exists isn't checked here: IsExchanged needs to see such a date.
    for (int i = 0; i < 10; ++i) {
        const bool isSeparator = i == layout.separators[0] || i == layout.separators[1];
        if (isSeparator ? text[i] != separator : !IsDigit(text[i]))
            return 0;
    }
    return text::ToInt(text.substr(layout.year, 4)) * 10000 + text::ToInt(text.substr(layout.month, 2)) * 100
        + text::ToInt(text.substr(layout.day, 2));
}

std::vector<StoredDayRecord> ParseImportFile(std::string_view lines, const ExternCodeRecord& layout)
{
    std::vector<StoredDayRecord> bars;
    bool isBelowZero = false;
    int number = 0;
    for (size_t end; (end = lines.find('\n')) != std::string_view::npos; lines.remove_prefix(end + 1)) {
        StoredDayRecord bar {};
        // The number goes up before anything else is tested, so that skipped and unreadable lines
        // are counted too.
        if (++number <= layout.skippedLines || !ParseLine(text::TrimRight(lines.substr(0, end), "\r"), layout, bar))
            continue;
        const auto [lowest, highest] = RangeOf(bar);
        // A single such line gives up the file, because the layout is then wrong for the other
        // lines as well.
        if (IsExchanged(bar.date) || lowest == -OutermostPrice || highest == OutermostPrice)
            return {};
        isBelowZero = isBelowZero || lowest < 0;
        bars.push_back(bar);
    }
    // With no price below 0, a highest price of 0 means that all four are 0.
    if (!isBelowZero) // a day of zeros wasn't traded
        std::erase_if(bars, [](const StoredDayRecord& bar) { return RangeOf(bar).second == 0; });
    for (StoredDayRecord& bar : bars)
        CompletePrices(bar, layout, isBelowZero);
    // Stable, so that lines of the same date stay in the order of the file; both are kept.
    std::stable_sort(bars.begin(), bars.end(), [](const StoredDayRecord& a, const StoredDayRecord& b) { return a.date < b.date; });
    return bars;
}
