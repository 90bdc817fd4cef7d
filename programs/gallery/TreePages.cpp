// The trees of the side bars, from the files that an installation has.

#include "data/store/settings/GlobalState.h"
#include "modules/formulacalc/CalcInterface.h"
#include "platform/ui/Gallery.h"
#include "platform/ui/WindowClass.h"

#include <utility>

namespace
{

struct Tree
{
    const char* title;
    const char* className;
};
constexpr Tree trees[] = { { "指标", "CZbTree" }, { "资讯", "CZxTree" }, { "研究资讯", "CZx2Tree" }, { "栏目", "CZx3Tree" },
    { "网站", "CWebTree" } };
constexpr int margin = 20, width = 216, gap = 12, top = 40, bottom = 380;

// Five columns of 216 with gaps of 12 and a margin of 20 on either side make 40 + 5 * 228 - 12 =
// 1168 wide and 400 high. The 5 is the length of the table above: another tree needs both.
const GalleryPage g_trees("控件", "侧栏的树", { 2 * margin + 5 * (width + gap) - gap, bottom + margin }, [](GalleryPanel& panel) {
    // The path is swapped only while the panes are made and put back at the end.
    const std::string home = std::exchange(g_strHomePath, "install\\");
    // Kept once made, since a change of scheme fills the page again.
    if (!g_formulas) {
        g_formulas = std::make_unique<CalcInterface>();
        g_formulas->Init("install\\", "", "");
    }
    int left = margin;
    for (const Tree& tree : trees) {
        panel.Heading(left, 14, tree.title);
        std::unique_ptr<CWnd> pane = MakeWindowOfClass(tree.className);
        pane->Create("Pane", "", WS_CHILD | WS_VISIBLE, CRect(left, top, left + width, bottom), &panel, 0);
        CWnd::KeepWithWindow(std::move(pane));
        left += width + gap;
    }
    g_strHomePath = home;
});

} // namespace
