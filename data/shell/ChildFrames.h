#pragma once

// The frames that hold the pages.

#include "data/info/links/LinkTargets.h"
#include "modules/api/MetaBase.h"
#include "platform/ui/Frame.h"

class VOutLookBar;

class CChildFrame : public CMDIChildWnd
{
public:
    bool CanClose() override;

protected:
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;
};

// Of the metadata platform: its commands go to the tool module. Without that module the page doesn't open.
class CChildFrame_DBTool : public CChildFrame, public IToolCallback
{
public:
    explicit CChildFrame_DBTool(std::string module = "MetaBase.dll") : m_module(std::move(module)) {}
    bool OnCmdMsg(int id, int code, CCmdUI* ui) override;
    DECLARE_MESSAGE_MAP()

private:
    int OnCreate(CREATESTRUCT*);
    void OnDestroy();
    void OnToolCommand(int id);

    std::string m_module;
    ToolEntries m_tool; // all null unless the module has started
};

// With a bar of links at the left of the view.
class CChildFrame_OutBar : public CChildFrame, public HostedBarFrame
{
public:
    ~CChildFrame_OutBar() override { DeleteBar(); }
    int CallOutLookBar(int first, int second, int third) override;
    DECLARE_MESSAGE_MAP()

private:
    int OnCreate(CREATESTRUCT*);
    void OnDestroy();
    void PlaceClient(const CRect& rect) override;
    void DeleteBar();

    VOutLookBar* OutLookBar = nullptr; // its module deletes it
};
