#pragma once

// While it lives, every message box is read and confirmed; so are dialogs of one template, where a number is given.

#include "platform/ui/Dialog.h"

#include <utility>

class CNotices : public CWnd
{
public:
    explicit CNotices(int alsoTemplate = 0) : m_alsoTemplate(alsoTemplate)
    {
        Create("CNotices", {}, WS_POPUP, {}, nullptr, 0);
        SetTimer(1, 5);
    }

    std::string Take() { return std::exchange(m_texts, {}); } // all that they said since the last call

    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        auto* dialog = message == WM_TIMER ? dynamic_cast<CDialog*>(GetActiveWindow()) : nullptr;
        if (dialog && dialog->m_hWnd != m_confirmed && (dialog->GetTemplateId() == 0 || dialog->GetTemplateId() == m_alsoTemplate)) {
            for (CWnd* child = dialog->GetFirstChild(); child; child = child->GetNextSibling())
                m_texts += child->GetClassName() == "Button" ? "" : child->GetWindowText();
            m_confirmed = dialog->m_hWnd;
            dialog->EndDialog(IDOK);
        }
        return CWnd::WindowProc(message, wParam, lParam);
    }

private:
    int m_alsoTemplate;
    HWND m_confirmed = 0;
    std::string m_texts;
};
