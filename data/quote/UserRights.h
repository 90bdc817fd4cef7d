#pragma once

// What the rights text of a login grants, and the brake on reconnects that follow each other too fast.

#include "platform/base/Types.h"

#include <string_view>

// "ABHPSE" anywhere in the text; an empty one grants A. The result is H in the Hong Kong edition, else 1.
int ParseUserRightLetters(std::string_view rights, int editionLevel = 0);

// The same while a link stands: outside advanced quotes its host has the say on A and B, and what it grants to all stays.
void RenewUserRights(std::string_view rights);

// Adds the letters that the host grants to everybody.
void GrantOpenRights(std::string_view letters);

bool HasRight(int letter); // of the same; 0: one that everybody has

int HasExtendedQuoteRights();
int TabCountForRights(); // of the view tab bar

// Whether quotes still flow as the login promised them; while not, everything refreshes at the slowest rate.
int IsQuoteLinkLive();

int LoadOemResourceName(); // 1 when the interface options name a resource library

// 1: the network is unstable, no further try now.
int ThrottleConnectAttempts();
void ResetConnectThrottle();
