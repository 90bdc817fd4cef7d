#pragma once

// Which further hosts a login may try, and what comes with advanced quotes.

#include <span>
#include <string>

struct HostTable;

bool HasAdvancedEngine(); // the installation has the module of advanced quotes

bool HasVipHostsToTry(int loginKind); // of the account: 0 is an ordinary one
bool HasLevel2HostsToTry(bool wantsAdvancedQuotes);

// Of the extended markets: who may see Hong Kong's quotes in real time has hosts of his own, where the installation names any.
HostTable& GetExtendedHosts();

// The host of the main link: where it stands in a list (-1: not there), and what the user's lists call it.
int FindLinkedHost(const HostTable& hosts);
std::string GetLinkedHostName();

// A quote host may serve only branches that sign on at certain trade centres, which it lists by name or address.
bool IsBranchServed(int branchId, std::span<const std::string> signOnHosts);

bool HasAdvancedInformation(); // the grids' tab sets and analysis pages, whatever the user's options say
bool IsInfoScreenMode();       // the same by the edition's settings, too, but never on a second screen
