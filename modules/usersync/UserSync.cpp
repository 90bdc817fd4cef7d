#include "modules/usersync/UserSync.h"

#include "modules/utilkit/Passwords.h"
#include "platform/base/Base.h"

#include <atomic>
#include <mutex>

std::unique_ptr<IUserSync> g_userSync;

namespace
{

constexpr char Section[] = "Accounts";

class CLocalUserSync : public IUserSync
{
public:
    explicit CLocalUserSync(std::string_view accountFile) : m_accountFile(accountFile) {}

    void SetProxy(const ProxySettings&) override {} // the file is near enough
    void SetUserHost(const UserHostRecord&, int) override {}
    void SetClientInfo(std::string_view, int, int) override {}

    Verification Verify(std::string_view user, std::string_view password, std::string_view, bool, int) override
    {
        if (!files::Exists(m_accountFile)) {
            Say("用户验证服务器不能连接!");
            return {};
        }
        const auto hash = ini::GetText(m_accountFile, Section, user);
        const bool isRight = !user.empty() && IsPassword(password, hash);
        m_isActive = isRight;
        Say(isRight ? "" : hash.empty() ? "用户不存在!" : "密码错误!");
        return { true, isRight, 0, 0 };
    }
    void Disconnect() override { m_isActive = false; }

    Poll PollSession() override { return { m_isActive, m_isActive, false }; }
    bool PublishNotice(std::string_view, std::string_view, std::string_view) override
    {
        Say("本地用户服务不能发布通告!");
        return false;
    }
    std::string GetLastMessage() override
    {
        std::lock_guard lock(m_lock);
        return m_message;
    }

    void GetLevels(std::uint8_t* first, std::uint8_t* second) override
    {
        *first = m_isActive; // every account is of the first level
        *second = 0;
    }
    void GetKinds(std::int16_t* first, std::int16_t* second) override { *first = *second = 0; }
    void GetIdentity(std::int32_t* first, std::int32_t* second) override { *first = *second = 0; }

private:
    void Say(std::string_view message)
    {
        std::lock_guard lock(m_lock);
        m_message = message;
    }

    const std::string m_accountFile;
    std::atomic<bool> m_isActive = false;
    std::mutex m_lock;
    std::string m_message;
};

} // namespace

std::unique_ptr<IUserSync> CreateLocalUserSync(std::string_view accountFile) { return std::make_unique<CLocalUserSync>(accountFile); }

bool SetLocalAccount(std::string_view accountFile, std::string_view user, std::string_view password)
{
    const auto hash = HashPassword(password);
    if (hash.empty() || user.empty() || user.find_first_of("=[];\r\n") != std::string_view::npos)
        return false;
    return ini::SetText(accountFile, Section, user, hash);
}
