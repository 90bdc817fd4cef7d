#pragma once

// The five best bids and asks as they stood at each trade: a wide table, or a block of five lines a trade beside the charts.

#include "data/panels/ListUnit.h"
#include "data/panels/UnitQuotes.h"
#include "data/quote/ReplyRecords.h"

#include <vector>

std::string FormatVolumeText(int volume); // from 10,000 on with "W"

class CMmpUnit : public CListUnit
{
public:
    using CListUnit::CListUnit;
    bool IsLoading() const override { return m_isPending && !m_isAnswered; }

    std::span<const BidAskDetailRecord> GetRecords() const { return m_records; } // the oldest first

private:
    void Forget() override;
    void Load(bool mayRequest) override;
    bool RequestOlder() override;
    bool RequestPage(int sub, int count);
    void OnReply(int sub) override;
    bool IsWaiting() const override { return m_isPending; } // also for older ones
    void OnPush() override;
    bool OnKey(int key) override;

    bool HasRecords() const { return !IsIndex && !IsExtended; }
    int RowCount() const override { return static_cast<int>(m_records.size()); }
    bool IsSmall() const override;
    void PaintSheet(CTextSheet& sheet) override;
    void PaintTable(CTextSheet& sheet);
    void PaintBlock(CTextSheet& sheet, const BidAskDetailRecord& record, const CRect& place) const;
    CRect PutPrice(CTextSheet& sheet, int left, int right, int y, float price, int font) const;

    std::vector<BidAskDetailRecord> m_records;
    float m_previousClose = 0;
    int m_lastVolume = 0;       // of the day, at the last record
    int m_merged = 0;           // how many more trades the host counts: a push can stand for several
    int m_overlap = 0;          // of the page that was asked for
    bool m_isExhausted = false; // the host has no older ones
    CQuotePause m_pause;
};
