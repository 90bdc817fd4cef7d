#pragma once

// Lists of the research-report site, shown as local pages.

#include <optional>
#include <string>

enum CsvReportKind { NoticeList = 0, ResearchList = 1 };

// Nothing unless an answer came that is as long as it says. Where the site wants a password, the user is asked.
std::optional<std::string> FetchUrlToMemory(const std::string& address);

// Writes "meta_wenx.htm" of that folder from a pattern that lies there, too.
bool BuildCsvReportPage(CsvReportKind kind, std::string list, const std::string& folder);
