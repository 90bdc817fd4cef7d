#include "data/pages/unit/Unit.h"

#include "data/controls/HoverTipList.h"
#include "data/quote/LinkSupervisor.h"
#include "data/quote/QuoteProtocol.h"
#include "data/records/ExtendedMarkets.h"
#include "data/store/table/CodeGroups.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/history/BarFiles.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/LinkRules.h"
#include "data/store/LinkState.h"
#include "data/store/table/ListedFunds.h"
#include "data/store/table/SessionMinute.h"
#include "data/store/table/StockTable.h"
#include "data/store/blocks/SystemBlocks.h"
#include "modules/api/IsGiven.h"

#include <cmath>

namespace
{

constexpr int fallbackShare = 14; // shown when the store doesn't know an index

// Nothing shows in the ground of a unit that was never placed.
constexpr int unplacedSize = 19;
constexpr WPARAM unplaced = 0xFFFF;

struct MainIndex
{
    std::string_view code;
    int id;
    bool isCsi300;
};
constexpr MainIndex mainIndexes[] = {
    { "999999", 0, false }, { "399001", 1, false }, { "399106", 2, false }, { "399300", 3, true },
    { "000300", 3, true }, { "399005", 4, false }, { "399006", 5, false }, { "399903", -1, true }, { "000903", -1, true },
};

bool StartsWith(const CodeRecord* record, std::string_view text) { return std::string_view(record->code).starts_with(text); }

// Prices that open further away than any limit allows belong to an instrument without one.
bool OpenedBeyondLimit(const CodeRecord* record)
{
    constexpr float limit = 0.11f;
    const float base = record->prevClose;
    QuoteRecord quote {};
    if (!IsGiven(base) || !g_stockTable->GetQuote(record, &quote))
        return false;
    return quote.open > 0.1f && std::fabs(quote.open - base) > limit * base;
}

} // namespace

CUnit::CUnit(const UnitCreateBlock* block)
{
    if (!block)
        return;
    Host = block->Host;
    UnitTable = block->UnitTable;
    PageMode = block->PageMode;
    UnitId = block->UnitId;
    Style = block->Style;
    HostOption = block->HostOption;
    Option2 = block->Option2;
    Option3 = block->Option3;
    Flag1 = block->Flag1;
    Flag2 = block->Flag2;
}

int CUnit::ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_UNIT_PLACE: {
        const CPoint at(GET_X_LPARAM(static_cast<LPARAM>(wParam)), GET_Y_LPARAM(static_cast<LPARAM>(wParam)));
        WPARAM width = lParam & 0xFFFF;
        WPARAM height = lParam >> 16 & 0xFFFF;
        if (width == unplaced || height == unplaced)
            width = height = unplacedSize;
        LocalRect = { 0, 0, static_cast<int>(width), static_cast<int>(height) };
        Rect = { at, LocalRect.Size() };
        CHoverTipList::PaintOver(Host, Rect);
        return 1;
    }
    case WM_UNIT_SETCODE: SetCode(static_cast<std::int16_t>(wParam)); return 1;
    case WM_UNIT_GETCODE: return StockIndex;
    case WM_UNIT_SETVALUE: SetValue(static_cast<int>(wParam)); return 1;
    case WM_UNIT_GETVALUE: return Value;
    default: return 0;
    }
}

void CUnit::SetCode(int index)
{
    // Before anything changes: behind the dialog the unit goes on painting what it has.
    if (index >= FirstExtendedIndex)
        OfferExtMarketHost();
    StockIndex = index;
    static_cast<UnitInstrument&>(*this) = {};
    LinkOnline = false;
    Code = nullptr;
    if (index < 0) {
        StockIndex = -1;
        Market = 0;
        PriceDecimals = 2;
        CodeGroup = 11;
        return;
    }

    if (index < FirstExtendedIndex) {
        Code = g_stockTable->GetCodeRecord(index);
        if (!Code)
            Code = g_stockTable->GetCodeRecord(StockIndex = fallbackShare);
    } else {
        Code = g_stockTable->GetDsRecord(index);
        if (!Code)
            Code = g_stockTable->GetDsRecord(StockIndex = FirstExtendedIndex);
    }
    if (!Code)
        return;

    Market = CStockTable::GetMarket(Code);
    PriceDecimals = GetPriceDecimals(Code);
    CodeGroup = GetCodeGroupForUnit(StockIndex);
    if (StockIndex < FirstExtendedIndex)
        SetShare();
    else
        SetExtended();
    SessionMinutes = 0;
    for (const Session& session : Sessions.sessions)
        SessionMinutes += session.close - session.open;
    LinkOnline = IsCodeLinkOnline(Code);
}

