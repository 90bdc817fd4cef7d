/*
 * Keeps the entries of a folder of text files in memory, newest first, and reads them again when
 * the names, dates or sizes of the files differ from the last time. Of, Newest and Columns all
 * pass through ReadAnew, and the first two also leave out what is dated after the present moment.
 * Open has to come first. The pointers handed out lead into m_entries, so they hold only until a
 * later question finds a change.
 */
#include "modules/newsclient/NewsStore.h"

#include "modules/common/Markup.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <tuple>

namespace
{

// The first line of an entry, taken apart; false for any other line.
bool ReadHead(std::string_view line, NewsEntry& entry)
{
    const size_t end = line.starts_with('[') ? line.find(']') : std::string_view::npos;
    if (end == std::string_view::npos)
        return false;
    const auto words = text::Split(line.substr(1, end - 1), ' ');
    const int date = text::ToInt(words[0]);
    // A line of text that merely begins with a bracket, such as "[1] see below", fails here and
    // stays part of the text.
    if (words.size() < 2 || date < 19900101 || date > 99991231)
        return false;
    entry = { 0, date, text::ToInt(words[1]), words.size() > 2 ? std::string(words[2]) : std::string(),
        std::string(text::Trim(line.substr(end + 1))), {} };
    // The fourth word counts only if it is written just as the number would be: 1 is taken, while
    // 01 or a word leaves AnyMarket.
    if (words.size() > 3 && words[3] == std::to_string(text::ToInt(words[3])))
        entry.market = text::ToInt(words[3]);
    return true;
}

} // namespace

void CNewsStore::Open(std::string_view folder, std::string_view sentFolder)
{
    m_folder = folder;
    m_sentFolder = sentFolder;
    // An empty state makes the next question read everything, without a call of onChange.
    m_state.clear();
}

void CNewsStore::ReadAnew()
{
    if (m_folder.empty()) // asked before it was opened: no folder isn't the current one
        return;
    std::vector<std::pair<std::string, int>> paths; // with their columns
    // It begins with a character so that even a folder without files has a state that isn't empty;
    // empty means not read yet.
    std::string state = "-";
    const auto list = [&](const std::string& folder, int column, const std::string& names = "*.txt") {
        for (const files::Entry& file : files::Find(folder + names)) {
            paths.emplace_back(folder + file.name, column);
            state += file.name
                + text::Format("|%d|%lld|%llu|", column, static_cast<long long>(file.modified), static_cast<unsigned long long>(file.size));
        }
    };
    // The columns are collected anew at every question, even if no file has changed. Nobody may
    // walk through the map while asking the store something else.
    m_columns.clear();
    list(m_folder, 0);
    for (const files::Entry& entry : files::Find(m_folder + "*.*")) {
        // "101 公告" gives column 101 with the title 公告. Without a space, find returns npos, adding
        // 1 makes it 0, and the whole name becomes the title.
        if (const int column = text::ToInt(entry.name); entry.isFolder && column > 0) {
            m_columns[column] = entry.name.substr(entry.name.find(' ') + 1);
            list(m_folder + entry.name + "\\", column);
            if (!m_sentFolder.empty())
                list(m_sentFolder, column, text::Format("news%d.txt", column));
        }
    }
    if (const auto sent = files::GetEntry(m_sentFolder + "zhb.zip")) // what comes in it may all have the same date
        state += std::to_string(sent->modified);
    if (state == m_state)
        return;
    // The new state isn't stored yet, so a handler that questions the store from here would come
    // back to this line without end.
    if (!m_state.empty() && onChange)
        onChange();
    m_state = state;
    m_entries.clear();
    for (const auto& [path, column] : paths)
        std::ranges::move(ReadNewsFile(path, column), std::back_inserter(m_entries));
    // Stable, so that entries of the same minute and second keep the order in which the files were
    // read.
    std::stable_sort(m_entries.begin(), m_entries.end(),
        [](const NewsEntry& a, const NewsEntry& b) { return std::tie(a.date, a.time) > std::tie(b.date, b.time); });
    for (size_t i = 0; i < m_entries.size(); ++i)
        m_entries[i].item = static_cast<int>(i) + 1;
}

std::vector<NewsEntry> ReadNewsFile(const std::string& path, int column)
{
    const std::string text = ReadMarkupFile(path);
    std::vector<NewsEntry> entries;
    NewsEntry head;
    for (std::string_view line : text::Split(text, '\n')) {
        line = text::TrimRight(line, "\r");
        // ReadHead fills the whole entry anew, so nothing of the one before it remains in head.
        // Lines ahead of the first head belong to no entry and are dropped.
        if (ReadHead(line, head)) {
            head.column = column;
            entries.push_back(head);
        } else if (!entries.empty()) {
            entries.back().text.append(line).append("\n");
        }
    }
    for (NewsEntry& entry : entries) { // the last one of a file has an empty line more until the next is written behind it
        while (entry.text == "\n" || entry.text.ends_with("\n\n"))
            entry.text.pop_back();
    }
    return entries;
}

std::span<const NewsEntry> CNewsStore::Published()
{
    ReadAnew();
    if (!now)
        return m_entries;
    // As the list runs from new to old, everything from the first due entry on is due. At 93100,
    // an entry of 93200 on the same day is passed over and one of 93100 is listed.
    const auto isDue = [moment = now()](const NewsEntry& entry) { return std::pair(entry.date, entry.time) <= moment; };
    return { std::ranges::find_if(m_entries, isDue), m_entries.end() };
}

std::vector<const NewsEntry*> CNewsStore::Of(std::string_view code, int fromDate, int toDate)
{
    std::vector<const NewsEntry*> found;
    for (const NewsEntry& entry : Published()) {
        // Both dates are included, and a toDate of 0 means no upper end.
        if (entry.code == code && entry.date >= fromDate && (!toDate || entry.date <= toDate))
            found.push_back(&entry);
    }
    return found;
}

std::vector<const NewsEntry*> CNewsStore::Newest(size_t most, int column)
{
    std::vector<const NewsEntry*> found;
    for (const NewsEntry& entry : Published()) {
        if (found.size() < most && (column == AnyColumn || entry.column == column))
            found.push_back(&entry);
    }
    return found;
}

const std::map<int, std::string>& CNewsStore::Columns()
{
    ReadAnew();
    return m_columns;
}

ext_info_title TitleOf(const NewsEntry& entry, int listKind)
{
    ext_info_title title {};
    title.type = 1;
    title.listKind = static_cast<std::int16_t>(listKind);
    title.item = entry.item;
    title.date = entry.date;
    title.time = entry.time;
    text::SetField(title.text, entry.title);
    return title;
}
