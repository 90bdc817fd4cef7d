#pragma once

// The site of research reports: lists of reports and notices, and their texts. All are made up, the same for a code each time.

#include "services/ServiceHost.h"

#include <vector>

class CReportService
{
public:
    // The folder with the tables of a made-up market gives the names; without it a code is its own name.
    CReportService(CServiceHost& host, const std::string& tableFolder);

private:
    struct Paper;
    enum PaperKind { Report, Notice, NoticeAsPrinted };
    std::vector<Paper> FindPapers(const ServiceRequest& request) const;
    Paper MakePaper(const std::string& code, int number) const;

    ServiceReply ListReports(const ServiceRequest& request) const;
    ServiceReply ListNotices(const ServiceRequest& request) const;
    ServiceReply ShowReportsOfCode(const ServiceRequest& request) const;
    ServiceReply ShowPaper(const std::string& file, PaperKind kind) const;

    std::map<std::string, std::string, std::less<>> m_names;
};
