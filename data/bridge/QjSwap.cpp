#include "data/bridge/QjSwap.h"

#include "data/bridge/ModuleEntries.h"
#include "data/ids/Messages.h"
#include "data/quote/AccountCaches.h"
#include "data/quote/LinkWindows.h"
#include "data/quote/MainConfig.h"
#include "data/quote/OemOptions.h"
#include "data/store/LifeStep.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/ShellServices.h"
#include "platform/base/Clock.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/base/UserFiles.h"

#include <utility>

namespace
{

std::string SwapFolder(const char* folder) { return userfiles::WritablePath(g_strHomePath + folder); }

std::string KeyOf(int market, std::string_view code) { return text::Format("%d#%s,", market, std::string(code).c_str()); }

int SendKeys(std::string_view keys)
{
    QjSwapRecord record { .type = QjSwapRecord::Instruments, .textLength = static_cast<std::int32_t>(keys.size()) };
    text::SetField(record.text, keys);
    return SendQjSwapFile(record);
}

const LifeStep servesStore(
    LifeStep::AfterSettings, 0, [] { g_shell.sendToQj = [](int market, std::string_view code) { SendKeys(KeyOf(market, code)); }; });

} // namespace

bool IsQjEnabled() { return UQJ_Login && UQJ_SetLoginType; }
bool IsQjLoginRequested() { return g_oemOptions.QJBrokerVersion != 0; }

void LoginQjModule(HWND window)
{
    constexpr int byAccount = 2;
    if (!IsQjEnabled())
        return;
    if (!std::exchange(g_isQjLoggedIn, true)) {
        if (!g_hMainWnd)
            return;
        const bool isRequested = IsQjLoginRequested();
        UQJ_SetLoginType(g_mainConfig.userName.c_str(), isRequested, isRequested ? g_hMainWnd.load() : window, WM_QJ_NOTIFY,
            isRequested ? QjWithoutTree : QjTreeInWindow, 0);
    }
    const std::string own(text::Field(g_loginRecord.qjAccount));
    const std::string account = own.empty() ? std::string(text::Field(g_loginRecord.account)) : own;
    UQJ_Login(byAccount, account.c_str(), text::Format("%04d", static_cast<std::uint16_t>(g_loginRecord.branch)).c_str(), 0);
}

int SendQjSwapFile(const QjSwapRecord& record)
{
    const std::string folder = SwapFolder(QjOutFolder);
    const int id = static_cast<int>(GetTickCount());
    const std::string_view bytes(reinterpret_cast<const char*>(&record), sizeof record);
    if (!UQJ_TransSpecialData || !files::CreateFolder(folder) || !files::Replace(folder + QjSwapName(id), bytes))
        return 0;
    return UQJ_TransSpecialData(id, 0);
}

int SendCodesToQj(const IndexList& instruments)
{
    constexpr size_t fullLength = 1948;
    std::string keys;
    for (const int index : instruments) {
        if (const CodeRecord* code = g_stockTable->GetCodeRecord(index))
            keys += KeyOf(code->market, text::Field(code->code));
        if (keys.size() > fullLength)
            break;
    }
    return SendKeys(keys);
}

int ReadQjSwapFile(int id, QjSwapRecord& record)
{
    return CFile(SwapFolder(QjInFolder) + QjSwapName(id), CFile::modeRead).ReadRecord(record);
}
