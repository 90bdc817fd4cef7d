#include "data/info/links/TopicLinks.h"

#include "data/bridge/OutsideModules.h"
#include "data/records/ExtendedMarkets.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/StockTable.h"
#include "platform/base/Text.h"

static int KindOf(const CodeRecord& code) { return GetCodeKind(code.market, text::Field(code.code)); }

InstrumentInfoKind GetInstrumentInfoKind(int index)
{
    const CodeRecord* code = g_stockTable->GetCodeRecord(index);
    if (!code)
        return NoInfoKind;
    if (code->market <= Shanghai) {
        const int kind = KindOf(*code);
        return IsBondKind(kind) ? InfoOfBond : IsFundKind(kind) ? InfoOfFund : InfoOfShare;
    }
    if (code->kind == HongKongClass)
        return InfoOfHongKong;
    return code->kind == FuturesClass ? InfoOfFuture : IsHkRecord(code) ? InfoOfFund : InfoOfShare;
}

int FindUsualInstrument(int infoKind)
{
    constexpr struct
    {
        int kind;
        const char* code;
        int market;
    } usual[] = {
        { InfoOfShare, "601398", Shanghai }, { InfoOfHongKong, "00001", HongKongMainBoard }, { InfoOfFund, "000001", 33 },
        { InfoOfFuture, "IFL0", IndexFuturesMarket }, { InfoOfBond, "010107", Shanghai },
    };
    for (const auto& [kind, code, market] : usual) {
        if (kind == infoKind)
            return g_stockTable->GetCodeIndex(code, market);
    }
    return -1;
}

bool HasDeepData(int index)
{
    constexpr int mainlandOnlyEdition = 1;
    const CodeRecord* code = g_stockTable->GetCodeRecord(index);
    if (!code)
        return false;
    if (code->market > Shanghai)
        return g_editionCode != mainlandOnlyEdition;
    return IsShareKindCode(code->market, text::Field(code->code)) && GetInstrumentInfoKind(index) != InfoOfFund;
}
