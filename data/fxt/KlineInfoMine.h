#pragma once

// Marks of events in the K-line chart, one object for each kind: dividends, news, notes, former names, trades, signals.

#include "data/records/HistoryRecords.h"
#include "data/records/Records.h"
#include "platform/base/Geometry.h"
#include "platform/base/Types.h"

#include <span>
#include <string>
#include <vector>

class CDC;
class CFxtLayout;

enum MineKind : std::uint8_t { GbbqMine = 31, ThunderMine = 32, GgbwMine = 33, FcMine = 34, CjmxMine = 36, DsdivMine = 37, SignMine = 38 };

struct MineRecord
{
    int date = 0; // yyyymmdd
    std::string text;
    int item = 0; // its number at the source
    int side = 0; // of a trade or signal: 1 bought, -1 sold
    int time = 0; // hhmmss; orders those of one day
};

// Of each bar the first record and how many there are. Records are in the order of their dates. One between two bars belongs
// to the next, news to the bar before. News and notes that are newer than all bars stand at the last one.
struct MinesOfBar
{
    int first = -1;
    int count = 0;
};
std::vector<MinesOfBar> AssignMines(
    std::span<const MineRecord> records, std::span<const DayRecord> bars, int period, bool toBarBefore, bool keepsLate = false);

class CKlineInfoMine
{
public:
    CKlineInfoMine(int kind, const CFxtLayout& layout) : m_kind(kind), m_layout(layout) {}

    int GetKind() const { return m_kind; }
    void LoadMines(const CodeRecord* code, std::span<const DayRecord> bars, int period);
    bool HasMineAt(int bar) const { return GetMineAt(bar) >= 0; }
    int GetMineAt(int bar) const; // the record that its tip begins with; -1: none
    void DrawMarks(CDC* dc) const;
    bool HasMarkAt(const CRect& place) const;                  // of the picture
    bool BuildTipText(int y, int bar, std::string& tip) const; // when the mouse is as high as the bar's mark
    const MineRecord* GetRecord(int number) const
    {
        return number >= 0 && number < static_cast<int>(m_records.size()) ? &m_records[static_cast<size_t>(number)] : nullptr;
    }

private:
    template <typename Action>
    void ForEachMark(Action action) const;
    std::string GetTip(const MinesOfBar& mines) const;
    int GetSide(const MinesOfBar& mines) const; // 0: both
    int GetIcon(const MinesOfBar& mines) const;
    bool IsShown() const;
    int GetMineMarkY(int visibleBar, bool isBelow) const; // below the title, at the bar or below all; of a picture of 32 pixels
    void GetMineBand(int& top, int& bottom, int visibleBar, bool isBelow) const;

    int m_kind;
    const CFxtLayout& m_layout;
    std::vector<MineRecord> m_records;
    std::vector<MinesOfBar> m_bars;
};

void ShowMineInfo(int kind, const CodeRecord* code, HWND window, int item); // news and notes; without a window in the client's own
