#pragma once

// The five spans of days of the strength report. OK puts them into the settings.

#include "platform/ui/Dialog.h"

#include <array>

class CStrengthParamDlg : public CDialog
{
public:
    static constexpr int IDD = 342;
    static constexpr int FirstEdit = 1001;

    explicit CStrengthParamDlg(CWnd* parent = nullptr);
    bool HasChanged() const { return m_hasChanged; }

    void DoDataExchange(CDataExchange* exchange) override;
    void OnOK() override;

private:
    std::array<int, 5> m_days;
    bool m_hasChanged = false;
};
