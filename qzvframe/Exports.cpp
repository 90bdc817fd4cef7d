// The entries of QzvFrame.dll.

#include "platform/ui/WindowClass.h"
#include "qzvframe/common/FramePaths.h"
#include "qzvframe/common/QzvContainer.h"

namespace
{

// A container whose window could not be made is handed out all the same; moving and deleting it do no harm.
IQzvFrame* CreateContainer(const char* className, CWnd* parent, const CRect* rect, std::uint32_t style, int id)
{
    std::unique_ptr<CQzvContainer> container = MakeWindowOfClass<CQzvContainer>(className);
    if (container)
        container->Create(className, {}, style, rect ? *rect : CRect(), parent, id);
    return container.release();
}

// The window goes first, while its panes are whole and can save what the user chose. One of them may be waiting for a dialog of
// its own: they last until it has gone on.
void DeleteContainer(IQzvFrame* frame)
{
    std::unique_ptr<CQzvContainer> container(static_cast<CQzvContainer*>(frame));
    if (!container || !container->m_hWnd)
        return;
    CWnd& window = *container;
    CWnd::KeepWithWindow(std::move(container));
    window.DestroyWindow();
}

} // namespace

extern "C" CreateFundWndEntry CreateJJhenbiWnd;
extern "C" CreateFrameWndEntry CreateBkCwzbWnd, CreateBkhbWnd, CreateQzvGPCwzbWnd;
extern "C" DeleteFrameWndEntry DeleteJJhenbiWnd, DeleteBkCwzbWnd, DeleteBkhbWnd, DeleteQzvGPCwzbWnd;

IQzvFrame* CreateJJhenbiWnd(CWnd* parent, const CRect* rect, const std::string* sysIndexPath, const std::string* userTemplatePath,
    const std::string* userIndexPath, std::uint32_t style, int id)
{
    JJSysIndexPath = *sysIndexPath;
    JJUserTemplatePath = *userTemplatePath;
    JJUserIndexPath = *userIndexPath;
    return CreateContainer("TJjHbContainer", parent, rect, style, id);
}

IQzvFrame* CreateBkCwzbWnd(
    CWnd* parent, const CRect* rect, const std::string* sysIndexPath, const std::string* userTemplatePath, std::uint32_t style, int id)
{
    BkzbSysIndexPath = *sysIndexPath;
    BkzbUserTemplatePath = *userTemplatePath;
    return CreateContainer("CTbkCwzbContainer", parent, rect, style, id);
}

IQzvFrame* CreateBkhbWnd(
    CWnd* parent, const CRect* rect, const std::string* sysIndexPath, const std::string* userTemplatePath, std::uint32_t style, int id)
{
    BkhbSysIndexPath = *sysIndexPath;
    BkhbUserTemplatePath = *userTemplatePath;
    return CreateContainer("CQzvBkhbContainer", parent, rect, style, id);
}

IQzvFrame* CreateQzvGPCwzbWnd(
    CWnd* parent, const CRect* rect, const std::string* sysIndexPath, const std::string* userTemplatePath, std::uint32_t style, int id)
{
    GpzbSysIndexPath = *sysIndexPath;
    GpzbUserTemplatePath = *userTemplatePath;
    return CreateContainer("CQzvFrameContainer", parent, rect, style, id);
}

void DeleteJJhenbiWnd(IQzvFrame* window) { DeleteContainer(window); }

void DeleteBkCwzbWnd(IQzvFrame* window) { DeleteContainer(window); }

void DeleteBkhbWnd(IQzvFrame* window) { DeleteContainer(window); }

void DeleteQzvGPCwzbWnd(IQzvFrame* window) { DeleteContainer(window); }
