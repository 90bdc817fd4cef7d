#pragma once

// Lists of the research-report site, shown as local pages.

#include "platform/ui/Dialog.h"

#include <optional>
#include <string>

enum CsvReportKind { NoticeList = 0, ResearchList = 1 };

// Nothing unless an answer came that is as long as it says. Where the site wants a password, the user is asked.
std::optional<std::string> FetchUrlToMemory(const std::string& address);

// Writes "meta_wenx.htm" of that folder from a pattern that lies there, too.
bool BuildCsvReportPage(CsvReportKind kind, std::string list, const std::string& folder);

class CSitePasswordDlg : public CDialog
{
public:
    static constexpr int IDD = 11004;
    enum Control { UserEdit = 1001, PasswordEdit = 1002, HintLabel = 1003 };
    CSitePasswordDlg() : CDialog(IDD) {}
    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange* exchange) override;

    bool isForProxy = false;
    std::string user, password;
};
