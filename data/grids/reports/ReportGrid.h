#pragma once

// What the four reports share: their caption and menu, the local day bars that they are made of, and one computation at a time.

#include "data/controls/LongWork.h"
#include "data/grids/GridUnitBase.h"
#include "data/records/HistoryRecords.h"
#include "data/store/FigureBasis.h"
#include "platform/ui/Menu.h"

#include <span>

struct DateRange
{
    int start = 0; // yyyymmdd
    int end = 0;
    bool operator==(const DateRange&) const = default;
};

using DayBars = std::vector<DayRecord>;

constexpr int AllBars = -1;
DayBars ReadDayBars(const CodeRecord* code, int newest = AllBars); // with today's from the quote
DayBars ReadIndexBars(int market);                                 // of its main index; Shanghai's are the calendar of trading days
void AdjustDayBars(const CodeRecord& code, std::span<DayRecord> bars);
double GetCloseBefore(const CodeRecord& code, std::span<const DayRecord> bars, size_t day); // 0: unknown
size_t CountBarsBefore(std::span<const DayRecord> bars, int date);
size_t CountBarsUpTo(std::span<const DayRecord> bars, int date);
int FindTradingDay(std::span<const DayRecord> calendar, int date); // that day or the next; the last one at most
int FindLastTradingDay(int date);                                  // that day or the one before it; without history the date itself

class CReportGrid : public CGridUnitBase
{
public:
    using CGridUnitBase::CGridUnitBase;

    bool IsComputing() const { return m_isComputing; }
    bool HasFigures() const { return m_basis.has_value(); }
    void ForgetFigures() { m_basis.reset(); }
    bool HasOldFigures() const;
    bool HasOldPrices() const; // today's have gone on for a while
    void RefreshCaption();
    void ShowContextMenu(CPoint at); // the chosen command goes to the host

protected:
    struct MenuLine
    {
        int command = 0; // 0: a separator
        const char* text = "";
    };
    static constexpr const char* ProgressText = "正在计算，请稍等...";
    static constexpr const char* Hint = "点右键操作 F8重新计算";

    virtual std::string GetTitle() const = 0;
    virtual std::vector<MenuLine> GetMenuLines() const = 0;
    virtual int GetLastDay() const = 0;  // that the figures should reach; 0: they need no local history
    virtual bool HasOldList() const = 0; // the user has added or removed instruments since
    std::string GetWarning() const override { return m_lacksDays ? " 本地日线数据不全" : ""; }
    void NoteBasis(); // for each computation

    // Messages are handled while a report computes. What they ask of it is put off until then, and only the last wish counts.
    void RunAlone(std::function<void()> computation);
    void TellIfStopped(CLongWork::Outcome outcome) const;
    void Inform(std::string_view text) const;
    DayBars ReadCalendar() const; // says so when there is none

    std::optional<FigureBasis> m_basis; // of the figures that show

private:
    bool m_isComputing = false;
    int m_minute = 0; // of the day, when they were computed
    bool m_lacksDays = false;
    std::function<void()> m_waiting;
};
