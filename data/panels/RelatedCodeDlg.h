#pragma once

// The instruments related to one: other listings of the company, its warrants and convertible bonds. Each can be opened in
// the page below; the dialog stays.

#include "data/controls/ColorLabel.h"
#include "data/records/Records.h"
#include "data/records/ReferenceRecords.h"
#include "platform/ui/Dialog.h"
#include "platform/ui/Lists.h"

// Null when the store doesn't hold it. Codes of five characters are those of Hong Kong.
const CodeRecord* FindRelatedCode(const RelationRecord& related);

class CRelatedCodeDlg : public CDialog
{
public:
    explicit CRelatedCodeDlg(const CodeRecord* code, CWnd* parent = nullptr);

    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange* exchange) override;
    void OnOK() override; // opens the chosen one
    DECLARE_MESSAGE_MAP()

protected:
    void OnListDoubleClick(NMHDR* notice, LRESULT* result);

private:
    const CodeRecord* m_code;
    CListCtrl m_list;
    CColorLabel m_hint;
    CImageList m_icon;
};
