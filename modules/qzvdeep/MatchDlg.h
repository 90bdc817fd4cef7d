#pragma once

// Lists the A shares that once ran most like a pattern. It searches while it is open, a little at a time. A double click chooses one.

#include "modules/api/MarketReader.h"
#include "modules/qzvdeep/Stretches.h"
#include "platform/ui/Dialog.h"

class CMatchDlg : public CDialog
{
public:
    static constexpr int IDD = 62051;
    enum Control { MatchList = 1001, StateText = 1002 };

    CMatchDlg(const CMarketReader& market, MarketInstrument own, std::span<const CalcBarRecord> pattern, CWnd* parent);
    bool IsDone() const { return m_next == m_shares.size(); }
    std::vector<MarketInstrument> GetChosen() const; // after OK: that one, then the others from there on

    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange* exchange) override { DDX_Control(exchange, MatchList, m_list); }
    DECLARE_MESSAGE_MAP()

private:
    struct Match
    {
        MarketInstrument share;
        Stretch stretch;
    };

    void OnTimer(std::uintptr_t);
    void OnRowDoubleClicked(NMHDR*, LRESULT*);
    void ShowMatches();

    const CMarketReader& m_market;
    MarketInstrument m_own;
    CPattern m_pattern;
    std::vector<MarketInstrument> m_shares;
    size_t m_next = 0;
    std::vector<Match> m_matches;
    size_t m_chosen = 0;
    CListCtrl m_list;
};
