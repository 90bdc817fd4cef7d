#pragma once

// A unit whose window belongs to a function plug-in. The window covers the unit; where there is too little room for it, the
// unit paints its ground instead.

#include "data/bridge/TeModuleSet.h"
#include "data/pages/unit/Unit.h"

#include <memory>

class CExternUnit : public CUnit
{
public:
    explicit CExternUnit(const UnitCreateBlock* block); // the plug-in that has the unit's type, or none
    ~CExternUnit() override;

    int ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;

private:
    void Open();
    void Place();

    const TeModule* Module = nullptr;
    int Instance; // told to every entry of the plug-in
    std::unique_ptr<CWnd> ChildWnd;
    int Opened = 0; // the plug-in shows something
    bool TooSmall = false;
};
