// Encryptor.dll: who the user is, as web addresses carry it.

#include "modules/utilkit/Blowfish.h"
#include "modules/utilkit/Keys.h"
#include "platform/base/Modules.h"

#include <cstring>
#include <string>

namespace
{

constexpr size_t blockSize = 8;

// The text in whole cipher blocks; 0 when they don't fit.
int T_Encrypt(const char* text, int length, char* out, int room, int, const char* key)
{
    if (!text || !out || length < 0)
        return 0;
    std::string bytes(text, static_cast<size_t>(length));
    bytes.resize((bytes.size() + blockSize - 1) / blockSize * blockSize);
    if (bytes.size() > static_cast<size_t>(std::max(room, 0)))
        return 0;
    const std::string full = GetCipherKey("WebLink", "orla%vesk") + (key ? key : "");
    CBlowfish(full.data(), static_cast<std::int16_t>(full.size())).Encrypt(bytes.data(), bytes.size());
    std::memcpy(out, bytes.data(), bytes.size());
    return static_cast<int>(bytes.size());
}

// Digits and letters alone, so that an address can hold them as they are. The length without the zero byte behind them.
int T_Encode(const char* bytes, int length, char* out, int room, int)
{
    constexpr char digits[] = "0123456789ABCDEF";
    if (!bytes || !out || length < 0 || static_cast<long>(length) * 2 >= room)
        return 0;
    for (int i = 0; i < length; ++i) {
        const auto byte = static_cast<unsigned char>(bytes[i]);
        *out++ = digits[byte >> 4];
        *out++ = digits[byte & 15];
    }
    *out = 0;
    return length * 2;
}

const modules::CRegistration registration(
    "Encryptor.dll", { modules::Export("T_Encrypt", T_Encrypt), modules::Export("T_Encode", T_Encode) });

} // namespace
