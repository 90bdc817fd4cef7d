#pragma once

#include "platform/base/Types.h"

#include <functional>
#include <string>
#include <string_view>

class CListCtrl;
class CWnd;
class ChartUnit;

// Says that the file could not be written, or offers to open it.
void TellExportResult(HWND owner, const std::string& path, bool isWritten);
void OfferToOpen(HWND owner, const std::string& path);

// The file is written once the host has sent all trades.
void ExportTrades(HWND owner, ChartUnit& trades, const std::string& path);

// Asks for a text file and writes the list's titles and rows into it, once they are brought up to date.
void ExportList(CWnd& window, const CListCtrl& list, std::string_view proposedName = {}, const std::function<void()>& refresh = {});
