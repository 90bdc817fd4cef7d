#pragma once

// The minutes of a day as a table, today's kept in step with the quote: one column in the window of a past day, or a whole page.

#include "data/panels/ListUnit.h"
#include "data/quote/ReplyRecords.h"

#include <vector>

class CFsbUnit : public CListUnit
{
public:
    using CListUnit::CListUnit;
    int ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;

    std::span<const ZstMinuteRecord> GetMinutes() const { return m_minutes; } // volumes of indexes: money in units of 10,000
    bool IsLoading() const override { return m_isPending; }

private:
    using Minutes = std::vector<ZstMinuteRecord>;

    void Forget() override;
    void Load(bool mayRequest) override;
    void LoadToday(bool mayRequest);
    void RequestMissedMinutes();
    void OnReply(int sub) override;
    void OnPush() override;
    void OnTimer(int id) override;
    void ReadQuote();
    int GetElapsedMinutes() const;
    void TakeMinutes(Minutes minutes, int count);
    void FillGaps();
    void Refresh();
    void UpdateLastMinute();

    int RowCount() const override { return static_cast<int>(m_minutes.size()); }
    bool IsSmall() const override;
    void PaintSheet(CTextSheet& sheet) override;
    Blocks PaintHeadings(CTextSheet& sheet) const;
    void PaintMinute(CTextSheet& sheet, const ZstMinuteRecord& minute, const CRect& place) const;

    Minutes m_minutes;
    QuoteRecord m_quote {};
    DsQuoteExtraRecord m_extra {};
    bool m_hasData = false;
};
