#pragma once

// Addresses and texts that the program shows as links, out of the neednote.dat that a host sends. An empty one shows no link.

#include "data/frame/Links.h"

#include <string>
#include <string_view>

struct NoteUrls
{
    std::string logo;              // in the login window; out of the installation's own neednote.dat
    std::string advertisements[2]; // in the basic data
    std::string tradingTimes;      // "#ShortYear#" stands for the year's last two digits
    std::string center;
    std::string companyPage;
};
inline NoteUrls g_noteUrls;

void ReadLogoUrl();  // before the login; empties the others
void ReadNoteUrls(); // once the program is up

// Through the desktop, and nothing but a web address. False for anything else.
bool OpenNoteUrl(const std::string& address);

struct ENLINK;
void OpenRichEditLink(const ENLINK& link); // the same for a link that was clicked
