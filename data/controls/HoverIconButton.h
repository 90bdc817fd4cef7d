#pragma once

// A push button with an icon beside its text. The flat kind shows its frame only while the mouse is over it.

#include "platform/ui/Controls.h"

#include <optional>

class CHoverIconButton : public CButton
{
public:
    enum Color { HotGround, HotText, Ground, Text, FocusGround, FocusText, Colors };

    int SetFlat(bool isFlat, bool repaint = true);
    int SetDrawOption(bool hasBorder, bool repaint = true);       // of a flat button below the mouse
    void SetTransparent(bool isTransparent);                      // what lies behind shows
    int SetColor(int which, COLORREF color, bool repaint = true); // 3 for one that doesn't exist
    int SetDefaultColors(bool repaint = true);                    // the scheme's
    int SetIcons(int hotIcon, int normalIcon = 0);

    void PreSubclassWindow() override;
    void DrawItem(DRAWITEMSTRUCT* item) override;

protected:
    virtual void OnDrawBackground(CDC* dc, const CRect& rect, bool isLit, bool isFocused);
    virtual void OnDrawBorder(CDC* dc, const CRect& rect, bool isLit, bool isFocused, bool isPressed);

private:
    int Changed(bool repaint);
    COLORREF GetColor(int which, COLORREF standard) const { return m_colors[which].value_or(standard); }

    bool m_isFlat = true;
    bool m_hasBorder = true;
    bool m_isTransparent = true;
    std::optional<COLORREF> m_colors[Colors];
    int m_hotIcon = 0;
    int m_normalIcon = 0;
};
