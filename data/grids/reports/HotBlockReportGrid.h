#pragma once

// The blocks of one kind, each with what its members did today or between two days. The report page shows one; so may a layout.

#include "data/grids/reports/BlockStatistics.h"

class CHotBlockReportGrid : public CReportGrid
{
public:
    enum Kind { AllKinds, UserKind, RegionKind, IndustryKind, ConceptKind, StyleKind, IndexKind, CompositeKind, RegulatorKind, KindCount };
    static constexpr unsigned RefreshMilliseconds = 30000;

    CHotBlockReportGrid();
    void SetOption(bool isEmbedded) { m_isEmbedded = isEmbedded; } // before its controls are made: no heading, no order flow
    void FillTabs() override;
    void SyncTabs() override { SetSwitchSel(m_kind); }

    int GetReportKind() const { return m_kind; }
    void SetReportKind(int kind); // with its tab; computes
    bool IsOfToday() const { return !m_range; }
    DateRange GetDateRange() const;
    void SetDateRange(const DateRange& range, bool skipsCheck = false); // of the local history
    void Recalculate(bool withFreshQuotes = false);
    void OpenSelectedBlock();
    void MarkList(const CategoryChoice& list) { m_listToMark = list; } // once its figures are there
    void FollowOwnBlocks();                                            // after the user's blocks have changed; the figures of others stay

    // For the host
    bool OnCommand(int command);          // of its tabs and its menu; false for others
    bool OnNotice(std::uint32_t message); // of the refresh queue; false for other messages
    void RefreshByTimer();                // every RefreshMilliseconds while its page is in front

    TableCell GetCell(int item, int column) const override;

private:
    struct Block
    {
        std::string name;
        CategoryChoice list;
        BlockStatistics figures;
        IndexList members;                     // that the figures are of
        bool IsSame(const Block& other) const; // also where the user has moved it
    };

    std::string GetTitle() const override;
    Heading GetHeading() const override;
    int GetLastDay() const override { return m_range ? m_range->end : 0; }
    bool HasOldList() const override;
    std::string GetEmptyText() const override { return "没有此类板块"; }
    std::vector<MenuLine> GetMenuLines() const override;
    double GetSortNumber(int item, int column) const override;

    bool ShowsFlows() const;
    void ForgetBlocks();
    void ListBlocks();
    IndexList GetExtendedMembers() const; // they trade at other hours
    std::optional<Block> GetChosenBlock() const;
    void SortAround(const std::optional<Block>& chosen);
    void ArrangeColumns();
    bool RefreshSources(bool withFreshQuotes);
    void RunStatistics();
    CLongWork::Outcome SumOverInterval();
    void ChooseInterval();

    bool m_isEmbedded = false;
    bool m_hasRun = false;
    int m_kind = AllKinds;
    std::optional<DateRange> m_range; // none: today
    int m_quoteDay = 0;               // that today's figures are of, also after a new login
    bool m_isProvisional = false;     // the market traded, or more was on its way
    std::vector<Block> m_blocks;
    std::optional<CategoryChoice> m_listToMark;
};
