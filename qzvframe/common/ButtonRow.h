#pragma once

// The push buttons along the top of a pane, each as wide as its text needs. Their clicks go to the pane.

#include "platform/ui/Controls.h"

#include <initializer_list>

constexpr int ButtonHeight = 23;
constexpr int ButtonMargin = 3; // around the row and between its buttons
constexpr int ButtonRowHeight = ButtonHeight + 2 * ButtonMargin;

constexpr int CheckMarkWidth = 24; // of a check box or radio button, with the gap before its text

int PaneTextWidth(std::string_view text); // in the font of the panes

class CButtonRow
{
public:
    struct Button
    {
        int id;
        const char* text;
    };

    void Create(CWnd* pane, std::initializer_list<Button> buttons);

    // Those that are wanted stand side by side; the others are hidden.
    void Show(const std::function<bool(int id)>& isWanted);

    int GetRight() const { return m_right; } // where the next control may begin

private:
    std::vector<std::unique_ptr<CButton>> m_buttons;
    int m_right = 0;
};
