#pragma once

// Steps that the add-in's requests to the broker share.

#include "modules/api/AddinHosting.h"
#include "modules/api/BrokerJobs.h"

#include <string>

constexpr int NoJobError = -10000;
constexpr int LongestValue = 4095;

// On a session, a source or an account; null where that makes none.
template <typename Maker>
addin::Held<addin::ITcJob> MakeJob(Maker* maker, broker::Function function, addin::IRunContext* run = nullptr)
{
    int first = 0, second = 0;
    if (run)
        run->GetJobArguments(&first, &second);
    addin::Held<addin::ITcJob> job(maker ? maker->CreateJob(first, second) : nullptr);
    if (job) {
        job->SetKind(broker::JobKind);
        job->SetFunction(function);
    }
    return job;
}

inline void SubmitToRunContext(addin::ITcJob& job) { job.Submit(0, 0, 0, 0); }

addin::Held<addin::ITcClient> SessionOf(addin::ISource* source); // null for null
int KindOf(addin::ITcClient& session);
int FunctionOf(addin::IReply& reply);
bool GoToFirstRow(addin::IReply& reply);
std::string ReadField(addin::IReply& reply, int field, int longest = LongestValue); // of the current row

inline const char* OrEmpty(const char* text) { return text ? text : ""; }

// ---- At the login

// What the broker's host said of itself, from the session's document.
struct ServerOptions
{
    bool hasStatus = false;
    bool isVipHost = false;
    bool hasUserCentre = false; // "IsHasIcntr": there is somebody to ask
};
ServerOptions ReadServerOptions(addin::ITcClient& session);

bool IsUserCentreAway(const ServerOptions& server, addin::IReply& failed); // an error that need not end the login
bool TakesNoLoginJobs(addin::ITcClient& session);
int FailStep(addin::IRunContext& run, const char* text);
