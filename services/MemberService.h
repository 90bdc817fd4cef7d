#pragma once

// Accounts of members and their sessions. A member has one session: each login ends the one before.
// The file holds hashes alone, of passwords and of sessions.

#include "services/ServiceHost.h"

struct MemberSettings
{
    std::string accountsFile;
    std::string checkCode = "804917"; // what a sign-up must bring
    bool isClosed = false;            // no login and no sign-up
};

class CMemberService
{
public:
    CMemberService(CServiceHost& host, MemberSettings settings);

    bool AddAccount(const std::string& name, const std::string& password); // false when it is there already, or can't be kept

private:
    ServiceReply Login(const ServiceRequest& request);
    ServiceReply IsLogin(const ServiceRequest& request);
    ServiceReply Register(const ServiceRequest& request);
    ServiceReply ModifyPassword(const ServiceRequest& request);

    bool IsAccount(const std::string& name, const std::string& password) const;
    std::string Read(const std::string& name, const char* key) const;
    bool Write(const std::string& name, const char* key, const std::string& hash);

    const MemberSettings m_settings;
    std::mutex m_signUpGuard;
};
