#pragma once

// The orders that wait at the best ask and at the best bid, with what became of them since the queue last changed.

#include "data/panels/QueueChanges.h"
#include "data/panels/SideUnit.h"

#include <array>
#include <optional>

class CQueueUnit : public CSideUnit
{
public:
    using CSideUnit::CSideUnit;
    int ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;

private:
    enum Side : size_t { Ask, Bid };
    struct Queue
    {
        float price = 0;
        unsigned count = 0;           // of all that wait
        std::vector<unsigned> orders; // the first of them
        std::vector<QueueEntry> shown;
        void Update(float newPrice, unsigned newCount, std::vector<unsigned> newOrders);
    };

    void Forget() override;
    void Load(bool mayRequest) override;
    bool IsWaiting() const override { return m_isPending; }
    void OnReply(int sub) override;
    void OnTimer(int id) override;
    std::uint32_t ReadQueues(); // gives their time
    void DropOldQueues(OrderQueueRecord& queues) const;

    void PaintSheet(CTextSheet& sheet) override;
    void DrawQueueSide(CTextSheet& sheet, Side side, int top, int bottom) const;
    COLORREF ColorOf(const QueueEntry& entry, Side side) const;

    std::array<Queue, 2> m_queues;
    bool m_isPending = false;
    std::uint16_t m_requestId = 0; // a page that has begun anew takes no reply to what was asked before
    bool m_isAnswered = false;     // until then the store has those of an earlier visit
    std::optional<Side> m_onlySide;
};
