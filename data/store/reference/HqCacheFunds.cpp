// Fund files: master data, dividends and what each fund holds.

#include "data/store/reference/HqCacheStore.h"

#include "data/store/table/DsMarkets.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/NumberText.h"
#include "data/store/table/StockTable.h"
#include "modules/api/IsGiven.h"
#include "modules/utilkit/Blowfish.h"
#include "modules/utilkit/Keys.h"
#include "platform/base/Files.h"
#include "platform/base/Reader.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <cmath>

FundTables g_funds;

static std::string HoldingsKey() { return GetCipherKey("FundHoldings", "PLANKS63528847_HOVRE"); }
static std::string FundKey() { return GetCipherKey("Funds", "MOTILE57364981_BRUNQ"); }

// Reads all whole records. The last bytes of the file, too few for a block of the cipher, are not enciphered.
template <typename Record>
static bool ReadRecords(const char* name, const std::string& key, std::vector<Record>& records)
{
    auto bytes = files::Read(g_strUserPath + "hq_cache\\" + name);
    if (!bytes)
        return false;
    const CBlowfish cipher(key.data(), static_cast<std::int16_t>(key.size()));
    cipher.Decrypt(bytes->data(), static_cast<std::uint32_t>(bytes->size() / 8 * 8));
    records.resize(bytes->size() / sizeof(Record));
    CByteReader(*bytes).ReadRecords(records.size(), std::span(records));
    return true;
}

template <size_t Size>
static void End(char (&field)[Size])
{
    field[Size - 1] = 0;
}

static void EndTexts(FundHoldRecord& record)
{
    End(record.code);
    record.count = std::clamp<std::int16_t>(record.count, 0, FundHoldingMaximum);
    for (FundHolding& holding : record.holdings)
        End(holding.code);
}

static CodeRecord* FindFund(std::string_view code)
{
    CodeRecord* fund = g_stockTable->FindCodeRecord(code, 33);
    return fund ? fund : g_stockTable->FindCodeRecord(code, 34);
}

static std::string DividendText(float cash, float ratio)
{
    std::string shown = IsGiven(std::fabs(cash)) ? text::Format("派现比例:%.2f", cash) : std::string();
    if (IsGiven(ratio))
        shown += (shown.empty() ? "" : ",") + text::Format(ratio > 1.0001f ? "分拆比例:%.2f" : "合并比例:%.2f", ratio);
    return shown;
}

void CHqCacheStore::LoadFundFiles()
{
    if (g_dsOptions.hasBrokerFunds) {
        CFile file(g_strUserPath + "hq_cache\\qsfund.txt", CFile::modeRead | CFile::typeText);
        for (std::string line; file.IsOpen() && file.ReadString(line);) {
            QsFundRecord fund;
            text::SetField(fund.code, GetSubField(line, '|', 1));
            fund.firstClass = GetSubField(line, '|', 2).c_str()[0];
            fund.secondClass = GetSubField(line, '|', 3).c_str()[0];
            text::SetField(fund.name, text::Trim(text::Cut(GetSubField(line, '|', 4), 10)));
            m_qsFunds.push_back(fund);
        }
    }
    if (!g_dsOptions.hasFunds)
        return;

    g_funds.info.clear();
    g_funds.extendedHoldings.clear();
    if (!ReadRecords("fundinfo.dat", FundKey(), g_funds.info))
        return;
    for (size_t i = 0; i < g_funds.info.size(); ++i) {
        FundInfoRecord& fund = g_funds.info[i];
        End(fund.code), End(fund.type), End(fund.product), End(fund.style), End(fund.company), End(fund.manager);
        if (CodeRecord* record = FindFund(fund.code))
            record->region = static_cast<std::int16_t>(i + 1);
    }

    std::vector<FundDivRecord> dividends;
    if (!ReadRecords("funddiv.dat", FundKey(), dividends))
        return;
    for (const FundDivRecord& dividend : dividends) {
        SideEventRecord event;
        event.kind = 1;
        text::SetField(event.code, text::Field(dividend.code));
        event.date = dividend.date;
        event.cash = dividend.cash;
        event.ratio = dividend.ratio;
        text::SetField(event.text, DividendText(dividend.cash, dividend.ratio));
        m_sideEvents.push_back(event);
    }

    if (!ReadRecords("fundhold.dat", FundKey(), g_funds.extendedHoldings))
        return;
    for (size_t i = 0; i < g_funds.extendedHoldings.size(); ++i) {
        EndTexts(g_funds.extendedHoldings[i]);
        if (CodeRecord* record = FindFund(g_funds.extendedHoldings[i].code))
            record->industry = static_cast<std::int16_t>(i + 1);
    }
}

void LoadFundHoldingFiles()
{
    if (!g_funds.holdings.empty() || !g_funds.base.empty())
        return;
    if (!ReadRecords("jjhold.dat", HoldingsKey(), g_funds.holdings))
        return;
    for (FundHoldRecord& record : g_funds.holdings)
        EndTexts(record);
    ReadRecords("jjbase.dat", HoldingsKey(), g_funds.base);
    for (FundBaseRecord& record : g_funds.base)
        End(record.code), End(record.name), End(record.company), End(record.investmentType), End(record.investmentAttribute);
}

bool CHqCacheStore::GetQsFundRecord(const CodeRecord* record, QsFundRecord& found) const
{
    found = {};
    if (!g_stockTable->IsDsRecord(record))
        return false;
    const auto fund = std::find_if(m_qsFunds.begin(), m_qsFunds.end(),
        [record](const QsFundRecord& each) { return text::EqualNoCase(each.code, text::Field(record->code)); });
    if (fund == m_qsFunds.end())
        return false;
    found = *fund;
    return true;
}
