#pragma once

// The connection information of the accounts that signed in, as the host encoded it. For any thread.

#include "modules/api/Addin.h"

#include <map>
#include <mutex>
#include <optional>

class ConnectionInfoCache
{
public:
    void Put(addin::IAddinPort& host, const addin::ConnectionKey& key, std::string_view text);
    std::optional<std::string> Lookup(const addin::ConnectionKey& key) const;
    void Clear();

private:
    // Joined into one text, 1 and "23" would find the data of 12 and "3".
    using Key = std::pair<int, std::string>;
    static Key MakeKey(const addin::ConnectionKey& key) { return { key.loginType, key.account ? key.account : "" }; }

    mutable std::mutex m_guard;
    std::map<Key, std::string> m_blocks;
};

ConnectionInfoCache& GetConnectionInfoCache();
