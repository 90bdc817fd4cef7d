#include "modules/formulacalc/CalcInterface.h"

#include "modules/api/ModuleRequests.h"
#include "modules/formulacalc/BarSeries.h"
#include "modules/formulacalc/FormulaBook.h"
#include "modules/formulacalc/FormulaDlg.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <cmath>
#include <limits>

std::unique_ptr<CalcInterface> g_formulas;

namespace
{

constexpr int mostAskedFor = std::numeric_limits<std::int16_t>::max(); // the terminal's answers are counted in 16 bits
constexpr int askTrends = 100;
constexpr int lastMainMarket = 1; // of Shenzhen and Shanghai; the extended markets follow

// Places without a bar are filled with one byte, 0x7A or 0xF8, which makes wild prices.
bool IsGap(const CalcBarRecord& bar)
{
    constexpr float wild = 1e30f;
    for (float value : { bar.open, bar.high, bar.low, bar.close, bar.amount, bar.volume }) {
        if (!(std::fabs(value) < wild))
            return true;
    }
    return false;
}

// A signal is 1, whatever number the formula made of it.
void MakeSignals(float* line, int count)
{
    for (int i = 0; i < count; ++i)
        line[i] = IsNoValue(line[i]) ? NoValue : line[i] != 0 ? 1.0f : 0.0f;
}

} // namespace

CalcInterface::CalcInterface() : m_book(std::make_unique<CFormulaBook>()), m_bars(std::make_unique<formula::CBarSeries>())
{
    m_bars->getShares = [this](std::span<const int> dates) {
        std::vector<float> shares(dates.size() * 2);
        char code[32] = {};
        text::SetField(code, m_code);
        for (size_t at = 0; m_data && !m_code.empty() && at < dates.size(); at += mostAskedFor) {
            const auto count = static_cast<short>(std::min<size_t>(dates.size() - at, mostAskedFor));
            m_data(code, static_cast<short>(m_market), ModuleSharesAtDates, shares.data() + at * 2, count, {}, {},
                static_cast<unsigned char>(m_bars->adjustMode), reinterpret_cast<unsigned long>(dates.data() + at));
        }
        const double perUnit = getSharesPerUnit ? getSharesPerUnit(m_code, m_market) : 1;
        for (float& count : shares)
            count = static_cast<float>(count / perUnit);
        return shares;
    };
    m_bars->getUnitsPerLot = [this] { return getUnitsPerLot ? getUnitsPerLot(m_code, m_market) : 1.0; };
    m_book->getNamedNumbers = [this](int kind) { return getNamedNumbers ? getNamedNumbers(kind) : std::set<int>(); };
    m_book->onChanged = [this](const tag_INDEXINFO& before, const tag_INDEXINFO& after) { onChanged(before, after); };
}

CalcInterface::~CalcInterface() { SaveParameters(); }

void CalcInterface::KeepParameters(int kind, int number) { m_book->KeepParameters(kind, number); }

bool CalcInterface::SaveParameters() const { return GetIndexNum(IndicatorFormula) == 0 || m_book->SaveParameters(); }

bool CalcInterface::Init(std::string_view installFolder, std::string_view userFolder, std::string_view, std::string_view)
{
    return m_book->Load(installFolder, userFolder);
}

void CalcInterface::RegisterCallBackFunc(ModuleDataCallback data, ModuleCommandCallback, ModuleQueryCallback) { m_data = data; }

int CalcInterface::GetIndexNum(int kind) const { return m_book->GetCount(kind); }

std::vector<int> CalcInterface::GetIndexNumbers(int kind) const
{
    std::vector<int> numbers;
    for (int number = 0; number < GetIndexNum(kind); ++number) {
        if (GetIndexInfo(kind, number))
            numbers.push_back(number);
    }
    return numbers;
}

int CalcInterface::GetIndexNo(int kind, std::string_view code) const { return m_book->Find(kind, code); }
tag_INDEXINFO* CalcInterface::GetIndexInfo(int kind, int number) const { return m_book->Get(kind, number); }
tag_INDEXINFO* CalcInterface::GetIndexInfo(int kind, std::string_view code) const { return m_book->Get(kind, m_book->Find(kind, code)); }
std::string CalcInterface::GetText(int kind, int number) const { return m_book->GetText(kind, number).text; }

