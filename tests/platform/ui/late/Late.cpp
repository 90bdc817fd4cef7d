// A library that a test loads while dialogs are already in use. Its templates have a number that the test uses too.

#include "platform/base/Modules.h"
#include "platform/ui/Ui.h"

#include <semaphore>
#include <thread>

namespace
{

constexpr int SharedNumber = 90101;

class CLateDialog : public CDialog
{};

// While this library is being loaded, a worker looks for an entry of another one. It must not keep the registration below waiting.
const bool isAskedMeanwhile = [] {
    const HMODULE other = LoadLibrary("scilexer.dll");
    static std::binary_semaphore runs(0);
    std::thread([other] {
        runs.release();
        GetProcAddress(other, "none");
    }).detach();
    runs.acquire();
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    return true;
}();

int Seven() { return 7; }
const modules::CRegistration companion("LateCompanion.dll", { modules::Export("Seven", Seven) });

} // namespace

int g_lateCount = 0;

int CountLate() { return ++g_lateCount; }

extern "C" void ReadOwnTemplates(std::string& caption, std::string& entry)
{
    CLateDialog dialog;
    caption = dialog.Create(SharedNumber) ? dialog.GetWindowText() : "";
    CMenu menu;
    entry = menu.LoadMenu(SharedNumber) ? menu.GetMenuString(0, MF_BYPOSITION) : "";
}
