#pragma once

// A formula over the minutes of the intraday chart: in the pane below the volumes, or laid over the prices.

#include "data/charts/FormulaLines.h"
#include "data/zst/ZstPaneDrawers.h"
#include "modules/formulacalc/CalcInterface.h"

#include <array>
#include <string>
#include <string_view>
#include <vector>

class CZstIndicator : public CZstPaneDrawer
{
public:
    static constexpr char FirstIndicator[] = "MACD"; // until the user chooses

    CZstIndicator() { SelectIndicator(FirstIndicator); }

    int SelectIndicator(std::string_view name); // 0: the engine doesn't know it; then nothing is shown
    int SetData(std::span<const CalcBarRecord> records, const CodeRecord* code);
    int Draw(CDC* dc, bool isFlipped = false); // 0: only a message or nothing
    // Of what it draws, and of the area below where it is laid over one. False leaves both as they are.
    bool GetRange(double* max, double* min, const ValueRange* below = nullptr);
    int SetCursorX(int x);
    struct TitlePart
    {
        std::string text;
        COLORREF color;
    };
    const std::vector<TitlePart>& GetTitle(); // name with parameters, then each line's value at the cursor
    bool CountsLots() const { return m_info && ::CountsLots(*m_info); }
    std::string_view GetName() const { return m_info ? std::string_view(m_info->code) : std::string_view(); }

private:
    int Recalc();
    bool CalcRange(const ValueRange* below);
    void TakeRange(int line, const ValueRange* below);
    const char* GetRefusal() const; // why it can't be shown; null when it can
    const float* Line(int line) const { return m_outputs[static_cast<size_t>(line)].data(); }
    ValueMap GetMap(bool isFlipped) const;
    COLORREF ColorOf(int line) const;

    std::int16_t m_market = 0;
    std::string m_code;
    bool m_computed = false;
    int m_indexNo = -1;
    int m_cursorIndex = -1;
    std::vector<CalcBarRecord> m_records;
    const tag_INDEXINFO* m_info = nullptr; // the engine's own, never moved
    std::vector<TitlePart> m_title;
    int m_lineCount = 0;
    std::array<std::vector<float>, 50> m_outputs; // six blocks of values and the number of the command
    float m_max = 1, m_min = -1;
    bool m_isZero = false; // everywhere; the range is wider then
    bool m_hasRange = false;
    std::vector<int> m_x;
};
