#pragma once

// One instrument with all that a row of a quote grid shows of it, and its cells: texts, colours, numbers to sort by.

#include "data/ids/GridColumnIds.h"
#include "data/pages/RowList.h"
#include "data/records/Records.h"
#include "data/store/table/Instruments.h"
#include "platform/base/Types.h"

#include <functional>
#include <string>

// Marks a value that isn't there: shown as "--", sorted behind all others in both directions.
constexpr double NoCellValue = 7654321;
inline bool HasValue(double value) { return value < NoCellValue - 0.5 || value > NoCellValue + 0.5; } // false for what is no number

// What all rows of a grid are compared with.
struct GridSurroundings
{
    double indexChange[2] = {}; // change ratio of the Shenzhen and Shanghai index
    bool withDays = false;      // the columns over many days
    bool isOfFutures = false;   // its column of earnings is titled and filled with open contracts
    int category = 0;
    int signalDate = 0;
};

struct GridRow
{
    int stock = -1;
    const CodeRecord* code = nullptr;
    QuoteRecord quote;
    DsQuoteExtraRecord extended;
    const CodeExtraRecord* extra = nullptr; // order flow; Shenzhen and Shanghai
    const MultiDayStatRecord* days = nullptr;
    const GridRow* pair = nullptr; // the H share of an A share
    const GridSurroundings* around = nullptr;
    int decimals = 2;
    bool isDomestic = false;
    bool isIndex = false;

    bool Read(int index, const GridSurroundings& surroundings); // false when there is no such instrument
    double CurrentPrice() const { return GetCurrentPrice(quote); }
};

struct GridCell
{
    std::string text;
    double number = NoCellValue;
    COLORREF color = 0;
    bool isLeft = false;
    bool isMissing = false; // shown as dashes
};
GridCell GetCellValue(const GridRow& row, int column);
std::string GetExportText(const GridRow& row, int column, const GridCell& cell); // plain numbers where the cell shortens them

bool IsTextOnTheLeft(int column); // names, industries and regions, and their titles

// A cell of the rows for averages and sums. Its prices have the plain colour, since they have no previous close.
GridCell MakeStatisticsCell(int column, double value, int decimals);

double GetCellNumber(const GridRow& row, int column); // NoCellValue for texts
double GetSortNumber(const GridRow& row, int column);

// These columns come in groups of four, one for each size of orders. Each cell has a bar, which is measured against the largest of
// the four.
constexpr bool IsOrderSizeColumn(int column) { return column >= FirstOrderSizeColumn && column <= LastOrderSizeColumn; }
double GetOrderSizeScale(const GridRow& row, int column);

bool HasSignals(const GridRow& row); // false for new listings
bool HasSignalIcons(int category);   // where other lists have the signal's name
