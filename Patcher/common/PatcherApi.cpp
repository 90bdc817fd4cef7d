#include "Patcher/common/PatcherApi.h"

#include "platform/base/Modules.h"

PatcherApi LoadPatcher()
{
    const HMODULE library = LoadLibrary(PatcherFile);
    return {
        .isCurrentVersion = GetProcAddressAs<decltype(&IsCurVesion)>(library, "IsCurVesion"),
        .getVersionInfo = GetProcAddressAs<decltype(&getVersionInfo)>(library, "getVersionInfo"),
        .downloadFile = GetProcAddressAs<decltype(&DownloadFile)>(library, "DownloadFile"),
    };
}
