#pragma once

// News and notes in text files of a folder. Each entry begins with a line "[20261225 093100 600000] title", without a code
// when it is about the market; what follows up to the next such line is its text. Behind the code of a note may stand the
// number of the instrument's market: without it the note is about every instrument with the code. A folder inside whose name
// is a number and a title, "101 公告", holds the entries of that column.

#include "modules/api/NewsClient.h"

#include <functional>
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

struct NewsEntry
{
    static constexpr int AnyMarket = -1;

    int item = 0; // its number, from 1
    int date = 0;
    int time = 0;
    std::string code;
    std::string title;
    std::string text;
    int column = 0;
    int market = AnyMarket;
};

class CNewsStore
{
public:
    static constexpr int AnyColumn = -1;

    void Open(std::string_view folder, std::string_view sentFolder = {}); // the second: where the quote host's "news101.txt" arrive

    std::vector<const NewsEntry*> Of(std::string_view code, int fromDate = 0, int toDate = 0); // newest first; "" for the market's
    std::vector<const NewsEntry*> Newest(size_t most, int column = AnyColumn);
    const std::map<int, std::string>& Columns(); // their titles, by number

    std::function<std::pair<int, int>()> now; // date and time; what is dated later stays unlisted until then
    std::function<void()> onChange;           // a question has found other files than the one before it

private:
    std::span<const NewsEntry> Published();
    void ReadAnew(); // when a file changed

    std::string m_folder, m_sentFolder;
    std::string m_state;
    std::map<int, std::string> m_columns;
    std::vector<NewsEntry> m_entries; // newest first
};

std::vector<NewsEntry> ReadNewsFile(const std::string& path, int column = 0); // in the order of the file
ext_info_title TitleOf(const NewsEntry& entry, int listKind);
