#pragma once

// Addresses of the web, and the program's own links.

#include "data/store/Registered.h"
#include "modules/api/Origin.h"

#include <functional>
#include <string_view>

// The program's own links begin with one of these. The names are reserved: nothing of them ever leaves the machine.
constexpr std::string_view InternalLinkPrefix = "http://qzvwx.test/";
constexpr std::string_view ShortInternalLinkPrefix = "http://q.test/";
constexpr std::string_view NoticeLinkPrefix = "http://qzv-notices.test/"; // for the trade client
constexpr std::string_view F10LinkPrefix = "http://qzvf.test/";           // in the index pages of the illustrated data
bool BeginsWith(std::string_view link, std::string_view prefix);          // in any case
bool IsInternalLink(std::string_view link);
bool IsWebAddress(std::string_view text); // http or https

enum LinkMode { LinkInBrowser = 0, LinkInPage = 1, LinkInWindow = 2 };

// The one way to follow a link, through g_shell.openLink. Without it, addresses of the web open through the desktop, and others not at
// all.
void OpenLink(std::string_view link, int mode = LinkInPage, Origin origin = Origin::Own);

// What one of the program's own links does. Whoever runs it has checked where the link comes from.
//
//     static const LinkCommand opensTopic("topic_", [](std::string_view rest) { OpenTopic(rest); });
struct LinkCommand : Registered<LinkCommand>
{
    using Action = std::function<void(std::string_view rest)>;

    // The longest prefix that fits wins, so "adv_x" can stand beside "adv_" whichever was linked first.
    LinkCommand(std::string_view start, Action action) : Registered(-static_cast<int>(start.size())), prefix(start), run(std::move(action))
    {}

    // The command is the text behind the prefix of the link; its case is ignored.
    static const LinkCommand* Find(std::string_view command);
    static bool Run(std::string_view command); // false: nobody knows it

    std::string_view prefix; // a literal
    Action run;
};
