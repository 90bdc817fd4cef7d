#include "data/pages/unit/ComponentAdapter.h"

#include "data/bridge/TeModuleSet.h"
#include "data/controls/ColorScheme.h"
#include "data/controls/HitTests.h"
#include "platform/ui/DC.h"

CComponentAdapter::CComponentAdapter(const UnitCreateBlock& block, std::string_view moduleName)
    : Block(block), Module(moduleName.empty() ? nullptr : g_teModules.FindModuleByName(moduleName)),
      Instance(GetWebPageNo(block.UnitId, block.HostOption))
{}

int CComponentAdapter::Create(HWND parent)
{
    if (!Module)
        return 0;
    RefreshForPlugIn(*Module);
    char spare[260] = {};
    return Module->TE_ShowModule(parent, spare, Instance);
}

void CComponentAdapter::Arrange(int width, int height)
{
    if (Module)
        Module->TE_ArrangeWnd(width, height, Instance);
}

void CComponentAdapter::SetStock(const CodeRecord& code)
{
    if (Module)
        Module->TE_SetCurrentGPCode(static_cast<std::int8_t>(code.market), code.code, Instance);
}

int CComponentAdapter::ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    return Module ? Module->TE_ProcMsg(message, wParam, lParam, Instance) : 0;
}

void CComponentAdapter::Exit()
{
    if (Module)
        Module->TE_ExitModule(Instance);
}

int CComponentAdapter::NotifyHost(std::uint32_t message, WPARAM wParam, LPARAM lParam) const
{
    if (!Block.Host)
        return 0;
    const ComponentEvent event { Block.Host->m_hWnd, message, wParam, lParam };
    return static_cast<int>(Block.Host->SendMessage(WM_COMPONENT_EVENT, reinterpret_cast<WPARAM>(&event), Block.UnitId));
}

BEGIN_MESSAGE_MAP(CComponentWnd, CWnd)
    ON_WM_ERASEBKGND()
END_MESSAGE_MAP()

bool CComponentWnd::OnEraseBkgnd(CDC* dc)
{
    dc->FillSolidRect(GetClientRect(), g_scheme[SchemeBackground]);
    return true;
}

bool CComponentWnd::Open(HWND parent, std::string_view title)
{
    constexpr int componentId = 34022;
    CWnd* around = CWnd::FromHandle(parent);
    return m_hWnd || (around && Create("ComponentWnd", title, WS_CHILD | WS_VISIBLE, CRect(), around, componentId));
}

void CComponentWnd::Arrange(int width, int height)
{
    if (m_hWnd)
        MoveWindow(CRect(0, 0, width, height));
}
