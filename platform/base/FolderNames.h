#pragma once

// The names in this disk's folders, found without regard to case. A folder is read once and again when it changed.
// All names here are native ones (UTF-8, '/').

#include <string>

namespace foldernames
{

// The path with every part spelled as on the disk, as far as its parts exist.
std::string Resolve(const std::string& path);

// Call after making or removing a file or folder: the folder need not be read anew for each of many.
void Added(const std::string& path);
void Removed(const std::string& path);

} // namespace foldernames
