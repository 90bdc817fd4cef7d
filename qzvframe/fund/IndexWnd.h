#pragma once

// The fund window's indicator tree: the user's own indicators above those of the system. A choice becomes a condition.

#include "qzvframe/common/IndicatorTreePane.h"
#include "qzvframe/fund/UserIndicators.h"

class CModifyParemWnd;

class CIndexWnd : public CIndicatorTreePane
{
public:
    explicit CIndexWnd(CModifyParemWnd& editor);
    ~CIndexWnd() override;

    UserIndicatorList& GetUserIndicators() const { return *m_userIndicators; }

    // After a change of the list, for all fund windows. A condition on an indicator that is gone goes with it.
    static void RefreshUserIndicators();

    DECLARE_MESSAGE_MAP()

private:
    int OnCreate(CREATESTRUCT* how);
    void FillUserGroup();

    void ActivateItem(HTREEITEM item) override;
    void ChooseIndicator(const SysIndicatorRec& indicator) override;
    void ApplyTemplate(const tagMyBoard& board) override;
    tagMyBoard MakeTemplate() const override;

    CModifyParemWnd& m_editor;
    std::shared_ptr<UserIndicatorList> m_userIndicators;
    HTREEITEM m_userGroup = nullptr;
};
