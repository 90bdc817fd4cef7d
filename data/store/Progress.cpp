#include "data/store/Progress.h"

std::function<std::unique_ptr<IProgressWindow>(std::string_view title, int range)> g_openProgress;

namespace
{

class CSilentProgress : public IProgressWindow
{
public:
    void Step(std::string_view) override {}
    bool HandleMessages() override { return true; }
};

} // namespace

std::unique_ptr<IProgressWindow> OpenProgress(std::string_view title, int range)
{
    // An opener may be set and still return null; that case ends at the silent one too.
    auto window = g_openProgress ? g_openProgress(title, range) : nullptr;
    return window ? std::move(window) : std::make_unique<CSilentProgress>();
}
