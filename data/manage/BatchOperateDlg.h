#pragma once

// Acts on many instruments of a list at once: those that are ticked go into a block, out of the one that shows, or are marked.

#include "data/store/table/StockTable.h"
#include "platform/ui/Dialog.h"
#include "platform/ui/Lists.h"

class CBatchOperateDlg : public CDialog
{
public:
    static constexpr int IDD = 569;
    explicit CBatchOperateDlg(CWnd* parent = nullptr) : CDialog(IDD, parent) {}

    IndexList m_stocks;
    int m_category = 15; // the list that they come from
    int m_block = -1;
    bool m_isWholeReport = false;
    bool m_hasRemoved = false; // afterwards: the list is another one

    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange* exchange) override;
    DECLARE_MESSAGE_MAP()

protected:
    void OnAddToBlock();
    void OnRemoveFromBlock();
    void OnCheckAll() { CheckAll(true); }
    void OnCheckNone() { CheckAll(false); }
    void OnMarks();

private:
    void CheckAll(bool on);
    void Mark(int mark);
    IndexList GetChecked(const char* advice); // tells what to do when nothing is ticked

    CListCtrl m_list;
};
