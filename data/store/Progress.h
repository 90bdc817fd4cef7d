#pragma once

// What a long computation shows while it runs: a window with a bar and a cancel button. The store has no windows: the
// controls say how one is opened.

#include <functional>
#include <memory>
#include <string_view>

class IProgressWindow
{
public:
    virtual ~IProgressWindow() = default;         // closes it
    virtual void Step(std::string_view text) = 0; // one item further
    virtual bool HandleMessages() = 0;            // at every step; false once the user has cancelled
};

extern std::function<std::unique_ptr<IProgressWindow>(std::string_view title, int range)> g_openProgress;

// Never null: without a shell nothing is shown and nobody cancels.
std::unique_ptr<IProgressWindow> OpenProgress(std::string_view title, int range);
