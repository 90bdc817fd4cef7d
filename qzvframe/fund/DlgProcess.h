#pragma once

// Shows its progress while the list of all funds is fetched, and closes by itself.

#include "modules/qzvctrl/TextProgressCtrl.h"
#include "platform/ui/Dialog.h"
#include "qzvframe/common/ReportQuery.h"
#include "qzvframe/fund/FundInfo.h"

inline constexpr char FundsQuery[] = "select T001,T002,T003,T005,T011,T012,T023,T024 from 120108000";
std::vector<FundInfoRecord> ReadFunds(const IFetchDataHandle& answer);

class CDlgProcess : public CDialog
{
public:
    explicit CDlgProcess(CWnd* parent = nullptr);

    std::vector<FundInfoRecord> FundInfoList;
    std::string Failure = "基金列表没有读完,请重新打开本页面"; // unless an answer came

    DECLARE_MESSAGE_MAP()

private:
    bool OnInitDialog() override;
    void OnOK() override {}
    LRESULT OnProgress(WPARAM percent, LPARAM);
    LRESULT OnAnswer(WPARAM, LPARAM);

    CTextProgressCtrl m_progress;
    CReportLink m_link;
};
