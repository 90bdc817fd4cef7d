#pragma once

#include "platform/base/Types.h"

#include <functional>
#include <string>
#include <string_view>

class CListCtrl;
class CWnd;

// Says that the file could not be written, or offers to open it. Awaited: it is written once the host has sent all trades.
void TellExportResult(HWND owner, const std::string& path, bool isWritten, bool isAwaited = false);

void OfferToOpen(HWND owner, const std::string& path, const char* question = "导出成功,是否打开此文件?");

// Asks for a text file and writes the list's titles and rows into it, once they are brought up to date.
void ExportList(CWnd& window, const CListCtrl& list, std::string_view proposedName = {}, const std::function<void()>& refresh = {});
