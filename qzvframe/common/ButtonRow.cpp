#include "qzvframe/common/ButtonRow.h"

#include "qzvframe/common/QzvPane.h"

namespace
{

constexpr int TextMargin = 10;

} // namespace

int PaneTextWidth(std::string_view text)
{
    CDC dc;
    dc.CreateCompatibleDC(nullptr);
    dc.SelectObject(&PaneFont());
    return dc.GetTextExtent(text).cx;
}

void CButtonRow::Create(CWnd* pane, std::initializer_list<Button> buttons)
{
    m_buttons.clear();
    for (const auto& [id, text] : buttons) {
        CButton& button = *m_buttons.emplace_back(std::make_unique<CButton>());
        button.Create(text, PaneStyle, {}, pane, id);
        button.SetFont(&PaneFont());
    }
    Show([](int) { return true; });
}

void CButtonRow::Show(const std::function<bool(int id)>& isWanted)
{
    m_right = ButtonMargin;
    for (const auto& button : m_buttons) {
        const bool isShown = isWanted(button->GetDlgCtrlID());
        button->ShowWindow(isShown ? SW_SHOWNOACTIVATE : SW_HIDE);
        if (!isShown)
            continue;
        const int width = PaneTextWidth(button->GetWindowText()) + 2 * TextMargin;
        button->MoveWindow(m_right, ButtonMargin, width, ButtonHeight);
        m_right += width + ButtonMargin;
    }
}