void CUnit::SetShare()
{
    const int kind = GetCodeKind(Market, Code->code);
    IsShareKind = IsShareKindCode(Market, Code->code);
    IsEquityKind = IsAOrBShareKind(kind);
    IsDelisted = IsDelistedCode(Code);
    IsIndex = IsTrueIndex(Code);
    IsBlockIndex = IsBlockIndexCode(Code->code, true);
    IsCompositeIndex = IsCompositeIndexCode(Code);
    IsExtern = IsExternCode(Code);
    if (IsIndex)
        SetMainIndex();

    IsBondKind = ::IsBondKind(kind);
    IsKind13Or2 = kind == KindShBond13 || kind == KindSzBond2;
    IsKind3Or14 = kind == KindSzBond3 || kind == KindShBond14;
    IsKind12Or1 = IsWarrantKind(kind);
    IsEtf = IsEtfCode(Code);
    IsSzListedFund = StartsWith(Code, "1599") || StartsWith(Code, "16");
    IsShListedFund = StartsWith(Code, "5") && Code->code[1] != '0';
    IsKind6Or17 = IsFundKind(kind) && !IsSzListedFund && !IsShListedFund;
    IsCheapListedFund = ::IsCheapListedFund(Code);
    NoPriceLimit = Code->name[0] == 'N' || OpenedBeyondLimit(Code);
    IsCsi300Member = ::IsCsi300Member(StockIndex);
    IsMarginMember = IsMarginTradeMember(StockIndex);
    Sessions = GetSessionTable(Market);
}

void CUnit::SetMainIndex()
{
    IsCsi300Index = IsBlockIndex;
    for (const MainIndex& index : mainIndexes) {
        if (index.code != Code->code)
            continue;
        MainIndexId = index.id;
        IsCsi300Index = IsCsi300Index || index.isCsi300;
        IsSzComponent = index.id == 1;
        IsShComposite = index.id == 0;
        return;
    }
}

void CUnit::SetExtended()
{
    IsExtended = true;
    IsShareKind = true;
    const int kind = Code->kind;
    IsFhMarket = IsFhRecord(Code);
    IsDsClass3Plain = kind == FuturesClass && !::IsDsMarket23To26(Market);
    IsDsClass3Tl = kind == FuturesClass && g_state.hasSpreadTrading;
    IsDsFuturesClass = (kind == IndexClass && !IsFhMarket) || kind == CurrencyClass || IsInRange8To11(kind);
    IsHkOrHg = IsHkOrHgRecord(Code);
    IsHk = IsHkRecord(Code);
    IsHkSpecial = IsHkSpecialRecord(Code);
    IsDsMarket23To26 = IsDsMarket23To26Or47(Market);
    IsDsMarket50To53 = ::IsDsMarket50To53(Market);
    DsTime = g_stockTable->GetDsTimeRecord(Code->timeSlot);
    Sessions = DsTime ? GetDsSessionTable(*DsTime) : SessionTable {};
}

void CUnit::SetValue(int value)
{
    Value = value;
    if (!Code)
        return;
    if (!IsExtended) {
        if (value == g_state.tradingDate)
            Value = 0;
        return;
    }
    DsQuoteExtraRecord extra {};
    g_stockTable->GetDsQuote(Code, nullptr, nullptr, &extra);
    if (value == extra.date)
        Value = 0;
}

bool CUnit::IsHqConnected() const { return IsExtended ? g_bDsConnected != 0 : g_bHqConnected != 0; }

bool CUnit::IsBarClosed(const DsQuoteExtraRecord* extra) const { return extra && DsTime && IsDsDayOver(*DsTime, extra->date); }

double CUnit::GetTradedToday(const QuoteRecord& quote) const
{
    constexpr double tenThousandth = 0.0001;
    return IsIndex ? static_cast<double>(quote.amount) * tenThousandth : GetQuoteVolume(IsExtended, quote);
}

Asker CUnit::GetAsker(int number) const
{
    const auto id = static_cast<std::uint16_t>(Host ? Host->SendMessage(WM_SET_REQUEST_VIEW, 0, UnitId) : 0);
    return { id, PackReplyTag(UnitId, number) };
}

CAsking CUnit::Ask(int number) const { return CAsking(GetAsker(number)); }

bool CUnit::RequestTradingDates(int sub) const { return ReadCacheRecords(Code, 1, 1).empty() && RequestDays(sub, 0); }

bool CUnit::RequestDays(int sub, int block) const
{
    const int count = g_state.BarsPerBlock(), offset = block * count;
    const auto host = Ask(sub);
    return (IsExtended ? host->RequestExtBars(Code, PeriodDay, 1, offset, count, {})
                       : host->RequestBars(Code, offset, count, PeriodDay, 1, {}))
        == 0;
}

// They stay in the local copy of the bars.
void CUnit::TakeTradingDates() const
{
    std::vector<DayRecord> bars(static_cast<size_t>(g_state.BarsPerBlock()));
    IsExtended ? g_quoteProtocol->DecodeExtBars(Code, bars, PeriodDay, 0) : g_quoteProtocol->DecodeBars(Code, bars, PeriodDay, 0);
}
