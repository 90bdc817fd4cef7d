/*
 * Prints views to a PDF file and to the preview and checks the order of the calls they get.
 * Preparing comes first and can cancel; then come begin, one call for each page, and end. The
 * preview blocks like a dialog, so its keys are queued beforehand. A last test counts thin lines
 * in a picture of the preview.
 */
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

    // False for an empty path cancels the job before OnBeginPrinting, which is why the first
    // direct print leaves no notes.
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
        // Notes the page number and shape, so a landscape setting that was ignored would read
        // "1high".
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
    // Page 2 is drawn when it is turned to. Rest lets that happen before Escape closes the
    // preview; otherwise "2wide" could be lacking.
    robot.Later([&] {
        robot.Key(VK_NEXT);
        robot.Rest();
        robot.Key(VK_ESCAPE);
    });
    view.OnFilePrintPreview();
    EXPECT_EQ(view.notes, "begin 1wide 2wide end");

    // Its buttons, too, obey the keyboard.
    view.notes.clear();
    // Tab and Return work a button that turns the page, and Alt with C closes the preview, so the
    // notes are the same as before.
    robot.Later([&] {
        robot.Key(VK_TAB);
        robot.Key(VK_RETURN);
        robot.Rest();
        robot.Key('C', CRobot::Alt);
    });
    view.OnFilePrintPreview();
    EXPECT_EQ(view.notes, "begin 1wide 2wide end");
}

// A reduced page that lacks a column of pixels has a 5 where a 3 was printed.
TEST(Print, ThePreviewShowsEveryThinLine)
{
    class CLines : public CView
    {
    public:
        void OnPrint(CDC* dc, CPrintInfo* info) override
        {
            // Lines one pixel wide at 20, 40 and so on up to 600, over the full height, so that
            // any row crosses them all.
            for (int i = 1; i <= lines; ++i)
                dc->FillSolidRect(CRect(i * 20, 0, i * 20 + 1, info->m_rectDraw.bottom), RGB(0, 0, 0));
        }
        const int lines = 30;
    };
    CFrameWnd frame;
    ASSERT_TRUE(frame.Create("打印", { 0, 0, 400, 300 }));
    CLines view;
    ASSERT_TRUE(view.CreateInFrame(&frame, nullptr, CFrameWnd::PaneId));
    CRobot robot;
    int shown = 0;
    robot.Later([&] {
        CWnd* preview = CWnd::GetActiveWindow();
        CBitmap picture;
        robot.TakePicture(*preview, &picture);
        CDC dc;
        dc.CreateCompatibleDC(nullptr);
        dc.SelectObject(&picture);
        const CRect area = preview->GetClientRect();
        const int middle = (36 + area.bottom) / 2;
        const auto isWhite = [&](int x) { return dc.GetPixel(x, middle) == RGB(255, 255, 255); };
        // Counts the steps from white to another colour along one row. A line counts once however
        // wide or pale it has become; one that vanished or ran into its neighbour lowers the sum.
        // It starts one pixel in because it looks back at x - 1.
        for (int x = area.left + 1; x < area.right; ++x)
            shown += isWhite(x - 1) && !isWhite(x);
        robot.Key(VK_ESCAPE);
    });
    view.OnFilePrintPreview();
    EXPECT_EQ(shown, view.lines + 1); // and the edge of the page
}
