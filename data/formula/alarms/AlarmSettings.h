#pragma once
// What the user wants to be told of, as it lies in the four files of the alarms.

#include "data/formula/indicators/FormulaRun.h"
#include "data/store/table/StockTable.h"

constexpr float LeastPrice = 0.0001f;           // prices that lie closer together are the same
constexpr float PriceRounding = LeastPrice / 2; // a price and the same one from elsewhere may differ in their last bit

enum BreakAction : std::uint8_t { BreakOnly, BreakBuys, BreakSells };
enum AlarmSound : std::int32_t { SoundNone, SoundBeep, SoundFile };
enum RadarScope : std::uint8_t { ScopeAShares, ScopeFavorites, ScopeOwnList };

// An instrument with its price alarms; 0 switches a condition off.
struct WarnStockItem
{
    char code[7] = {};
    std::uint8_t market = 0;
    float upPrice = 0;
    float downPrice = 0;
    std::uint8_t upAction = BreakOnly;
    std::uint8_t downAction = BreakOnly;
    std::uint8_t crossesAverage = 0;
    std::uint8_t reserved = 0;
    std::uint16_t premium = 0; // both in hundredths of a percent
    std::uint16_t turnover = 0;

    static bool CanHold(const CodeRecord& record); // not the user's own instruments, nor a few whose codes are too long
    static WarnStockItem Of(const CodeRecord& record);
    bool Is(const CodeRecord& record) const;
    CodeRecord* FindRecord() const;
};
static_assert(sizeof(WarnStockItem) == 24);

struct [[gnu::packed]] FormulaAlarmRecord
{
    std::int32_t number = -1; // an empty slot
    std::int32_t isEnabled = 0;
    char code[50] = {};
    float values[MostParameters] = {};
    std::int32_t period = DaySlot;

    tag_INDEXINFO* FindFormula();                                  // by its code; the slot of a deleted formula is emptied
    ParameterValues GetValues(const tag_INDEXINFO& formula) const; // a parameter that it has got since has its standard value
};
static_assert(sizeof(FormulaAlarmRecord) == 126);

// Bands and changes are fractions of the previous close.
struct RadarSettings
{
    std::int32_t reserved[2] = { 0, 1 };
    float riseBand = 0.05f;
    std::int32_t findsRise = 1;
    float fallBand = 0.05f;
    std::int32_t findsFall = 1;
    float hugeAmount = 1500000;
    std::int32_t findsHugeAmount = 1;
    float jump = 0.012f;
    std::int32_t findsJumps = 1;
    float bigVolume = 0.001f; // of the float shares
    std::int32_t findsBigVolume = 1;
    std::int32_t findsLongRise = 1;
    std::int32_t findsLongFall = 1;
    std::int32_t findsLimits = 0;
    std::int32_t unused = 1;
    std::int32_t findsNewHigh = 0;
    std::int32_t findsNewLow = 0;
    std::int32_t findsBigBids = 1;
    std::int32_t findsBigAsks = 1;
    std::int32_t opensList = 1;
    std::int32_t findsSeries = 0;
    std::int32_t seriesMinutes = 5;
    std::int32_t seriesTrades = 3;
    std::int32_t sound = SoundBeep;
    char soundFile[80] = {};
};
static_assert(sizeof(RadarSettings) == 180);

struct ConditionAlarmOptions
{
    std::int32_t opensList = 1;
    std::int32_t sound = SoundBeep;
    char soundFile[80] = {};
    std::uint8_t radarScope = ScopeAShares;
    char reserved[99] = {};
};
static_assert(sizeof(ConditionAlarmOptions) == 188);

constexpr size_t MostPriceAlarms = 3000;
constexpr size_t FormulaAlarmCount = 20;
constexpr size_t MostWatched = 8000;

struct AlarmSettings
{
    RadarSettings radar;
    ConditionAlarmOptions options;
    std::vector<WarnStockItem> prices;
    std::array<FormulaAlarmRecord, FormulaAlarmCount> formulas;
    std::vector<WarnStockItem> radarOwnList;
};
inline AlarmSettings g_alarms;

void ReadAlarmSettings();
bool WriteAlarmSettings();
void TakeNewerAlarms();                                                          // those that another program has written meanwhile
void TakeEditedAlarms(const AlarmSettings& before, const AlarmSettings& edited); // what differs; all else stays as it is now

WarnStockItem* FindWarnStockItem(const CodeRecord& record);
bool IsInRadarScope(const CodeRecord& record);
enum class WarnList { Radar, Conditions };
void PlayAlarmSound(WarnList list, int sound, std::string_view file); // without a file: the list's own sound
