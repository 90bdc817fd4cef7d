#pragma once

// The figures of an instrument that screening compares with a number.

#include "data/records/Records.h"

#include <optional>
#include <span>

// Scheme files keep these numbers.
enum CustomFieldId : std::int16_t {
    FieldTotalShares = 0,
    FieldFloatShares = 1,
    FieldMarketValue = 7,
    FieldFloatValue = 8,
    FieldNetAssetsPerShare = 24,
    FieldReservePerShare = 25,
    FieldUndistributedPerShare = 26,
    FieldEarningsPerShare = 27,
    FieldEquityRatio = 28,
    FieldReturnOnEquity = 33,
    FieldLast = 40,
    FieldHigh,
    FieldLow,
    FieldOpen,
    FieldPrevClose,
    FieldVolume,
    FieldAmount,
    FieldChange,
    FieldAmplitude,
    FieldPriceEarnings,
    FieldTurnover,
    FieldVolumeRatio,
    FieldListingDays = 60,
    FieldKdj,
    FieldRsi,
    FieldDmi,
    FieldWr,
    FieldVr,
};

enum CustomFieldGroup { FinanceFields, QuoteFields, OtherFields };

struct CustomField
{
    const char* name;
    std::int16_t id;
    CustomFieldGroup group;
    const char* unit;
    float FinanceFigures::*figure = nullptr; // of those that are taken as they stand
};

extern const std::span<const CustomField> CustomFieldTable; // group by group
const CustomField* FindCustomField(int id);                 // null

// An instrument's trading on one day: today's quote, or a bar.
struct FieldPrices
{
    float last = 0;
    float high = 0;
    float low = 0;
    float open = 0;
    float prevClose = 0;
    double lots = 0;
    float amount = 0;
    std::optional<float> volumeRatio;
    std::optional<float> turnover; // where it doesn't follow from the lots

    float GetLatestPrice() const; // before the first trade the previous close
};
FieldPrices GetLivePrices(const CodeRecord& code);

// Of the financial and the quote fields. Nothing where the instrument has no such figure.
std::optional<float> GetFieldValue(int id, const CodeRecord& code, const FieldPrices& prices);
std::optional<float> GetYearlyEarningsPerShare(const CodeRecord& code);
