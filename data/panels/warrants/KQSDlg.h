#pragma once

// Five levels and the last price of a warrant that is chosen from the window's menu.

#include "data/panels/warrants/BookWindow.h"
#include "platform/ui/MenuBar.h"

class CKQSDlg : public CBookWindow
{
public:
    static constexpr int IDD = 11006;
    static constexpr int CommandFirstWarrant = 34281, CommandLastWarrant = 34380;
    explicit CKQSDlg(CWnd* parent = nullptr);

    void FillSheet(CTextSheet& sheet) override;
    bool OnInitDialog() override;
    void Renumber(const InstrumentHolder::Numbering& numberOf) override;
    DECLARE_MESSAGE_MAP()

private:
    void CreateMenuBar();
    void OnWarrant(int command);
    void TakeBook(const CodeRecord& code) override;

    CMenuBar m_bar;
    std::vector<int> m_warrants; // of the menu
    FeedBookRecord<5> m_book {};
    int m_trend = 0; // of the last price: 1 up, -1 down
};
