#pragma once

// The table of the fund page: the funds of one kind with the figures of their latest reports, or the shares that they hold most.

#include "data/grids/GridUnitBase.h"
#include "data/grids/funds/FundFigures.h"

constexpr int CommandFirstFundPane = 34062, CommandLastFundPane = 34065;
constexpr int CommandTopHoldings = 34053;
constexpr int CommandHoldingFunds = 34054;
constexpr int CommandOpenTopHolding = 34069;

struct FundColumn;

class CFundPlatformGrid : public CGridUnitBase
{
public:
    enum Pane { OpenEndPane, ClosedEndPane, MoneyPane, HeavyHoldingsPane, PaneCount };

    CFundPlatformGrid() : CGridUnitBase(2) {}

    int ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;
    void FillTabs() override;
    void SyncTabs() override { SetSwitchSel(m_pane); }
    TableCell GetCell(int item, int column) const override;

    void SetPane(int pane); // -1: the same one, anew
    Pane GetPane() const { return m_pane; }
    std::string GetPaneName() const;
    void FillRows();                          // from the store's tables as they are
    void FollowQuotes();                      // the same, around the current row
    void AskForQuotes() const;                // if they are old; the host's window hears of the answer
    const CodeRecord* GetCurrentCode() const; // null when the store doesn't know it
    void ShowHoldings() const;                // of the current fund, or the funds that hold the current share
    void ShowMenu(CPoint at);

private:
    Heading GetHeading() const override;
    std::string GetSortText(int item, int column) const override;
    std::span<const FundColumn> GetColumnTable() const;
    const FundBaseRecord* GetCurrentFund() const;
    void OnCommand(int command) const;

    Pane m_pane = OpenEndPane;
    std::vector<FundBaseRecord> m_funds; // the rows count these or the next; a download replaces the store's own
    std::vector<HeavyHoldingRecord> m_heavyHoldings;
};
