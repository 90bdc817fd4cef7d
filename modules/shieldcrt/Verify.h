#pragma once

// Checks of the library's own rules. One that fails tells the user, and the caller goes on.

void ReportVerifyFailure(const char* file, int line, const char* text);

// A source that uses it names itself in a constant SourceName.
#define CLIBVERIFY(condition, text) ((condition) ? void() : ReportVerifyFailure(SourceName, __LINE__, text))
