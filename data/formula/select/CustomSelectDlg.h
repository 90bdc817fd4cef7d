/*
 * Declares two dialogs that work together: one edits the comparison and number of a single
 * condition, the other collects such conditions in a scheme and screens with it. The small dialog
 * hands back a finished record, which its caller takes over only after IDOK.
 */
#pragma once

// Finds the instruments whose financial figures, quotes or indicators lie above or below given numbers.

#include "data/formula/select/CustomScheme.h"
#include "data/formula/select/ScreeningDlg.h"
#include "platform/ui/Lists.h"

// The comparison and number of one condition.
class CCustomCondDlg : public CDialog
{
public:
    static constexpr int IDD = 429;
    enum Control { FieldLabel = 1330, ComparisonCombo = 1331, ValueEdit = 1332, UnitLabel = 1334 };
    CCustomCondDlg(CWnd* parent, const CustomCondRecord& condition, bool isNew);

    // Builds the record anew, text included, so the text can't differ from the number just
    // entered.
    CustomCondRecord GetCondition() const { return CustomCondRecord::Make(m_field, m_comparison, m_value); }

    void DoDataExchange(CDataExchange* exchange) override;
    bool OnInitDialog() override;

private:
    // Bound to what FindCustomField returns, so the condition handed in must have a known field.
    const CustomField& m_field;
    // Both the index in the combo box and a CustomComparison.
    int m_comparison;
    float m_value;
    bool m_isNew;
    CColorLabel m_name;
    CComboBox m_comparisons;
};

class CCustomSelectDlg : public CScreeningDlg
{
public:
    static constexpr int IDD = 383;
    enum Control { ModifyButton = 1104, GroupTabs = 1296, FieldList = 1302 };
    explicit CCustomSelectDlg(CWnd* frame = nullptr) : CScreeningDlg(IDD, frame) {}

    void DoDataExchange(CDataExchange* exchange) override;
    bool OnInitDialog() override;
    DECLARE_MESSAGE_MAP()

private:
    void FillFieldList();
    void RefillConditionList(int chosen);

    void OnTabChanged(NMHDR*, LRESULT*) { FillFieldList(); }
    void OnFieldDoubleClick(NMHDR*, LRESULT*) { OnAddCondition(); }
    void OnAddCondition();
    void OnModifyCondition();
    void OnDeleteCondition();
    void OnLoadScheme();
    void OnSaveScheme();

    void RunScreening() override;

    CTabCtrl m_tabs;
    CListCtrl m_fields;
    CImageList m_images;
    // Its conditions stand in the order of the rows shown.
    CustomScheme m_scheme;
};
