#include "addinhost/AutoReqProInfo.h"

#include "addinhost/Jobs.h"
#include "addinhost/ProductInfo.h"

#include <utility>

using namespace addin;

int CAutoReqProInfo::Start(IRunContext* run)
{
    const Held<ITcJob> job = MakeJob(run && m_origin.context.host ? run->OpenChannel(this) : nullptr, broker::ProductInfo);
    if (!job)
        return StepDone;
    m_run = run;
    m_jobId = job->GetId();
    job->Submit(run->Register(this, WM_ADDIN_REPLY, m_jobId), 0, 0, 0);
    return StepDone;
}

void CAutoReqProInfo::OnMessage(std::uint32_t message, WPARAM wParam, LPARAM)
{
    if (!m_run || message != WM_ADDIN_REPLY || wParam != m_jobId)
        return;
    IAddinPort& host = *m_origin.context.host;
    const Held<IReply> reply(host.GetReply(m_jobId));
    if (!reply)
        return;
    if (reply->GetErrorKind() == 0)
        ProcessProductInfo(host, *reply);
    std::exchange(m_run, nullptr)->Done(this); // the host may release this object now
}
