#pragma once

// Keys to be clicked instead of typed, so that no program that listens to the keyboard hears a password. The digits lie
// elsewhere each time it opens.

#include "data/controls/SafeEdit.h"

#include <array>
#include <functional>

class CSoftKeyboard : public CWnd
{
public:
    static constexpr int Height = 132;

    bool Create(CWnd* parent, int id);
    void Open(); // with new places for the digits

    std::function<CSafeEdit*()> target; // what the keys type into; null: nothing

    // Characters, and these.
    enum Key { BackKey = 8, ShiftKey = 14, SymbolsKey = 15, ClearKey = 16 };
    CRect GetKeyRect(int key) const; // empty when it isn't shown

    DECLARE_MESSAGE_MAP()

protected:
    void OnPaint();
    bool OnEraseBkgnd(CDC*) { return true; }
    void OnMouseMove(unsigned keys, CPoint at);
    void OnMouseLeave() { SetHover(-1); }
    void OnLButtonDown(unsigned keys, CPoint at);
    void OnLButtonDblClk(unsigned keys, CPoint at) { OnLButtonDown(keys, at); }
    void OnLButtonUp(unsigned keys, CPoint at);

private:
    static constexpr int Columns = 10, Rows = 4;
    CRect PlaceOf(int cell) const;
    int CellAt(CPoint at) const;
    int KeyAt(int cell) const; // as the shift and symbol keys make it
    void SetHover(int cell);
    void Press(int key);

    std::array<char, Columns> m_digits { '1', '2', '3', '4', '5', '6', '7', '8', '9', '0' };
    bool m_isShifted = false;
    bool m_hasSymbols = false;
    int m_hover = -1;
    int m_pressed = -1;
};
