/*
 * Works out how a figure compares with an earlier one, and carries the choice of comparisons to
 * and from a template's text fields. For a single figure, ReferencePeriod names the period to
 * compare with and GrowthText turns the two figures into text, where an empty text means that
 * there is nothing to show. The table of rows gives the names their wording and tells rates from
 * differences.
 */
#include "qzvframe/stock/Growth.h"

#include "platform/base/Decimals.h"
#include "platform/base/Text.h"
#include "qzvframe/common/ReportPeriod.h"

#include <cmath>

namespace
{

struct GrowthRow
{
    GrowthKind kind;
    const char* name;
    bool isRate;
};
// The rows stand in the order in which Kinds lists them, FixedRate ahead of FixedGrowth, unlike
// the enum; so a row is found by its kind and not by index. Each kind needs a row, since RowOf
// dereferences what it finds.
constexpr GrowthRow growthRows[] = {
    { YearGrowth, "同比增长", false },
    { YearRate, "同比增长率", true },
    { QuarterGrowth, "环比增长", false },
    { QuarterRate, "环比增长率", true },
    { FixedRate, "定基比增长率", true },
    { FixedGrowth, "定基比增长", false },
};

// The flags come first, indexed by GrowthKind, so a new kind moves these three along and changes
// the number of fields that TakeFields accepts.
enum TemplateField { BasePeriodField = GrowthKindCount, SumField, AverageField, FieldCount };

constexpr size_t YearDigits = 4;
constexpr char Zero[] = "0.00";

const GrowthRow& RowOf(GrowthKind kind) { return *std::ranges::find(growthRows, kind, &GrowthRow::kind); }

std::string QuarterBefore(const std::string& period)
{
    const auto quarter = std::ranges::find_if(ReportQuarters, [&](const ReportQuarter& one) { return period.ends_with(one.end); });
    // The first quarter has none before it in its own year, so it is compared with the last
    // quarter of the year before.
    if (quarter == ReportQuarters.begin())
        return PeriodYear(YearBefore(period)) + ReportQuarters.back().end;
    return PeriodYear(period) + std::prev(quarter)->end;
}

} // namespace

std::vector<GrowthKind> GrowthChoices::Kinds() const
{
    std::vector<GrowthKind> kinds;
    for (const GrowthRow& row : growthRows) {
        if (isOn[row.kind])
            kinds.push_back(row.kind);
    }
    return kinds;
}

std::vector<std::string> GrowthChoices::ToFields() const
{
    std::vector<std::string> fields;
    for (const bool flag : isOn)
        fields.push_back(std::to_string(flag));
    fields.insert(fields.end(), { basePeriod, std::to_string(hasSum), std::to_string(hasAverage) });
    return fields;
}

void GrowthChoices::TakeFields(const std::vector<std::string>& fields)
{
    if (fields.size() != FieldCount)
        return;
    for (size_t kind = 0; kind < isOn.size(); ++kind)
        isOn[kind] = text::ToInt(fields[kind]) != 0;
    hasSum = text::ToInt(fields[SumField]) != 0;
    hasAverage = text::ToInt(fields[AverageField]) != 0;

    // It goes into a query, and the file may have been edited.
    basePeriod = IsReportPeriod(fields[BasePeriodField]) ? fields[BasePeriodField] : std::string();
    // Without a base period there is nothing to measure the fixed kinds against.
    if (basePeriod.empty())
        isOn[FixedGrowth] = isOn[FixedRate] = false;
}

std::string GrowthLabel(const std::string& indicator, GrowthKind kind)
{
    return indicator + "(" + RowOf(kind).name + (RowOf(kind).isRate ? "(%))" : ")");
}

std::string GrowthName(const std::string& indicator, GrowthKind kind)
{
    return indicator + "(" + RowOf(kind).name + (RowOf(kind).isRate ? ")(%)" : ")");
}

std::string YearBefore(const std::string& period)
{
    return text::Format("%04d", text::ToInt(PeriodYear(period)) - 1) + period.substr(YearDigits);
}

std::string ReferencePeriod(GrowthKind kind, const std::string& period, const std::string& basePeriod)
{
    if (IsAgainstBase(kind))
        return basePeriod;
    return kind == YearGrowth || kind == YearRate ? YearBefore(period) : QuarterBefore(period);
}

// A period without a figure has not fallen to nothing; but one that follows a period without a figure has grown by all of it.
std::string GrowthText(GrowthKind kind, const std::string& current, const std::string& reference)
{
    const bool isRate = RowOf(kind).isRate;
    if (current.empty() || (reference.empty() && (isRate || IsAgainstBase(kind))))
        return {};

    const double now = text::ToDouble(current), before = text::ToDouble(reference);
    if (!isRate) {
        const std::string difference = text::Fixed(now - before, 2);
        return difference == Zero ? std::string() : difference;
    }
    // This comes before the test for a zero reference: from 0 to 0 gives 0.00, while from 0 to 5
    // gives nothing.
    if (kind != FixedRate && now == 0)
        return Zero;
    if (kind == FixedRate ? before <= 0 : before == 0)
        return {};
    // From -10 to -20 this is (-20 + 10) / 10 * 100 = -100.00; divided by -10 itself it would be
    // 100.00.
    return text::Fixed((now - before) / std::abs(before) * 100, 2); // a loss that deepens has not grown
}
