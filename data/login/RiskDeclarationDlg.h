#pragma once

// The declaration of risks that a user has to accept before he signs in.

#include "platform/ui/Dialog.h"

class CRiskDeclarationDlg : public CDialog
{
public:
    static constexpr int IDD = 11009;
    CRiskDeclarationDlg(std::string text, CWnd* parent) : CDialog(IDD, parent), m_text(std::move(text)) {}
    bool OnInitDialog() override;

private:
    std::string m_text;
};
