#include "modules/api/QzvFrame.h"
#include "platform/base/Modules.h"
#include "platform/ui/FindInside.h"
#include "platform/ui/Robot.h"
#include "tests/ReportData.h"

#include <gtest/gtest.h>

namespace
{

constexpr std::uint32_t HostedStyle = WS_CHILD | WS_VISIBLE | WS_TABSTOP;

TEST(FrameLibrary, MakesMovesAndDeletesEachKindOfWindow)
{
    const CReportData data;
    const HMODULE library = LoadLibrary("DAVererav\\QzvFrame.dll");
    const auto deleteAnyKind = GetProcAddressAs<DeleteFrameWndEntry*>(library, "DeleteBkhbWnd");
    ASSERT_TRUE(deleteAnyKind);
    deleteAnyKind(nullptr);

    CWnd page;
    page.Create("Page", {}, WS_POPUP | WS_VISIBLE, { 0, 0, 800, 600 }, nullptr, 0);
    const CRect none;
    const std::string missing = data.SystemFile("missing.xml"), templates = data.UserFile("templates.xml"), own = data.UserFile("own.ini");
    for (const std::string_view entry : { "CreateJJhenbiWnd", "CreateBkCwzbWnd", "CreateBkhbWnd", "CreateQzvGPCwzbWnd" }) {
        SCOPED_TRACE(entry);
        IQzvFrame* window = entry == "CreateJJhenbiWnd"
            ? GetProcAddressAs<CreateFundWndEntry*>(library, entry)(&page, &none, &missing, &templates, &own, HostedStyle, 0)
            : GetProcAddressAs<CreateFrameWndEntry*>(library, entry)(&page, &none, &missing, &templates, HostedStyle, 0);
        ASSERT_TRUE(window);

        for (const auto& [width, left] : { std::pair { 250, 50 }, { 251, 250 } }) {
            const CRect room(0, 0, width, 600);
            window->MoveTo(&room, true);
            window->MoveTo(nullptr, true);
            EXPECT_EQ(FindInside<CStaticSplitterWnd>(page)->GetSplitterPos(), left);
        }
        deleteAnyKind(window);
        CRobot().Rest();
        EXPECT_FALSE(page.GetFirstChild());
    }
}

} // namespace
