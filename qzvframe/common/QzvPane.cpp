/*
 * Supplies the panes with a shared font, notices, tab bars, grid setup and a painted background.
 */
#include "qzvframe/common/QzvPane.h"

#include "modules/qzvctrl/GridCtrl.h"
#include "platform/ui/Theme.h"

const CFont& PaneFont()
{
    constexpr int cellHeight = 15;
    // Made at the first call and kept until the program ends, so windows may hold on to it.
    static const CFont font = [] {
        CFont made;
        // A positive lfHeight asks for the height of the whole cell; a negative one would mean the
        // characters alone.
        made.CreateFontIndirect({ .lfHeight = cellHeight, .lfFaceName = "Arial" });
        return made;
    }();
    return font;
}

void ShowNotice(CWnd* owner, std::string_view text)
{
    // Without an owner the text is dropped silently.
    if (owner)
        owner->GetTopLevelParent()->MessageBox(text, NoticeCaption, MB_ICONINFORMATION);
}

std::unique_ptr<CSwitchEx> CreateTabBar(CWnd* owner, int id, std::initializer_list<TabLabel> labels)
{
    auto bar = std::make_unique<CSwitchEx>(owner);
    bar->Create(owner, id);
    bar->SetStyle(CSwitchEx::AbovePage);
    int index = 0;
    // Labels take positions 0, 1 and so on in list order, and their commands reach the owner's
    // OnCommand as WM_COMMAND.
    for (const auto& [text, command] : labels)
        bar->InsertSwitchLabel(index++, text, text, WM_COMMAND, command);
    return bar;
}

void ResetListGrid(CGridCtrl& grid, int columns)
{
    grid.DeleteAllItems();
    grid.SetListMode();
    grid.SetColumnCount(columns);
    grid.SetFixedColumnCount(1);
    grid.SetFixedRowCount(1);
}

BEGIN_MESSAGE_MAP(CQzvPane, CWnd)
    ON_WM_PAINT()
END_MESSAGE_MAP()

bool CQzvPane::Create(CWnd* parent, const CRect& rect, std::uint32_t style, int id)
{
    // The class name is kept as a pointer, not copied, so the text given to the constructor must
    // still exist here.
    return CWnd::Create(m_className, {}, style, rect, parent, id);
}

void CQzvPane::OnPaint()
{
    CPaintDC dc(this);
    dc.FillSolidRect(GetClientRect(), GetTheme().panel);
}
