#pragma once

// A button that shows a colour and asks for another. It may take over a BS_OWNERDRAW button of a template.

#include "modules/qzvctrl/SchemeColors.h"
#include "platform/ui/Controls.h"

// To the parent after the user chose: wParam the colour, lParam the picker's id.
constexpr unsigned CPN_SELENDOK = 2028;

class CColourPicker : public CButton
{
public:
    bool Create(const CRect& rect, CWnd* parent, int id);

    COLORREF GetColour() const { return m_color; }
    void SetColour(COLORREF color);
    void OfferSchemeColor() { m_offersScheme = true; } // the user may choose SchemeColor, too

    void DrawItem(DRAWITEMSTRUCT* item) override;

    DECLARE_MESSAGE_MAP()

private:
    std::optional<COLORREF> Ask();
    void OnClicked();

    COLORREF m_color = RGB(255, 255, 255);
    bool m_offersScheme = false;
};
