#pragma once

// The text of an instrument's mark. After OK the caller stores it; "删除标记" takes the mark away itself, and counts as cancelled.

#include "platform/ui/Dialog.h"

struct CodeRecord;

class CMarkTextDlg : public CDialog
{
public:
    enum { DeleteButton = 287, TextEdit = 1905 };

    explicit CMarkTextDlg(CWnd* parent = nullptr);

    CodeRecord* m_pCode = nullptr;
    std::string m_markText;

protected:
    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange* exchange) override;
    void OnOK() override;
    void OnDelete();
    DECLARE_MESSAGE_MAP()
};
