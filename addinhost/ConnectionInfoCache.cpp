#include "addinhost/ConnectionInfoCache.h"

#include "platform/base/Text.h"

ConnectionInfoCache& GetConnectionInfoCache()
{
    static ConnectionInfoCache cache;
    return cache;
}

void ConnectionInfoCache::Put(addin::IAddinPort& host, const addin::ConnectionKey& key, std::string_view text)
{
    constexpr int room = 4096;
    char block[room];
    text::SetField(block, text);
    const int length = std::clamp(host.EncodeText(block, static_cast<int>(std::strlen(block))), 0, room);

    const std::lock_guard lock(m_guard);
    m_blocks[MakeKey(key)].assign(block, static_cast<size_t>(length));
}

std::optional<std::string> ConnectionInfoCache::Lookup(const addin::ConnectionKey& key) const
{
    const std::lock_guard lock(m_guard);
    const auto found = m_blocks.find(MakeKey(key));
    return found == m_blocks.end() ? std::nullopt : std::optional(found->second);
}

void ConnectionInfoCache::Clear()
{
    const std::lock_guard lock(m_guard);
    m_blocks.clear();
}
