#pragma once

// The formula engine: all formulas of the installation and of the user, and what they give for an instrument's bars.
// One object from start-up to exit, used in the window thread alone. Per instrument: one input call, then for each formula
// GetIndexInfo, Allocfloat, Calc, reading.

#include "modules/formulacalc/CalcRecords.h"
#include "modules/formulacalc/FormulaImport.h"
#include "modules/formulacalc/IndexInfo.h"

#include <functional>
#include <memory>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <vector>

struct [[gnu::packed]] FormulaTreeRecord
{
    std::int32_t id;     // its low byte is the group of the formulas below
    std::int32_t parent; // 0 at the top of indicators, 1 at the top of conditions
    char name[36];
};
static_assert(sizeof(FormulaTreeRecord) == 44);

class CFormulaBook;
namespace formula
{
class CBarSeries;
class CFormula;
}

class CalcInterface
{
public:
    CalcInterface();
    ~CalcInterface();
    CalcInterface(const CalcInterface&) = delete;
    CalcInterface& operator=(const CalcInterface&) = delete;

    // Loads all formulas; false when there is none.
    bool Init(std::string_view installFolder, std::string_view userFolder, std::string_view iniFile, std::string_view spare = {});
    void RegisterCallBackFunc(ModuleDataCallback data, ModuleCommandCallback command, ModuleQueryCallback query);
    // Of a bar's volume; without them 1. CAPITAL counts as VOL does, so that one by the other is the turnover.
    std::function<double(std::string_view code, int market)> getUnitsPerLot, getSharesPerUnit;

    std::function<std::set<int>(int kind)> getNamedNumbers; // that the user's schemes keep: none of these goes to another formula

    // Numbers run from 0 to GetIndexNum - 1, and a formula never changes its own. Some are free or belong to deleted formulas: there
    // GetIndexInfo gives null, so lists go over GetIndexNumbers and keep the number in each row.
    int GetIndexNum(int kind) const;
    std::vector<int> GetIndexNumbers(int kind) const;        // of the formulas that there are, rising
    int GetIndexNo(int kind, std::string_view code) const;   // -1: unknown
    tag_INDEXINFO* GetIndexInfo(int kind, int number) const; // records never move; null where there is none
    tag_INDEXINFO* GetIndexInfo(int kind, std::string_view code) const;
    std::string GetText(int kind, int number) const;
    tag_INDEXINFO* operator[](int kind) const; // the kind's first record, the others behind it, also free and deleted ones

    int GetTypeNum() const; // groups of indicators
    const char* GetTypeName(int group) const;
    int GetTreeInfo(FormulaTreeRecord* records, int kind, int spare = -1) const; // how many; null asks for the count alone

    // The bars to compute with; one that is no bar (a day without trade under another instrument's) stays without values and
    // counts in no window. Periods are the engine's: 0 to 3 are 5, 15, 30 and 60 minutes, 4 days, 5 weeks, 6 months, 7 one minute,
    // 8 and 9 several minutes and days, 10 quarters, 11 years. The answer is the number of bars held, below 1 without any.
    int InputData(const char* code, int market, int period, const CalcBarRecord* bars, int count, int adjust, int spare = 0);
    int InputDataInfo(
        const char* code, int market, int period, int count, int adjust, int flags); // -1: all bars; flags 100: as runs of trends
    int InputDataInfo(const char* code, int market, int period, tag_NTime from, tag_NTime to, int adjust, int flags);
    std::span<const CalcBarRecord> GetBars() const;
    int GetInputSerial() const { return m_inputSerial; } // another one after each input: whether the bars are still one's own
    static int SlotOfPeriod(int period);                 // where the parameters' values for an engine period lie

    // Room for a line: 6n + 1 numbers, all missing.
    static void Allocfloat(std::vector<float>& line, int bars);
    static void Freefloat(std::vector<float>& line) { line = std::vector<float>(); } // gives the room back

    // Line i of the formula goes into lines[i]: a value for each bar, oldest first. Null pointers are left out. A line of style 0 has
    // the number of its drawing command at 6n, 0 for a curve, and the command's arguments in blocks of n. 0: done, -1: failed.
    int Calc(int kind, int number, std::span<float* const> lines) const;

    // The formula window. Not 0: something changed, compute and paint again.
    int PopupDlg(int kind, int number, int slot);

    // Values that were written into a record are gone with the next start, unless they are kept: they are the user's own then.
    void KeepParameters(int kind, int number);
    bool SaveParameters() const; // those that are kept; false when the disk refuses

    // Told when a formula of the user's own got another name or other parameters, or belongs over the prices or not any more.
    std::function<void(const tag_INDEXINFO& before, const tag_INDEXINFO& after)> onChanged = [](auto&, auto&) {};

    // 1 writes a formula into a file, 0 takes over what is in one and answers its kind and number. 0: failed.
    int AutoImportExport(int direction, std::string_view path, int& kind, int& number);
    FormulaImport ImportFormulas(std::string_view path, const FormulaDoubleRule& rule);
    int ExportOwnFormulas(std::string_view path) const; // how many; -1: the disk refuses

private:
    int AskForBars(const char* code, int market, int period, int count, tag_NTime from, tag_NTime to, int adjust, int flags);
    int TakeBars(const char* code, int market, int period, std::span<const CalcBarRecord> bars);
    bool RunAroundGaps(const formula::CFormula& formula, std::span<const double> parameters, std::span<float* const> lines) const;

    std::unique_ptr<CFormulaBook> m_book;
    std::unique_ptr<formula::CBarSeries> m_bars; // without the gaps
    std::vector<CalcBarRecord> m_barsWithGaps;   // as they came in; empty when there are no gaps
    ModuleDataCallback m_data = nullptr;
    std::string m_code;
    int m_market = 0;
    int m_slot = 5;
    int m_inputSerial = 0;
};

// The program's engine; null until it was started.
extern std::unique_ptr<CalcInterface> g_formulas;
