#include "data/controls/LongWork.h"
#include "data/store/LocalStores.h"
#include "data/store/Progress.h"
#include "platform/ui/App.h"

// Long computations of the store run as long work. Other work may need their results, so they are never refused.

namespace
{

class CStoreProgress : public IProgressWindow, private CLongWork
{
public:
    CStoreProgress(std::string_view title, int range) : CLongWork(nullptr, title) { Begin(range); }

    void Step(std::string_view text) override
    {
        SetText(text);
        CountStep();
    }

    bool HandleMessages() override { return GoOn(); }
};

// Before the main window is there, nobody could see it or wait for it.
std::unique_ptr<IProgressWindow> OpenWindow(std::string_view title, int range)
{
    return GetMainWnd() ? std::make_unique<CStoreProgress>(title, range) : nullptr;
}

const bool isRegistered = AddLocalStore(0, [] { g_openProgress = OpenWindow; });

} // namespace
