#pragma once

// A list of what the exchange publishes one by one, trades or orders. The host is asked every second whether it has more; older
// records are fetched when the user pages up.

#include "data/panels/ListUnit.h"
#include "data/quote/ReplyRecords.h"

#include <vector>

template <typename Record> // TickTradeRecord or TickOrderRecord
class CTickByTickUnit : public CListUnit
{
public:
    using CListUnit::CListUnit;

    std::span<const Record> GetRecords() const { return m_records; } // the oldest first
    bool IsLoading() const override { return m_isPending && !m_isAnswered; }

protected:
    static constexpr double priceUnit = 0.0001;

    virtual bool HasRecords() const = 0; // the instrument is of a kind that has them, and the host offers them
    virtual int PageSize() const = 0;    // of one request
    virtual bool IsValid(const Record& record) const { return record.time != 0; }
    virtual bool RequestPage(std::uint32_t start, int count, bool fromNewest) = 0;
    virtual bool RequestTotal(std::uint32_t held) = 0;
    virtual int DecodePage(std::span<Record> room, std::uint32_t* nextStart) = 0;

    void Forget() override;
    int RowCount() const override { return static_cast<int>(m_records.size()); }
    bool IsSmall() const override;
    bool ShadesOldRows() const override { return true; }

    // What every row begins with: the ground of a new record, the line between minutes, the time. Gives where the time ends.
    int PaintTime(CTextSheet& sheet, int index, const CRect& place) const;
    float PreviousClose() const;

private:
    void Load(bool mayRequest) override;
    void OnTimer(int id) override;
    bool IsWaiting() const override { return m_isPending; } // also while it asks for newer ones
    void OnReplyLost() override;
    CAsking Ask(int sub);
    void OnReply(int sub) override;
    bool RequestOlder() override;
    void RequestNewer();
    void TakePage(int sub);

    std::vector<Record> m_records;
    int m_appended = 0;                         // by the last poll
    std::uint32_t m_start = 0, m_nextStart = 0; // what is held, as the host counts
    std::uint32_t m_hostTotal = 0;
    std::uint16_t m_requestId = 0; // of the page, when it was asked last
    bool m_isExhausted = false;    // the host has no older ones
    bool m_wantsOlder = false;     // the key came while a poll was under way
};
