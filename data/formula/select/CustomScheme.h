#pragma once

// The conditions of custom screening, as they lie in a .cus file, and which instruments meet them.

#include "data/formula/indicators/FormulaRun.h"
#include "data/formula/select/CustomFields.h"

#include <map>

enum CustomComparison { IsAbove, IsEqual, IsBelow };

struct [[gnu::packed]] CustomCondRecord
{
    std::int16_t field;
    std::int32_t comparison;
    float value;
    char text[50]; // "现价 > 10.00元"

    static CustomCondRecord Make(const CustomField& field, int comparison, float value);
};
static_assert(sizeof(CustomCondRecord) == 60);

struct CustomScheme
{
    static constexpr size_t MostConditions = 50;

    std::vector<CustomCondRecord> conditions;
    bool isAnyEnough = false;

    bool NeedsBars() const; // for an indicator
    std::string Write() const;
    static std::optional<CustomScheme> Read(std::string_view bytes); // nothing: damaged
};

class CCustomSelector
{
public:
    CCustomSelector(CustomScheme scheme, bool isAdjusted);

    bool IsHit(const CodeRecord& code);

private:
    bool EvaluateCondition(const CustomCondRecord& condition, const CodeRecord& code);
    std::optional<float> GetValue(int field, const CodeRecord& code);
    std::optional<float> GetIndicatorValue(const CodeRecord& code, const char* shortName, int line);

    CustomScheme m_scheme;
    bool m_isAdjusted;
    bool m_areBarsLoaded = false;                        // of the instrument that is being judged
    std::map<std::string, ParameterValues> m_parameters; // of the indicators, as they stood at the start
    CFormulaOutput m_output;
};
