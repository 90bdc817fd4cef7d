#include "platform/base/WebAddress.h"

#include "platform/base/Text.h"

std::string EncodeQueryValue(std::string_view value)
{
    constexpr std::string_view plain = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-._~";
    std::string coded;
    for (const char byte : value)
        coded += plain.find(byte) != plain.npos ? std::string(1, byte) : text::Format("%%%02X", static_cast<unsigned char>(byte));
    return coded;
}
