#include "quotehost/HostFiles.h"

#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "quotehost/MarketFiles.h"

// Names come with "/" between folders; each part must be one that can't leave its folder.
std::optional<std::string> CHostFiles::ReadFromFolder(std::string_view name) const
{
    if (m_folder.empty())
        return {};
    std::string path = m_folder;
    for (auto part : text::Split(name, '/'))
    {
        if (!files::IsSafeName(part))
            return {};
        path += '\\';
        path += part;
    }
    return files::IsFolder(path) ? std::nullopt : files::Read(path);
}

std::shared_ptr<const std::string> CHostFiles::Find(std::string_view name, const CQuoteBoard& board)
{
    if (auto own = ReadFromFolder(name))
        return std::make_shared<const std::string>(std::move(*own));

    const std::lock_guard guard(m_lock);
    if (m_day != board.Day().Day())
        m_made.clear(), m_day = board.Day().Day();
    auto found = m_made.find(name);
    if (found == m_made.end())
    {
        const CMarketFiles files(board.Day());
        const auto made = files.HostFile(name);
        found = m_made.emplace(std::string(name), made.empty() ? nullptr : std::make_shared<const std::string>(made)).first;
    }
    return found->second;
}
