#include "qzvframe/common/QzvContainer.h"

#include "modules/api/ReportKit.h"
#include "modules/common/Notice.h"
#include "modules/qzvctrl/ListTree.h"
#include "qzvframe/common/QzvPane.h"

#include <utility>

namespace
{

constexpr int TablesTimer = 1, TablesPause = 300;

void DimTreesBut(HWND pressed, const CWnd& parent)
{
    for (CWnd* child = parent.GetFirstChild(); child; child = child->GetNextSibling()) {
        if (auto* tree = dynamic_cast<TListTree*>(child); tree && tree->m_hWnd != pressed)
            tree->SetActive(false);
        DimTreesBut(pressed, *child);
    }
}

} // namespace

BEGIN_MESSAGE_MAP(CQzvContainer, CWnd)
    ON_WM_CREATE()
    ON_WM_SIZE()
    ON_WM_TIMER()
    ON_WM_PAINT()
    ON_WM_ERASEBKGND()
END_MESSAGE_MAP()

int CQzvContainer::OnCreate(CREATESTRUCT*)
{
    SetTimer(TablesTimer, TablesPause);
    Open();
    return 0;
}

void CQzvContainer::Open()
{
    if (const std::string before = std::exchange(m_notice, TellWhyNoFigures()); !m_notice.empty()) {
        if (m_notice != before)
            Invalidate();
        return;
    }
    KillTimer(TablesTimer);
    CreatePanes();
    m_hasPanes = true;
    const CRect room = GetClientRect();
    PlacePanes(room.Width(), room.Height());
}

void CQzvContainer::OnSize(unsigned, int width, int height)
{
    if (m_hasPanes)
        PlacePanes(width, height);
}

// A press dims the choice in the trees even where it takes the focus from none: a search chooses without giving it to them.
bool CQzvContainer::PreTranslateMessage(MSG* message)
{
    if (message->message == WM_LBUTTONDOWN || message->message == WM_RBUTTONDOWN)
        DimTreesBut(message->hwnd, *this);
    return CWnd::PreTranslateMessage(message);
}

void CQzvContainer::OnPaint()
{
    CPaintDC dc(this);
    const CRect room = GetClientRect();
    dc.FillSolidRect(room, GetTheme().panel);
    const CFont* before = dc.SelectObject(&PaneFont());
    DrawNotice(dc, room, m_notice);
    dc.SelectObject(before);
}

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
