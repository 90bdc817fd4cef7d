#include "data/pages/ChartRouting.h"

#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/pages/unit/ChartUnit.h"
#include "data/pages/unit/UnitTypes.h"
#include "data/quote/QuoteProtocol.h"

#include <algorithm>

namespace
{

// What a command gives its message as wParam.
enum class Sends { Zero, One, Offset, OffsetFromOne, Command };

struct ChartCommand
{
    int first;
    int last;
    std::uint32_t kline; // 0: not for this kind of chart
    std::uint32_t intraday;
    Sends wParam = Sends::Zero;
};
constexpr ChartCommand chartCommands[] = {
    { CommandRemoveOverlays, CommandRemoveOverlays, WM_UNIT_DELOVERLAY, WM_UNIT_DELOVERLAY },
    { CommandRangeStatistics, CommandRangeStatistics, WM_UNIT_RANGESTAT, WM_ZST_RANGESTAT, Sends::One },
    { CommandFirstPaneCount, CommandLastPaneCount, WM_UNIT_WINDOWS, 0, Sends::OffsetFromOne },
    { CommandFirstAxis, CommandLastAxis, WM_UNIT_SETAXIS, 0, Sends::Offset },
    { CommandTradeSystems, CommandColorKlines, WM_UNIT_INDEXCMD, 0, Sends::Command },
    { CommandClearSignals, CommandClearSignals, WM_UNIT_CLEARSIGNALS, 0 },
    { CommandIndicatorParameters, CommandIndicatorParameters, WM_UNIT_INDEXPARAM, WM_UNIT_INDEXPARAM },
    { CommandIndicatorUsage, CommandIndicatorUsage, WM_UNIT_FORMULANOTE, WM_UNIT_FORMULANOTE },
    { CommandInfoMines, CommandInfoMines, WM_UNIT_INFOMINE, WM_UNIT_INFOMINE },
    { CommandChooseOverlay, CommandChooseOverlay, WM_UNIT_OVERLAYPICK, WM_UNIT_OVERLAYPICK },
    { CommandHistoryRecall, CommandHistoryRecall, WM_UNIT_HISTRECALL, 0, Sends::One },
    { CommandSendIndicator, CommandSendIndicator, WM_UNIT_SENDINDEX, 0 },
    { CommandReplaceMainIndicator, CommandAddMainIndicator, WM_UNIT_INDEXCMD, 0, Sends::Command },
    { CommandRemoveIndicator, CommandRemoveIndicator, WM_UNIT_DELINDEX, 0 },
    { CommandEditFormula, CommandEditFormula, WM_UNIT_EDITFORMULA, WM_UNIT_EDITFORMULA },
    { CommandSelectionStatistics, CommandSelectionStatistics, WM_UNIT_RANGESTAT, WM_ZST_RANGESTAT },
    { CommandShapeMatch, CommandShapeMatch, WM_UNIT_SHAPEPICK, 0 },
    { CommandRemoveSelected, CommandRemoveSelected, WM_UNIT_INDEXCMD3, 0 },
    { CommandPickIndicator2, CommandPickIndicator2, WM_UNIT_INDEXCMD2, 0 },
    { CommandPickIndicator, CommandPickIndicator, WM_UNIT_PICKINDEX, 0 },
    { CommandFirstCommonIndicator, CommandReplacePaneIndicator, WM_UNIT_INDEXMENU, 0, Sends::Command },
    { CommandSaveTemplate, CommandSaveTemplate, WM_UNIT_SAVETEMPLATE, 0 },
    { CommandChooseIntradayMainIndicator, CommandChooseIntradayMainIndicator, 0, WM_UNIT_ZSTMAININDEX },
    { CommandRemoveIntradayMainIndicator, CommandRemoveIntradayMainIndicator, 0, WM_UNIT_ZSTDELINDEX },
    { CommandChooseIntradayIndicator, CommandChooseIntradayIndicator, 0, WM_UNIT_ZSTPICKINDEX },
    { CommandFirstIntradayIndicator, CommandLastIntradayIndicator, 0, WM_UNIT_ZSTINDEX, Sends::Offset },
};

const ChartCommand* FindChartCommand(int id)
{
    for (const ChartCommand& command : chartCommands) {
        if (id >= command.first && id <= command.last)
            return &command;
    }
    return nullptr;
}

WPARAM ParameterOf(const ChartCommand& command, int id)
{
    switch (command.wParam) {
    case Sends::Zero: return 0;
    case Sends::One: return 1;
    case Sends::Offset: return static_cast<WPARAM>(id - command.first);
    case Sends::OffsetFromOne: return static_cast<WPARAM>(id - command.first + 1);
    case Sends::Command: return static_cast<WPARAM>(id);
    }
    return 0;
}

} // namespace

bool IsChartCommand(int id) { return FindChartCommand(id) != nullptr; }

ChartMessage GetChartMessage(int id, const CUnit* unit, int unitType)
{
    const ChartCommand* command = FindChartCommand(id);
    if (!command || !unit)
        return {};
    const std::uint32_t message = unitType == FXT_UNIT ? command->kline : unitType == ZST_UNIT ? command->intraday : 0;
    const auto* chart = dynamic_cast<const ChartUnit*>(unit);
    if (chart && !chart->TakesCommand(message))
        return {};
    return { message, ParameterOf(*command, id) };
}

bool OnChartCommand(int id, CUnit* unit, int unitType, CCmdUI* ui)
{
    if (!IsChartCommand(id))
        return false;
    const auto [message, wParam] = GetChartMessage(id, unit, unitType);
    if (ui) {
        const auto* chart = dynamic_cast<const ChartUnit*>(unit);
        ui->Enable(message != 0);
        if (const std::optional<WPARAM> chosen = message && chart ? chart->GetChoice(message) : std::nullopt)
            ui->SetCheck(*chosen == wParam);
    } else if (message) {
        if (message == WM_UNIT_SETAXIS)
            g_charts.klineAxis = static_cast<int>(wParam); // the next chart begins with it
        unit->ProcessMsg(message, wParam, 0);
    }
    return true;
}

MultiDay& GetDayChoice(const CUnit& chart) { return chart.IsPastDay() ? g_charts.past : g_charts.today; }

void ShowEarlierDays(CUnit& chart, int days)
{
    GetDayChoice(chart) = { days > 0, std::max(1, days) };
    chart.ProcessMsg(WM_UNIT_DAYSCHANGED, 0, 0);
}

void UpdateDayCountCommand(const MultiDay& choice, CCmdUI* ui)
{
    ui->SetCheck(ui->m_nID - CommandFirstDayCount == (choice.isOn ? choice.days : 0));
}

ReplyTarget FindReplyTarget(std::uint16_t requestId, int channel)
{
    const ReplyHeader header = g_replies[channel].header;
    ReplyTarget target;
    if (header.requestId == requestId)
        UnpackReplyTag(header.routingTag, &target.slot, &target.sub);
    return target;
}
