#pragma once

// Edits the parameters of one condition, or of all members of a user's indicator. The records change with OK alone.

#include "modules/qzvctrl/GridCtrl.h"
#include "platform/ui/Dialog.h"
#include "qzvframe/fund/Conditions.h"

#include <span>

class CParamDlg : public CDialog
{
public:
    enum Mode { Single, Group };

    CParamDlg(CWnd* parent, Mode mode, std::span<ConditionRecord> records);

private:
    bool OnInitDialog() override;
    void OnOK() override;

    void AddRowsOf(ConditionRecord& record);
    int AddRow(const std::string& name, std::string& value);

    Mode m_mode;
    std::span<ConditionRecord> m_records;
    CGridCtrl m_grid;
    std::vector<std::string*> m_values; // of each row below the titles
};
