#pragma once

// Asks for the name of a new template.

#include "platform/ui/Dialog.h"

class CDlgSaveBoard : public CDialog
{
public:
    explicit CDlgSaveBoard(CWnd* parent);

    std::vector<std::string> ExistingNames;
    std::string Name;

private:
    void DoDataExchange(CDataExchange* exchange) override;
    bool OnInitDialog() override;
    void OnOK() override;
};
