#include "data/pages/unit/ExternUnit.h"

#include "data/bridge/TeModuleSet.h"
#include "data/ids/Messages.h"
#include "data/pages/unit/UnitPaint.h"
#include "data/pages/unit/UnitTypes.h"

#include <map>

namespace
{

constexpr int childId = 33658;
constexpr int leastWidth = 120;
constexpr int leastHeight = 100;

class CComponentChildWnd : public CWnd
{
    DECLARE_MESSAGE_MAP()

private:
    bool OnEraseBkgnd(CDC*) { return true; }
};
BEGIN_MESSAGE_MAP(CComponentChildWnd, CWnd)
    ON_WM_ERASEBKGND()
END_MESSAGE_MAP()

std::map<int, AdapterMaker>& AdapterMakers()
{
    static std::map<int, AdapterMaker> makers; // filled before main begins
    return makers;
}

std::unique_ptr<CComponentAdapter> MakeAdapter(const UnitCreateBlock& block)
{
    if (const auto maker = AdapterMakers().find(block.Type); maker != AdapterMakers().end())
        return maker->second(block);
    const char* plugIn = g_teModules.FindUnitModuleName(block.Type);
    return std::make_unique<CComponentAdapter>(block, plugIn ? plugIn : "");
}

struct PlugInUnits
{
    PlugInUnits()
    {
        for (int type = CTeModuleSet::FirstUnitType; type <= CTeModuleSet::LastUnitType; ++type)
            UnitClass<CExternUnit> { type };
    }
} const registered;

} // namespace

bool IsPageEdited(const CUnit& unit)
{
    const auto* page = dynamic_cast<const EditablePage*>(unit.Host);
    return unit.IsInLayout() && page && page->IsEditing();
}

void RegisterAdapterClass(int type, AdapterMaker maker)
{
    AdapterMakers()[type] = maker;
    UnitClass<CExternUnit> { type };
}

CExternUnit::CExternUnit(const UnitCreateBlock* block) : CUnit(block), Adapter(MakeAdapter(*block))
{
    if (Host)
        Open();
}

CExternUnit::~CExternUnit() { Adapter->Exit(); }

void CExternUnit::Open()
{
    ChildWnd = std::make_unique<CComponentChildWnd>();
    if (ChildWnd->Create("SysHeader32", "", WS_CHILD | WS_VISIBLE, CRect(), Host, childId))
        Opened = Adapter->Create(ChildWnd->m_hWnd);
    if (!Opened)
        ChildWnd.reset(); // it would cover the unit's ground with nothing
}

void CExternUnit::Place()
{
    TooSmall = Rect.Width() < leastWidth || Rect.Height() < leastHeight;
    if (!ChildWnd)
        return;
    ChildWnd->MoveWindow(TooSmall || IsPageEdited(*this) ? CRect(Rect.left, Rect.top, Rect.left, Rect.top) : Rect);
    ChildWnd->ShowWindow(SW_SHOWNOACTIVATE);
    Adapter->Arrange(Rect.Width(), Rect.Height());
}

void CExternUnit::PaintGround()
{
    if (IsRectEmpty())
        return;
    CUnitDC dc(*this);
    if (IsPageEdited(*this))
        DrawCenteredNotice(&dc, LocalRect, EditedPageNotice);
}

int CExternUnit::ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_UNIT_PLACE:
        CUnit::ProcessMsg(message, wParam, lParam);
        Place();
        return 1;
    case WM_PAINT:
        if (IsLoading())
            Adapter->ProcessMsg(message, wParam, lParam);
        if (Opened && !TooSmall && !IsPageEdited(*this))
            return CUnit::ProcessMsg(message, wParam, lParam);
        PaintGround();
        return 1;
    case WM_QUOTE_REPLY: Adapter->OnReply(wParam, lParam); return 1;
    case WM_UNIT_SETCODE:
        CUnit::ProcessMsg(message, wParam, lParam);
        if (Opened && Code)
            Adapter->SetStock(*Code);
        return 1;
    default: Adapter->ProcessMsg(message, wParam, lParam); return CUnit::ProcessMsg(message, wParam, lParam);
    }
}
