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

// Hands over the file block by block. False when it can't be read to its end.
template <typename Take>
bool ReadBlocks(std::string_view path, Take take)
{
    CFile content(path, CFile::modeRead);
    if (sodium_init() < 0 || !content.IsOpen())
        return false;
    std::string block(BlockBytes, '\0');
    while (const size_t size = content.Read(block.data(), block.size()))
        take(reinterpret_cast<const unsigned char*>(block.data()), size);
    return content.GetPosition() == content.GetLength();
}

bool Digest(const VersionFile& file, crypto_sign_state& state)
{
    const std::string head = std::string(file.version) + '\0' + std::string(file.name) + '\0';
    crypto_sign_init(&state);
    crypto_sign_update(&state, reinterpret_cast<const unsigned char*>(head.data()), head.size());
    return ReadBlocks(file.path, [&state](const unsigned char* bytes, size_t size) { crypto_sign_update(&state, bytes, size); });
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

std::string GetFileDigest(std::string_view path)
{
    std::array<unsigned char, crypto_hash_sha256_BYTES> digest;
    crypto_hash_sha256_state state;
    crypto_hash_sha256_init(&state);
    if (!ReadBlocks(path, [&state](const unsigned char* bytes, size_t size) { crypto_hash_sha256_update(&state, bytes, size); }))
        return {};
    crypto_hash_sha256_final(&state, digest.data());
    return ToHex(digest);
}
