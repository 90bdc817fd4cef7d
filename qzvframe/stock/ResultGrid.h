#pragma once

// The grid of the stock window: a row for each indicator and each kind of its growth, a column for each period and share.
// It is always written whole, so that no value can stay behind beside another name.

#include "modules/qzvctrl/GridCtrl.h"
#include "qzvframe/stock/Extraction.h"

// What the grid shows of the last extraction.
struct ShownResults
{
    std::vector<std::string> periods;
    std::vector<std::string> stocks; // their names, in the order of their codes; none before an extraction
    std::string basePeriod;
    std::vector<IndicatorResult> results;

    const IndicatorResult* Find(std::string_view indicator, std::optional<GrowthKind> growth) const;
};

class CResultGrid : public CGridCtrl
{
public:
    void Show(std::span<const SysIndicatorRec* const> chosen, const GrowthChoices& growth, const ShownResults& shown);

    std::optional<size_t> IndicatorOfRow(int row) const; // its place among the chosen; none for a heading
    int RowOfIndicator(size_t place) const;

private:
    void WriteHeadings(const ShownResults& shown);
    void WriteStockHeadings(const ShownResults& shown);
    void AddRow(const std::string& label, const IndicatorResult* result);
    void AddSummaryColumn(std::string_view heading, bool isAverage, int periods);

    size_t m_rowsOfIndicator = 1;
};
