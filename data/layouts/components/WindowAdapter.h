#pragma once

// The adapter of a component that is one window.

#include "data/pages/unit/ComponentAdapter.h"
#include "data/store/ShellServices.h"

template <typename Component>
class CWindowAdapter : public CComponentAdapter
{
public:
    explicit CWindowAdapter(const UnitCreateBlock& block) : CComponentAdapter(block) {}

    int Create(HWND parent) override { return m_component.Open(parent); }
    void Arrange(int width, int height) override { m_component.Arrange(width, height); }

protected:
    Component m_component;
};

// Its place stays empty, and the program goes on.
inline void ReportFailedComponent(const CWnd& component)
{
    ShowMessageBox(component.m_hWnd, "组件创建失败!请检查文件的完整性!", MB_ICONERROR);
}
