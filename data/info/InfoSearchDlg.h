#pragma once

// Asks for the words that a text is to show in red.

#include "platform/ui/Dialog.h"

#include <string>
#include <vector>

class CInfoSearchDlg : public CDialog
{
public:
    static constexpr int IDD = 460;
    static constexpr int WordsCombo = 1377;
    explicit CInfoSearchDlg(CWnd* parent = nullptr) : CDialog(IDD, parent) {}

    std::vector<std::string> words; // after OK: one to ten, none empty

    bool OnInitDialog() override;
    void OnOK() override;

private:
    CComboBox m_combo;
};
