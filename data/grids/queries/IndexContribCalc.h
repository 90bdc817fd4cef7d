#pragma once

// How many points each member adds to an index today: the change of its market value as a share of all members' value at the
// previous close, times the index at that close.

#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

struct IndexContribEntry
{
    int market = 0;
    std::string code;
    float prevClose = 0;
    float last = 0;
    float shares = 0;  // with which it weighs, in units of 10,000
    double weight = 0; // its shares over the value of all
    float contribution = 0;
};

class CIndexContribCalc
{
public:
    bool Begin(std::string_view name, float base, size_t expected);
    bool AddStock(int market, std::string_view code, float last, float prevClose, float shares); // false: it is left out
    bool ComputeWeights();
    bool UpdatePrice(int market, std::string_view code, float price); // false for what is no member
    std::span<const IndexContribEntry> GetEntries() const;            // none before the weights are known

private:
    bool m_isReady = false;
    bool m_isComputed = false;
    float m_base = 0;
    size_t m_expected = 0;
    std::vector<IndexContribEntry> m_entries;
    std::map<std::pair<int, std::string>, size_t> m_places; // by market and code
};

// The indexes whose members and weights are known, in the order of CUnit::MainIndexId.
constexpr int ContribIndexCount = 6;
const char* GetContribIndexTitle(int index);
CIndexContribCalc WeighIndex(int index); // with the capital and the previous closes that the store has now

float GetBandedFloatRatio(float ratio); // the part of its capital with which a member of the CSI 300 weighs
