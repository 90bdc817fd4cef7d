#pragma once

// The events of a back-test as a table. Any number of these stay open beside their owner, and go with it.

#include "data/formula/test/Evaluation.h"
#include "platform/ui/Dialog.h"

class CProfitDetailDlg : public CDialog
{
public:
    static constexpr int IDD = 9027;
    enum { EventList = 9028 };

    CProfitDetailDlg(CWnd* owner, std::string title, TestTradeRecords records);
    static void Open(CWnd* owner, std::string title, TestTradeRecords records);

    void DoDataExchange(CDataExchange* exchange) override;
    bool OnInitDialog() override;
    void OnOK() override {}
    void OnCancel() override { DestroyWindow(); }

private:
    void FillRows();

    std::string m_title;
    TestTradeRecords m_records;
    CListCtrl m_list;
};

std::string FormatEventDate(const TestTradeRecord& record); // "2026年3月9日"
