#pragma once

// The drawing tools, and how a drawn line is told in words.

#include "data/ids/DrawTools.h"
#include "data/records/DrawLineRecord.h"
#include "platform/base/Types.h"

#include <span>
#include <string>

struct DrawTool
{
    int id;
    int points;        // that the hand places
    int anchors;       // that are kept
    const char* name;  // on the tool bar
    const char* label; // in dialogs
};

std::span<const DrawTool> GetDrawTools();
const DrawTool& FindDrawTool(int id); // an unknown one has no points
inline int GetToolPointCount(int id) { return FindDrawTool(id).points; }

constexpr bool IsTextTool(int id) { return id == DrawToolText || id == DrawToolPinnedText; }
constexpr bool IsRegressionTool(int id) { return id >= DrawToolRegressionBand && id <= DrawToolRegressionLine; }
constexpr bool IsTimeTool(int id) { return id == DrawToolCycles || id == DrawToolFibonacciTimes || id == DrawToolGannTimes; }

// How a note or a line of this colour is painted. The white and the yellow that new ones begin with can't be seen on a light
// ground.
COLORREF GetNoteColor(COLORREF own);
COLORREF GetStrokeColor(COLORREF own);

constexpr int SmallestNoteSize = 1, LargestNoteSize = 50;
constexpr int LongestNote = 180;
constexpr int PenWidths = 10, PenStyles = 5;

std::string GetLineCode(const DrawLineRecord& line);
std::string FormatLineInstrument(const DrawLineRecord& line); // "SZ000001"
std::string FormatLineIndicator(const DrawLineRecord& line);
std::string FormatLinePeriod(const DrawLineRecord& line);
std::string FormatLineValue(const DrawLineRecord& line, double value); // with its decimals
std::string FormatAnchorTime(const DrawLineRecord& line, int k);
