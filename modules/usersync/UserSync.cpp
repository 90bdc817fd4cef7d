#include "modules/usersync/UserSync.h"

#include "modules/utilkit/Passwords.h"
#include "platform/base/Base.h"
#include "platform/base/PrivateFiles.h"

#include <atomic>
#include <cstring>
#include <mutex>

std::unique_ptr<IUserSync> g_userSync;

namespace
{

constexpr char Section[] = "Accounts";

// The first fault of a notice; null: it can be shown.
const char* FindFault(std::string_view bytes, PendingNoticeRecord& notice)
{
    if (bytes.size() != sizeof notice)
        return "通告格式错误!";
    std::memcpy(&notice, bytes.data(), sizeof notice);
    if (notice.group < 1 || notice.group > PendingNoticeRecord::GroupCount)
        return "没有这个用户组!";
    if (!IsValidDate(notice.lastDay))
        return "截止日期错误!";
    return text::Trim(text::Field(notice.content)).empty() ? "通告内容不能为空!" : nullptr;
}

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
        m_isActive = IsUser(user, password);
        return { true, m_isActive, 0, m_isActive };
    }
    void Disconnect() override { m_isActive = false; }

    Poll PollSession() override { return { m_isActive, m_isActive, false }; }
    bool PublishNotice(std::string_view user, std::string_view password, std::string_view bytes) override
    {
        PendingNoticeRecord notice;
        if (const char* fault = FindFault(bytes, notice)) {
            Say(fault);
            return false;
        }
        if (!IsUser(user, password))
            return false;
        const bool isKept = files::Replace(NoticeFile(notice.group), bytes);
        if (!isKept)
            Say("通告不能存盘!\n" + files::LastErrorText());
        return isKept;
    }
    std::optional<PendingNoticeRecord> GetNotice(int group) override
    {
        PendingNoticeRecord notice;
        const auto bytes = files::Read(NoticeFile(group), sizeof notice + 1);
        return bytes && !FindFault(*bytes, notice) ? std::optional(notice) : std::nullopt;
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
    std::string NoticeFile(int group) const { return m_accountFile + ".notice" + std::to_string(group); }

    // Says why not.
    bool IsUser(std::string_view user, std::string_view password)
    {
        const auto hash = ini::GetText(m_accountFile, Section, user);
        const bool isRight = !user.empty() && IsPassword(password, hash);
        Say(isRight ? "" : hash.empty() ? "用户不存在!" : "密码错误!");
        return isRight;
    }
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
    return files::KeepFromOthers(accountFile) && ini::SetText(accountFile, Section, user, hash);
}
