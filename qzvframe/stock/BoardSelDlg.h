#pragma once

// "选择股票": the shares of checked sectors are candidates, and move from there into the list of the chosen.

#include "modules/reportkit/BoardSelWnd.h"
#include "qzvframe/stock/ClrListBox.h"
#include "qzvframe/stock/StockCodes.h"

class CBoardSelDlg : public CDialog
{
public:
    CBoardSelDlg(CWnd* parent, const CStockCodes& codes);

    std::map<std::string, std::string> m_picked; // after OK: display texts by code

    bool PreTranslateMessage(MSG* message) override;

    DECLARE_MESSAGE_MAP()

private:
    void DoDataExchange(CDataExchange* exchange) override;
    bool OnInitDialog() override;
    void OnOK() override;
    LRESULT OnBoardsChecked(WPARAM, LPARAM);
    void OnCodeTyped();
    void OnMove(int button);
    void OnCandidateDoubleClicked();
    void OnSelectedDoubleClicked();

    void Move(CClrListBox& from, CClrListBox& to, const std::function<bool(int index)>& isMoved);
    void ShowCounts();

    const CStockCodes& m_codes;
    CEdit m_codeEdit;
    CClrListBox m_selectedList;
    CClrListBox m_candidateList;
    std::unique_ptr<CBoardSelWnd> m_boardWnd;
};
