/*
 * Draws each mark of a code into a cell of its own, once for either built-in scheme, and compares
 * the painted pixels with the size that DrawCodeMark returns. Mark 0 stands for none and must
 * leave its cell as it was.
 */
#include "data/controls/CodeMark.h"

#include "data/controls/ColorScheme.h"
#include "data/store/blocks/Marks.h"
#include "platform/ui/Ui.h"

#include <gtest/gtest.h>

// Every mark is seen on the background of both colour schemes, and takes the room that it says.
TEST(CodeMark, IsSeenInBothSchemes)
{
    for (const ColorScheme& scheme : BuiltInSchemes) {
        UseColorScheme(scheme);
        CBitmap picture;
        ASSERT_TRUE(picture.CreateCompatibleBitmap(nullptr, 200, 24));
        CDC dc;
        dc.CreateCompatibleDC(nullptr);
        dc.SelectObject(&picture);
        dc.FillSolidRect(0, 0, 200, 24, scheme[SchemeGridBackground]);
        CodeRecord record {};
        for (int mark = 0; mark <= TextMark; ++mark) {
            record.mark = static_cast<std::uint8_t>(mark);
            // Cells are 24 pixels wide with a margin of 4: mark 1 starts at 28 in the cell from 24
            // to 47. The picture has room for eight cells.
            const int x = mark * 24 + 4;
            const CSize size = DrawCodeMark(&dc, &record, x, 4);
            int painted = 0;
            for (int column = 0; column < 24; ++column) {
                for (int row = 0; row < 24; ++row)
                    painted += dc.GetPixel(x + column - 4, row) != scheme[SchemeGridBackground];
            }
            EXPECT_EQ(painted > 10, mark > 0) << mark;
            EXPECT_EQ(size.cx > 4, mark > 0) << mark;
            // For mark 0 the size may be zero, and the 1 then still demands that nothing is
            // painted.
            EXPECT_LT(painted, std::max(size.cx * size.cy, 1)) << mark; // what lies below stays
            EXPECT_LE(size.cx, 20) << mark;
        }
        if (const char* folder = std::getenv("PICTURES"))
            picture.SaveFile(files::FromNativePath(folder) + (&scheme == BuiltInSchemes ? "\\marks-dark.png" : "\\marks-light.png"));
    }
    // The scheme is global, so the tests that follow get the first one back.
    UseColorScheme(BuiltInSchemes[0]);
}
