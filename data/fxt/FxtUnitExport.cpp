// Ways out of the chart: a table of text with every bar and the values of all lines; the formula of an indicator.

#include "data/bridge/QjSwap.h"
#include "data/formula/indicators/FormulaRun.h"
#include "data/fxt/FxtUnit.h"
#include "data/fxt/KlineBars.h"
#include "data/pages/UnitView.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/history/BarFiles.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/TradingTime.h"
#include "modules/formulacalc/CalcInterface.h"
#include "platform/base/Files.h"
#include "platform/base/Sheet.h"
#include "platform/base/SinglePrecision.h"
#include "platform/base/Text.h"

#include <algorithm>

namespace
{

// Of a formula, those with values.
std::vector<int> ListLines(const FxtSeries& series)
{
    // The heads and the cells both go through this list, so a head and its column stay in step. A
    // K-line series, a special series and one without info give an empty list.
    std::vector<int> lines;
    const bool isFormula = series.info && !series.IsKline() && series.kind != SpecialSeries;
    // The smaller of the two counts is the limit, because FormatCells uses the index on
    // series.lines as well as on info->lines.
    for (int line = 0; isFormula && line < std::min<int>(series.lineCount, std::ssize(series.lines)); ++line) {
        if (series.info->lines[line].HasValues())
            lines.push_back(line);
    }
    return lines;
}

// A K-line series adds nothing here, since its five heads are written by ExportText itself. Each
// head ends with a tab, as each cell does.
std::string FormatHeads(const FxtSeries& series, int period)
{
    std::string heads;
    for (const int line : ListLines(series)) {
        const std::string name = series.info->lines[line].GetName(GetParameterValues(*series.info, CalcInterface::SlotOfPeriod(period)));
        heads += text::Format("%5s.%-6s\t", series.name.c_str(), name.c_str());
    }
    return heads;
}

std::string FormatDate(const DayRecord& bar, bool hasTime)
{
    // Minute bars keep their date packed in dateWord, so it is unpacked before the digits are
    // split. 20240315 gives 03/15 and the time on a minute chart, but 2024/03/15 on the others.
    const int date = hasTime ? MinuteDateToInt(bar.dateWord) : bar.date;
    return hasTime ? text::Format(" %02d/%02d-%s\t", date / 100 % 100, date % 100, MinuteToHHMM(bar.minute).c_str())
                   : text::Format(" %04d/%02d/%02d\t", date / 10000, date / 100 % 100, date % 100);
}

std::string FormatCells(const FxtSeries& series, size_t place, int period, const CodeRecord* code)
{
    const int decimals = std::max(3, GetPriceDecimals(code)); // net values of funds have four
    if (series.IsKline()) {
        // Five tabs stand for the five cells left empty, so the columns behind them do not move to
        // the left.
        if (place >= series.bars.size() || IsGapBar(series.bars[place]))
            return "\t\t\t\t\t";
        const DayRecord bar = series.bars[place];
        return text::Format("%8.*f\t%8.*f\t%8.*f\t%8.*f\t%15.0f\t", decimals, +bar.open, decimals, +bar.high, decimals, +bar.low, decimals,
            +bar.close, GetBarVolume(code, bar, period));
    }
    // Indicator values get at least four decimals, prices at least three. A code with two decimals
    // shows 12.340 as its price and 12.3400 in an average.
    constexpr int mostInTitles = 4;
    std::string cells;
    for (const int line : ListLines(series)) {
        const std::vector<float>& values = series.lines[line];
        // The values of a line may end before the bars do, so the index is checked before the
        // value is read.
        const bool isMissing = place >= values.size() || IsNoValue(values[place]);
        cells += isMissing ? text::Format("%11s\t", " ")
                           : text::Format("%11.*f\t", std::max(decimals, mostInTitles), WithoutNoise(values[place]));
    }
    return cells;
}

} // namespace

// Text and sheet are the same file: spreadsheet programs split it at the tabs.
bool CFxtUnit::ExportText(std::string_view path, int)
{
    if (!Code)
        return false;
    std::vector<const FxtSeries*> all { m_layout.m_main.get() }; // first, as the heads say
    for (int pane = 0; pane < m_layout.m_paneCount; ++pane) {
        for (const FxtSeriesPtr& series : m_panes.GetSeries(pane)) {
            // The main series may turn up again among those of a pane. Comparing the pointers
            // keeps it from being written twice.
            if (std::ranges::find(all, series.get()) == all.end())
                all.push_back(series.get());
        }
    }
    // Main, overlay and MACD become main, MACD and overlay. The partition is stable, so the heads
    // below, taken from the same list, still match the cells of the indicators.
    std::ranges::stable_partition(all, [](const FxtSeries* series) { return !series->IsOverlay(); }); // their columns have no heads

    constexpr size_t titleIndent = 18;
    std::string table(titleIndent, ' ');
    table.append(text::Field(Code->name)).append(" (").append(text::Field(Code->code)).append(")\r\n\r\n");
    // The date and the five columns of the main series, with the widths that FormatCells uses for
    // a K-line.
    table += text::Format("%10s\t%8s\t%8s\t%8s\t%8s\t%15s\t", "时间", "开盘", "最高", "最低", "收盘", "成交量");
    for (const FxtSeries* series : all)
        table += FormatHeads(*series, m_bars.GetPeriod());
    table += "\r\n";

    for (size_t place = 0; place < m_bars.GetBars().size(); ++place) {
        table += FormatDate(m_bars.GetBars()[place], m_bars.IsMinutePeriod());
        // An overlay is another instrument, so its own record decides the decimals and the volume.
        // One place is used for all series, which makes the row number the only link between them.
        for (const FxtSeries* series : all)
            table += FormatCells(*series, place, m_bars.GetPeriod(), series->IsOverlay() ? RecordOf(series->codeIndex) : Code);
        table += "\r\n";
    }
    if (WriteTable(path, table))
        return true;
    // The error text is put together before the box opens, so it still belongs to the failed
    // write.
    ShowMessageBox(Host ? Host->m_hWnd : 0, "文件创建错误!\n" + files::LastErrorText(), MB_OK | MB_ICONWARNING);
    return false;
}

// ---- A formula for the user's contacts

void CFxtUnit::SendIndicator() const
{
    const FxtSeriesPtr series = GetMeantSeries();
    if (!series || !g_formulas)
        return;
    // This comes before series->info is used below for the file name, the kind and the number.
    if (series->kind == SpecialSeries) {
        ShowMessageBox(Host ? Host->m_hWnd : 0, "此指标公式不能发送!", MB_OK | MB_ICONWARNING);
        return;
    }
    const std::string folder = g_strUserPath + "tmp\\";
    const std::string path = files::SafePath(folder, series->info->code + ".tni"); // the name may have come with a received formula
    int kind = series->info->kind, number = series->info->number;
    // The order counts: a usable path, then the folder, then the export into it. If one of them
    // fails, nothing is sent and no message appears.
    if (path.empty() || !files::CreateFolder(folder) || !g_formulas->AutoImportExport(1, path, kind, number))
        return;
    // The record names the file by its path, so the export has to be complete before it is sent.
    QjSwapRecord record { .type = QjSwapRecord::Formula };
    text::SetField(record.path, path);
    SendQjSwapFile(record);
}
