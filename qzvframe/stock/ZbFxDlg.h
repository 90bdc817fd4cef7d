#pragma once

// "纵比分析": which growth rows and summary columns the stock window adds.

#include "platform/ui/Dialog.h"
#include "qzvframe/stock/Growth.h"

class CZbFxDlg : public CDialog
{
public:
    CZbFxDlg(CWnd* parent, GrowthChoices choices);

    GrowthChoices Choices; // the new ones after OK

    DECLARE_MESSAGE_MAP()

private:
    void DoDataExchange(CDataExchange* exchange) override;
    bool OnInitDialog() override;
    void OnOK() override;
    void EnableBasePeriod();

    CDateTimeCtrl m_baseYear;
    CComboBox m_baseQuarter;
};
