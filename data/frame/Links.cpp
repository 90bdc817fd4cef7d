/*
 * Sorts links by their beginnings, hands them on to be opened, and runs the program's own link
 * commands through their registered prefixes.
 */
#include "data/frame/Links.h"

#include "data/store/ShellServices.h"
#include "platform/base/Text.h"

// A link shorter than the prefix is compared whole, and so doesn't fit.
bool BeginsWith(std::string_view link, std::string_view prefix) { return text::EqualNoCase(link.substr(0, prefix.size()), prefix); }

bool IsInternalLink(std::string_view link) { return BeginsWith(link, InternalLinkPrefix) || BeginsWith(link, ShortInternalLinkPrefix); }

bool IsWebAddress(std::string_view text) { return BeginsWith(text, "http://") || BeginsWith(text, "https://"); }

void OpenLink(std::string_view link, int mode, Origin origin)
{
    if (g_shell.openLink)
        g_shell.openLink(link, mode, origin);
    else if (IsWebAddress(link) && !IsInternalLink(link) && g_shell.open)
        g_shell.open(link);
}

const LinkCommand* LinkCommand::Find(std::string_view command)
{
    // The first fit wins: "adv_x" registers with -5, "adv_" with -4.
    return FindIf([command](const LinkCommand& known) { return BeginsWith(command, known.prefix); });
}

bool LinkCommand::Run(std::string_view command)
{
    const LinkCommand* known = Find(command);
    if (known)
        known->run(command.substr(known->prefix.size()));
    return known != nullptr;
}
