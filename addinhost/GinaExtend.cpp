#include "addinhost/GinaExtend.h"

#include "addinhost/ConnectionInfoCache.h"
#include "addinhost/ProductInfo.h"
#include "addinhost/SecretText.h"
#include "modules/shieldcrt/XmlProfile.h"

using namespace addin;

namespace
{

constexpr int CreditMarket = 281, FuturesMarket = 500;
constexpr int SourceStateWithoutReply = 1, SessionStateWithoutLevel = 2;
constexpr int NoBranch = -1;
constexpr int PasswordRoom = 32, AddressRoom = 260, LongestLevelField = 4093;

bool MarketsNeedLevel(ITcClient& session, const CXmlProfile& profile)
{
    const CXmlProfileNode configs = profile.GetSection("Configs");
    bool isNeeded = true;
    if (session.HasMarket(FuturesMarket))
        configs.ReadValBool("WTCONTROL", "FUTURESMUSTUC", &isNeeded, false);
    else if (session.HasMarket(CreditMarket))
        configs.ReadValBool("WTCONTROL", "CREDITMUSTUC", &isNeeded, true);
    return isNeeded;
}

bool BranchNeedsLevel(IAddinPort& host, const CXmlProfile& profile)
{
    int branch = NoBranch;
    profile.GetSection("LoginInfo").ExchangeInt("Branch", &branch, NoBranch);
    if (branch == NoBranch)
        return true;

    const CXmlProfile config(host.GetHostConfig(), CXmlProfile::Loading);
    const CXmlNodeIterator items = config.GetSection("Classification").GetChild("ITEM").GetChild("Branch").GetChildren("ITEM");
    for (XmlNode* position = items.GetHeadPosition(); position;) {
        const CXmlProfileNode item = items.GetNext(&position);
        int id = 0;
        item.ReadInt("ID", &id, 0);
        if (id != branch)
            continue;
        bool isNeeded = true;
        item.ReadBool("MustUC", &isNeeded, true);
        return isNeeded;
    }
    return true;
}

} // namespace

int CGinaExtend::Start(IRunContext* run)
{
    const Held<ITcClient> session = SessionOf(run && m_origin.context.host ? run->GetSource() : nullptr);
    if (!session)
        return StepDone;
    const CXmlProfile profile(session->GetDocument(), CXmlProfile::Loading);
    if (!MarketsNeedLevel(*session, profile) || !BranchNeedsLevel(*m_origin.context.host, profile))
        return StepDone;
    if (session->GetState() == SessionStateWithoutLevel || TakesNoLoginJobs(*session))
        return StepDone;
    m_server = ReadServerOptions(*session);
    return m_server.hasUserCentre ? RequestLevel(*run, *session) : StepDone;
}

int CGinaExtend::RequestLevel(IRunContext& run, ITcClient& session)
{
    const Held<ITcJob> job = MakeJob(&session, broker::UserLevel, &run);
    if (!job)
        return FailStep(run, "作业句柄无效");

    char address[AddressRoom];
    CXmlProfile(session.GetDocument(), CXmlProfile::Loading).GetSection("ConnectInfo").ReadString("INetIP", address, sizeof address);
    CSecretText<PasswordRoom> password;
    password.Fetch(session, &ITcClient::CopyPassword);

    job->SetText(broker::UserIdField, OrEmpty(session.GetUserId()), false);
    job->SetInt(broker::LevelRequestField, 1);
    job->SetText(broker::PasswordField, password.Get(), true);
    job->SetText(broker::LevelSpareField, "", false);
    job->SetInt(broker::VipHostField, m_server.isVipHost);
    job->SetText(broker::InternetAddressField, address, false);
    job->SetText(broker::LevelSecondSpareField, "", false);
    job->SetText(broker::MobileField, "", false);
    SubmitToRunContext(*job);
    return StepGoesOn;
}

int CGinaExtend::OnReply(IRunContext* run, INotification* notification)
{
    if (!run || !m_origin.context.host || (run->GetSource() && run->GetSource()->GetState() == SourceStateWithoutReply))
        return StepDone;
    const Held<IReply> reply(notification ? notification->TakeReply() : nullptr);
    if (!reply)
        return FailStep(*run, "获取用户级别创建作业失败");
    if (FunctionOf(*reply) != broker::UserLevel)
        return StepGoesOn;

    const Held<ITcClient> session = SessionOf(reply->GetSource());
    if (session)
        KeepLevel(*reply, *session);
    if (reply->GetErrorKind() == 0 || IsUserCentreAway(m_server, *reply))
        return StepDone;
    run->ReportFailedReply(reply.get());
    return StepFailed;
}

// The summary is there afterwards, also when the reply has nothing for it.
void CGinaExtend::KeepLevel(IReply& reply, ITcClient& session)
{
    const CXmlProfile profile(session.GetDocument(), CXmlProfile::Storing);
    const CXmlProfileNode summary = profile.GetSection("Summary");
    if (reply.GetErrorKind() != 0 || !GoToFirstRow(reply))
        return;

    const auto keep = [&](const char* name, int field) {
        std::string value = ReadField(reply, field, LongestLevelField);
        summary.WriteText(name, value.c_str());
        return value;
    };
    keep("QXDM", broker::LevelCodeField);
    keep("QXMC", broker::LevelNameField);
    const std::string rights = keep("XXQX", broker::LevelRightsField);
    GetConnectionInfoCache().Put(*m_origin.context.host, { session.GetLoginType(), session.GetAccountText() }, rights);
    KeepInformationRights(*m_origin.context.host, rights.c_str());
    keep("L2USER", broker::Level2UserField);
    std::string pass = keep("L2PASS", broker::Level2PassField);
    explicit_bzero(pass.data(), pass.size());
}
