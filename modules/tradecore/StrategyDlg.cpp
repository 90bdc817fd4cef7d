/*
 * Keeps the strategy settings in an ini file and exchanges them with the controls of a dialog. Two
 * tables tie each field to its key and its control, so Read, Write and DoDataExchange walk the
 * same rows and a new setting needs one more row, not three more statements.
 */
#include "modules/tradecore/StrategyDlg.h"

#include "platform/base/Ini.h"
#include "platform/base/Text.h"

namespace
{

constexpr char section[] = "Strategy";
constexpr double mostPercent = 99;

template <typename Value>
struct Choice
{
    const char* key;
    int control;
    Value PaperStrategy::*value;
};
constexpr Choice<bool> switches[] = {
    { "FollowBuys", 101, &PaperStrategy::followsBuys }, { "FollowSells", 103, &PaperStrategy::followsSells }, { "Stops", 105, &PaperStrategy::hasStops },
};
constexpr Choice<double> percentages[] = {
    { "Markup", 102, &PaperStrategy::markup }, { "Markdown", 104, &PaperStrategy::markdown }, { "Loss", 106, &PaperStrategy::loss }, { "Profit", 107, &PaperStrategy::profit },
};

} // namespace

void PaperStrategy::Read(const std::string& file)
{
    for (const auto& choice : switches)
        this->*choice.value = ini::GetInt(file, section, choice.key) != 0;
    for (const auto& choice : percentages) {
        // A missing key reads as "-1", which the range check refuses, so the field keeps the value
        // it had before. A stored 120 is passed over in the same way.
        if (const double kept = text::ToDouble(ini::GetText(file, section, choice.key, "-1")); kept >= 0 && kept <= mostPercent)
            this->*choice.value = kept;
    }
}

void PaperStrategy::Write(const std::string& file) const
{
    for (const auto& choice : switches)
        ini::SetInt(file, section, choice.key, this->*choice.value);
    for (const auto& choice : percentages)
        ini::SetText(file, section, choice.key, text::Format("%g", this->*choice.value));
}

void CStrategyDlg::DoDataExchange(CDataExchange* exchange)
{
    for (const auto& choice : switches)
        DDX_Check(exchange, choice.control, strategy.*choice.value);
    for (const auto& choice : percentages) {
        DDX_Text(exchange, choice.control, strategy.*choice.value);
        // The same limits as in Read, so a value accepted here is accepted again when the file is
        // read.
        DDV_MinMaxDouble(exchange, strategy.*choice.value, 0, mostPercent);
    }
}
