#pragma once

// Reads and writes user.ini and every SettingsFile. Each is checked as it is read: see platform/base/UserFiles.h.

#include <string>

void ReadSettingsFiles();  // once at the start, before anything else looks into the user folder
bool WriteSettingsFiles(); // what has changed, and what the disk refused before; false when it refuses

std::string TakeDamageReport(); // for the user: the files that were moved aside since the last call; empty without any
