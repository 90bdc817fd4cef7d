#pragma once

// What links hand over to the pages and windows that they open. Only the function that opens one writes its names.

#include "data/info/links/LinkOpener.h"
#include "data/pages/PageServices.h"
#include "data/store/settings/GlobalState.h"

#include <string>

inline std::string WebInfoViewUrl;
inline Origin WebInfoViewOrigin = Origin::Own; // of the address
inline ShellCode WebInfoViewCode;
inline ShellCode F11ViewCode;
inline std::string TopicPageName;
inline std::string PyPageName; // a script, or "script@parameter"

// With all macros expanded. Nobody does it again: a password in an address may look like a macro.
inline std::string PopupLinkTitle, PopupLinkUrl;   // for pop-up browsers A and B
inline std::string PopupLinkTitle3, PopupLinkUrl3; // for C
inline Origin PopupLinkOrigin = Origin::Own, PopupLinkOrigin3 = Origin::Own;

constexpr WPARAM WebInfoPane = 5; // wParam of WM_SHELL_FUNCTION: shows WebInfoViewUrl
void ShowWebInfoPage();           // what the main frame does then

// wParam of WM_HOSTVIEW_OPEN.
constexpr WPARAM OpenLinkedPage = 1, OpenLocalPage = 10;

inline std::string OutLookBarDefinition() { return g_strHomePath + "OutLookBar.dax"; }

// The frame of a page that has an outside window in a bar.
class HostedBarFrame
{
public:
    virtual ~HostedBarFrame() = default;
    virtual int CallOutLookBar(int first, int second, int third) = 0;
};
