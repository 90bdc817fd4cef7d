/*
 * Keeps the fixed table of drawing tools and turns the fields of a drawn line into words for the
 * dialogs. Lookups by id end in FindDrawTool, while the tool bar walks the same table in its order
 * through GetDrawTools. The formatting functions read just the record they are given, and the two
 * colour functions also depend on the current colour scheme.
 */
#include "data/charts/lines/DrawTool.h"

#include "data/controls/ColorScheme.h"
#include "data/records/HistoryRecords.h"
#include "data/records/MinuteDate.h"
#include "data/store/NumberText.h"
#include "data/store/table/TradingTime.h"
#include "platform/base/Text.h"

#include <algorithm>

namespace
{

constexpr const char* unknown = "无法识别";

// By families, in the order of the tool bar.
constexpr DrawTool tools[] = {
    { DrawToolSegment, 2, 2, "线段", "线段" },
    { DrawToolLine, 2, 2, "直线", "直线" },
    { DrawToolRay, 2, 2, "射线", "射线" },
    { DrawToolArrow, 2, 2, "箭头", "箭头" },
    { DrawToolHorizontal, 1, 1, "水平线", "水平线" },
    { DrawToolVertical, 1, 1, "垂直线", "垂直线" },
    { DrawToolPriceLabel, 1, 1, "标价线", "标价线" },
    { DrawToolPriceChannel, 3, 3, "价格通道线", "价格通道线" },
    { DrawToolParallelLines, 3, 3, "平行直线", "平行直线" },
    { DrawToolParallelRays, 3, 3, "平行射线", "平行射线" },
    { DrawToolGoldenSection, 2, 2, "黄金分割", "黄金分割" },
    { DrawToolPercentages, 2, 2, "百分比线", "百分比线" },
    { DrawToolWaveBands, 2, 2, "波段线", "波段线" },
    { DrawToolGoldenLevels, 2, 2, "黄金价位线", "黄金价位线" },
    { DrawToolGoldenTargets, 3, 3, "黄金目标线", "黄金目标线" },
    { DrawToolRegressionLine, 2, 2, "线形回归线", "线性回归" },
    { DrawToolRegressionBand, 2, 2, "线形回归带", "线性回归带" },
    { DrawToolExtendedRegressionBand, 2, 2, "延长线形回归带", "延长回归带" },
    { DrawToolCycles, 2, 2, "周期线", "周期线" },
    { DrawToolFibonacciTimes, 2, 2, "费波拉契线", "费波拉契线" },
    { DrawToolGannTimes, 2, 2, "江恩时间序列", "江恩时间线" },
    { DrawToolSpeedLines, 2, 2, "阻速线", "阻速线" },
    { DrawToolGannFan, 2, 2, "江恩角度线", "江恩角度线" },
    { DrawToolRectangle, 2, 2, "矩形", "矩形" },
    { DrawToolArc, 2, 2, "圆弧线", "圆弧线" },
    { DrawToolCircle, 2, 2, "圆", "圆" },
    { DrawToolCircumcircle, 3, 3, "外接圆", "外接圆" },
    { DrawToolUpMark, 2, 1, "涨标记", "涨标记" },
    { DrawToolDownMark, 2, 1, "跌标记", "跌标记" },
    { DrawToolText, 1, 1, "文字注释", "文字注释" },
    { DrawToolPinnedText, 1, 1, "定点文字注释", "定点文字" },
    { DrawToolMeasure, 2, 2, "测量距离", unknown }, // never kept
};

// Masking drops the top byte, so that the comparison sees the plain colour alone. An exact match
// is replaced, and just on a light background: white becomes the scheme's text colour there, while
// RGB(255, 255, 254) stays as it is.
COLORREF ReplaceOnLightGround(COLORREF own, COLORREF pale, int word)
{
    own &= RGB(255, 255, 255);
    return own == pale && !IsDarkColor(g_scheme[SchemeBackground]) ? g_scheme[word] : own;
}

} // namespace

std::span<const DrawTool> GetDrawTools() { return tools; }

COLORREF GetNoteColor(COLORREF own) { return ReplaceOnLightGround(own, RGB(255, 255, 255), SchemeText); }
COLORREF GetStrokeColor(COLORREF own) { return ReplaceOnLightGround(own, RGB(255, 255, 0), SchemeDrawing); }

// The reference points to static data and stays valid for the whole run. Callers recognise an
// unknown id by its zero points or anchors, not by a null.
const DrawTool& FindDrawTool(int id)
{
    static constexpr DrawTool none { 0, 0, 0, unknown, unknown };
    const DrawTool* found = std::ranges::find(tools, id, &DrawTool::id);
    return found == std::end(tools) ? none : *found;
}

// A code that doesn't fit the first field goes on in the second, as MakeLine splits it, so both
// are joined again here.
std::string GetLineCode(const DrawLineRecord& line)
{
    return std::string(text::Field(line.code)) + std::string(text::Field(line.codeTail));
}

std::string FormatLineInstrument(const DrawLineRecord& line)
{
    // Market 2 and negative ones have no prefix; for them the code is left out too and the result
    // is the word for unknown.
    constexpr int firstExtended = 3;
    const char* market = line.market == 0 ? "SZ" : line.market == 1 ? "SH" : line.market >= firstExtended ? "DS" : nullptr;
    return market ? market + GetLineCode(line) : unknown;
}

std::string FormatLineIndicator(const DrawLineRecord& line)
{
    const std::string_view name = text::Field(line.indicator);
    if (text::EqualNoCase(name, KlinePaneName))
        return "STANDK(K线)";
    return text::EqualNoCase(name, IntradayPaneName) ? "ZST_PX(分时价线)" : std::string(name);
}

std::string FormatLinePeriod(const DrawLineRecord& line)
{
    return line.period == IntradayLinePeriod ? "分时走势" : GetPeriodName(line.period, unknown);
}

// Shows two or three decimals whatever the record says: 0 gives 2 and 4 gives 3.
// CDrawToolDlg::OnOK compares typed text with this result to find out whether a value was edited.
std::string FormatLineValue(const DrawLineRecord& line, double value) { return FormatDecimals(value, line.decimals > 2 ? 3 : 2); }

std::string FormatAnchorTime(const DrawLineRecord& line, int k)
{
    const int time = line.GetAnchor(k).time;
    if (!IsValidPeriod(line.period) || line.period == PeriodDay || IsLongPeriod(line.period))
        return std::to_string(time);
    // Within a day, the low 16 bits hold the date and the bits above them the minute. A time of
    // 37355621 is 570 * 65536 + 101, so 101 goes to GetMonthDay and 570 to MinuteToHHMM.
    return text::Format("%04d/%s", GetMonthDay(static_cast<std::uint16_t>(time)), MinuteToHHMM(time >> 16).c_str());
}
