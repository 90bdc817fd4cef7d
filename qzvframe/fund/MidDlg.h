#pragma once

// The strip below the conditions: three commands, and the expression that says how the conditions combine.

#include "modules/qzvctrl/ColorEdit.h"
#include "qzvframe/common/ButtonRow.h"
#include "qzvframe/common/QzvPane.h"

class CMidDlg : public CQzvPane
{
public:
    CMidDlg() : CQzvPane("CMidDlg") {}

    std::string GetExpression() const; // empty: all funds pass

    void JoinAnew(int conditionCount); // when conditions come or go: any of them is enough then

    DECLARE_MESSAGE_MAP()

private:
    int OnCreate(CREATESTRUCT*);
    void OnSize(unsigned, int width, int);
    void OnOwnersCommand(int id) { GetParent()->SendMessage(WM_COMMAND, id); }
    void OnJoin(int id);

    CButtonRow m_buttons;
    CColorEdit m_expression;
    CButton m_union;
    CButton m_intersection;
    int m_conditionCount = 0;
};
