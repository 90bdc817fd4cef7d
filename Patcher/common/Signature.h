#pragma once

// Signatures of a version's files: Ed25519ph over the version, a zero byte, the file's name, a zero byte and its content.
// So a signed file counts under no other name and in no other version. Keys and signatures are hexadecimal text.

#include <string>
#include <string_view>

struct SigningKeys
{
    std::string publicKey;
    std::string privateKey;
};

struct VersionFile
{
    std::string_view version;
    std::string_view name; // as the service lists it
    std::string_view path; // where its content lies
};

SigningKeys MakeSigningKeys();
std::string SignFile(const VersionFile& file, std::string_view privateKey); // empty when the key is none or the file can't be read
bool IsSignedFile(const VersionFile& file, std::string_view signature, std::string_view publicKey);

std::string GetFileDigest(std::string_view path); // SHA-256, hexadecimal; empty when the file can't be read