tag_INDEXINFO* CalcInterface::operator[](int kind) const { return m_book->GetFirst(kind); }

int CalcInterface::GetTypeNum() const { return static_cast<int>(m_book->GetGroups(IndicatorFormula).size()); }

const char* CalcInterface::GetTypeName(int group) const
{
    return group >= 0 && group < GetTypeNum() ? m_book->GetGroups(IndicatorFormula)[group].c_str() : "";
}

int CalcInterface::GetTreeInfo(FormulaTreeRecord* records, int kind, int) const
{
    if (kind != IndicatorFormula && kind != ConditionFormula)
        return 0;
    const std::vector<std::string>& groups = m_book->GetGroups(kind);
    for (size_t i = 0; records && i < groups.size(); ++i) {
        records[i].id = static_cast<std::int32_t>(i);
        records[i].parent = kind;
        text::SetField(records[i].name, groups[i]);
    }
    return static_cast<int>(groups.size());
}

int CalcInterface::SlotOfPeriod(int period)
{
    return period == 7 ? 0 : period >= 0 && period < 7 ? period + 1 : period < FormulaSlots && period > 0 ? period : DaySlot;
}

int CalcInterface::TakeBars(const char* code, int market, int period, std::span<const CalcBarRecord> bars)
{
    m_code = code ? code : "";
    m_market = market;
    m_bars->hasIssues = market <= lastMainMarket; // futures have their settlement price there
    m_slot = SlotOfPeriod(period);
    ++m_inputSerial;
    m_barsWithGaps.clear();
    if (std::ranges::none_of(bars, IsGap)) {
        m_bars->Set(bars);
        return m_bars->GetCount();
    }
    std::vector<CalcBarRecord> held;
    for (const CalcBarRecord& bar : bars) {
        m_barsWithGaps.push_back(bar);
        if (IsGap(bar))
            m_barsWithGaps.back().close = NoValue;
        else
            held.push_back(bar);
    }
    m_bars->Set(held);
    return static_cast<int>(m_barsWithGaps.size());
}

int CalcInterface::InputData(const char* code, int market, int period, const CalcBarRecord* bars, int count, int adjust, int)
{
    m_bars->adjustMode = adjust;
    return TakeBars(code, market, period, { bars, static_cast<size_t>(bars ? std::max(count, 0) : 0) });
}

int CalcInterface::InputDataInfo(const char* code, int market, int period, int count, int adjust, int flags)
{
    return AskForBars(code, market, period, count, {}, {}, adjust, flags);
}

int CalcInterface::InputDataInfo(const char* code, int market, int period, tag_NTime from, tag_NTime to, int adjust, int flags)
{
    return AskForBars(code, market, period, -1, from, to, adjust, flags);
}

int CalcInterface::AskForBars(const char* code, int market, int period, int count, tag_NTime from, tag_NTime to, int adjust, int flags)
{
    m_bars->adjustMode = adjust != 0;
    char asked[32] = {};
    text::SetField(asked, code ? code : "");
    const auto ask = [&](CalcBarRecord* records, int room) {
        const unsigned long trends = flags == askTrends ? askTrends : 0;
        return m_data ? m_data(asked, static_cast<short>(market), static_cast<short>(period), records, static_cast<short>(room), from, to,
                   static_cast<unsigned char>(adjust != 0), trends)
                      : 0;
    };
    const long held = std::min<long>(ask(nullptr, -1), mostAskedFor);
    std::vector<CalcBarRecord> records(static_cast<size_t>(std::max(count < 0 ? held : std::min<long>(count, held), 0l)));
    const long read = records.empty() ? 0 : ask(records.data(), static_cast<int>(records.size()));
    records.resize(static_cast<size_t>(std::clamp<long>(read, 0, static_cast<long>(records.size()))));
    return TakeBars(asked, market, period, records);
}

