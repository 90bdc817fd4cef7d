#pragma once

// Asks for the instrument whose research reports are wanted. Five different ones are allowed in a day.

#include "platform/ui/Dialog.h"

#include <array>
#include <string>

constexpr int CommandReportSearch = 34276;

class CReportSearchDlg : public CDialog
{
public:
    static constexpr int IDD = 876;
    enum Control { CodeEdit = 1065, SearchedLabel = 1726 };
    explicit CReportSearchDlg(CWnd* parent);

    std::string code; // empty while none is chosen

    bool OnInitDialog() override;
    void OnOK() override;
    bool PreTranslateMessage(MSG* message) override;

private:
    std::string ListSearched() const;
    void KeepSearched() const;

    std::array<std::string, 5> m_searched;
};
