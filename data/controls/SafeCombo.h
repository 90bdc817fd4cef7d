#pragma once

// A drop-down box whose text is held and typed as in a secure edit, such as the account of the login.

#include "data/controls/SafeEdit.h"

class CSafeCombo : public CComboBox
{
public:
    CSafeEdit& GetSafeEdit() { return m_edit; }
    bool ModifyEditStyle(std::uint32_t remove, std::uint32_t add, bool redraw = true);

    void PreSubclassWindow() override;
    bool PreTranslateMessage(MSG* message) override;
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;
    DECLARE_MESSAGE_MAP()

protected:
    int OnCreate(CREATESTRUCT* how);
    void OnSize(unsigned kind, int width, int height);
    bool OnSelChange();

private:
    void SubclassEdit();
    void FitEdit();
    void TakeText();

    CSafeEdit m_edit; // over the box's own, which stays empty
};
