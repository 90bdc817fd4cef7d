#pragma once

// A line or note that the user has drawn on a chart; line.dat is nothing but these, one after another.

#include <cstddef>
#include <cstdint>

constexpr int IntradayLinePeriod = 100;
constexpr const char* KlinePaneName = "STANDK";
constexpr const char* IntradayPaneName = "ZST_PX";
constexpr int MostAnchors = 3;

// The time of a bar and a value of its pane. On the intraday chart the time counts 240ths of the day; a pinned note has
// ten-thousandths of the pane's width and height instead.
struct LineAnchor
{
    std::int32_t time = 0;
    float value = 0;
    bool operator==(const LineAnchor&) const = default;
};

struct [[gnu::packed]] DrawLineRecord
{
    struct [[gnu::packed]] Line
    {
        std::int32_t time2;
        float value2;
        std::int32_t time3;
        std::uint8_t reserved49[36];
        float value3;
        std::uint8_t reserved89[36];
        std::int32_t hasOwnStyle; // 0: the scheme's colour, solid and thin
        std::int32_t width;       // 0-9 pixels; 0 draws one
        std::int32_t style;       // 0-4, as pens have them
        std::uint32_t color;
    };

    std::uint8_t market;
    char code[7];
    std::int8_t decimals;
    char indicator[10]; // of the pane's first series
    std::int16_t period;
    std::int32_t tool;
    std::int32_t time1;
    float value1;
    std::int32_t index; // its position in the store; below 0: deleted
    union
    {
        char text[201]; // of a note
        Line line;
    };
    char codeTail[2]; // of a code longer than six characters, such as "Au99.95" beside "Au99.99"
    std::uint8_t reserved240[33];
    std::int32_t hasOwnTextColor;
    std::int32_t textWidth, textHeight; // as last drawn
    std::int32_t fontSize;
    std::uint32_t textColor;
    std::int32_t enteredWidth; // in the chart's font
    std::uint8_t isDeleted;

    LineAnchor GetAnchor(int k) const
    {
        return k == 0 ? LineAnchor { time1, value1 }
            : k == 1  ? LineAnchor { line.time2, line.value2 }
                      : LineAnchor { line.time3, line.value3 };
    }
    void SetAnchor(int k, LineAnchor anchor)
    {
        if (k == 0) {
            time1 = anchor.time;
            value1 = anchor.value;
        } else if (k == 1) {
            line.time2 = anchor.time;
            line.value2 = anchor.value;
        } else {
            line.time3 = anchor.time;
            line.value3 = anchor.value;
        }
    }
};
static_assert(sizeof(DrawLineRecord) == 298 && offsetof(DrawLineRecord, text) == 37 && offsetof(DrawLineRecord, line.hasOwnStyle) == 125
    && offsetof(DrawLineRecord, hasOwnTextColor) == 273);
