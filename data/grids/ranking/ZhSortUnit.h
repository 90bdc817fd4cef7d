#pragma once

// Up to nine rankings of one market side by side, as the quote host computes them. Its host sets the market, sends
// WM_UNIT_LAYOUTLOADED and passes the timer PageOtherTimer on.

#include "data/grids/ranking/Rankings.h"
#include "data/pages/unit/Unit.h"
#include "data/quote/ReplyRecords.h"
#include "data/store/settings/UserSettings.h"

#include <optional>
#include <utility>

constexpr int CommandRankingSettings = 33651; // to the host, from the unit's menu
constexpr unsigned RankingPeriod = 6000;      // milliseconds

class CZhSortUnit : public CUnit
{
public:
    enum Page { BasicPage, FlowPage };

    explicit CZhSortUnit(const UnitCreateBlock* block);
    int ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;

    void SetMarket(int category); // shown with the next WM_UNIT_LAYOUTLOADED
    int GetMarket() const { return m_market; }
    void SetLayout(int layout);
    int GetLayout() const { return m_layout; }
    void SetPage(Page page);
    const RankingOptions& GetSortOpts() const { return m_basic; }
    void SetSortOpts(const RankingOptions& options);
    bool CanChooseKinds() const; // else the host has its nine

    // For custom layouts
    bool EditSettings(); // asks for layout and kinds; false when nothing was changed
    void GetLayoutState(int& code, std::string& options, int& market) const;
    static int LayoutFromCode(int code);

    int GetCurrentStockIndex() const;
    bool IsInBody(CPoint at) const { return at.y > Rect.top + TitleHeight; }
    const RankingGroup& GetBox(int box) const;
    CRect GetEntryRect(int box, int row) const; // in the host's window

private:
    static constexpr int TitleHeight = 25;
    static constexpr int RowHeight = 20;

    bool IsOnLayout() const { return HostOption == 1; }
    bool IsExtendedMarket() const;
    int GetFirstStock() const; // of the hosts', since a ranking has no instrument of its own
    bool HasPages() const { return !IsOnLayout() && CanChooseKinds(); }
    const RankingOptions& GetActiveOptions() const;
    void Request(bool byTimer);
    void Restart();
    void OnReply();
    void AskForCloses() const;
    void KeepSelected(int stock);

    // Places, in the unit's own coordinates
    int CountBoxes() const { return GetRankingShape(m_layout).BoxCount(); }
    int CountRows(int box) const; // that show
    CRect GetBoxRect(int box) const;
    CRect GetPageRect(Page page) const;
    CRect GetIconRect() const;

    // Input
    void OnKey(int key);
    void OnClick(CPoint at);
    std::optional<std::pair<int, int>> FindEntry(CPoint at) const; // its box and row
    bool SelectAt(CPoint at);
    void ShowMenu(CPoint at, bool withSettings);

    void Paint();
    void PaintTitle(CDC& dc) const;
    void PaintBox(CDC& dc, int box) const;
    void PaintEntry(CDC& dc, int box, int row) const;

    int m_market;
    bool m_isLoaded = false;
    Page m_page = BasicPage;
    int m_layout = Layout3By3;
    RankingOptions m_basic = PlainRankings;
    std::array<RankingGroup, RankingBoxCount> m_results;
    int m_minutes = g_settings.riseMinutes; // that their rises are of
    bool m_hasNone = false;                 // the host has answered and ranks nothing
    int m_box = 0, m_row = 0;               // of the selected entry
    bool m_isChosen = false;                // by the user: the selection then stays with its instrument
};
