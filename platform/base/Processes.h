#pragma once

// The processes that run on this machine.

#include <chrono>
#include <string>
#include <string_view>
#include <vector>

struct ProcessEntry
{
    int id = 0;
    std::string fileName; // under which it was started, without the folder
};

std::vector<ProcessEntry> ListProcesses(); // of all users; none that has ended

// Those that this user runs from this file, also where another file has taken its place since.
std::vector<ProcessEntry> ListOwnProcesses(std::string_view program);
bool IsProcessRunning(const ProcessEntry& process);

// Asks it to end, so that it can save what it holds, and ends it by force when it has not in time. False when it is not
// this user's to end, or its id belongs to another program by now.
bool TerminateProcess(const ProcessEntry& process, std::chrono::milliseconds grace = std::chrono::seconds(3));
