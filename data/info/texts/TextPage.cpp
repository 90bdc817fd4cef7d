#include "data/info/texts/TextPage.h"

#include "data/ids/Messages.h"
#include "data/pages/PageServices.h"
#include "data/quote/DialogRequests.h"

void CTextPage::OnInitialUpdate()
{
    g_viewList.AddView(m_kind.title, this);
    if (GetDocument())
        GetDocument()->SetTitle(m_kind.title);
}

void CTextPage::OnActivateView(bool activate, CView*, CView*)
{
    g_viewList.ActivateView(activate, this);
    if (!activate || !IsWindow(m_hWnd))
        return;
    SendToFrame(WM_SELECT_TOOLBAR, static_cast<WPARAM>(m_kind.toolBar));
    NotifyViewActivate(m_kind.name, m_kind.title, {});
}

void CTextPage::ShowSubject(std::string_view subject)
{
    g_viewList.SetViewTitle(subject, this);
    if (GetDocument())
        GetDocument()->SetTitle(subject.empty() ? m_kind.title : m_kind.title + ("-" + std::string(subject)));
}

bool CTextPage::OffersKeys(const MSG& message)
{
    return message.message == WM_CHAR && !m_isWizardOpen && OpenKeyGuyOnChar(message, this, m_isWizardOpen);
}

std::uint16_t CTextPage::BeginRequest(int tag)
{
    g_nRequestId = MakeRequestId(&m_requestId, m_kind.requests);
    g_nRequestTag = static_cast<std::uint16_t>(tag);
    return g_nRequestId;
}

bool CTextPage::IsWantedReply(int channel) const { return m_requestId != 0 && IsReplyTo(m_requestId, channel); }
