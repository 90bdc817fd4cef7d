#pragma once

// Offers a folder of files as the newest version: to every installation that names an older one, all of them.

#include "services/ServiceHost.h"

// Makes the folder a version: a signature beside each file, and the signed list of all. Says why it can't, or nothing.
std::string SignVersion(const std::string& folder, const std::string& version, std::string_view privateKey);

class CUpdateService
{
public:
    enum class Signatures { Right, Wrong, Missing };

    // The folder ends with a backslash, and is read anew for each request. Until it is a version, every installation is current.
    CUpdateService(CServiceHost& host, std::string folder, Signatures signatures = Signatures::Right);

private:
    ServiceReply Check(const ServiceRequest& request) const;
    ServiceReply Download(const ServiceRequest& request) const;

    const std::string m_folder;
    const Signatures m_signatures;
};
