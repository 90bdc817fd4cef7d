#pragma once

// A unit is what a page shows in one of its rectangles: a chart, a quote panel, a list. It is no window: the page hands it
// messages through ProcessMsg and a device context to paint into, and it sends messages to the page's window.

#include "data/pages/RecalledBar.h"
#include "data/pages/unit/KlineCursor.h"
#include "data/pages/unit/UnitMessages.h"
#include "data/records/Records.h"
#include "data/store/table/TradingTime.h"
#include "platform/base/Geometry.h"
#include "platform/ui/Wnd.h"

#include <string>

class CAsking;
class CDC;
class CUnit;
struct Asker;

constexpr int UnitSlotCount = 50;

// The units of a page, and what they tell each other; slots are filled from 0 without gaps.
struct UnitTable
{
    std::int16_t count = 0;
    CUnit* units[UnitSlotCount] = {};
    KlineCursor KlineCursorShare;
    RecalledBar recalledBar; // in the window of a past day
};

// What a unit is made from.
struct UnitCreateBlock
{
    CWnd* Host = nullptr; // any window that answers WM_SET_REQUEST_VIEW
    std::uint32_t PageMode = 0;
    ::UnitTable* UnitTable = nullptr;
    int UnitId = 0; // its slot
    int Type = 0;
    int Style = 0;
    int HostOption = 0; // 1 in a custom layout, 300 for the orders of the extension area
    int Option2 = 0;    // 1 in the tab dialog of past days
    int Option3 = 0;    // 1 on a page of several periods
    std::int8_t Flag1 = 0;
    std::int8_t Flag2 = 0; // of an outside module
};

// What kind of instrument a unit shows; anew with each instrument.
struct UnitInstrument
{
    bool IsEquityKind = true;
    bool IsExtended = false;
    int MainIndexId = -1; // 0 "999999", 1 "399001", 2 "399106", 3 CSI 300, 4 "399005", 5 "399006"

    // Shenzhen and Shanghai
    bool IsIndex = false, IsCompositeIndex = false, IsBlockIndex = false, IsExtern = false, IsDelisted = false;
    bool IsCsi300Index = false, IsSzComponent = false, IsShComposite = false;
    bool IsBondKind = false, IsKind13Or2 = false, IsKind3Or14 = false, IsKind12Or1 = false, IsKind6Or17 = false;
    bool IsEtf = false, IsSzListedFund = false, IsShListedFund = false, IsCheapListedFund = false;
    bool NoPriceLimit = false, IsCsi300Member = false, IsMarginMember = false;

    // Extended markets
    bool IsFhMarket = false, IsDsClass3Plain = false, IsDsClass3Tl = false, IsDsFuturesClass = false;
    bool IsHkOrHg = false, IsHk = false, IsHkSpecial = false, IsDsMarket23To26 = false, IsDsMarket50To53 = false;

    bool IsWarrant() const { return IsKind12Or1; }
    bool IsOtherFund() const { return IsKind6Or17; } // neither an ETF nor listed: of the old closed kind
    bool IsPlainFuture() const { return IsDsClass3Plain; }
    bool IsSpreadFuture() const { return IsDsClass3Tl; } // the chart may lay another contract against it
};

class CUnit : public UnitInstrument
{
public:
    explicit CUnit(const UnitCreateBlock* block);
    virtual ~CUnit() = default;
    CUnit(const CUnit&) = delete;
    CUnit& operator=(const CUnit&) = delete;

    // 0 for what the unit does not handle.
    virtual int ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam);

    // Requests to a quote host. The reply comes back to this unit as WM_QUOTE_REPLY, with this number:
    //
    //     Ask(quoteReply)->RequestSingleQuote(Code);
    CAsking Ask(int number) const;
    Asker GetAsker(int number) const; // for ::Ask, where the request has a tag of its own or runs in the background

    // Which days were holidays, only the host's bars tell. Past days that are shown side by side wait for them.
    bool RequestTradingDates(int sub) const; // false when they are there, or can't be asked for
    void TakeTradingDates() const;
    bool RequestDays(int sub, int block) const; // as many as the local copy of the bars takes at once; 0 are the newest

    bool IsRectEmpty() const { return Rect.Width() <= 0 || Rect.Height() <= 0; }
    bool IsHqConnected() const;
    bool IsBarClosed(const DsQuoteExtraRecord* extra) const; // the bar of an extended market is older than its trading day
    double GetTradedToday(const QuoteRecord& quote) const;   // of an index its money in units of 10,000
    int GetFlag1() const { return Flag1; }
    int GetFlag2() const { return Flag2; }
    bool IsPastDay() const { return Option2 != 0; }
    bool IsOfManyPeriods() const { return Option3 != 0; }
    bool IsInLayout() const { return HostOption == 1; }
    bool IsOnMultiPage() const { return (PageMode & 0xFF0000) == 0x70000 || (PageMode & 0xFF0000) == 0x80000; }

    CRect Rect;      // in the page
    CRect LocalRect; // the same, from 0, 0
    CWnd* Host = nullptr;
    ::UnitTable* UnitTable = nullptr;
    std::uint32_t PageMode = 0;
    int UnitId = 0;
    int Style = 0;
    int HostOption = 0, Option2 = 0, Option3 = 0;

    // The instrument. Set by WM_UNIT_SETCODE alone, constant in between.
    int StockIndex = -1;        // global index
    CodeRecord* Code = nullptr; // the store's own
    int Market = 0;
    bool IsShareKind = true; // volumes count lots in quotes, shares in bars
    int PriceDecimals = 2;
    int CodeGroup = 11;
    int Value = 0; // a past day, yyyymmdd; 0: the current one
    SessionTable Sessions {};
    int SessionMinutes = 0;
    const DsTimeRecord* DsTime = nullptr;

    bool LinkOnline = false;

protected:
    std::int8_t Flag1 = 0, Flag2 = 0;
    std::string Text;

private:
    void SetCode(int index);
    void SetShare();
    void SetMainIndex();
    void SetExtended();
    void SetValue(int value);
};
