#include "data/grids/TablePage.h"

#include "data/grids/GridMessages.h"
#include "data/ids/Messages.h"
#include "data/pages/PageServices.h"
#include "data/store/settings/UserSettings.h"

bool IsBelowMenuOrDialog(const CWnd& page)
{
    const CWnd* top = page.GetTopLevelParent();
    return CMenu::IsTracking() || (top && !top->IsWindowEnabled());
}

BEGIN_MESSAGE_MAP(CTablePage, CPrintedView)
    ON_WM_DESTROY()
    ON_WM_ERASEBKGND()
END_MESSAGE_MAP()

void CTablePage::OnSettingsChanged() { SetTimer(GridPageTimer, static_cast<unsigned>(g_settings.autoPageSeconds) * 1000); }

void CTablePage::OnInitialUpdate()
{
    CView::OnInitialUpdate();
    g_viewList.AddView(m_kind.title, this);
}

void CTablePage::OnDestroy()
{
    g_viewList.RemoveView(this);
    Default();
}

void CTablePage::OnActivateView(bool activate, CView* activated, CView* deactivated)
{
    g_viewList.ActivateView(activate, this);
    CView::OnActivateView(activate, activated, deactivated);
    if (!activate || g_viewList.ActiveView() != this)
        return;
    SelectToolBar();
    NotifyViewActivate(m_kind.name, m_kind.activity, {});
}

void CTablePage::SelectToolBar() const { SendToFrame(WM_SELECT_TOOLBAR, static_cast<WPARAM>(GetToolBar())); }

void CTablePage::OnDraw(CDC* dc) { PaintTable(*dc); }

bool CTablePage::PreTranslateMessage(MSG* message)
{
    const bool isForWizard = message->message == WM_CHAR && m_isWizardOpen;
    if (!isForWizard && (OpenKeyGuyOnChar(*message, this, m_isWizardOpen) || OnPageKey(*message)))
        return true;
    return CView::PreTranslateMessage(message);
}
