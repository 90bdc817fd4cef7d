// The buttons that nearly every dialog of the terminal ends with.

#include "platform/ui/Dialog.h"

#include <gtest/gtest.h>

#include <set>

// Dialog units end between two pixels.
static bool IsNear(CSize one, CSize other) { return one.cx == other.cx && std::abs(one.cy - other.cy) <= 1; }

TEST(Templates, EndWithButtonsOfOneSizeInOneCorner)
{
    const std::set<std::string> usual { "确定", "取消", "关闭" };
    CWnd host;
    host.Create("Host", {}, WS_OVERLAPPED, CRect(0, 0, 2000, 1500), nullptr, 0);
    for (const int id : templates::DialogIds()) {
        CDialog dialog;
        ASSERT_TRUE(dialog.Create(id, &host)) << id;
        if (dialog.GetStyle() & WS_CHILD)
            continue;
        const CRect room = dialog.GetClientRect();
        CRect last;
        for (const CWnd* child = dialog.GetFirstChild(); child; child = child->GetNextSibling()) {
            if (child->GetClassName() != "Button" || !usual.contains(child->GetWindowText()) || !(child->GetStyle() & WS_VISIBLE))
                continue;
            CRect place;
            child->GetWindowRect(&place);
            dialog.ScreenToClient(&place);
            EXPECT_TRUE(IsNear(place.Size(), { 72, 23 })) << templates::DialogFile(id) << " " << id;
            if (place.left > last.left)
                last = place;
        }
        if (!last.IsRectNull()) {
            EXPECT_TRUE(IsNear({ room.right - last.right, room.bottom - last.bottom }, { 12, 11 }))
                << templates::DialogFile(id) << " " << id;
        }
    }
}
