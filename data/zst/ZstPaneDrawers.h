#pragma once

// What draws into the pane below the volumes: order statistics of each minute. The records stay the chart's.

#include "data/quote/ReplyRecords.h"
#include "data/zst/ZstPanes.h"
#include "platform/ui/DC.h"

#include <functional>
#include <span>
#include <vector>

class CZstPaneDrawer
{
public:
    virtual ~CZstPaneDrawer() = default;

    void SetRect(const CRect& rect) { m_rect = m_textRect = rect.IsRectEmpty() ? CRect(rect.left, rect.top, rect.left, rect.top) : rect; }
    void SetTextRect(const CRect& rect) { m_textRect = rect; }
    void SetSlots(int slots, int offset, int first)
    {
        m_slots = slots;
        m_offset = offset;
        m_first = first;
    }

protected:
    int EdgeOf(int record) const
    {
        return m_rect.left
            + static_cast<int>(static_cast<double>(m_rect.Width()) * (m_offset + record - m_first + 1) / std::max(m_slots, 1));
    }

    CRect m_rect;     // of the pane
    CRect m_textRect; // where messages begin
    int m_offset = 0; // minutes left of the first record drawn
    int m_first = 0;  // that record
    int m_slots = 0;  // minutes across
};

struct ValueRange
{
    double max = 0;
    double min = 0;
    bool IsWide() const { return max - min > 0.9999; }
};

// The records of panes 5 to 9 and 10 to 12, and the drawing that they have in common.
template <typename Record>
class CZstFlowDrawer : public CZstPaneDrawer
{
public:
    int SetData(std::span<const Record> records)
    {
        m_records = records;
        return 1;
    }
    void SetRange(double max, double min, int pane) { m_ranges[static_cast<size_t>(pane)] = { max, min }; }
    const ValueRange& GetRange(int pane) const { return m_ranges[static_cast<size_t>(pane)]; }

protected:
    using Series = std::function<double(int record)>;

    int ValueToY(double value) const;
    bool Begin(int pane); // false: nothing can be drawn
    int Count() const { return static_cast<int>(m_records.size()); }
    const Record& At(int record) const { return m_records[static_cast<size_t>(std::max(record, 0))]; }

    void DrawSeries(CDC* dc, const Series& value, int pen, int from);
    void DrawSticks(CDC* dc, const Series& value, int riseWord, int fallWord); // from the middle: up where it is above 0
    void DrawZeroLine(CDC* dc);

    std::span<const Record> m_records;
    ValueRange m_ranges[WithdrawnPane + 1];
    ValueRange m_range; // of the pane being drawn

private:
    std::vector<CPointF> m_points;
    std::vector<CDC::VerticalLine> m_rises, m_falls;
};

class CZstPaneExtraDrawer : public CZstFlowDrawer<ZstFlowRecord>
{
public:
    int Draw(CDC* dc, int pane = TotalPane); // 0: nothing was drawn
};

class CZstPane1112Drawer : public CZstFlowDrawer<ZstFlowRecord>
{
public:
    int Draw(CDC* dc, int pane);
};

class CZstPane89Drawer : public CZstFlowDrawer<FlowStatRecord>
{
public:
    int Draw(CDC* dc, int pane);
};

class CZstPane567Drawer : public CZstFlowDrawer<FlowStatRecord>
{
public:
    int Draw(CDC* dc, int pane);

private:
    void DrawFlowBars(CDC* dc);
};

// The lines of a pane out of a minute's record, for scales, read-outs and drawing alike.
struct FlowLine
{
    const char* caption; // with the number's format
    int output;          // colour: number of the indicator output, from 1
    double (*value)(const FlowStatRecord& record);
};
std::span<const FlowLine> GetFlowLines(int pane); // panes 5 to 9
