#pragma once

// What the program is told before anything runs: its command line, its folders and its main configuration.

#include <span>
#include <string>
#include <vector>

struct StartOptions
{
    bool isSecondStart = false;             // "connect": after an upgrade, or for the second screen
    bool canRunTwice = false;               // "nodetect"
    bool isOffline = false;                 // "offline"
    std::string user, password;             // "externzh:user|password"; never logged or kept
    std::string tour;                       // "tour=FOLDER": walks through the pages and leaves pictures there
    int tourWidth = 1280, tourHeight = 800; // "size=1920x1080": of its window
};
StartOptions ReadStartOptions(const std::vector<std::string>& arguments);
void HideAccount(std::span<char*> commandLine); // every user of the machine can read it in the list of processes

// The user folder is "T0002" below the install folder. Where the user may not write there, his folder lies with his other
// data, and so does all that the program changes beside itself. False: he may not write in his folder, or no longer. What it holds is
// shown, nothing is written elsewhere either, and caches live in memory until LeaveUserFolder.
bool FindFolders(const std::string& installFolder);
void ReadMainConfiguration(); // Revazez.dll

// One program for a user folder. False when another one runs there.
bool TakeUserFolder();
void CallToFront();       // that other one
bool WasCalledToFront();  // by a later start; once for each call
bool FollowLastProgram(); // after the call: takes the folder once the other one has ended, false when it came to the front
void LeaveUserFolder();
