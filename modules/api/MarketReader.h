#pragma once

// The terminal's data as outside modules read it: through the callback that they were given, in its records.

#include "modules/api/ModuleCallbacks.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct MarketInstrument
{
    std::string code;
    std::string name;
    short market = 0;
    int decimals = 2;
    bool isIndex = false;
};

struct [[gnu::packed]] MarketQuote
{
    std::int32_t first;
    float previousClose;
    float open;
    float high;
    float low;
    float last;
    std::int32_t spare;
    std::int32_t volume;
    std::int32_t currentVolume;
    float amount;
    char further[121];
};
static_assert(sizeof(MarketQuote) == 161);

using MarketFinance = std::array<char, 201>; // by the offsets of the finance record

// What those bought and sold who took the other side's price, in yuan.
struct MarketFlow
{
    static constexpr int SizeCount = 4; // of orders, the largest first
    struct Amounts
    {
        double bought = 0, sold = 0;
        bool operator==(const Amounts&) const = default;
    };
    struct Span
    {
        int days = 1;
        double traded = 0; // 0: the host hasn't told
        Amounts bySize[SizeCount];

        Amounts SumOfLargest(int sizes) const
        {
            Amounts sum;
            for (int size = 0; size < sizes; ++size)
                sum = { sum.bought + bySize[size].bought, sum.sold + bySize[size].sold };
            return sum;
        }
    };
    Span today;
    Span past[3] = { { 3 }, { 5 }, { 10 } }; // without today, which is one of their days
};

struct MarketBlock
{
    std::string name;
    std::vector<MarketInstrument> members;
};

class CMarketReader
{
public:
    enum BlockKind { Categories = 107, Regions = 108, Industries = 109, Concepts = 110, UserBlocks = 111, OwnIndexes = 112 };

    void Use(ModuleDataCallback data) { m_data = data; }

    int GetActiveIndex() const { return static_cast<int>(Ask({}, 0, ActiveInstrument, nullptr, 0)); } // -1: none

    bool GetInstrument(int index, MarketInstrument& found) const
    {
        std::array<char, 78> record {};
        if (index < 0 || Ask({}, 0, InstrumentOfIndex, record.data(), 0, static_cast<unsigned long>(index)) <= 0)
            return false;
        std::int16_t numbers[2];
        std::memcpy(numbers, &record[60], sizeof numbers);
        found = { TextAt(&record[0], 20), TextAt(&record[20], 40), numbers[0], numbers[1], record[66] != 0 };
        return true;
    }

    bool FindInstrument(std::string_view code, short market, MarketInstrument& found) const
    {
        std::array<char, 200> profile {};
        if (Ask(code, market, ProfileOf, profile.data(), 0) <= 0)
            return false;
        std::int16_t decimals;
        std::memcpy(&decimals, &profile[31], sizeof decimals);
        found = { std::string(code), TextAt(&profile[8], 21), market, decimals, profile[33] != 0 };
        return true;
    }

    bool GetQuote(const MarketInstrument& of, MarketQuote& quote) const
    {
        quote = {};
        return Ask(of.code, of.market, QuoteOf, &quote, 0) > 0;
    }
    bool GetFinance(const MarketInstrument& of, MarketFinance& figures) const
    {
        figures = {};
        return Ask(of.code, of.market, FinanceOf, figures.data(), 0) > 0;
    }

    // Nothing while the host has sent none for today.
    std::optional<MarketFlow> GetOrderFlow(const MarketInstrument& of) const
    {
        constexpr int money = 2, activeBuys = 2, activeSells = 3;
        constexpr double countUnit = 0.00002;
        struct [[gnu::packed]]
        {
            std::uint16_t reserved;
            float factors[3];
            std::uint16_t counts[3][MarketFlow::SizeCount][4];
            struct [[gnu::packed]]
            {
                float factor;
                std::uint16_t counts[MarketFlow::SizeCount][4];
                float further[2];
            } past[3];
            char instrument[9];
        } record {};
        static_assert(sizeof record == 251);
        MarketQuote quote;
        if (!GetQuote(of, quote) || Ask(of.code, of.market, OrderFlowOf, &record, 0) <= 0 || !(record.factors[money] > 0))
            return {};

        MarketFlow flow;
        flow.today.traded = quote.amount;
        for (int size = 0; size < MarketFlow::SizeCount; ++size) {
            const double unit = record.factors[money] * countUnit;
            flow.today.bySize[size] = { record.counts[money][size][activeBuys] * unit, record.counts[money][size][activeSells] * unit };
            for (size_t i = 0; i < std::size(flow.past); ++i) {
                const auto past = record.past[i];
                flow.past[i].traded = past.factor;
                flow.past[i].bySize[size] = { past.counts[size][activeBuys] * countUnit * past.factor,
                    past.counts[size][activeSells] * countUnit * past.factor };
            }
        }
        return flow;
    }

