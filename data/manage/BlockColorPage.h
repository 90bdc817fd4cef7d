#pragma once

// Binds blocks to the colours in which the names of their instruments show. It changes the slots in place.

#include "platform/ui/PropertySheet.h"

class CBlockColorPage : public CPropertyPage
{
public:
    static constexpr int IDD = 818;
    CBlockColorPage() : CPropertyPage(IDD) {}

    enum Control { FirstCell = 1946, FirstLabel = 1957 };

    bool OnSetActive() override; // blocks may have other names by now

    DECLARE_MESSAGE_MAP()

private:
    void OnDrawItem(int id, DRAWITEMSTRUCT* item);
    void OnLButtonDown(unsigned keys, CPoint at);
    void OnRButtonDown(unsigned keys, CPoint at);
    bool OnSetCursor(CWnd* window, unsigned hit, unsigned message);
    int FindSlot(int first, CPoint at) const; // whose cell or label lies there; -1: none
    void ChooseColor(int slot);
    void ChooseBlock(int slot);
};
