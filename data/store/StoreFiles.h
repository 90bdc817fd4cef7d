#pragma once

// Files and programs, as several windows need them.

#include "modules/api/Origin.h"
#include "platform/base/Programs.h"

#include <ctime>
#include <string>
#include <string_view>
#include <vector>

class CFile;

std::string GetModuleDir();                    // folder of the running program, with a backslash at the end
std::string GetFileMD5(std::string_view path); // 32 hexadecimal digits; empty for a missing or empty file
bool IsFileRecent(std::string_view path, int minutes);
bool OpenForChange(CFile& file, const std::string& path); // keeps what it holds; a missing file and its folder are made
void ClearReadOnlyAttr(std::string_view path);
void CopyDirTree(std::string_view source, std::string_view target, bool recurse);
void DeleteFilesByPattern(std::string_view folder, std::string_view pattern);
void DeleteDirTree(std::string_view folder); // empties the folder, which itself stays

// For a folder that the program fills or empties by itself. False where such a link can't be removed.
bool EndForeignLink(std::string_view folder);

// The tables that come with a login. They are the program's own, and files alone: whatever else stands there, or can't be read, would be
// in the way of a table for good. Once it is gone, the next login brings the table anew. Folders may hold something of the user's: they
// are moved to "hq_cache.moved".
std::string TableFolder();
void ClearTheWayOfTables();

// The package that a host sends with the login lies in a folder of its own, archive and all, so that none of its files takes the
// place of the user's.
inline constexpr char HostPackageFolder[] = "hostpack\\"; // in the user folder

// Settings, trees and pages: the user's, else the host's, else the installation's.
struct InfoFile
{
    std::string path;
    Origin origin;
};
InfoFile FindInfoFile(std::string_view name, Origin namedBy); // what a host's file names is the host's as well, whoever wrote it
InfoFile FindInfoSettings();                                  // the edition names them

std::string FindPagePattern(std::string_view name); // never the host's: what becomes a page of the program may run its commands

void OpenHelpFile();

// Starts a program in its own folder, without a shell between.
inline bool RunProgram(std::string_view path, const std::vector<std::string>& arguments = {}) { return StartProgram(path, arguments); }
std::vector<std::string> SplitArguments(std::string_view line); // blanks part them, but not between quotes
