#pragma once

// A cell of a report: what it shows, and what it writes into a file.

#include "data/grids/GridRow.h"

#include <optional>

struct TableCell
{
    GridCell shown;
    std::string exported;
    std::optional<GridCell> lower;     // a second line
    const CodeRecord* named = nullptr; // its mark follows the text
    bool isCode = false;
};

// A value of NoCellValue shows dashes and is not exported.
TableCell MakeTextCell(std::string text, COLORREF color, bool isLeft = true);
TableCell MakeCodeCell(std::string code);
TableCell MakeNameCell(const CodeRecord& code, int category); // in the colour of its first block
TableCell MakeNumberCell(double value, int decimals, COLORREF color, bool withPercent = false);
TableCell MakeSignedCell(double value, int decimals, bool withPercent = false); // red above 0, green below
TableCell MakeVolumeCell(double volume);
TableCell MakeAmountCell(double amount);
