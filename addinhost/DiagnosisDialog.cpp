#include "addinhost/DiagnosisDialog.h"

#include "addinhost/Jobs.h"

using namespace addin;

// The usual modal run would show the window.
int CDiagnosisDialog::DoModal()
{
    if (!Create(Template, GetActiveWindow()) || !SendRequest()) {
        ShowMessage("申请账户诊断失败!", "提示", MB_ICONINFORMATION);
        return IDCANCEL;
    }
    const int answer = IsAwaitingReply() ? RunModalLoop() : IDOK;
    DestroyWindow();
    return answer;
}

bool CDiagnosisDialog::SendRequest()
{
    const Held<ITcUser> account(GetHost().GetAccount());
    const Held<ITcJob> job = MakeJob(account.get(), broker::Diagnosis);
    if (!job)
        return false;
    AwaitReply(broker::Diagnosis);
    job->Submit(m_hWnd, WM_ADDIN_REPLY, broker::Diagnosis, 0);
    return true;
}

void CDiagnosisDialog::OnReply(IReply* reply, LPARAM)
{
    if (HasFailed(reply))
        ShowFailure(reply);
    else
        ShowMessage("申请诊断报告成功", "成功", MB_ICONINFORMATION);
    EndModalLoop(IDOK);
}
