#pragma once

// The declaration of risks that a user has to accept before he signs in.

#include "platform/ui/Dialog.h"

class CRiskDeclarationDlg : public CDialog
{
public:
    CRiskDeclarationDlg(std::string text, CWnd* parent) : CDialog(11009, parent), m_text(std::move(text)) {}
    bool OnInitDialog() override;

private:
    std::string m_text;
};
