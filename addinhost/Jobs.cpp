#include "addinhost/Jobs.h"

#include "modules/api/Addin.h"
#include "modules/shieldcrt/XmlProfile.h"
#include "platform/base/Text.h"

using namespace addin;

Held<ITcClient> SessionOf(ISource* source) { return Held<ITcClient>(source ? source->GetSession() : nullptr); }

int KindOf(ITcClient& session) { return static_cast<std::uint8_t>(session.GetSessionKind()); }
int FunctionOf(IReply& reply) { return LOWORD(reply.GetFunction()); }

bool GoToFirstRow(IReply& reply)
{
    reply.FirstRow();
    return reply.NextRow();
}

std::string ReadField(IReply& reply, int field, int longest)
{
    std::string buffer(static_cast<size_t>(longest) + 1, '\0');
    reply.GetReplyField(field, buffer.data(), longest + 1, 0);
    return std::string(text::Cut(text::Field(buffer.data(), buffer.size()), static_cast<size_t>(longest)));
}

ServerOptions ReadServerOptions(ITcClient& session)
{
    const CXmlProfile profile(session.GetDocument(), CXmlProfile::Loading);
    const CXmlProfileNode status = profile.GetSection("ServerStatus");
    ServerOptions options { .hasStatus = status.IsValid() };
    status.ReadBool("VipHost", &options.isVipHost, false);
    profile.GetSection("ServerOption").ReadBool("IsHasIcntr", &options.hasUserCentre, false);
    return options;
}

bool IsUserCentreAway(const ServerOptions& server, IReply& failed)
{
    constexpr int toleratedKinds[] = { 4, 6 }, toleratedCodes[] = { -10013, -7, -6 };
    return server.hasStatus && std::ranges::count(toleratedKinds, failed.GetErrorKind()) > 0
        && std::ranges::count(toleratedCodes, failed.GetErrorCode()) > 0;
}

bool TakesNoLoginJobs(ITcClient& session)
{
    constexpr int stateWithoutJobs = 3, modeWithoutJobs = 2;
    return session.GetState() == stateWithoutJobs || session.GetMode() == modeWithoutJobs;
}

int FailStep(IRunContext& run, const char* text)
{
    run.ReportError(NoJobError, text);
    return StepFailed;
}
