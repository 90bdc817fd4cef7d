#pragma once

// Files and programs, as several windows need them.

#include "platform/base/Programs.h"

#include <ctime>
#include <string>
#include <string_view>
#include <vector>

std::string GetModuleDir();                    // folder of the running program, with a backslash at the end
std::string GetFileMD5(std::string_view path); // 32 hexadecimal digits; empty for a missing or empty file
bool IsFileRecent(std::string_view path, int minutes);
void ClearReadOnlyAttr(std::string_view path);
void CopyDirTree(std::string_view source, std::string_view target, bool recurse);
void DeleteFilesByPattern(std::string_view folder, std::string_view pattern);
void DeleteDirTree(std::string_view folder); // what it holds, not the folder

void OpenHelpFile();

// Starts a program in its own folder, without a shell between.
inline bool RunProgram(std::string_view path, const std::vector<std::string>& arguments = {}) { return StartProgram(path, arguments); }
