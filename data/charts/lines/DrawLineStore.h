#pragma once

// All lines that the user has drawn, of every instrument, pane and period, and their file line.dat.

#include "data/charts/lines/LineFigure.h"
#include "data/records/Records.h"

#include <filesystem>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

class CChartLayer;

constexpr int MostDrawnLines = 600000;

class CDrawLineStore
{
public:
    void Load();
    bool ReadAnew(); // before a change: another terminal on this folder may have drawn. True: lines stand at other positions now
    bool Save();     // false when the disk refuses; the old file then stands
    bool SaveChanges() { return !m_isChanged || Save(); }
    void SaveOrWarn(HWND owner);

    int GetCount() const { return static_cast<int>(m_records.size()); }
    std::span<const DrawLineRecord> GetRecords() const { return m_records; }
    std::span<const int> GetPositions(const CodeRecord& code) const; // of an instrument's lines, rising; marked ones too
    int Find(const DrawLineRecord& line) const;                      // where the same one stands; -1
    // A position that was taken in another generation may mean another line.
    unsigned GetGeneration() const { return m_generation; }

    bool Add(const DrawLineRecord& line); // the user is told why not
    void Replace(int position, const DrawLineRecord& line);
    void ReplaceAll(std::vector<DrawLineRecord> lines);
    void MarkDeleted(int position); // below 0: all. They keep their places until the next Compact
    void Compact();
    void KeepChartPeriods(); // lines of the intraday chart last one run

    bool GetShowLines() const { return m_showLines; }
    void SetShowLines(bool on) { m_showLines = on; }

    // Painting (LinePaint.cpp). On a layer, what the line covers is noted there.
    static void Draw(CDC* dc, const DrawLineRecord& line, const LinePlace& place, LineLook look, CChartLayer* layer = nullptr);
    static int HitTest(const DrawLineRecord& line, const LinePlace& place, CPoint at); // an anchor's number, HitBody or HitNothing
    void MeasureNote(CDC* dc, int position);                                           // it is hit where it was last drawn

private:
    bool Reserve(int count);
    void Renumber();

    std::string m_path;                                                      // empty until it is loaded
    using Stamp = std::pair<std::filesystem::file_time_type, std::uint64_t>; // time and size of the file
    Stamp GetStamp() const;
    Stamp m_stamp; // as it was read or written last
    std::vector<DrawLineRecord> m_records;
    std::unordered_map<std::string, std::vector<int>> m_positions; // by market and code
    unsigned m_generation = 0;
    bool m_isChanged = false;
    bool m_isFileInTheWay = false; // it wasn't read whole, and must not be written over
    bool m_showLines = true;
};

extern CDrawLineStore g_drawLines;
