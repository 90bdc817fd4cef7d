#include "LoginPad/HttpClient.h"

#include "platform/base/Text.h"
#include "platform/base/WebAddress.h"
#include "platform/web/Download.h"

#include <random>

namespace
{

constexpr WebLimits ReplyLimits { .milliseconds = 50000, .mostBytes = 1 << 20 };
constexpr int ConnectRetries = 1;

} // namespace

std::optional<std::string> CHttpClient::Get(const std::string& url)
{
    const std::optional<std::string> reply = DownloadText(url, ReplyLimits, ConnectRetries);
    return reply ? std::optional<std::string>(text::Trim(*reply)) : std::nullopt;
}

std::string MemberRequest::MakeUrl(std::string_view baseAddress, std::string_view name, Query query)
{
    std::string url = std::string(baseAddress) + "/Member/" + std::string(name);
    char separator = '?';
    for (const auto& [key, value] : query)
        url += std::exchange(separator, '&') + std::string(key) + "=" + EncodeQueryValue(value);
    return url;
}

std::string RandomNumberText(double low, double high)
{
    std::random_device source;
    return std::to_string(static_cast<int>(std::uniform_real_distribution(low, high)(source)));
}
