#pragma once

#include "platform/ui/Dialog.h"

#include <string>
#include <string_view>
#include <vector>

// Asks for one entry of a list.
class CChooseOneDlg : public CDialog
{
public:
    static constexpr int IDD = 741;
    explicit CChooseOneDlg(CWnd* owner = nullptr) : CDialog(IDD, owner) {}
    void AddItem(std::string_view text);

    std::string m_prompt;
    int m_choice = 0;

    bool OnInitDialog() override;
    void OnOK() override; // stays open until something is chosen
    DECLARE_MESSAGE_MAP()

private:
    std::vector<std::string> m_items;
};
