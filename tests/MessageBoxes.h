#pragma once

// While it lives, every message box is read and answered with OK.

#include "platform/ui/Dialog.h"
#include "platform/ui/Robot.h"

class CMessageBoxes : public CWnd
{
public:
    static constexpr unsigned Patience = 60000;

    CMessageBoxes()
    {
        Create("MessageBoxes", "", WS_POPUP, {}, nullptr, 0);
        SetTimer(1, 5);
    }

    // "caption: text" of the next one; empty when none comes.
    std::string Next()
    {
        CRobot().WaitUntil([this] { return !seen.empty(); }, Patience);
        if (seen.empty())
            return {};
        const std::string first = seen.front();
        seen.erase(seen.begin());
        return first;
    }

    std::vector<std::string> seen;

private:
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        auto* box = message == WM_TIMER ? dynamic_cast<CDialog*>(GetActiveWindow()) : nullptr;
        if (!box || box->GetTemplateId() != 0 || box->m_hWnd == m_answered)
            return CWnd::WindowProc(message, wParam, lParam);
        std::string words = box->GetWindowText() + ": ";
        for (CWnd* child = box->GetFirstChild(); child; child = child->GetNextSibling())
            words += dynamic_cast<CStatic*>(child) ? child->GetWindowText() : "";
        seen.push_back(words);
        m_answered = box->m_hWnd;
        box->EndDialog(IDOK);
        return 0;
    }

    HWND m_answered = 0;
};
