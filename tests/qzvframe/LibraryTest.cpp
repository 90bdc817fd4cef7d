#include "modules/api/QzvFrame.h"
#include "platform/base/Modules.h"
#include "platform/ui/Dib.h"
#include "platform/ui/FindInside.h"
#include "platform/ui/Robot.h"
#include "qzvframe/stock/StockIds.h"
#include "tests/ReportData.h"

#include <gtest/gtest.h>

namespace
{

constexpr std::uint32_t HostedStyle = WS_CHILD | WS_VISIBLE | WS_TABSTOP;

class FrameLibrary : public testing::Test
{
protected:
    FrameLibrary() { page.Create("Page", {}, WS_POPUP | WS_VISIBLE, { 0, 0, 800, 600 }, nullptr, 0); }

    IQzvFrame* Create(std::string_view entry)
    {
        const CRect none;
        const std::string missing = data.SystemFile("missing.xml"), templates = data.UserFile("templates.xml"),
                          own = data.UserFile("own.ini");
        return entry == "CreateJJhenbiWnd"
            ? GetProcAddressAs<CreateFundWndEntry*>(library, entry)(&page, &none, &missing, &templates, &own, HostedStyle, 0)
            : GetProcAddressAs<CreateFrameWndEntry*>(library, entry)(&page, &none, &missing, &templates, HostedStyle, 0);
    }

    const CReportData data;
    const HMODULE library = LoadLibrary("DAVererav\\QzvFrame.dll");
    DeleteFrameWndEntry* const deleteAnyKind = GetProcAddressAs<DeleteFrameWndEntry*>(library, "DeleteBkhbWnd");
    CWnd page;
    CRobot robot;
};

TEST_F(FrameLibrary, MakesMovesAndDeletesEachKindOfWindow)
{
    ASSERT_TRUE(deleteAnyKind);
    deleteAnyKind(nullptr);
    for (const std::string_view entry : { "CreateJJhenbiWnd", "CreateBkCwzbWnd", "CreateBkhbWnd", "CreateQzvGPCwzbWnd" }) {
        SCOPED_TRACE(entry);
        IQzvFrame* window = Create(entry);
        ASSERT_TRUE(window);

        for (const auto& [width, left] : { std::pair { 250, 50 }, { 251, 250 } }) {
            const CRect room(0, 0, width, 600);
            window->MoveTo(&room, true);
            window->MoveTo(nullptr, true);
            EXPECT_EQ(FindInside<CStaticSplitterWnd>(page)->GetSplitterPos(), left);
        }
        deleteAnyKind(window);
        robot.Rest();
        EXPECT_FALSE(page.GetFirstChild());
    }
}

TEST_F(FrameLibrary, WithoutTablesAWindowSaysWhyAndFillsWhenTheyCome)
{
    const CTemporaryFolder installation;
    StartDataEngine(installation.Path());
    const auto showsText = [this] {
        constexpr int trueColor = 24, bytes = trueColor / 8;
        CBitmap picture;
        robot.TakePicture(page, &picture);
        const std::string pixels = GetDIBits(picture, trueColor).value_or(DibPixels()).rows;
        return pixels.find_first_not_of(pixels.substr(0, bytes)) != pixels.npos;
    };
    for (const std::string_view entry : { "CreateJJhenbiWnd", "CreateBkCwzbWnd", "CreateBkhbWnd", "CreateQzvGPCwzbWnd" }) {
        SCOPED_TRACE(entry);
        files::DeleteFolder(installation / "figs");
        IQzvFrame* window = Create(entry);
        const CRect room = page.GetClientRect();
        window->MoveTo(&room, true);
        EXPECT_FALSE(FindInside<CButton>(page));
        EXPECT_TRUE(showsText());

        WriteReportFiles(installation.Path());
        EXPECT_TRUE(robot.WaitUntil([this] { return FindInside<CButton>(page) != nullptr; }, 60000));
        deleteAnyKind(window);
        robot.Rest();
    }
}

TEST_F(FrameLibrary, AWindowMayBeDeletedBehindItsOwnDialog)
{
    IQzvFrame* window = Create("CreateQzvGPCwzbWnd");
    const CRect room(0, 0, 800, 600);
    window->MoveTo(&room, true);
    robot.Later([&] {
        deleteAnyKind(window);
        robot.Key(VK_RETURN); // the dialog belongs to the whole program, and is answered
    });
    robot.Click(*FindInside<CButton>(page, ChoosePeriodsId));
    robot.Rest();
    EXPECT_FALSE(page.GetFirstChild());
}

} // namespace
