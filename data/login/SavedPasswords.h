#pragma once

// Passwords that the user asked to be remembered, each under its own prefix and the product's name, enciphered for this
// user; and small helpers around the desktop.

#include <string>
#include <string_view>

inline constexpr char LoginPasswordPrefix[] = "AIooyff";
inline constexpr char TerminalPasswordPrefix[] = "ZMgixdkY0";

void ReadSavedPassword(std::string_view prefix, std::string& text); // unchanged when there is none
void WriteSavedPassword(std::string_view prefix, std::string_view password);
void ForgetSavedPassword(std::string_view prefix);

// A value of the per-user store; the path names "HKEY_CURRENT_USER" or "HKEY_LOCAL_MACHINE" in front.
std::string ReadRegistryText(std::string_view path, std::string_view valueName);

// Starters of the program, on the user's desktop or among its menus.
void NotifyShellChange(std::string_view path);                           // the desktop looks at this file's folder anew
int CreateShellLink(std::string_view target, std::string_view linkPath); // 1 when it was written
int DeleteDesktopShortcut(std::string_view name);
// At each start: after an upgrade the user's starter, if he has one, leads to this program and has its present name.
void KeepDesktopShortcut(bool isUpgraded);
