// Gives a user of the local account service a password.

#include "modules/usersync/UserSync.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <cstdio>
#include <iostream>

// Returns 2 for a wrong call, 1 when the password is missing, too long or can't be stored, and 0
// once the account is written.
int main(int count, char** arguments)
{
    if (count != 3) {
        std::fputs("addaccount FILE USER\nReads the password from the standard input.\n", stderr);
        return 2;
    }
    std::string password;
    if (!std::getline(std::cin, password) || password.empty()) {
        std::fputs("addaccount: no password was given\n", stderr);
        return 1;
    }
    // Converted before they are measured, so the limit counts converted bytes rather than typed
    // ones: 19 pass, 20 are refused. The longer of the two decides for both.
    const std::string user = text::FromUtf8(arguments[2]), secret = text::FromUtf8(password);
    constexpr size_t longest = 19; // bytes that the terminal's form takes
    if (std::max(user.size(), secret.size()) > longest) {
        std::fprintf(stderr, "addaccount: a name or password must not be longer than %zu bytes\n", longest);
        return 1;
    }
    if (SetLocalAccount(text::FromUtf8(arguments[1]), user, secret))
        return 0;
    std::fprintf(stderr, "addaccount: cannot write %s, or the user's name has a character that it can't hold\n", arguments[1]);
    return 1;
}
