#pragma once

// What the rights text of a login grants, and the brake on reconnects that follow each other too fast.

#include <string_view>

// "ABHPSE" anywhere in the text; an empty one grants A. The result is H in the Hong Kong edition, else 1.
int ParseUserRightLetters(std::string_view rights, int editionLevel = 0);

int HasExtendedQuoteRights(int barLinks = 0, bool hasGraphs = false, bool forceShow = false); // from the interface options
int TabCountForRights(bool hasGraphs = false); // of the view tab bar

// 1: the network is unstable, no further try now.
int ThrottleConnectAttempts();
void ResetConnectThrottle();
