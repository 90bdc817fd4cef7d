#include "Patcher/common/Signature.h"

#include "platform/base/Base.h"

#include <sodium.h>

#include <array>

namespace
{

using PublicKey = std::array<unsigned char, crypto_sign_PUBLICKEYBYTES>;
using PrivateKey = std::array<unsigned char, crypto_sign_SECRETKEYBYTES>;
using Signature = std::array<unsigned char, crypto_sign_BYTES>;

constexpr size_t BlockBytes = 64 * 1024;

template <size_t Size>
std::string ToHex(const std::array<unsigned char, Size>& bytes)
{
    char digits[2 * Size + 1];
    return sodium_bin2hex(digits, sizeof digits, bytes.data(), Size);
}

template <size_t Size>
bool FromHex(std::string_view digits, std::array<unsigned char, Size>& bytes)
{
    digits = text::Trim(digits);
    return digits.size() == 2 * Size && sodium_hex2bin(bytes.data(), Size, digits.data(), digits.size(), nullptr, nullptr, nullptr) == 0;
}

bool Digest(const VersionFile& file, crypto_sign_state& state)
{
    CFile content(file.path, CFile::modeRead);
    if (sodium_init() < 0 || !content.IsOpen())
        return false;
    const auto add = [&](std::string_view bytes) {
        crypto_sign_update(&state, reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size());
    };
    crypto_sign_init(&state);
    add(std::string(file.version) + '\0' + std::string(file.name) + '\0');
    std::string block(BlockBytes, '\0');
    while (const size_t size = content.Read(block.data(), block.size()))
        add({ block.data(), size });
    return content.GetPosition() == content.GetLength();
}

} // namespace

SigningKeys MakeSigningKeys()
{
    PublicKey publicKey;
    PrivateKey privateKey;
    if (sodium_init() < 0 || crypto_sign_keypair(publicKey.data(), privateKey.data()) != 0)
        return {};
    return { ToHex(publicKey), ToHex(privateKey) };
}

std::string SignFile(const VersionFile& file, std::string_view privateKey)
{
    PrivateKey key;
    Signature signature;
    crypto_sign_state state;
    if (!FromHex(privateKey, key) || !Digest(file, state) || crypto_sign_final_create(&state, signature.data(), nullptr, key.data()) != 0)
        return {};
    return ToHex(signature);
}

bool IsSignedFile(const VersionFile& file, std::string_view signature, std::string_view publicKey)
{
    PublicKey key;
    Signature bytes;
    crypto_sign_state state;
    return FromHex(publicKey, key) && FromHex(signature, bytes) && Digest(file, state)
        && crypto_sign_final_verify(&state, bytes.data(), key.data()) == 0;
}
