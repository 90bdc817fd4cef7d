#include "platform/base/Secrets.h"

#include "platform/base/Files.h"
#include "platform/base/OwnFolders.h"

#include <fcntl.h>
#include <sodium.h>
#include <sys/stat.h>
#include <unistd.h>

#include <array>
#include <mutex>

namespace secrets
{

namespace
{

using Key = std::array<unsigned char, crypto_secretbox_KEYBYTES>;

constexpr std::string_view Mark = "$1$";
constexpr int Coding = sodium_base64_VARIANT_URLSAFE_NO_PADDING;

std::optional<Key> ReadKey(const std::string& file)
{
    const auto bytes = files::Read(file, 1024);
    Key key;
    if (!bytes || bytes->size() != key.size())
        return {};
    std::copy(bytes->begin(), bytes->end(), key.begin());
    return key;
}

// Two programs may start at once: whoever links the finished file first gives the key to both.
bool MakeKey(const std::string& file)
{
    Key key;
    randombytes_buf(key.data(), key.size());
    const std::string native = files::NativePath(file).native();
    const std::string beside = native + "." + std::to_string(getpid());
    const int descriptor = open(beside.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
    if (descriptor < 0)
        return false;
    const bool written = write(descriptor, key.data(), key.size()) == static_cast<ssize_t>(key.size()) && fsync(descriptor) == 0;
    close(descriptor);
    if (written)
        (void)!link(beside.c_str(), native.c_str()); // there already: that one counts
    unlink(beside.c_str());
    sodium_memzero(key.data(), key.size());
    return written;
}

std::optional<Key> UserKey(bool make)
{
    static std::mutex guard;
    const std::lock_guard lock(guard);
    if (sodium_init() < 0)
        return {};

    const std::string file = files::UserConfigFolder() + "key";
    auto key = ReadKey(file);
    if (key || !make)
        return key;
    if (files::Exists(file)) // damaged: nothing can be read with it any more, but it is not ours to throw away
        files::Move(file, file + ".damaged." + std::to_string(getpid()));
    return MakeKey(file) ? ReadKey(file) : std::nullopt;
}

} // namespace

std::string Protect(std::string_view secret)
{
    const auto key = UserKey(true);
    if (!key)
        return {};

    std::string box(crypto_secretbox_NONCEBYTES + crypto_secretbox_MACBYTES + secret.size(), '\0');
    auto* bytes = reinterpret_cast<unsigned char*>(box.data());
    randombytes_buf(bytes, crypto_secretbox_NONCEBYTES);
    crypto_secretbox_easy(
        bytes + crypto_secretbox_NONCEBYTES, reinterpret_cast<const unsigned char*>(secret.data()), secret.size(), bytes, key->data());

    std::string coded(sodium_base64_encoded_len(box.size(), Coding), '\0');
    sodium_bin2base64(coded.data(), coded.size(), bytes, box.size(), Coding);
    coded.pop_back(); // its zero byte
    return std::string(Mark) + coded;
}

std::optional<std::string> Reveal(std::string_view text)
{
    if (!text.starts_with(Mark))
        return {};
    const auto key = UserKey(false);
    if (!key)
        return {};

    text.remove_prefix(Mark.size());
    std::string box(text.size(), '\0');
    auto* bytes = reinterpret_cast<unsigned char*>(box.data());
    size_t size = 0;
    const char* end = nullptr;
    constexpr size_t overhead = crypto_secretbox_NONCEBYTES + crypto_secretbox_MACBYTES;
    if (sodium_base642bin(bytes, box.size(), text.data(), text.size(), nullptr, &size, &end, Coding) != 0
        || end != text.data() + text.size() || size < overhead)
        return {};

    std::string secret(size - overhead, '\0');
    if (crypto_secretbox_open_easy(reinterpret_cast<unsigned char*>(secret.data()), bytes + crypto_secretbox_NONCEBYTES,
            size - crypto_secretbox_NONCEBYTES, bytes, key->data())
        != 0)
        return {};
    return secret;
}

} // namespace secrets
