#pragma once

// What the user does with a layout as a whole, from its page or from the manager. Each asks what it must, says what went wrong,
// and brings the list, the menus and the open pages up to date.

#include "data/layouts/LayoutList.h"

#include <optional>

class CWnd;

bool HasRoomForLayout(CWnd* owner); // for one more of the user's own; he is told if not
void ReportUnsavedLayout(CWnd* owner);
void NotifyLayoutsChanged();

// The layout as it is now; nothing when the user thought better of it.
std::optional<ScreenLayoutRecord> CopyLayout(CWnd* owner, const ScreenLayoutRecord& layout);
std::optional<ScreenLayoutRecord> RenameLayout(CWnd* owner, const ScreenLayoutRecord& layout);
// Somebody has sent its file. Returns the short name that it has here; nothing when the user doesn't want it, or the disk refuses.
std::optional<std::string> InstallLayout(CWnd* owner, const std::string& shortName, std::string_view content);
void DeleteLayout(CWnd* owner, const ScreenLayoutRecord& layout);
bool ConfirmDeletingLayout(CWnd* owner, const std::string& name);
void ToggleLayoutTab(CWnd* owner, const ScreenLayoutRecord& layout);
bool OfferToSaveLayouts(); // those that are being edited, before the program ends; false: the user stays
void SaveLayoutsUnasked(); // when the session ends

// The one that the program starts with.
int FindFirstLayout(); // in the list; -1: it starts with another page
int FindMyLayout();    // it, else the user's first one, else the installation's; -1: there is none
bool IsFirstLayout(const ScreenLayoutRecord& layout);
void ToggleFirstLayout(const ScreenLayoutRecord& layout);
