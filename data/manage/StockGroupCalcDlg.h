#pragma once

// Union, difference and intersection of two groups of instruments. It stays open beside the pages.

#include "data/controls/ColorLabel.h"
#include "data/manage/InstrumentListCtrl.h"
#include "data/manage/InstrumentRanges.h"
#include "platform/ui/Dialog.h"

enum class GroupOperation { Union, Difference, Intersection }; // the difference is what only one of them holds

IndexList CombineGroups(const BlockRef& first, const BlockRef& second, GroupOperation operation);

class CStockGroupCalcDlg : public CDialog
{
public:
    static constexpr int IDD = 575;
    explicit CStockGroupCalcDlg(CWnd* parent = nullptr) : CDialog(IDD, parent) {}
    bool Create(CWnd* parent) { return CDialog::Create(IDD, parent); }

    bool OnInitDialog() override;
    void OnOK() override; // saves the result as a block
    void OnCancel() override { ShowWindow(SW_HIDE); }
    void FollowRenaming(int block, std::string_view name);
    void FollowBlocks(); // the user may have moved or deleted some of his

    DECLARE_MESSAGE_MAP()

private:
    void OnChooseFirst() { Choose(0); }
    void OnChooseSecond() { Choose(1); }
    void Choose(int group);
    void ForgetResult();
    void OnCalculate();
    void OnDoubleClick(NMHDR*, LRESULT*);

    BlockRef m_groups[2] = { { NoRange, -1 }, { NoRange, -1 } };
    IndexList m_result;
    CColorLabel m_names[2];
    CComboBox m_operation;
    CInstrumentListCtrl m_list;
};
