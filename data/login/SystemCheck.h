#pragma once

#include <string>
#include <vector>

// What the terminal needs to sign in, and how it stands.
struct SystemCheck
{
    const char* what;
    std::string found;
    bool isGood;
};
std::vector<SystemCheck> CheckSystem(); // asks the hosts, too; windows go on painting meanwhile
