#include "data/info/hosted/FrameLibraryViews.h"

#include "data/bridge/OutsideModules.h"
#include "data/controls/ColorScheme.h"
#include "data/frame/FrameCommand.h"
#include "data/ids/FrameCommands.h"
#include "data/info/hosted/HostedViews.h"
#include "data/pages/PageServices.h"
#include "data/store/settings/GlobalState.h"

namespace
{

const CRect noRoomYet;

class CFrameLibraryView : public CHostedView
{
public:
    using CHostedView::CHostedView;

protected:
    virtual IQzvFrame* CreateHosted() = 0;

    IQzvFrame* CreateWith(CreateFrameWndEntry* create, const char* indicators, const char* templates)
    {
        const std::string sysIndex = g_strFiguresPath + indicators, userTemplate = g_strTemplatePath + templates;
        return create ? create(this, &noRoomYet, &sysIndex, &userTemplate, HostedStyle, 0) : nullptr;
    }

private:
    void Open() override
    {
        InitDataEngineOnce();
        Hosted.reset(CreateHosted());
    }

    void OnDraw(CDC* dc) override
    {
        CHostedView::OnDraw(dc);
        if (Hosted)
            return;
        dc->SetBkMode(TRANSPARENT);
        dc->SetTextColor(g_scheme[SchemeText]);
        dc->DrawText("无法加载财务分析模块(QzvFrame.dll),请重新安装", GetClientRect(), DT_CENTER | DT_VCENTER | DT_SINGLELINE);
    }

    void Arrange(int width, int height) override
    {
        const CRect room(0, 0, width, height);
        if (Hosted)
            Hosted->MoveTo(&room, true);
    }

    void Close() override { Hosted.reset(); }

    std::unique_ptr<IQzvFrame, DeletedBy<&DeleteQzvGPCwzbWnd>> Hosted; // the four entries that delete are one
};

class CJJAdvView : public CFrameLibraryView
{
public:
    CJJAdvView() : CFrameLibraryView("JJAdv", "基金深度分析") {}

    IQzvFrame* CreateHosted() override
    {
        const std::string sysIndex = g_strFiguresPath + "adv\\JJSysIndex_0.xml";
        const std::string userTemplate = g_strTemplatePath + "adv_user\\JJUserTemplate_0.xml";
        const std::string userIndex = g_strTemplatePath + "adv_user\\JJUserIndex_0.ini";
        return CreateJJhenbiWnd ? CreateJJhenbiWnd(this, &noRoomYet, &sysIndex, &userTemplate, &userIndex, HostedStyle, 0) : nullptr;
    }
};

class CBKAdvView : public CFrameLibraryView
{
public:
    CBKAdvView() : CFrameLibraryView("BKAdv", "板块深度分析") {}
    IQzvFrame* CreateHosted() override { return CreateWith(CreateBkhbWnd, "adv\\BkhbSysIndex_0.xml", "adv_user\\BkhbUserTemplate_0.xml"); }
};

class CBKCwzbView : public CFrameLibraryView
{
public:
    CBKCwzbView() : CFrameLibraryView("BKCwzb", "板块财务纵比") {}
    IQzvFrame* CreateHosted() override { return CreateWith(CreateBkCwzbWnd, "cwzb\\BkzbSysIndex.xml", "cwzb_user\\BkzbUserTemplate.xml"); }
};

class CCwzbView : public CFrameLibraryView
{
public:
    CCwzbView() : CFrameLibraryView("Cwzb", "财务纵比") {}
    IQzvFrame* CreateHosted() override
    {
        return CreateWith(CreateQzvGPCwzbWnd, "cwzb\\GpzbSysIndex.xml", "cwzb_user\\GpzbUserTemplate.xml");
    }
};

const bool registered[] = {
    RegisterWindowClass<CJJAdvView>("CJJAdvView"),
    RegisterWindowClass<CBKAdvView>("CBKAdvView"),
    RegisterWindowClass<CBKCwzbView>("CBKCwzbView"),
    RegisterWindowClass<CCwzbView>("CCwzbView"),
};

FrameCommand Opening(int command, const char* page)
{
    return { command, [page](CWnd&) { ActivateViewByName(page); }, {}, HasFrameLibrary };
}

const FrameCommand commands[] = {
    Opening(CommandFundScreening, "JJAdv"),
    Opening(CommandSectorComparison, "BKAdv"),
    Opening(CommandSectorStatements, "BKCwzb"),
    Opening(CommandShareStatements, "Cwzb"),
};

const MenuEntry entries[] = {
    { CommandFundScreening, "基金深度分析", CommandIndicatorDesk },
    { CommandSectorComparison, "板块深度分析", CommandIndicatorDesk },
    { CommandSectorStatements, "板块财务纵比", CommandIndicatorDesk },
    { CommandShareStatements, "财务纵比", CommandIndicatorDesk },
};

} // namespace
