#include "qzvframe/common/QzvContainer.h"

BEGIN_MESSAGE_MAP(CQzvContainer, CWnd)
    ON_WM_ERASEBKGND()
END_MESSAGE_MAP()

void CQzvContainer::MoveTo(const CRect* rect, bool repaint)
{
    if (rect)
        MoveWindow(*rect, repaint);
}

int CQzvContainer::LeftColumnWidth(int width)
{
    constexpr int usual = 250, partOfNarrowWindow = 5;
    return width > usual ? usual : width / partOfNarrowWindow;
}

int CQzvContainer::IndicatorPaneHeight(int height)
{
    constexpr int searchField = 25;
    return height / 2 + searchField;
}
