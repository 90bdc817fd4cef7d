// A library that a test loads while dialogs are already in use. Its templates have a number that the test uses too.

#include "platform/base/Modules.h"
#include "platform/ui/Ui.h"

namespace
{

constexpr int SharedNumber = 90101;

class CLateDialog : public CDialog
{};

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
