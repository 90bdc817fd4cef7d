#pragma once

// Small dialogs that ask for one thing: a day or a span of days, a classification, a weight.

#include "data/controls/ChooseOneDlg.h"
#include "data/store/table/StockTable.h"
#include "platform/ui/Dialog.h"

#include <string>
#include <string_view>
#include <vector>

bool CheckDateRange(const CWnd& owner, int start, int end); // false, and said so, for days that can't be meant

class CSelectIntervalDlg : public CDialog
{
public:
    static constexpr int IDD = 341;
    explicit CSelectIntervalDlg(CWnd* parent = nullptr) : CDialog(IDD, parent) {}

    int m_start = 0; // yyyymmdd; 0: today
    int m_end = 0;
    bool m_isSingle = true;
    std::string m_caption; // instead of the usual one

    bool OnInitDialog() override;
    void OnOK() override;
};

class CSelectIndustryDlg : public CDialog
{
public:
    static constexpr int IDD = 11034;
    explicit CSelectIndustryDlg(CWnd* parent = nullptr) : CDialog(IDD, parent) {}
    int m_choice = 0;
    void DoDataExchange(CDataExchange* exchange) override;
};

// How the rows of a quote grid weigh in its averages.
class CStatParamDlg : public CDialog
{
public:
    static constexpr int IDD = 667;
    explicit CStatParamDlg(CWnd* parent = nullptr) : CDialog(IDD, parent) {}
    int m_weight = 0; // 0 equal, 1 by float market value, 2 by total market value
    void DoDataExchange(CDataExchange* exchange) override;
};
