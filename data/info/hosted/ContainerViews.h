#pragma once

// Pages that show a script of the report engine in its container window.

#include "data/info/hosted/HostedViews.h"

constexpr int CommandSingleItemData = 34277, CommandMultiItemData = 34278, CommandMetadataPlatform = 34279;

class CContainerView : public CHostedView
{
public:
    using CHostedView::CHostedView;
    DECLARE_MESSAGE_MAP()

protected:
    void CreateContainer();
    void LoadLinkedScript(const char* folder); // the one that PyPageName names, out of this folder of "figs"
    void Arrange(int width, int height) override;
    void Close() override { Hosted.reset(); }

    std::unique_ptr<IF10Wnd, DeletedBy<&DestroyF10Wnd>> Hosted;

private:
    std::string ScriptName;
    std::string ScriptParam;
};

// "单项数据": the container is made with the first script.
class CPyView : public CContainerView
{
public:
    CPyView() : CContainerView("Py", "单项数据") {}
    bool PreTranslateMessage(MSG* message) override;
    DECLARE_MESSAGE_MAP()

private:
    LRESULT OnOpen(WPARAM how, LPARAM);
};

// "多项数据": a bar of its frame offers the scripts.
class CMultiPyView : public CContainerView
{
public:
    CMultiPyView() : CContainerView("MultiPy", "多项数据") {}
    DECLARE_MESSAGE_MAP()

protected:
    using CContainerView::CContainerView;
    void Open() override;

private:
    LRESULT OnOpen(WPARAM how, LPARAM);
};

class CDBToolView : public CMultiPyView
{
public:
    CDBToolView() : CMultiPyView("DBTool", "元数据平台") {}
};

// The portfolio page of the installation.
class CPyWebView : public CContainerView
{
public:
    CPyWebView() : CContainerView("PyWeb", "PY网页功能") { AnnouncedTitle = "PyWeb"; }

protected:
    void Open() override;
};
