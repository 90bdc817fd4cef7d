#include "addinhost/HostContext.h"

#include "platform/base/Text.h"

void HostContext::Refresh()
{
    const auto find = [this](const char* name) { return host ? host->GetModule(name) : nullptr; };
    skin = find(addin::SkinModule);
    gui = static_cast<addin::ITcGUIUtility*>(find(addin::GuiModule));
    comm = static_cast<addin::ITcComm*>(find(addin::CommModule));
    login = find(addin::LoginModule);
    note = find(addin::NoteModule);
}

std::string PathInDirectory(const char* directory, std::string_view name)
{
    return std::string(text::TrimRight(directory ? directory : "", "\\/")) + "\\" + std::string(name);
}
