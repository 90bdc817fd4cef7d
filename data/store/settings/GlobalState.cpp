/*
 * Defines the program-wide variables and derives the five folder paths from two; SetFolders must
 * run before anything builds a path from them.
 */
#include "data/store/settings/GlobalState.h"

#include "platform/base/Files.h"
#include "platform/base/UserFiles.h"

std::string g_strHomePath;
std::string g_strUserPath;
std::string g_strHistoryPath;
std::string g_strFiguresPath;
std::string g_strTemplatePath;
GlobalState g_state;
unsigned g_registeredMessages[RegisteredMessageCount];

static std::string WithBackslash(std::string_view folder)
{
    // An empty folder stays empty instead of becoming a lone backslash, which would mean the root
    // of the current drive.
    std::string path(folder);
    if (!path.empty() && path.back() != '\\' && path.back() != '/')
        path += '\\';
    return path;
}

void SetFolders(std::string_view installFolder, std::string_view userFolder)
{
    g_strHomePath = WithBackslash(installFolder);
    g_strUserPath = WithBackslash(userFolder);
    g_strHistoryPath = userfiles::WritablePath(g_strHomePath + "vipdoc\\");
    g_strFiguresPath = g_strHomePath + "figs\\";
    g_strTemplatePath = userfiles::WritablePath(g_strHomePath + "T0001\\");
}

int CreateDataFolders()
{
    // Names are appended without a separator, which relies on the backslash that SetFolders leaves
    // at the end.
    for (const char* name : { "adv", "edb", "cwzb" })
        files::CreateFolder(g_strFiguresPath + name);
    for (const char* name : { "adv_user\\py", "edb_user\\py", "cwzb_user", "ls_user" })
        files::CreateFolder(g_strTemplatePath + name);
    return 1;
}
