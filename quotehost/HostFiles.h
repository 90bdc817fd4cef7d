#pragma once

// The files that a host hands out: those of one folder, and those that are made from the market when the folder lacks them.

#include "quotehost/HostMarket.h"

#include <map>

class CHostFiles
{
public:
    explicit CHostFiles(std::string folder) : m_folder(std::move(folder)) {}

    // Null when there is no such file. Names that would leave the folder don't exist.
    std::shared_ptr<const std::string> Find(std::string_view name, const CQuoteBoard& board);

private:
    std::optional<std::string> ReadFromFolder(std::string_view name) const;

    std::string m_folder;
    std::mutex m_lock;
    std::map<std::string, std::shared_ptr<const std::string>, std::less<>> m_made;
    int m_day = -1; // that the made ones belong to
    bool m_isOver = false;
};
