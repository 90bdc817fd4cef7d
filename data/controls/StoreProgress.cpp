#include "data/controls/CancelProgressWnd.h"
#include "data/store/LocalStores.h"
#include "data/store/Progress.h"
#include "platform/ui/App.h"

// Long computations of the store are shown, and called off, in the progress window.

namespace
{

class CStoreProgress : public IProgressWindow
{
public:
    CStoreProgress(std::string_view title, int range) : m_window(nullptr, title)
    {
        m_window.GoModal();
        m_window.SetRange(0, range, 1);
    }

    void Step(std::string_view text) override
    {
        m_window.SetText("%.*s", static_cast<int>(text.size()), text.data());
        m_window.StepIt();
    }

    bool HandleMessages() override { return !m_window.PumpMessages(); }

private:
    CCancelProgressWnd m_window;
};

// Before the main window is there, nobody could see it or wait for it.
std::unique_ptr<IProgressWindow> OpenWindow(std::string_view title, int range)
{
    return GetMainWnd() ? std::make_unique<CStoreProgress>(title, range) : nullptr;
}

const bool isRegistered = AddLocalStore(0, [] { g_openProgress = OpenWindow; });

} // namespace
