#pragma once

// Other programs. None is started through a shell: an argument is an argument, whatever it holds.

#include <functional>
#include <string>
#include <string_view>
#include <vector>

// In its own folder, as a process that outlives this one.
bool StartProgram(std::string_view path, const std::vector<std::string>& arguments = {});

// With what the desktop opens it: a web address (http or https), or a file or folder that exists. Programs and starters
// are refused, for the target may come from outside. Where the desktop turns out to have nothing that opens it, a worker tells.
bool OpenThroughDesktop(std::string_view target, std::function<void()> tellFailure = {});
