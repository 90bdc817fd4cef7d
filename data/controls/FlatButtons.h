#pragma once

// Small flat buttons: a text that can be checked, an icon, a colour.

#include "platform/ui/Controls.h"

#include <optional>

// The base: a button of a dialog or a child window that draws itself.
class COwnDrawnButton : public CButton
{
public:
    void PreSubclassWindow() override { SetButtonStyle(BS_OWNERDRAW); }

protected:
    static void Set(std::optional<COLORREF>& place, COLORREF color, CWnd& window);
};

// The tabs and options of the basic data.
class CColorTextButton : public COwnDrawnButton
{
public:
    void SetBkColor(COLORREF color) { Set(m_ground, color, *this); }
    void SetTextColor(COLORREF color) { Set(m_text, color, *this); }
    void SetHoverBkColor(COLORREF color) { Set(m_hoverGround, color, *this); }
    void SetHoverTextColor(COLORREF color) { Set(m_hoverText, color, *this); }
    void SetCheckedBkColor(COLORREF color) { Set(m_checkedGround, color, *this); }
    void SetCheckedTextColor(COLORREF color) { Set(m_checkedText, color, *this); }
    void SetChecked(bool isChecked);
    bool GetChecked() const { return m_isChecked; }

    void DrawItem(DRAWITEMSTRUCT* item) override;

private:
    bool m_isChecked = false;
    std::optional<COLORREF> m_ground, m_text, m_hoverGround, m_hoverText, m_checkedGround, m_checkedText; // none: the scheme's
};

class CIconPushButton : public COwnDrawnButton
{
public:
    void SetIcon(int iconId);
    void SetFrame(bool isFramed);
    void DrawItem(DRAWITEMSTRUCT* item) override;

private:
    int m_icon = 0;
    bool m_isFramed = true;
};

// The caption buttons of docked side bars.
class CMyButton : public COwnDrawnButton
{
public:
    virtual void SetIcon(int iconId, int width = 16, int height = 16);
    void SetFlat(bool isFlat) { m_isFlat = isFlat; }
    void DrawItem(DRAWITEMSTRUCT* item) override;

private:
    int m_icon = 0;
    CSize m_size { 16, 16 };
    bool m_isFlat = true;
};

// Shows one colour.
class CColorPushButton : public COwnDrawnButton
{
public:
    COLORREF SetColor(COLORREF color); // the one before
    COLORREF GetColor() const { return m_color; }
    void Redraw() { Invalidate(); }
    void DrawItem(DRAWITEMSTRUCT* item) override;

private:
    COLORREF m_color = 0xFFFFFF;
};
