#include "data/pages/unit/ExternUnit.h"

#include "data/ids/Messages.h"
#include "data/pages/unit/UnitPaint.h"
#include "data/pages/unit/UnitTypes.h"

namespace
{

constexpr int childId = 33658;
constexpr int leastWidth = 120;
constexpr int leastHeight = 100;

// One window of a plug-in is told from others by its place, and those of custom layouts from those of other pages.
int InstanceOf(const UnitCreateBlock& block) { return block.UnitId + (block.HostOption == 1 ? 101 : 1); }

class CComponentChildWnd : public CWnd
{
    DECLARE_MESSAGE_MAP()

private:
    bool OnEraseBkgnd(CDC*) { return true; }
};
BEGIN_MESSAGE_MAP(CComponentChildWnd, CWnd)
    ON_WM_ERASEBKGND()
END_MESSAGE_MAP()

struct PlugInUnits
{
    PlugInUnits()
    {
        for (int type = CTeModuleSet::FirstUnitType; type <= CTeModuleSet::LastUnitType; ++type)
            UnitClass<CExternUnit> { type };
    }
} const registered;

} // namespace

CExternUnit::CExternUnit(const UnitCreateBlock* block) : CUnit(block), Instance(InstanceOf(*block))
{
    if (const char* name = g_teModules.FindUnitModuleName(block->Type))
        Module = g_teModules.FindModuleByName(name);
    if (Module && Host)
        Open();
}

CExternUnit::~CExternUnit()
{
    if (Module)
        Module->TE_ExitModule(Instance);
}

void CExternUnit::Open()
{
    ChildWnd = std::make_unique<CComponentChildWnd>();
    if (!ChildWnd->Create("SysHeader32", "", WS_CHILD | WS_VISIBLE, CRect(), Host, childId))
        return ChildWnd.reset();
    RefreshForPlugIn(*Module);
    char spare[260] = {};
    Opened = Module->TE_ShowModule(ChildWnd->m_hWnd, spare, Instance);
}

void CExternUnit::Place()
{
    TooSmall = Rect.Width() < leastWidth || Rect.Height() < leastHeight;
    if (!ChildWnd)
        return;
    ChildWnd->MoveWindow(TooSmall ? CRect(Rect.left, Rect.top, Rect.left, Rect.top) : Rect);
    ChildWnd->ShowWindow(SW_SHOWNOACTIVATE);
    Module->TE_ArrangeWnd(Rect.Width(), Rect.Height(), Instance);
}

int CExternUnit::ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_UNIT_PLACE:
        CUnit::ProcessMsg(message, wParam, lParam);
        Place();
        return 1;
    case WM_PAINT:
        if (Opened && !TooSmall)
            return CUnit::ProcessMsg(message, wParam, lParam);
        if (!IsRectEmpty())
            CUnitDC ground(*this);
        return 1;
    case WM_QUOTE_REPLY: return 1;
    case WM_UNIT_SETCODE:
        CUnit::ProcessMsg(message, wParam, lParam);
        if (Opened && Code)
            Module->TE_SetCurrentGPCode(static_cast<std::int8_t>(Code->market), Code->code, Instance);
        return 1;
    default:
        if (Module)
            Module->TE_ProcMsg(message, wParam, lParam, Instance);
        return CUnit::ProcessMsg(message, wParam, lParam);
    }
}
