#include "services/MemberService.h"

#include "modules/utilkit/Passwords.h"
#include "platform/base/Base.h"
#include "platform/base/PrivateFiles.h"

#include <sodium.h>

namespace
{

constexpr char PasswordKey[] = "Password";
constexpr char SessionKey[] = "Session";
constexpr size_t SignBytes = 16;

enum class LoginCode { Done = 0, Closed = -1, Incomplete = -2, WrongAccount = -3 };
enum class SessionCode { Valid = 0, Lost = -1 };
enum class SignUpCode { Done = 0, Incomplete = -1, Mismatch = -2, Closed = -3, WrongCheckCode = -4, Taken = -5 };
enum class ChangeCode { Done = 0, Incomplete = -1, Mismatch = -2, WrongAccount = -4 };

constexpr char HomePage[] = R"(<!DOCTYPE html><meta charset="gbk"><title>会员中心</title>
<body style="margin:24px;background:#14181D;color:#C8D0DA;font:14px/1.8 sans-serif">
<h3>会员中心</h3><p>这是本机的会员服务。注册、登录和修改密码请使用登录程序。</p>
<p>同一帐号同时只能在一处登录。</p>)";

template <typename Code>
ServiceReply Answer(Code code, const std::string& rest = {})
{
    return { .body = std::to_string(static_cast<int>(code)) + rest };
}

ServiceReply AnswerLogin(LoginCode code, const std::string& sign = {}) { return Answer(code, "|" + sign); }

std::string ToHex(std::string_view bytes)
{
    std::string digits;
    for (const unsigned char byte : bytes)
        digits += text::Format("%02x", byte);
    return digits;
}

std::string MakeSign()
{
    char bytes[SignBytes];
    randombytes_buf(bytes, sizeof bytes);
    return ToHex({ bytes, sizeof bytes });
}

std::string HashSign(const std::string& sign)
{
    unsigned char hash[crypto_hash_sha256_BYTES];
    crypto_hash_sha256(hash, reinterpret_cast<const unsigned char*>(sign.data()), sign.size());
    return ToHex({ reinterpret_cast<const char*>(hash), sizeof hash });
}

bool LacksAny(const ServiceRequest& request, std::initializer_list<const char*> keys)
{
    return std::ranges::any_of(keys, [&](const char* key) { return request.Get(key).empty(); });
}

} // namespace

CMemberService::CMemberService(CServiceHost& host, MemberSettings settings) : m_settings(std::move(settings))
{
    host.Serve("/", [](const ServiceRequest&) { return ServiceReply { HomePage, "text/html; charset=gbk" }; });
    host.Serve("/Member/Login", std::bind_front(&CMemberService::Login, this));
    host.Serve("/Member/IsLogin", std::bind_front(&CMemberService::IsLogin, this));
    host.Serve("/Member/Reg", std::bind_front(&CMemberService::Register, this));
    host.Serve("/Member/ModifyPassword", std::bind_front(&CMemberService::ModifyPassword, this));
}

bool CMemberService::AddAccount(const std::string& name, const std::string& password)
{
    const std::lock_guard lock(m_signUpGuard);
    return Read(name, PasswordKey).empty() && Write(name, PasswordKey, HashPassword(password));
}

ServiceReply CMemberService::Login(const ServiceRequest& request)
{
    const std::string name = request.Get("UserName");
    if (m_settings.isClosed)
        return AnswerLogin(LoginCode::Closed);
    if (LacksAny(request, { "UserName", "Password" }))
        return AnswerLogin(LoginCode::Incomplete);
    if (!IsAccount(name, request.Get("Password")))
        return AnswerLogin(LoginCode::WrongAccount);
    const std::string sign = MakeSign();
    return Write(name, SessionKey, HashSign(sign)) ? AnswerLogin(LoginCode::Done, sign) : ServiceReply { .status = ServiceReply::Failed };
}

ServiceReply CMemberService::IsLogin(const ServiceRequest& request)
{
    const bool isValid = Read(request.Get("UserName"), SessionKey) == HashSign(request.Get("SignStr"));
    return Answer(isValid ? SessionCode::Valid : SessionCode::Lost);
}

ServiceReply CMemberService::Register(const ServiceRequest& request)
{
    const std::string name = request.Get("UserName");
    if (LacksAny(request, { "UserName", "Password", "Password2" }))
        return Answer(SignUpCode::Incomplete);
    if (request.Get("Password") != request.Get("Password2"))
        return Answer(SignUpCode::Mismatch);
    if (m_settings.isClosed)
        return Answer(SignUpCode::Closed);
    if (request.Get("CheckCode") != m_settings.checkCode)
        return Answer(SignUpCode::WrongCheckCode);
    if (AddAccount(name, request.Get("Password")))
        return Answer(SignUpCode::Done);
    return Read(name, PasswordKey).empty() ? ServiceReply { .status = ServiceReply::Failed } : Answer(SignUpCode::Taken);
}

ServiceReply CMemberService::ModifyPassword(const ServiceRequest& request)
{
    const std::string name = request.Get("UserName");
    if (LacksAny(request, { "UserName", "OldPassword", "Password", "Password2" }))
        return Answer(ChangeCode::Incomplete);
    if (request.Get("Password") != request.Get("Password2"))
        return Answer(ChangeCode::Mismatch);
    if (!IsAccount(name, request.Get("OldPassword")))
        return Answer(ChangeCode::WrongAccount);
    const bool isKept = Write(name, PasswordKey, HashPassword(request.Get("Password")));
    return isKept ? Answer(ChangeCode::Done) : ServiceReply { .status = ServiceReply::Failed };
}

bool CMemberService::IsAccount(const std::string& name, const std::string& password) const
{
    return IsPassword(password, Read(name, PasswordKey));
}

// A name may hold any bytes; its section is named by their digits.
std::string CMemberService::Read(const std::string& name, const char* key) const
{
    return ini::GetText(m_settings.accountsFile, ToHex(name), key);
}

bool CMemberService::Write(const std::string& name, const char* key, const std::string& hash)
{
    return !hash.empty() && files::KeepFromOthers(m_settings.accountsFile) && ini::SetText(m_settings.accountsFile, ToHex(name), key, hash);
}
