#pragma once

// Ten levels and the last trades of the instrument that the page in front shows.

#include "data/panels/warrants/BookWindow.h"

#include <deque>

class CKQS2Dlg : public CBookWindow
{
public:
    static constexpr int IDD = 11007;
    explicit CKQS2Dlg(CWnd* parent = nullptr);

    void FillSheet(CTextSheet& sheet) override;
    bool OnInitDialog() override;
    void Renumber(const InstrumentHolder::Numbering&) override { m_index = -1; } // it follows the page anew
    DECLARE_MESSAGE_MAP()

private:
    struct Trade
    {
        int minute;
        float price;
        int volume;
    };

    void OnTimer(std::uintptr_t id);
    void TakeBook(const CodeRecord& code) override;

    FeedBookRecord<10> m_book {};
    std::deque<Trade> m_trades; // the oldest first
};
