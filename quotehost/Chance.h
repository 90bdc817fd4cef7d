#pragma once

// Seeded chance: the same seed gives the same market on every run. A normal number costs a few cycles, since a market
// takes hundreds of millions of them.

#include <cstdint>
#include <string_view>

class CChance
{
public:
    explicit CChance(std::uint64_t seed) : m_state(seed) {}

    static constexpr std::uint64_t Mix(std::uint64_t a, std::uint64_t b) { return Scatter(a ^ Scatter(b + 0x9E3779B97F4A7C15ull)); }
    static constexpr std::uint64_t Mix(std::uint64_t a, std::string_view text)
    {
        for (char c : text)
            a = Mix(a, static_cast<unsigned char>(c));
        return a;
    }

    std::uint64_t Next()
    {
        m_state += 0x9E3779B97F4A7C15ull;
        return Scatter(m_state);
    }
    double Unit() { return static_cast<double>(Next() >> 11) * 0x1p-53; }
    double Between(double low, double high) { return low + (high - low) * Unit(); }
    int Below(int limit) { return static_cast<int>((Next() >> 32) * static_cast<std::uint64_t>(limit) >> 32); }
    bool Hits(double probability) { return Unit() < probability; }

    // Mean 0, deviation 1: four uniform numbers from one draw.
    double Normal()
    {
        const auto bits = Next();
        const auto sum = (bits & 0xFFFF) + (bits >> 16 & 0xFFFF) + (bits >> 32 & 0xFFFF) + (bits >> 48);
        return (static_cast<double>(sum) * 0x1p-16 - 2) * 1.7320508;
    }

    // The same with fat tails: now and then a day that nobody expected.
    double Wild() { return Normal() * (Hits(0.07) ? 2.6 : 0.78); }

private:
    static constexpr std::uint64_t Scatter(std::uint64_t x)
    {
        x = (x ^ x >> 30) * 0xBF58476D1CE4E5B9ull;
        x = (x ^ x >> 27) * 0x94D049BB133111EBull;
        return x ^ x >> 31;
    }

    std::uint64_t m_state;
};
