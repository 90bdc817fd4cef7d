#pragma once

// A row of labels of which one is current. A click makes a label current, then sends its message to the owner.

#include "platform/ui/Controls.h"

class CSwitchEx : public CWnd
{
public:
    enum Style { BelowPage = 0, AbovePage = 4 };

    explicit CSwitchEx(CWnd* owner) : m_owner(owner->m_hWnd) {}

    bool Create(CWnd* parent, int id, const CRect& rect = {}, std::uint32_t style = WS_CHILD | WS_VISIBLE);
    void SetStyle(Style style);

    void InsertSwitchLabel(int index, std::string_view text, std::string_view tip, unsigned message, int command);
    int GetCurLabel() const { return m_current; } // the first, until another is chosen
    void SetCurLabel(int index);                  // sends nothing
    CRect GetLabelRect(int index) const;

    DECLARE_MESSAGE_MAP()

private:
    struct Label
    {
        std::string text;
        std::string tip;
        unsigned message;
        int command;
    };

    int LabelAt(CPoint at) const;
    void SetHovered(int index);
    void OnPaint();
    void OnLButtonDown(unsigned, CPoint at);
    void OnMouseMove(unsigned, CPoint at);
    void OnMouseLeave();

    HWND m_owner;
    Style m_style = BelowPage;
    std::vector<Label> m_labels;
    int m_current = 0;
    int m_hovered = -1;
    CToolTipCtrl m_tips;
};