std::span<const CalcBarRecord> CalcInterface::GetBars() const
{
    return m_barsWithGaps.empty() ? m_bars->GetBars() : std::span<const CalcBarRecord>(m_barsWithGaps);
}

void CalcInterface::Allocfloat(std::vector<float>& line, int bars)
{
    line.assign(static_cast<size_t>(std::max(bars, 0)) * BlocksOfLine + 1, NoValue);
}

bool CalcInterface::RunAroundGaps(const formula::CFormula& formula, std::span<const double> parameters, std::span<float* const> lines) const
{
    const size_t held = static_cast<size_t>(m_bars->GetCount());
    const size_t count = m_barsWithGaps.size();
    std::vector<std::vector<float>> dense(std::min(lines.size(), formula.outputs.size()));
    std::vector<float*> places(dense.size());
    for (size_t i = 0; i < dense.size(); ++i) {
        if (lines[i]) {
            Allocfloat(dense[i], m_bars->GetCount());
            places[i] = dense[i].data();
        }
    }
    const bool isDone = formula.Run(*m_bars, parameters, places);
    for (size_t i = 0; i < dense.size(); ++i) {
        if (!lines[i])
            continue;
        for (size_t block = 0; block < formula.outputs[i].nodes.size(); ++block) {
            const float* from = places[i] + block * held;
            for (size_t bar = 0; bar < count; ++bar)
                lines[i][block * count + bar] = IsNoValue(m_barsWithGaps[bar].close) ? NoValue : *from++;
        }
        if (formula.outputs[i].style == CurveLine)
            lines[i][BlocksOfLine * count] = places[i][BlocksOfLine * held];
    }
    return isDone;
}

int CalcInterface::Calc(int kind, int number, std::span<float* const> lines) const
{
    const formula::CFormula* compiled = m_book->GetCompiled(kind, number);
    const int count = static_cast<int>(GetBars().size());
    if (!compiled || count == 0)
        return -1;
    const tag_INDEXINFO& info = *m_book->Get(kind, number);
    double parameters[std::size(info.parameters)];
    for (int i = 0; i < info.parameterCount; ++i)
        parameters[i] = static_cast<double>(info.parameters[i].values[m_slot]);
    const std::span<const double> values(parameters, static_cast<size_t>(info.parameterCount));
    if (!(m_barsWithGaps.empty() ? compiled->Run(*m_bars, values, lines) : RunAroundGaps(*compiled, values, lines)))
        return -1;
    for (size_t i = 0; kind != IndicatorFormula && i < std::min(lines.size(), compiled->outputs.size()); ++i) {
        if (lines[i] && compiled->outputs[i].command == 0)
            MakeSignals(lines[i], count);
    }
    return 0;
}

int CalcInterface::PopupDlg(int kind, int number, int slot)
{
    if (kind < 0 || kind >= FormulaKinds)
        return 0;
    CFormulaDlg dialog(*m_book, kind, number, slot, CWnd::GetActiveWindow());
    dialog.DoModal();
    return dialog.IsChanged();
}

int CalcInterface::AutoImportExport(int direction, std::string_view path, int& kind, int& number)
{
    if (direction == 1)
        return m_book->Get(kind, number) && files::Replace(path, WriteFormulas({ m_book->GetText(kind, number) }));
    const FormulaImport result = direction == 0 ? ImportFormulas(path, {}) : FormulaImport();
    if (result.number < 0 || !result.isWritten)
        return 0;
    kind = result.kind;
    number = result.number;
    return 1;
}

FormulaImport CalcInterface::ImportFormulas(std::string_view path, const FormulaDoubleRule& rule)
{
    int misnamed = 0;
    FormulaImport result = m_book->Import(ReadFormulas(files::Read(path, MaximumFormulaFile).value_or(""), &misnamed), rule);
    result.misnamed = misnamed;
    return result;
}

int CalcInterface::ExportOwnFormulas(std::string_view path) const
{
    const std::vector<FormulaText> own = m_book->GetOwn();
    return files::Replace(path, WriteFormulas(own)) ? static_cast<int>(own.size()) : -1;
}
