#include "addinhost/AccountDialog.h"

#include "addinhost/Jobs.h"

using namespace addin;

BEGIN_MESSAGE_MAP(CAccountDialog, CHostDialog)
    ON_WM_PAINT()
    ON_WM_DESTROY()
END_MESSAGE_MAP()

bool CAccountDialog::OnInitDialog()
{
    CHostDialog::OnInitDialog();
    m_hosts = TradeHostList::Read(GetHost());
    return true;
}

void CAccountDialog::OnDestroy()
{
    if (IsAwaitingReply())
        EndExchange();
}

bool CAccountDialog::Refuse(int id, const std::string& why)
{
    if (!why.empty())
        ShowMessage(why, "提示", MB_ICONWARNING);
    GotoDlgCtrl(GetDlgItem(id));
    return false;
}

bool CAccountDialog::RefuseRepeat(CHostSecureEdit& edit, int id, const std::string& why)
{
    Refuse(id, why);
    edit.Clear();
    return false;
}

void CAccountDialog::OnPasswordCut() { ShowMessage(text::Format("对不起，密码最多 %d 位！", LongestPassword), "提示", MB_ICONINFORMATION); }

// ---- The verification code

bool CAccountDialog::CheckCode()
{
    if (GetDlgItemText(m_form.codeEdit) == m_code.GetDigits())
        return true;
    RenewCode();
    return Refuse(m_form.codeEdit);
}

void CAccountDialog::RenewCode()
{
    m_code.Renew();
    const CRect area = VerifyCode::GetArea(GetCodeCorner());
    InvalidateRect(&area);
    SetDlgItemText(m_form.codeEdit, "");
}

CPoint CAccountDialog::GetCodeCorner() const
{
    CRect place;
    if (const CWnd* item = GetDlgItem(m_form.codePlace))
        item->GetWindowRect(&place);
    ScreenToClient(&place);
    return place.TopLeft();
}

void CAccountDialog::OnPaint()
{
    // Drawn in part, old and new strokes would mix.
    {
        const CPaintDC painted(this);
    }
    CClientDC dc(this);
    m_code.Draw(dc, GetCodeCorner());
}

// ---- The exchange with the broker

void CAccountDialog::Connect(const std::string& account)
{
    constexpr int timeout = 10'000; // milliseconds
    OnWaiting(true);
    const Held<ITcClient> session(m_context.comm->CreateSession(TradeHostList::ServiceHostType, broker::JobKind, 0));
    if (!session)
        return Fail(nullptr);
    m_hosts.SetUp(*session);
    session->SetTimeout(timeout);
    session->SetAccount(0, account.c_str(), "", "");
    AwaitReply(ConnectTag);
    session->Connect(m_hWnd, m_hWnd, WM_ADDIN_REPLY, ConnectTag, 0);
}

void CAccountDialog::OnReply(IReply* reply, LPARAM tag)
{
    if (HasFailed(reply))
        return Fail(reply);
    if (tag == ConnectTag) {
        if (!SendJob(*reply))
            Fail(nullptr);
        return;
    }
    EndExchange();
    ShowSuccess();
    EndDialog(IDCANCEL);
}

// Nobody wants this connection any more.
void CAccountDialog::OnLateReply(IReply& reply, LPARAM tag)
{
    if (const Held<ITcClient> session = SessionOf(tag == ConnectTag && !HasFailed(&reply) ? reply.GetSource() : nullptr))
        session->Close(m_hWnd, 0, 0, 0, 0);
}

bool CAccountDialog::SendJob(IReply& connected)
{
    m_session = SessionOf(connected.GetSource());
    const Held<ITcJob> job = MakeJob(m_session.get(), m_form.function);
    if (!job)
        return false;
    FillJob(*job);
    WipePasswords();
    AwaitReply(m_form.function);
    job->Submit(m_hWnd, WM_ADDIN_REPLY, m_form.function, 0);
    return true;
}

void CAccountDialog::Fail(IReply* reply)
{
    EndExchange();
    ShowFailure(reply);
    if (!reply)
        RenewCode();
}

void CAccountDialog::EndExchange()
{
    WipePasswords();
    if (const Held<ITcClient> session = std::move(m_session))
        session->Close(m_hWnd, 0, 0, 0, 0);
    OnWaiting(false);
}
