#pragma once

// What the file and the folder dialog share.

#include "platform/ui/CommonDialogs.h"

namespace folders
{

std::string Shown(std::string_view path);      // "/home/li/数据", as the desktop writes it
std::string FromTyped(std::string_view typed); // either way of writing it
std::string Join(std::string_view folder, std::string_view name);
std::string Parent(std::string_view folder); // empty above the root
std::string Home();
std::string Usable(std::string_view folder); // it, or the nearest folder above that is there; without a name the home

const CImageList& Signs();                                     // 0 a folder, 1 a file
std::string MakeFolder(CWnd* parent, std::string_view inside); // asks for the name; its path, or empty

} // namespace folders
