#pragma once

// What happened over a stretch of an instrument's bars.

#include "data/records/HistoryRecords.h"
#include "data/records/Records.h"
#include "platform/ui/Dialog.h"

#include <functional>
#include <optional>
#include <span>
#include <vector>

// Asks about gaps in the local history and, whatever the answer, has the module of deep analysis look for stretches like this one.
void MatchPattern(const CodeRecord* code, std::span<const DayRecord> bars, int period);

class CIntervalStatDlg : public CDialog
{
public:
    static constexpr int IDD = 505;
    enum Control {
        RankingButton = 40,
        PatternButton = 41,
        StartPicker = 1237,
        EndPicker = 1238,
        StartEdit = 1354,
        EndEdit = 1355,
        OpenEdit = 1356,
        HighEdit = 1357,
        LowEdit = 1358,
        CloseEdit = 1359,
        VolumeEdit = 1360,
        AmountEdit = 1361,
        ChangeEdit = 1362,
        AmplitudeEdit = 1363,
        TurnoverEdit = 1364,
        CountText = 1366,
        AverageEdit = 1416,
        BlocksButton = 1859,
    };

    explicit CIntervalStatDlg(CWnd* parent = nullptr) : CDialog(IDD, parent) {}
    void SetRange(const CodeRecord* code, std::span<const DayRecord> bars, int first, int last, int period);
    void SetRawBars(std::span<const DayRecord> bars); // where the others are adjusted: turnover counts the shares of each day
    int DoModal() override;                           // what a button leads on to begins when the dialog has gone

    // Has the chart load older days, where the user chooses one before its first; false: there are none. Whenever they have come, the
    // chart gives all that it has then.
    std::function<bool()> m_loadOlder;
    void TakeOlder(std::span<const DayRecord> bars, std::span<const DayRecord> rawBars);

    // Set by the rooms that have them; dates are yyyymmdd.
    static inline std::function<void(int start, int end)> s_showRanking, s_showHotBlocks;

    bool OnInitDialog() override;
    DECLARE_MESSAGE_MAP()

private:
    struct Figures
    {
        double reference = 0, high = 0, low = 0;
        double volume = 0; // as day bars count it
        double amount = 0;
        double paid = 0, bought = 0;    // without adjustment; in shares of the kind that the adjusted prices are for
        std::optional<double> turnover; // none where the float is unknown
    };

    bool HasBars() const { return m_bars.size() > 1; }
    bool IsDayBased() const;
    std::span<const DayRecord> GetRange() const { return std::span(m_bars).subspan(m_first, m_last - m_first + 1); }
    Figures Compute() const;
    void ChooseBars(); // by the two dates
    void ClearFigures();
    void FillControls();
    void FillVolumes(const Figures& figures);
    CDateTimeCtrl& Picker(int id) { return dynamic_cast<CDateTimeCtrl&>(*GetDlgItem(id)); }
    void OnDateChange(NMHDR*, LRESULT*);
    void OnButton(int id);

    // Copies: while this is open the chart gets new bars, and a new login new records.
    CodeRecord m_code {};
    std::vector<DayRecord> m_bars;
    std::vector<DayRecord> m_rawBars;
    size_t m_first = 0, m_last = 0;
    int m_period = PeriodDay;
    bool m_isSettingDates = false;
    bool m_awaitsOlder = false;
    std::function<void()> m_next;
};
