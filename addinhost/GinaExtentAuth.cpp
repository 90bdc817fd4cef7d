#include "addinhost/GinaExtentAuth.h"

#include "addinhost/ProductInfo.h"
#include "addinhost/SecretText.h"
#include "modules/shieldcrt/XmlProfile.h"

using namespace addin;

namespace
{

constexpr int PasswordRoom = 64;

bool IsAuthenticatedHere(int kind) { return kind == broker::RegisteredUser || kind == broker::InternalUser; }

// Nobody but the user centre knows these users.
bool NeedsUserCentre(int kind)
{
    return IsAuthenticatedHere(kind) || (kind >= broker::FirstPersonalUser && kind <= broker::LastPersonalUser);
}

int KeepRightsAndAskForProducts(IRunContext& run, IReply& reply, ITcClient& session)
{
    const CXmlProfile profile(session.GetDocument(), CXmlProfile::Storing);
    const CXmlProfileNode summary = profile.GetSection("Summary");
    if (GoToFirstRow(reply))
        summary.WriteText("XXQX", ReadField(reply, broker::RightsField).c_str());

    const Held<ITcJob> job = MakeJob(run.GetSource(), broker::ProductInfo, &run);
    if (!job)
        return FailStep(run, "作业句柄无效");
    SubmitToRunContext(*job);
    return StepGoesOn;
}

} // namespace

int CGinaExtentAuth::Start(IRunContext* run)
{
    const Held<ITcClient> session = SessionOf(run && m_origin.context.host ? run->GetSource() : nullptr);
    if (!session || TakesNoLoginJobs(*session) || !IsAuthenticatedHere(KindOf(*session)))
        return StepDone;
    const Held<ITcJob> job = MakeJob(session.get(), broker::Authenticate, run);
    if (!job)
        return FailStep(*run, "作业句柄无效");
    m_server = ReadServerOptions(*session);
    if (!m_server.hasUserCentre)
        return StepDone;

    CSecretText<PasswordRoom> password;
    password.Fetch(*session, &ITcClient::CopyPassword);
    job->SetText(broker::PasswordField, password.Get(), true);
    job->SetInt(broker::InternalUserField, KindOf(*session) == broker::InternalUser);
    SubmitToRunContext(*job);
    return StepGoesOn;
}

int CGinaExtentAuth::OnReply(IRunContext* run, INotification* notification)
{
    if (!run || !m_origin.context.host)
        return StepDone;
    const Held<IReply> reply(notification ? notification->TakeReply() : nullptr);
    const Held<ITcClient> session = SessionOf(reply ? reply->GetSource() : nullptr);
    if (!session)
        return FailStep(*run, "CA校验作业无效");

    if (reply->GetErrorKind() != 0) {
        if (IsUserCentreAway(m_server, *reply) && !NeedsUserCentre(KindOf(*session)))
            return StepDone;
        run->ReportFailedReply(reply.get());
        return StepFailed;
    }
    if (FunctionOf(*reply) == broker::Authenticate)
        return KeepRightsAndAskForProducts(*run, *reply, *session);
    if (FunctionOf(*reply) == broker::ProductInfo)
        ProcessProductInfo(*m_origin.context.host, *reply);
    return StepDone;
}
