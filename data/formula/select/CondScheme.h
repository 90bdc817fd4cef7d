#pragma once

// The conditions of condition screening, as they lie in a .cos file, and which instruments meet them.

#include "data/formula/indicators/FormulaRun.h"

#include <optional>

struct [[gnu::packed]] CondSchemeRecord
{
    char code[14]; // the formula's short name
    std::int32_t parameterCount;
    float values[MostParameters];
    std::int32_t slot;

    static CondSchemeRecord Make(const tag_INDEXINFO& formula, const ParameterValues& values, int slot);
    std::vector<float> GetValues() const;
    std::string Describe() const; // "MACD买入 (12,26,9) 日线"
    tag_INDEXINFO* FindFormula() const;
};
static_assert(sizeof(CondSchemeRecord) == 86);

struct CondScheme
{
    static constexpr size_t MostConditions = 30;

    std::vector<CondSchemeRecord> conditions;
    bool isAnyEnough = false;

    int Add(const CondSchemeRecord& condition);                           // adds it behind the last one of its period, and returns its row
    bool Follow(const tag_INDEXINFO& before, const tag_INDEXINFO& after); // a changed formula; false: no condition names it

    std::string Write() const;
    static std::optional<CondScheme> Read(std::string_view bytes); // nothing: damaged
};

class CCondSelector
{
public:
    struct Options
    {
        bool isAdjusted = true; // days and longer bars: nobody is asked about minutes, which always are
        bool asTrends = false;
        int firstDate = 0; // with dates, any bar between them may meet a condition; else the newest must
        int lastDate = 0;
    };
    CCondSelector(CondScheme scheme, Options options) : m_scheme(std::move(scheme)), m_options(options) {}

    bool IsHit(const CodeRecord& code);
    bool HasGivenUp() const { return m_hasGivenUp; } // a condition, because it would take too long: it counts as not met

private:
    std::optional<bool> Judge(const CondSchemeRecord& condition); // nothing: it takes no part

    CondScheme m_scheme;
    Options m_options;
    CFormulaOutput m_output;
    bool m_hasGivenUp = false;
};
