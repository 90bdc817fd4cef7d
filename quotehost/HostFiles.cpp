/*
 * Finds the content of a file by its name: one in the host's folder comes first and is read anew
 * at each request, otherwise CMarketFiles makes it and the result is kept. Callers share ownership
 * of the text, so clearing the store doesn't take it from them.
 */
#include "quotehost/HostFiles.h"

#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "quotehost/MarketFiles.h"

static constexpr size_t MostMade = 200; // files that are kept

// Names come with "/" between folders; each part must be one that can't leave its folder.
std::optional<std::string> CHostFiles::ReadFromFolder(std::string_view name) const
{
    if (m_folder.empty())
        return {};
    std::string path = m_folder;
    const std::string slashed = text::Replace(name, "\\", "/"); // terminals write either
    for (auto part : text::Split(slashed, '/')) {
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

    constexpr int commentsOnDay = SecondOf(15, 30);
    const bool isOver = board.Second() >= commentsOnDay;
    const std::lock_guard guard(m_lock);
    // What was made holds for one trading day and one side of 15:30; crossing either drops it all.
    if (m_day != board.Day().Day() || m_isOver != isOver)
        m_made.clear(), m_day = board.Day().Day(), m_isOver = isOver;
    if (const auto found = m_made.find(name); found != m_made.end())
        return found->second;
    auto made = CMarketFiles(board.Day()).HostFile(name, isOver);
    // Unknown names aren't kept, so they can't push made files out.
    if (made.empty())
        return nullptr;
    // Starts afresh when full, which spares any record of age or use.
    if (m_made.size() >= MostMade)
        m_made.clear();
    return m_made.emplace(std::string(name), std::make_shared<const std::string>(std::move(made))).first->second;
}
