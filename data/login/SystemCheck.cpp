#include "data/login/SystemCheck.h"

#include "data/quote/HostProbe.h"
#include "data/store/settings/GlobalState.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"

namespace
{

SystemCheck CheckUserFolder()
{
    const std::string trial = g_strUserPath + "check.tmp";
    const bool canWrite = files::Replace(trial, "1");
    const std::string why = canWrite ? std::string() : files::LastErrorText();
    files::Delete(trial);
    return { "用户目录", canWrite ? "可以写入" : "不能写入! " + why, canWrite };
}

SystemCheck CheckSpace()
{
    constexpr double leastMegabytes = 200; // a day's tables and the caches beside them
    std::error_code error;
    const double free = static_cast<double>(std::filesystem::space(files::NativePath(g_strUserPath), error).available) / (1 << 20);
    if (error)
        return { "磁盘空间", "未知", true };
    return { "磁盘空间", text::Format("剩余%.0fM%s", free, free < leastMegabytes ? ",不足!" : ""), free >= leastMegabytes };
}

SystemCheck CheckHosts()
{
    constexpr int mainHosts = 0;
    if (HqHosts.count == 0)
        return { "行情主站", "没有设置!", false };
    const int fastest = TestHostsInParallel(mainHosts);
    if (fastest < 0)
        return { "行情主站", "不能连接!请检查网络或通讯设置", false };
    return { "行情主站", std::string(text::Field(HqHosts.name[fastest])) + "可以连接", true };
}

} // namespace

std::vector<SystemCheck> CheckSystem() { return { CheckUserFolder(), CheckSpace(), CheckHosts() }; }
