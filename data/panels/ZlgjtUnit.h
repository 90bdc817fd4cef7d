#pragma once

// What big money bought and sold on one day, and over a short and a long period up to it: as bars (the track chart) or as dials
// (the wind vane). The day is the newest, or the one under the cursor of the K-line chart.

#include "data/panels/Discs.h"
#include "data/panels/SideUnit.h"
#include "data/records/HistoryRecords.h"
#include "platform/ui/Controls.h"

#include <array>

// In lots
struct ForceSums
{
    int days = 0;
    double activeBuys = 0, activeSells = 0;
    double mainBuys = 0, mainSells = 0;
};
ForceSums SumMainForce(std::span<const DayStatRecord> days, int period); // of the last ones

class CZlgjtUnit : public CSideUnit
{
public:
    explicit CZlgjtUnit(const UnitCreateBlock* block);
    int ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;
    bool IsLoading() const override { return m_isPending; }

private:
    enum Horizon : size_t { LongPeriod, ShortPeriod, OneDay, Horizons };
    static constexpr int NewestDay = 99'999'999;

    void Forget() override;
    void Load(bool mayRequest) override;
    void OnReply(int sub) override;
    void OnTimer(int id) override;
    void ReadStats();
    void FollowKlineCursor();
    void ShowDay(int date);
    void TrackHelpTip(CPoint at);
    CRect GetHelpRect() const;

    void PaintSheet(CTextSheet& sheet) override;
    void PaintGround(CDC& dc) override;
    void PutTitle(CTextSheet& sheet, std::string_view title) const;
    void DrawTrack(CTextSheet& sheet, const std::string& date) const;
    void DrawVane(CTextSheet& sheet, const std::string& date) const;
    void DrawVaneTable(CTextSheet& sheet, int top) const;
    int GetDialsHeight() const;
    std::array<Disc, Horizons> PlaceDials() const;

    const bool m_isVane;
    std::vector<DayStatRecord> m_days;
    bool m_hasNewestDays = false; // of the past ones
    int m_shownDate = NewestDay;
    bool m_isLoaded = false;
    bool m_isPending = false;

    std::array<ForceSums, Horizons> m_sums {}; // of the day shown
    bool m_isDrawn = false;
    bool m_isTipped = false;
    CToolTipCtrl m_help;
};
