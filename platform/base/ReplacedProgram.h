#pragma once

// An update puts new files in the place of a program that may still run. It goes on with the old ones that it has loaded; a library
// that it needs only now is refused, as it would be one of the new.

#include <functional>
#include <string>

namespace modules
{

bool IsReplaced(const std::string& folder);     // what runs here from this native folder
bool IsReplaced();                              // this program
void TellOfRefusal(std::function<void()> tell); // on any thread, each time that LoadLibrary refuses one for this reason

} // namespace modules
