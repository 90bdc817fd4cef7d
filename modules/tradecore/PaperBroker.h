#pragma once

// The broker's service for paper accounts. Its users are the accounts in one folder: signing up opens one, and of what the user
// tells about himself nothing is kept but the hash of his password.

#include "modules/tradecore/BrokerLink.h"
#include "modules/tradecore/PaperBook.h"

#include <algorithm>

bool IsAccountName(std::string_view account); // letters and digits

class CPaperBroker
{
public:
    // The book that is signed in writes its whole file, so a new password for that account has to go through it.
    CPaperBroker(std::string_view folder, CPaperBook& signedIn, int level)
        : m_folder(folder), m_signedIn(signedIn), m_level(std::max(level, 1))
    {}

    BrokerAnswer operator()(const BrokerRequest& request) const;

private:
    BrokerAnswer SignUp(const BrokerRequest& request) const;
    BrokerAnswer ChangePassword(const BrokerRequest& request) const;
    bool Open(CPaperBook& book, const BrokerRequest& request) const;

    std::string m_folder;
    CPaperBook& m_signedIn;
    int m_level; // of every user
};
