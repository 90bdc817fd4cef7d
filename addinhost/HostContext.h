#pragma once

// The host and its modules, as every object of the add-in carries them. What the host lacks is null.

#include "modules/api/Addin.h"

struct HostContext
{
    void Refresh(); // asks the host for its modules anew

    addin::IAddinPort* host = nullptr;
    void* skin = nullptr;
    addin::ITcGUIUtility* gui = nullptr;
    addin::ITcComm* comm = nullptr;
    void* login = nullptr;
    void* note = nullptr;
};

// A file in one of the host's directories, which may end with a separator or be null.
std::string PathInDirectory(const char* directory, std::string_view name);
