#include "LoginPad/LauncherSettings.h"

#include "Patcher/common/Installation.h"
#include "Patcher/common/UpdateExchange.h"
#include "platform/base/Base.h"
#include "platform/base/IniDocument.h"

namespace
{

constexpr char MemberSection[] = "Member";
constexpr int UsualCheckSeconds = 30;
constexpr int LongestCheckSeconds = 3600;
constexpr int MillisecondsPerSecond = 1000;

constexpr char AccountFile[] = "users.ini";
constexpr char AccountSection[] = "info";
constexpr char UserNameKey[] = "UserName";
constexpr char PasswordKey[] = "Password";

// Even an empty secret takes more room than any password: what is that long was enciphered under another user's key.
bool IsPlainPassword(const std::string& stored) { return !stored.empty() && stored.size() < secrets::Protect("").size(); }

} // namespace

LauncherSettings ReadLauncherSettings(const std::string& folder)
{
    const std::string file = folder + LauncherSettingsFile;
    const int seconds = std::clamp(ini::GetInt(file, MemberSection, "SessionCheckSeconds", UsualCheckSeconds), 1, LongestCheckSeconds);
    return {
        .folder = folder,
        .title = ini::GetText(file, MemberSection, "Title", "Quelmar证券分析交易系统"),
        .baseAddress = GetServiceAddress(ini::GetText(file, MemberSection, "BaseUrl", "127.0.0.1")),
        .checkCode = ini::GetText(file, MemberSection, "CheckCode", "804917"),
        .sessionCheckMilliseconds = static_cast<unsigned>(seconds * MillisecondsPerSecond),
    };
}

SavedAccount ReadSavedAccount(const std::string& folder)
{
    const std::string file = folder + AccountFile;
    const std::string stored = ini::GetText(file, AccountSection, PasswordKey);
    SavedAccount account { .userName = std::string(text::Cut(ini::GetText(file, AccountSection, UserNameKey), LongestSetting)) };
    if (const std::optional<std::string> password = secrets::Reveal(stored)) {
        account.password = *password;
    } else if (IsPlainPassword(stored)) {
        account.password = stored;
        WriteSavedAccount(folder, account);
    }
    return account;
}

void WriteSavedAccount(const std::string& folder, const SavedAccount& account)
{
    const std::string file = folder + AccountFile;
    const ini::CBatch batch(file);
    ini::SetText(file, AccountSection, UserNameKey, ini::Quoted(account.userName));
    ini::SetText(file, AccountSection, PasswordKey, secrets::Protect(account.password));
}
