#include "modules/utilkit/QzvIni.h"

#include "modules/utilkit/Blowfish.h"
#include "modules/utilkit/Pinyin.h"
#include "modules/utilkit/UtilKit.h"
#include "platform/base/Files.h"
#include "platform/base/IniDocument.h"
#include "platform/base/Reader.h"
#include "platform/base/Text.h"

#include <algorithm>

namespace
{

constexpr char Mark[8] = { 'Q', 'Z', 'V', 'I', 'N', 'I', '1', '\x1A' };
constexpr std::uint64_t LargestFile = 16 << 20;

#pragma pack(push, 1)
struct Header
{
    char mark[8];
    std::uint32_t length; // of the text; zeros fill its last block
    char digest[32];      // of the text
};
#pragma pack(pop)
static_assert(sizeof(Header) == 44);

CBlowfish Cipher(std::string_view passPhrase)
{
    return CBlowfish(passPhrase.data(), static_cast<std::int16_t>(std::min<size_t>(passPhrase.size(), 72)));
}

} // namespace

std::string PackQzvIni(std::string_view text, std::string_view passPhrase)
{
    Header header {};
    std::copy_n(Mark, sizeof Mark, header.mark);
    header.length = static_cast<std::uint32_t>(text.size());
    MD5_Text(text).copy(header.digest, sizeof header.digest);

    std::string blocks(text);
    blocks.resize((text.size() + 7) / 8 * 8);
    if (!Cipher(passPhrase).Encrypt(blocks.data(), static_cast<std::uint32_t>(blocks.size())))
        return {};
    return std::string(reinterpret_cast<const char*>(&header), sizeof header) + blocks;
}

std::optional<std::string> UnpackQzvIni(std::string_view bytes, std::string_view passPhrase)
{
    if (!bytes.starts_with(std::string_view(Mark, sizeof Mark)))
        return std::string(bytes);

    CByteReader reader(bytes);
    const auto header = reader.Read<Header>();
    std::string text(reader.Rest());
    if (!reader.Ok() || header.length > text.size() || !Cipher(passPhrase).Decrypt(text.data(), static_cast<std::uint32_t>(text.size())))
        return {};
    text.resize(header.length);
    if (MD5_Text(text) != std::string_view(header.digest, sizeof header.digest))
        return {};
    return text;
}

struct QzvIni
{
    ini::CDocument document;
};

HQZVINI OpenQzvIni(std::string_view path, std::string_view passPhrase)
{
    const auto bytes = files::Read(path, LargestFile);
    const auto text = bytes ? UnpackQzvIni(*bytes, passPhrase) : std::nullopt;
    return text ? new QzvIni { ini::CDocument(*text) } : nullptr;
}

int GetQZVProfileInt(const char* section, const char* key, int missing, HQZVINI file)
{
    const std::string_view value = file && section && key ? file->document.Value(section, key) : std::string_view();
    return value.empty() ? missing : text::ToInt(value);
}

size_t GetQZVProfileString(const char* section, const char* key, const char* missing, char* buffer, size_t size, HQZVINI file)
{
    if (!buffer || size == 0)
        return 0;
    std::string_view value = file && section && key ? file->document.Value(section, key) : std::string_view();
    if (!value.data())
        value = missing ? missing : "";
    text::SetField(buffer, size, value);
    return text::Field(buffer, size).size();
}

void CloseQzvIni(HQZVINI file) { delete file; }

const char* GetPYStr(std::string_view name, int maximum)
{
    thread_local std::string initials;
    initials = pinyin::Initials(name);
    initials.resize(std::min(initials.size(), static_cast<size_t>(std::max(maximum, 0))));
    return initials.c_str();
}
