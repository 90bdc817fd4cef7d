#pragma once

// The one way to follow a link. The program's own links and the user's personal values are for the installation, the user's
// own files and the hosts that the setting TrustedLinkHosts names; whatever else brings a link comes from outside.

#include "data/frame/Links.h"
#include "data/records/Records.h"

#include <string>

class CWnd;

// Mode: a LinkMode. Without a window an address opens in the desktop's browser. From outside only addresses of the web open.
void OpenLink(CWnd* window, std::string text, int mode, Origin origin = Origin::Own);

// Turns the pattern of an address into an address. One from outside learns the instrument, the dates and the version alone.
void ExpandUrlMacros(std::string& text, const CodeRecord* code, Origin origin = Origin::Own);
void ExpandForActiveCode(std::string& text, Origin origin = Origin::Own);

void RunLinkCommand(std::string_view command); // the text behind the prefix of one of the program's own links

// Before a browser goes somewhere. IsLinkOfProgram decides and does nothing; HandleLinkUrl does what such a link stands for, and
// answers the same: true keeps the browser where it is.
bool IsLinkOfProgram(std::string_view address);
bool HandleLinkUrl(std::string_view address, Origin origin);

bool IsTrustedOrigin(std::string_view addressOrPath);
