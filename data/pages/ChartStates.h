#pragma once

// What all charts of the program have in common: set by commands and pages, read by charts, panels and the shell. What is
// kept over a run is named in ChartStates.cpp or stands in UserSettings.h, the adjustment for ex-rights in g_state.adjustment.

#include "data/records/HistoryRecords.h"
#include "data/records/Records.h"
#include "data/store/table/InstrumentId.h"

#include <array>
#include <functional>
#include <string>
#include <vector>

enum IntradayAxis { OrdinaryAxis, LimitAxis, FullAxis }; // 2: the day's range fills the chart

// Drawn for the main instrument, in the order of their commands.
enum KlineDrawing { CandleDrawing, BarDrawing, CloseDrawing, CloseStepDrawing, TowerDrawing };

enum AutoOverlay { OverlayMarketIndex = 1, OverlayUnderlying = 2, OverlayIndustryIndex = 4 };

struct MultiDay
{
    bool isOn = false;
    int days = 1; // before the current one
};

// Which indicators a chart of a group of instruments begins with.
struct IndicatorGroup
{
    std::array<std::string, 12> paneNames { "MA", "VOL", "MACD" }; // over the bars, then of each pane
    int paneCount = 3;
    std::string tradeSystem;
    std::string colorKlines;
    std::array<std::string, 12> extra; // more for each pane: "|KDJ|RSI"
};

// Marks in charts that the user can do without, by the numbers of their settings less one.
enum ChartToken {
    NewsToken = 0,
    DayNewsToken = 1,
    RightsToken = 3,
    DiaryToken = 4,
    NameToken = 5,
    HighLowToken = 6,
    TradeToken = 7,
    ChartTokens = 11
};

struct ChartStates
{
    // Intraday
    int intradayAxis = OrdinaryAxis;
    bool isIntradayFlipped = false;
    bool isCentredOnOpen = false;
    MultiDay today, past;                     // of charts of the current and of a past day
    bool isLightning = false;                 // pages show the chart of single trades
    std::string mainIndicator, paneIndicator; // last chosen
    bool hasMainIndicator = false;
    int linkStyle = 0; // colours of the buttons that open web pages
    // Futures beside the one that they are traded against
    struct Spread
    {
        bool hasBand = false; // lines above and below the other one
        int above = 25, below = 25;
        bool isRatio = false; // else the difference of the two prices
    } spread;
    // Prices at which the user wants to be told; 0: none. Default: no alarms.
    struct PriceAlarm
    {
        float above = 0, below = 0;
    };
    std::function<PriceAlarm(const CodeRecord* code)> findPriceAlarm;

    // K-line
    bool isKlineFlipped = false;
    bool isBackwardFromDate = false; // the adjustment from a fixed date
    int klineAxis = 0;               // 0-5: ordinary, equal ratio, equal parts, percent, logarithm, golden section
    int klineDrawing = CandleDrawing;
    int klineStyle = 0; // 0 ordinary, 1 rises and falls, 2 crosses and circles
    int barCount = 130; // shown
    std::vector<std::vector<float>> paneShares;
    std::array<IndicatorGroup, 12> indicators;
    bool hasKlineIndicator = true; // over the bars
    int InitShowNum = 0;           // bars that the layout of a page wants in the K-line chart being made; 0: as last time

    // Both
    std::array<bool, ChartTokens> tokens = [] {
        std::array<bool, ChartTokens> all;
        all.fill(true);
        return all;
    }();
    bool areTokensHidden = false; // all of them, for the time being
    bool ShowsToken(ChartToken token) const { return tokens[token] && !areTokensHidden; }
    int autoOverlays = 0;                       // AutoOverlay; 0: the chosen ones
    std::vector<InstrumentId> intradayOverlays; // chosen by the user, at most 3
    bool isCursorLocked = false;                // lists beside the chart don't follow its cursor
    int gridOrders = 0;                         // orders placed by one click on a price; 0: none
    bool isEngineDialogOpen = false;
};
extern ChartStates g_charts;

int GetAdjustType(); // an AdjustType: how bars are adjusted for ex-rights in all charts; 0: not at all

// What the prices of an earlier day are at the level of a later one, where the user wants them adjusted so.
struct AdjustedPrices
{
    double scale = 1, offset = 0;
    double At(double price) const { return price * scale + offset; }
    double Before(double adjusted) const { return (adjusted - offset) / scale; }
    const char* GetName() const { return scale == 1 && offset == 0 ? "" : "(前复权)"; } // for a title
};
AdjustedPrices GetAdjustedPrices(const CodeRecord* code, int date, int laterDate);

// The instruments that the user laid over a K-line chart: the next chart shows them as well.
struct KlineOverlays
{
    bool isOff = false;
    int axisMode = 0;
    std::vector<InstrumentId> codes; // at most 3
};
extern KlineOverlays OverlayMemory;

// user_fx.dat and overlap.dat, after the user's settings are read and before they are written. A damaged file counts as missing.
void ReadChartStates();
bool WriteChartStates();

bool IsArbitrageCode(int index); // index futures, where the edition trades spreads
