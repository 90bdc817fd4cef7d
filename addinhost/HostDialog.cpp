#include "addinhost/HostDialog.h"

#include "addinhost/AddinApp.h"
#include "addinhost/Jobs.h"

#include <utility>

using namespace addin;

BEGIN_MESSAGE_MAP(CHostDialog, CDialog)
    ON_MESSAGE(WM_ADDIN_REPLY, OnReplyMessage)
    ON_WM_TIMER()
END_MESSAGE_MAP()

CHostDialog::CHostDialog(int templateId, const HostContext& context) : CDialog(templateId), m_context(context) { m_context.Refresh(); }

bool CHostDialog::PreTranslateMessage(MSG* message) { return GetAddinApp().PreTranslateMessage(message); }

LRESULT CHostDialog::WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    if (LRESULT result = 0; GetHost().FilterMessage(m_hWnd, message, wParam, lParam, &result))
        return result;
    return CDialog::WindowProc(message, wParam, lParam);
}

int CHostDialog::ShowMessage(const std::string& text, const char* caption, std::uint32_t flags)
{
    return m_context.gui->MessageBox(text.c_str(), caption, flags, 0, 0);
}

void CHostDialog::ShowFailure(IReply* reply) { ShowMessage(reply ? OrEmpty(reply->GetErrorText()) : "未知错误", "错误", MB_ICONERROR); }

void CHostDialog::AwaitReply(LPARAM tag)
{
    constexpr unsigned patience = 30'000; // milliseconds, well beyond the host's own limit
    m_awaited = tag;
    SetTimer(ReplyTimer, patience);
}

LRESULT CHostDialog::OnReplyMessage(WPARAM id, LPARAM tag)
{
    const Held<IReply> reply(GetHost().GetReply(id));
    if (m_awaited == tag)
        EndWaiting(reply.get());
    else if (reply)
        OnLateReply(*reply, tag);
    return 0;
}

void CHostDialog::OnTimer(std::uintptr_t id)
{
    if (id == ReplyTimer && m_awaited)
        EndWaiting(nullptr);
}

void CHostDialog::EndWaiting(IReply* reply)
{
    KillTimer(ReplyTimer);
    OnReply(reply, *std::exchange(m_awaited, std::nullopt));
}
