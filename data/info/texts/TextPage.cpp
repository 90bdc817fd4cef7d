/*
 * Enters a text page in the page list under its title, has the frame select its tool bar when it
 * is activated, and matches replies to its latest request.
 */
#include "data/info/texts/TextPage.h"

#include "data/ids/Messages.h"
#include "data/pages/PageServices.h"
#include "data/quote/DialogRequests.h"

void CTextPage::OnInitialUpdate() { g_viewList.AddView(m_kind.title, this); }

void CTextPage::OnActivateView(bool activate, CView*, CView*)
{
    g_viewList.ActivateView(activate, this);
    if (!activate || !IsWindow(m_hWnd))
        return;
    SendToFrame(WM_SELECT_TOOLBAR, static_cast<WPARAM>(m_kind.toolBar));
    NotifyViewActivate(m_kind.name, m_kind.title, {});
}

bool CTextPage::OffersKeys(const MSG& message) { return OpenKeyGuyOnChar(message, this, m_isWizardOpen); }

void CTextPage::BeginRequest(int tag)
{
    MakeRequestId(&m_requestId, m_kind.requests);
    m_requestTag = tag;
}

// The number is zero until the first BeginRequest, so a page that has asked nothing wants no
// reply.
bool CTextPage::IsWantedReply(int channel) const { return m_requestId != 0 && IsReplyTo(m_requestId, channel); }
