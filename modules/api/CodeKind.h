/*
 * Finds an instrument's kind by comparing its code with a table of beginnings, and sorts the kinds
 * into wider groups. GetCodeKind comes first, and the Is...Kind tests take its result. IsRepoCode
 * looks at the code itself and treats every market but 0 as Shanghai.
 */
#pragma once

// What an instrument of Shenzhen or Shanghai is, by its code: for the terminal and the modules alike.

#include <string_view>

enum CodeKind : int {
    KindSzShare = 0,
    KindSzWarrant = 1,
    KindSzBond2 = 2,
    KindSzBond3 = 3,
    KindSzBond4 = 4,
    KindSzBond5 = 5,
    KindSzFund = 6,
    KindSzBShare = 7,
    KindSzSmallBoard = 8,
    KindSzGrowthBoard = 9,
    KindOther = 10, // also of all other markets
    KindShShare = 11,
    KindShWarrant = 12,
    KindShBond13 = 13,
    KindShBond14 = 14,
    KindShBond15 = 15,
    KindShBond16 = 16,
    KindShFund = 17,
    KindShBShare = 18,
    KindShOther = 19,
    KindSzThirdBoard = 21,
};

// The first row that fits counts.
struct CodeKindRow
{
    int market;
    std::string_view beginning;
    int kind;
};
// Longer beginnings must stand before shorter ones that cover them: were "00" ahead of "002", code
// 002001 would be KindSzShare instead of KindSzSmallBoard. The empty beginning fits every code, so
// it must stay last for market 1.
inline constexpr CodeKindRow CodeKinds[] = {
    { 0, "002", KindSzSmallBoard }, { 0, "00", KindSzShare }, { 0, "03", KindSzWarrant }, { 0, "08", KindSzWarrant },
    { 0, "10", KindSzBond2 }, { 0, "11", KindSzBond3 }, { 0, "12", KindSzBond4 }, { 0, "13", KindSzBond5 },
    { 0, "15", KindSzFund }, { 0, "16", KindSzFund }, { 0, "17", KindSzFund }, { 0, "18", KindSzFund },
    { 0, "2", KindSzBShare }, { 0, "30", KindSzGrowthBoard }, { 0, "4", KindSzThirdBoard },
    { 1, "000", KindShOther }, { 1, "0", KindShBond13 }, { 1, "12", KindShBond14 }, { 1, "13", KindShBond14 },
    { 1, "1", KindShBond15 }, { 1, "2", KindShBond16 }, { 1, "58", KindShWarrant }, { 1, "5", KindShFund },
    { 1, "6", KindShShare }, { 1, "75", KindShBond13 }, { 1, "77", KindShBond13 }, { 1, "900", KindShBShare }, { 1, "", KindShOther },
};

// The market counts as much as the code: 000001 gives KindSzShare in market 0 but KindShOther in
// market 1. An empty code gives KindOther in market 0, which has no catch-all row.
constexpr int GetCodeKind(int market, std::string_view code)
{
    for (const CodeKindRow& row : CodeKinds) {
        if (row.market == market && code.starts_with(row.beginning))
            return row.kind;
    }
    return KindOther;
}

constexpr bool IsBondKind(int kind)
{
    // Relies on the bond kinds being numbered without gaps, 2 to 5 and 13 to 16. Repo codes pass
    // too, as 131 falls under "13" and 20 under "2", so ask IsRepoCode where rates and prices
    // differ.
    return (kind >= KindSzBond2 && kind <= KindSzBond5) || (kind >= KindShBond13 && kind <= KindShBond16);
}
constexpr bool IsAShareKind(int kind)
{
    return kind == KindSzShare || kind == KindSzSmallBoard || kind == KindSzGrowthBoard || kind == KindShShare;
}
constexpr bool IsBShareKind(int kind) { return kind == KindSzBShare || kind == KindShBShare; }
constexpr bool IsAOrBShareKind(int kind) { return IsAShareKind(kind) || IsBShareKind(kind); }
constexpr bool IsWarrantKind(int kind) { return kind == KindSzWarrant || kind == KindShWarrant; }
constexpr bool IsFundKind(int kind) { return kind == KindSzFund || kind == KindShFund; }

// It is quoted in a yearly rate of interest, no price. Others of its kind have prices.
constexpr bool IsRepoCode(int market, std::string_view code) { return code.starts_with(market == 0 ? "131" : "20"); }
