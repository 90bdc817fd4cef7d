#include "platform/ui/Frame.h"
#include "platform/ui/Robot.h"

#include "platform/base/Files.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace
{

class CPrinted : public CView
{
public:
    std::string path;
    std::string notes;

    bool OnPreparePrinting(CPrintInfo* info) override
    {
        info->m_settings.pdfPath = path;
        info->m_settings.isLandscape = true;
        info->m_nMaxPage = 2;
        return !path.empty();
    }
    void OnBeginPrinting(CDC*, CPrintInfo*) override { notes += "begin "; }
    void OnPrint(CDC* dc, CPrintInfo* info) override
    {
        notes += std::to_string(info->m_nCurPage) + (info->m_rectDraw.Width() > info->m_rectDraw.Height() ? "wide " : "high ");
        dc->FillSolidRect(CRect(100, 100, 300, 200), RGB(200, 0, 0));
    }
    void OnEndPrinting(CDC*, CPrintInfo*) override { notes += "end"; }
};

} // namespace

TEST(Print, AViewFillsItsPagesOnPaperAndInThePreview)
{
    const CTemporaryFolder folder;
    CFrameWnd frame;
    ASSERT_TRUE(frame.Create("打印", { 0, 0, 400, 300 }));
    CPrinted view;
    ASSERT_TRUE(view.CreateInFrame(&frame, nullptr, CFrameWnd::PaneId));
    view.OnFilePrintDirect();
    EXPECT_EQ(view.notes, "");

    view.path = folder / "page.pdf";
    view.OnFilePrintDirect();
    EXPECT_EQ(view.notes, "begin 1wide 2wide end");
    EXPECT_TRUE(files::Read(view.path).value_or("").starts_with("%PDF"));

    view.notes.clear();
    CRobot robot;
    robot.Later([&] {
        robot.Key(VK_NEXT);
        robot.Rest();
        robot.Key(VK_ESCAPE);
    });
    view.OnFilePrintPreview();
    EXPECT_EQ(view.notes, "begin 1wide 2wide end");

    // Its buttons, too, obey the keyboard.
    view.notes.clear();
    robot.Later([&] {
        robot.Key(VK_TAB);
        robot.Key(VK_RETURN);
        robot.Rest();
        robot.Key('C', CRobot::Alt);
    });
    view.OnFilePrintPreview();
    EXPECT_EQ(view.notes, "begin 1wide 2wide end");
}