    // The highest and the lowest price of a day behind this close; nothing where there are none.
    struct Limits
    {
        float upper = 0;
        float lower = 0;
    };
    std::optional<Limits> GetLimits(const MarketInstrument& of, float previousClose) const
    {
        float prices[3] = { previousClose };
        if (Ask(of.code, of.market, LimitsOf, prices, 0) <= 0)
            return {};
        return Limits { prices[1], prices[2] };
    }

    // The quote host's day and time; nothing before the first login.
    struct Clock
    {
        int date = 0; // yyyymmdd
        int time = 0; // hhmmss
    };
    std::optional<Clock> GetClock() const
    {
        constexpr size_t isKnownAt = 5, clockAt = 72;
        const ProgramState state = GetProgramState();
        if (!state[isKnownAt])
            return {};
        std::int32_t numbers[2];
        std::memcpy(numbers, &state[clockAt], sizeof numbers);
        return Clock { numbers[0], numbers[1] };
    }

    // Whether the host of this instrument's quotes is there and has sent one since it came last.
    bool HasFreshQuote(const MarketInstrument& of) const
    {
        constexpr size_t isExtendedAt = 70, isFreshAt = 85, isMainAt = 95;
        constexpr short lastOfMain = 1;
        const ProgramState state = GetProgramState(of);
        return state[of.market > lastOfMain ? isExtendedAt : isMainAt] != 0 && state[isFreshAt] != 0;
    }

    std::vector<MarketBlock> GetBlocks(BlockKind kind) const
    {
        constexpr size_t names = 1, nameSize = 20, counts = 2001, items = 2201, itemSize = 15;
        const long room = Ask({}, 0, static_cast<short>(kind), nullptr, -1);
        if (room < static_cast<long>(items))
            return {};
        std::vector<char> bytes(static_cast<size_t>(room));
        if (Ask({}, 0, static_cast<short>(kind), bytes.data(), 0) <= 0)
            return {};

        std::vector<MarketBlock> blocks(std::min<size_t>(static_cast<unsigned char>(bytes[0]), 100));
        size_t at = items;
        for (size_t i = 0; i < blocks.size(); ++i) {
            blocks[i].name = TextAt(&bytes[names + nameSize * i], nameSize);
            std::int16_t count = 0;
            std::memcpy(&count, &bytes[counts + sizeof count * i], sizeof count);
            for (; count > 0 && at + itemSize <= bytes.size(); --count, at += itemSize)
                blocks[i].members.push_back(
                    { TextAt(&bytes[at + 1], 6), TextAt(&bytes[at + 7], 8), static_cast<unsigned char>(bytes[at]) });
        }
        return blocks;
    }

    // The newest ones, oldest first and adjusted for ex-rights.
    template <typename Bar>
    std::vector<Bar> GetDayBars(const MarketInstrument& of, short most) const
    {
        static_assert(sizeof(Bar) == 35);
        std::vector<Bar> bars(static_cast<size_t>(most));
        bars.resize(static_cast<size_t>(std::clamp<long>(Ask(of.code, of.market, DayBarsOf, bars.data(), most, 0, true), 0, most)));
        return bars;
    }

private:
    // What the terminal's callback can be asked for, beside the kinds of blocks.
    enum Question : short {
        DayBarsOf = 4,
        OrderFlowOf = 42,
        QuoteOf = 102,
        FinanceOf = 105,
        ProfileOf = 120,
        LimitsOf = 121,
        StateOfProgram = 122,
        ActiveInstrument = 124,
        InstrumentOfIndex = 126,
    };
    using ProgramState = std::array<char, 96>;

    ProgramState GetProgramState(const MarketInstrument& of = {}) const
    {
        ProgramState state {};
        Ask(of.code, of.market, StateOfProgram, state.data(), 0);
        return state;
    }

    long Ask(std::string_view code, short market, short type, void* buffer, short count, unsigned long param = 0, bool flag = false) const
    {
        if (!m_data)
            return -1;
        char text[24] = {};
        std::copy_n(code.begin(), std::min(code.size(), sizeof text - 1), text);
        return m_data(text, market, type, buffer, count, {}, {}, flag, param);
    }
    static std::string TextAt(const char* field, size_t size) { return std::string(field, strnlen(field, size)); }

    ModuleDataCallback m_data = nullptr;
};
