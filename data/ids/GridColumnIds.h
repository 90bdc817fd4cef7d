#pragma once

// Columns of quote grids by the numbers with which hosts sort and files keep lists. Only those that code treats apart have a
// name; the titles of all stand in data/grids/GridColumns.cpp.

enum GridColumnId {
    CodeColumn = 0,
    NameColumn = 1,
    PrevCloseColumn = 2,
    HighColumn = 4,
    LowColumn = 5,
    LastColumn = 6,
    BidColumn = 7,
    AskColumn = 8,
    VolumeColumn = 9,
    AmountColumn = 10,
    PriceChangeColumn = 12,
    IndustryColumn = 13,
    ChangeColumn = 14, // in per cent
    AveragePriceColumn = 16,
    EarningsRatioColumn = 17,
    BidPriceColumn = 25,
    AskPriceColumn = 26,
    FloatSharesColumn = 37,
    FloatValueColumn = 38,
    DomesticValueColumn = 39,
    RegionColumn = 40,
    StrengthColumn = 45,
    SpeedColumn = 46,
    VolumePerTradeColumn = 48,
    FinanceColumn = 50, // the first figure of companies
    SettlementColumn = 89,
    ReferenceVolumeColumn = 99,
    WarrantTypeColumn = 102,
    ExerciseStyleColumn = 103,
    OpenInterestChangeColumn = 107,
    ClosedVolumeColumn = 109,
    PairCodeColumn = 130,
    PairNameColumn = 131,
    SignalColumn = 166,
    PremiumColumn = 167,
    LatestDateColumn = 174,
    FundPhaseColumn = 177,
    FundTypeColumn = 178,
    FundProductColumn = 179,
    FundStyleColumn = 180,
    FundCompanyColumn = 183,
    IssuedSharesColumn = 197,
    FirstFlowColumn = 204,
    FirstOrderSizeColumn = 236,
    LastOrderSizeColumn = 255,
    LastFlowColumn = 272,
};

// Figures that the hosts know; the others can only be sorted by the grid itself.
constexpr bool CanHostSort(int column)
{
    return (column < FinanceColumn && column != IndustryColumn && column != RegionColumn)
        || (column >= SettlementColumn && column <= ReferenceVolumeColumn)
        || (column >= OpenInterestChangeColumn && column <= ClosedVolumeColumn) || (column >= PremiumColumn && column <= LatestDateColumn)
        || (column >= FirstFlowColumn && column <= LastFlowColumn);
}
