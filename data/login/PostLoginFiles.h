#pragma once

// The files that a login fetches beside the code tables, and their order.

#include <string>
#include <vector>

struct PostLoginFile
{
    const char* title;
    std::string remoteName;
    std::string localName;          // in the user folder
    const char* unpackTo = nullptr; // an archive: the folder, in the user folder
    bool goesWithHost = false;      // the local file goes when the host has none
};

std::vector<PostLoginFile> MakePostLoginFiles();

// What follows a finished file: another one, or the two places where the login goes on.
constexpr int NoticesFollow = 100;
constexpr int UpdatesFollow = 101;
int StepAfter(int step);
constexpr int BrokerStep = 0;
constexpr int FirstTableStep = 1; // these come only with new code tables
constexpr int NewsStep = 7;       // but for this one, which comes with every login
constexpr int LastTableStep = 8;
constexpr bool IsTableStep(int step) { return step >= FirstTableStep && step <= LastTableStep; }
