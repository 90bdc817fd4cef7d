#pragma once

#include "platform/base/Types.h"

#include <string>

// Says that the file could not be written, or offers to open it. Awaited: it is written once the host has sent all trades.
void TellExportResult(HWND owner, const std::string& path, bool isWritten, bool isAwaited);
