#pragma once

// A unit that shows a component: a window of a function plug-in, of an outside module or of the program itself. The window
// covers the unit; where there is too little room for it, the unit paints its ground instead.

#include "data/pages/unit/ChartUnit.h"
#include "data/pages/unit/ComponentAdapter.h"

// A page whose places the user can change. Meanwhile components keep out of the way of the mouse.
class EditablePage
{
public:
    virtual ~EditablePage() = default;
    virtual bool IsEditing() const = 0;
};
bool IsPageEdited(const CUnit& unit);
constexpr const char* EditedPageNotice = "退出设置版面后,将显示内容"; // in place of the component

class CExternUnit : public CUnit, public ChartUnit
{
public:
    explicit CExternUnit(const UnitCreateBlock* block); // with the adapter or the plug-in that has the unit's type, or none
    ~CExternUnit() override;

    int ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;
    void Place();
    bool IsLoading() const override { return Adapter->IsLoading(); }

    void SetParamText(std::string_view text) { Adapter->SetParamText(text); }
    void SetParamNumber(int number) { Adapter->SetParamNumber(number); }
    std::string GetParamText() const { return Adapter->GetParamText(); }
    int GetParamNumber() const { return Adapter->GetParamNumber(); }

private:
    void Open();
    void PaintGround();

    std::unique_ptr<CWnd> ChildWnd; // outlives the component inside it
    std::unique_ptr<CComponentAdapter> Adapter;
    int Opened = 0; // the component shows something
    bool TooSmall = false;
};
