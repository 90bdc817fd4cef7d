/*
 * Codes text for the query of an address, byte by byte, and cuts the host and port out of a web
 * address, refusing what doesn't fit a strict pattern.
 */
#include "platform/base/WebAddress.h"

#include "platform/base/Text.h"

#include <algorithm>

std::string EncodeQueryValue(std::string_view value)
{
    constexpr std::string_view plain = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-._~";
    std::string coded;
    // The cast keeps a byte such as 0xD6 from being widened as a negative number: it gives "%D6".
    for (const char byte : value)
        coded += plain.find(byte) != plain.npos ? std::string(1, byte) : text::Format("%%%02X", static_cast<unsigned char>(byte));
    return coded;
}

std::string GetSite(std::string_view address)
{
    constexpr std::string_view schemes[] = { "http://", "https://" };
    constexpr std::string_view digits = "0123456789", letters = "abcdefghijklmnopqrstuvwxyz0123456789-.";
    const std::string lower = text::Lower(address);
    const auto* scheme = std::ranges::find_if(schemes, [&lower](std::string_view known) { return lower.starts_with(known); });
    if (scheme == std::end(schemes))
        return {};
    // Without a delimiter the count is huge, and substr stops at the end.
    const std::string site = lower.substr(scheme->size(), lower.find_first_of("/?#", scheme->size()) - scheme->size());
    const size_t hostEnd = std::min(site.find_first_not_of(letters), site.size());
    const std::string_view port = std::string_view(site).substr(hostEnd);
    // ":81" passes; ":" alone or "@b.cn" makes the result empty.
    const bool isPlain = port.empty() || (port.starts_with(':') && port.size() > 1 && port.find_first_not_of(digits, 1) == port.npos);
    return hostEnd > 0 && isPlain ? site : std::string();
}
