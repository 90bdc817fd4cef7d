#pragma once

// The tip of charts, panels and marks: the first line of its text is a title on a band of its own. Its owners change the text
// as the mouse moves over what they drew; an empty text hides it.

#include "platform/ui/Controls.h"

class CMyToolTipCtrl : public CToolTipCtrl
{
public:
    enum Style { Plain = 0, TwoParts = 1 };

    bool CreateFor(CWnd* window, int style = TwoParts);
    void UpdateTipText(CWnd* window, std::string_view text);
    void AddToolText(CWnd* window, std::string_view text, const CRect& rect, std::uintptr_t id);
    int RemoveTool(CWnd* window);
    void Activate(bool on);
    bool IsActive() const { return m_isActive; }
    void SetStyle(int style) { m_style = style == TwoParts ? TwoParts : Plain; }

    bool DrawTip(CDC* dc, std::string_view text, CSize* size) override;

    // What stands on the band, and below it.
    struct Parts
    {
        std::string title;
        std::string body;
    };
    static Parts SplitText(std::string_view text, int style);

private:
    int m_style = Plain;
    bool m_isActive = false;
};
